import { LayoutGrid, X } from "lucide-react";
import { CheckboxControl, classNames, IconButton, SidePanel, useLayer } from "#kit";
import type { AnalyticsWidgetDef } from "./widgetCatalog";

interface WidgetsPanelProps {
  widgets: readonly AnalyticsWidgetDef[];
  activeWidgetIds: readonly string[];
  onToggle(id: string, isOn: boolean): void;
  onClose(): void;
}

export function WidgetsPanel({ widgets, activeWidgetIds, onToggle, onClose }: WidgetsPanelProps) {
  useLayer(true, onClose);
  return (
    <SidePanel
      aria-label="Dashboard widgets"
      className="absolute inset-y-0 right-0 z-20 flex w-95 max-w-full animate-enter-right flex-col border-line border-t border-l bg-raised shadow-float"
    >
      <header className="flex items-center gap-3 py-3 pr-3 pl-4.5">
        <LayoutGrid className="text-muted" />
        <div className="min-w-0 flex-1">
          <h2 className="font-semibold text-[15px]">Widgets</h2>
          <p className="text-faint text-xs tabular-nums">
            {`${activeWidgetIds.length} of ${widgets.length} visible on the board`}
          </p>
        </div>
        <IconButton label="Close widgets panel" icon={<X />} onClick={onClose} />
      </header>
      <div className="flex min-h-0 flex-col gap-1 overflow-y-auto px-2 pb-18">
        {widgets.map(({ id, title, description }) => {
          const isOn = activeWidgetIds.includes(id);
          return (
            // biome-ignore lint/a11y/noLabelWithoutControl: the check box is inside
            <label
              key={id}
              className={classNames(
                "flex cursor-pointer items-start gap-3 rounded-m p-2.5 hover:bg-hover",
                isOn && "bg-accent/6",
              )}
            >
              <CheckboxControl
                checked={isOn}
                ariaLabel={`Show ${title}`}
                onChange={(on) => onToggle(id, on)}
              />
              <span className="min-w-0">
                <span className="block font-[550]">{title}</span>
                {description && <span className="block text-muted text-xs leading-snug">{description}</span>}
              </span>
            </label>
          );
        })}
      </div>
    </SidePanel>
  );
}
