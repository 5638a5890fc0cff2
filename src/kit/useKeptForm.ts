import { useEffect, useEffectEvent, useState } from "react";
import { onWindowEvent } from "../client/backend/environment";
import { openKeptForm } from "../client/keptForms";
import { together } from "../lib/store";

/** The fields of a form that is open for as long as the component is there. They outlast a quit and the session's end. */
export function useKeptForm<Fields extends object>(name: string, shown: () => Fields) {
  const [kept] = useState(() => openKeptForm(name, shown()));
  const [fields, setFields] = useState(kept.edited);
  const keep = useEffectEvent(() => kept.keep(fields));
  const leave = useEffectEvent(() => kept.leave(fields));
  useEffect(
    () =>
      together(
        onWindowEvent("pagehide", () => keep()),
        () => leave(),
      ),
    [],
  );
  return { base: kept.base, fields, setFields };
}
