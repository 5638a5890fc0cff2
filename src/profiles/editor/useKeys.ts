import { useEffect, useEffectEvent } from "react";

/** Keys that work wherever the focus is in the view: "Control+S", which is the command key on a Mac. */
export function useKeys(actions: Readonly<Record<string, () => void>>): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (!(event.ctrlKey || event.metaKey) || event.altKey || event.defaultPrevented) return;
    const name = event.key.length === 1 ? event.key.toUpperCase() : event.key;
    const action = actions[`Control+${name}`];
    if (!action) return;
    event.preventDefault();
    action();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event);
    window.addEventListener("keydown", listener);
    return () => window.removeEventListener("keydown", listener);
  }, []);
}
