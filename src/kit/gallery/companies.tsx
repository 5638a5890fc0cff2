import { useState } from "react";
import { LOGO_SIZE_PX, type LogoSize } from "#lib/jobs/companyDomains";
import { CompanyAutocomplete, CompanyLogo } from "..";

/** Without a server there are neither logos nor suggestions; what stands in for them is shown. */
export function Companies() {
  const [name, setName] = useState("Lumen Pay");
  return (
    <>
      <div className="flex items-center gap-3">
        {(Object.keys(LOGO_SIZE_PX) as LogoSize[]).map((size) => (
          <CompanyLogo key={size} company={`The ${size} company`} size={size} serverUrl="" />
        ))}
        <CompanyLogo size="input" serverUrl="" />
      </div>
      <CompanyAutocomplete value={name} onChange={setName} serverUrl="" />
      <CompanyAutocomplete value="" onChange={setName} serverUrl="" variant="comfortable" />
    </>
  );
}
