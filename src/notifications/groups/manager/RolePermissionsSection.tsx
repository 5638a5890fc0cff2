import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { Button, classNames, Section } from "#kit";
import {
  ACCESS_ACTION_LABELS,
  ACCESS_ACTIONS,
  GROUP_ROLES,
  groupRoleLabel,
  roleFeatureMatrix,
} from "#lib/people/groupRoles";
import type { GroupRole } from "#lib/records/groups";

/** Looked up now and then: folded away, so that the members stay within reach. */
export function RolePermissionsSection() {
  const [isOpen, setOpen] = useState(false);
  return (
    <Section
      title="Role permissions reference"
      description="What each role can do in Profiles, Kestrova, Calendar, Co-pilot, and Analytics."
      aside={
        <Button
          kind="quiet"
          aria-expanded={isOpen}
          icon={<ChevronDown className={classNames("transition-transform", isOpen && "rotate-180")} />}
          onClick={() => setOpen(!isOpen)}
        >
          {isOpen ? "Hide permissions" : "Show permissions"}
        </Button>
      }
    >
      {isOpen && (
        <>
          <div className="grid grid-cols-[repeat(auto-fill,minmax(23rem,1fr))] gap-x-10 gap-y-6">
            {GROUP_ROLES.map((role) => (
              <RolePermissionsTable key={role} role={role} />
            ))}
          </div>
          <p className="mt-5 text-faint text-xs">
            Shared profiles add a second layer (apply, edit, interview, presets). See backend docs{" "}
            <code>docs/org-role-permissions.md</code>.
          </p>
        </>
      )}
    </Section>
  );
}

function RolePermissionsTable({ role }: { role: GroupRole }) {
  const cell = "border-line border-b py-2 text-center first:text-left";
  return (
    <table className="w-full text-xs">
      <caption className="pb-1.5 text-left font-[560] text-s">Permissions for {groupRoleLabel(role)}</caption>
      <thead className="text-faint">
        <tr>
          {["Area", ...ACCESS_ACTIONS.map((action) => ACCESS_ACTION_LABELS[action])].map((title) => (
            <th key={title} scope="col" className={classNames(cell, "font-[520]")}>
              {title}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {roleFeatureMatrix(role).map(({ feature, label, actions }) => (
          <tr key={feature}>
            <td className={cell}>{label}</td>
            {ACCESS_ACTIONS.map((action) => (
              <td key={action} className={classNames(cell, actions[action] ? "text-success" : "text-faint")}>
                <span aria-hidden>{actions[action] ? "✓" : "-"}</span>
                <span className="sr-only">{actions[action] ? "allowed" : "not allowed"}</span>
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
