import type { ReactNode } from "react";
import { Button, Clipped } from "#kit";
import type { Entry } from "./entries";
import { type EntryField, EntryTextField, FIELD_GRID_CLASS } from "./fields";

/** How an entry is told from the others. */
export interface EntryHead {
  title: string;
  details?: ReactNode;
  /** For the label of its button: "Engineer at Tide". */
  name: string;
  /** On the rail at the left. */
  mark: ReactNode;
}

export interface EntryItemProps {
  entry: Entry;
  head: EntryHead;
  fields: readonly EntryField[];
  isLast: boolean;
  onChange: (fields: Record<string, string>) => void;
  onRemove: () => void;
  /** Draws a field that is more than a text; undefined for the others. */
  drawField?: (field: EntryField, entry: Entry) => ReactNode | undefined;
}

export function EntryItem({
  entry,
  head: { title, details, name, mark },
  fields,
  isLast,
  onChange,
  onRemove,
  drawField,
}: EntryItemProps) {
  return (
    <li data-entry className="group flex scroll-mt-4 gap-4">
      <div className="flex flex-col items-center gap-2 max-sm:hidden">
        {mark}
        {!isLast && <span className="mb-2 w-px flex-1 bg-edge" />}
      </div>
      <div className="min-w-0 flex-1 pb-9 group-last:pb-0">
        <header className="mb-3.5 flex min-h-12 items-center gap-1">
          <div className="min-w-0 flex-1">
            <h3>
              <Clipped className="font-[600] text-[15px]">{title}</Clipped>
            </h3>
            {details && <div className="text-muted text-xs">{details}</div>}
          </div>
          <Button size="s" kind="quiet" aria-label={`Remove ${name}`} removesRow onClick={onRemove}>
            Remove
          </Button>
        </header>
        <div className={FIELD_GRID_CLASS}>
          {fields.map(
            (field) =>
              drawField?.(field, entry) ?? (
                <EntryTextField
                  key={field.key}
                  field={field}
                  value={entry[field.key] ?? ""}
                  onChange={(text) => onChange({ [field.key]: text })}
                />
              ),
          )}
        </div>
      </div>
    </li>
  );
}
