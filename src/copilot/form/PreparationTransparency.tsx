/*
 * Reports what went into a preparation and what came out of it, without showing the raw texts.
 * Sources and prepared memory go through the same list component, which turns each item's status
 * into a coloured chip. The data comes in whole from the caller, so nothing is loaded or stored
 * here.
 */
import { Chip, type ChipTone } from "#kit";
import { prepItemStatus } from "#lib/assistant/snapshot";
import type { PreparationDetails, PrepItem } from "#lib/records/assistant";
import { ownEntry } from "#lib/values";

const STATUS_TONES: Readonly<Record<string, ChipTone>> = {
  ready: "success",
  included: "success",
  planned: "accent",
  empty: "warning",
  missing: "warning",
};

/**
 * A status missing from the table gets the plain tone, so a new one still shows its text.
 */
const prepItemStatusClass = (item: PrepItem): ChipTone =>
  ownEntry(STATUS_TONES, prepItemStatus(item)) ?? "plain";

function PrepItemList({ title, items }: { title: string; items: readonly PrepItem[] }) {
  // Items without a label are removed before the count, so a list made up only of such items shows
  // no heading either.
  const labelled = items.filter(({ label }) => label);
  if (labelled.length === 0) return null;
  return (
    <div className="min-w-0">
      <h3 className="font-[560] text-faint text-xs">{title}</h3>
      <ul className="divide-y divide-line">
        {labelled.map((item) => (
          <li key={`${item.key}:${item.label}`} className="flex items-center gap-3 py-2">
            <div className="min-w-0 flex-1">
              <p>{item.label}</p>
              {item.detail && <p className="text-faint text-xs">{item.detail}</p>}
            </div>
            <Chip tone={prepItemStatusClass(item)}>{prepItemStatus(item)}</Chip>
          </li>
        ))}
      </ul>
    </div>
  );
}

export function PreparationTransparency({ details }: { details: PreparationDetails }) {
  // The lists may be absent from the details; the defaults let the code below treat them as empty.
  const { phase, provider, inputChars, inputs = [], outputs = [], notes = [] } = details;
  // Empty notes are removed before the first two are taken: of "", "a", "b" and "c", the notes "a"
  // and "b" are shown. In any phase but "output" the text reads "Preparing".
  return (
    <section aria-label="Preparation transparency" className="rounded-m border border-line p-4">
      <header className="flex flex-wrap items-center gap-2">
        <h2 className="mr-auto font-[620] text-[15px]">Preparation transparency</h2>
        {provider?.trim() && <Chip>{provider}</Chip>}
        {inputChars > 0 && <Chip>{inputChars.toLocaleString("en-US")} input chars</Chip>}
      </header>
      <p className="mt-1 text-muted text-xs">
        {phase === "output" ? "Prepared" : "Preparing"} interview memory from the available sources. Raw
        resume and job text are not shown here.
      </p>
      <div className="mt-4 grid gap-x-8 gap-y-4 @2xl:grid-cols-2">
        <PrepItemList title="Sources" items={inputs} />
        <PrepItemList title="Prepared memory" items={outputs} />
      </div>
      {notes
        .filter(Boolean)
        .slice(0, 2)
        .map((note) => (
          <p key={note} className="mt-1.5 text-faint text-xs">
            {note}
          </p>
        ))}
    </section>
  );
}
