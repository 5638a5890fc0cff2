import { onWindowEvent } from "../../../client/backend/environment";
import { type KeptForm, openKeptForm } from "../../../client/keptForms";
import { onChange, together } from "../../../lib/store";
import type { ProjectsState } from "./projectsPageState";

interface KeptTexts<Texts> {
  name: string;
  empty: Texts;
  written(): Texts;
  giveBack(texts: Texts): void;
}

/** What is being written for a project outlasts a look at another view, and a quit. Returns what ends the page's part. */
export function followKeptTexts<Texts extends Record<string, string>>(
  place: ProjectsState["place"],
  { name, empty, written, giveBack }: KeptTexts<Texts>,
): () => void {
  const isWritten = (texts: Texts) => Object.values(texts).some((text) => text.trim());
  let kept: KeptForm<Texts>;
  function reopen(projectId: string): void {
    kept = openKeptForm(`${name} ${projectId}`, empty);
    // From here on the page has it.
    kept.leave(kept.edited);
    if (isWritten(kept.edited)) giveBack(kept.edited);
  }
  const keep = () => isWritten(written()) && kept.keep(written());
  reopen(place.get().projectId);
  return together(
    onChange(place, ({ projectId }, before) => projectId !== before.projectId && reopen(projectId)),
    onWindowEvent("pagehide", keep),
    keep,
  );
}
