/*
 * Gives panel components a shared props shape, which joins the copilot context with the few
 * members listed here, together with one cell style and a heading whose children must be a plain
 * string.
 */
import type { Captures } from "../../captures/captures";
import type { CopilotContext } from "../../context";
import type { Shortcuts } from "../../shortcuts/shortcuts";
import type { Assistant } from "../assistant";

export interface PanelProps {
  copilot: CopilotContext & {
    assistant: Assistant;
    captures: Captures;
    shortcuts: Shortcuts;
    form: { set(values: { manualExtraContext: string }): void };
    session: { toggleStealth(): void };
  };
}

export const CELL_CLASS = "flex min-h-0 min-w-0 flex-col gap-2 rounded-m bg-surface/60 p-3 light:bg-surface";

export function CellLabel({ children }: { children: string }) {
  return <h3 className="font-[560] text-muted text-xs">{children}</h3>;
}
