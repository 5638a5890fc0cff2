import { useRef, useState } from "react";
import { useLayer } from "../overlays/layers";
import { useOutsidePress } from "../overlays/useOutsidePress";

/** A panel that starts with a search field, and the button that opens it. The next opening finds the field empty. */
export function useSearchPanel() {
  const [open, setOpen] = useState(false);
  const [query, setQuery] = useState("");
  const trigger = useRef<HTMLButtonElement>(null);
  const close = () => {
    setOpen(false);
    setQuery("");
  };
  /** For whoever had the focus in the panel. */
  const goBack = () => {
    close();
    trigger.current?.focus({ preventScroll: true });
  };
  useLayer(open, goBack);
  const inside = useOutsidePress(open, close);
  /** Nothing is marked in a list that opens: Enter would choose it. */
  const toggle = (keys: { setActive(index: number): void }) => {
    keys.setActive(-1);
    if (open) close();
    else setOpen(true);
  };
  const search = { query, onQueryChange: setQuery, onLeave: goBack };
  return { open, query, search, trigger, goBack, inside, toggle };
}
