import type { Copilot } from "../../copilot";

export interface PanelProps {
  copilot: Copilot;
}

export const CELL_CLASS = "flex min-h-0 min-w-0 flex-col gap-2 rounded-m bg-surface/60 p-3 light:bg-surface";

export function CellLabel({ children }: { children: string }) {
  return <h3 className="font-[560] text-muted text-xs">{children}</h3>;
}
