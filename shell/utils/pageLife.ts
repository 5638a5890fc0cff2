import type { EventEmitter } from "node:events";

const GOINGS = ["destroyed", "did-navigate", "render-process-gone"];

/**
 * A page that is closed, loaded anew or crashes can't end what it started in the main process. `work` runs once when
 * that happens; what is returned calls it off.
 */
export function whenPageGoes(page: Pick<EventEmitter, "on" | "off">, work: () => void): () => void {
  const forget = () => {
    for (const going of GOINGS) page.off(going, gone);
  };
  const gone = () => {
    forget();
    work();
  };
  for (const going of GOINGS) page.on(going, gone);
  return forget;
}
