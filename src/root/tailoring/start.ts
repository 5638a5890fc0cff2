import { derive, onChange, together } from "#lib/store";
import { appDataHydrated, enteredWorkspace } from "../workspace/phase";

/** Tailoring is loaded with the first workspace, whichever view is shown: new jobs are filled in all of them. */
export function followTailoring(): () => void {
  let end: (() => void) | undefined;
  /** The workspace that is followed, or about to be. */
  let followed: object | null = null;
  const stop = () => {
    end?.();
    end = undefined;
    followed = null;
  };
  const begin = async () => {
    const workspace = {};
    followed = workspace;
    const { followOpenWorkspace } = await import("./reactions");
    if (followed === workspace) end = followOpenWorkspace();
  };
  const phase = derive([enteredWorkspace, appDataHydrated], (id, isOpen) => ({ id, isOpen }));
  return together(
    onChange(phase, ({ id, isOpen }, before) => {
      if (id !== before.id) stop();
      if (id && isOpen && !followed) void begin();
    }),
    stop,
  );
}
