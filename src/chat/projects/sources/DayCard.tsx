/*
 * Shows one journal day of a project: the materials that fall on the chosen day, then a form for
 * adding a note or a file to it. The day comes from the sources.journal store, so choosing another
 * day there changes both the cards and the form. The form keeps nothing of its own: typing and
 * menu choices are patched into stores under sources, and saving calls back into sources, which
 * reads them from there.
 */
import { Upload } from "lucide-react";
import { Button, FileChooser, SelectMenu, TextArea, TextInput, useStore } from "#kit";
import { truncatePreview } from "#lib/chat/previews";
import { JOURNAL_ENTRY_TYPES, MATERIAL_ROLE_OPTIONS, PROJECT_MAX_TITLE_CHARS } from "#lib/projects";
import type { MaterialRole, ProjectMaterial } from "#lib/records/projects";
import { patchStore } from "#lib/store";
import { ACCEPTED_FILES } from "../model/files";
import { dayKeyLabel, materialsOnDay } from "../model/journal";
import { isSystemMaterial } from "../model/materialGroups";
import { useProjectsPage } from "../page/projectsPage";
import { MaterialCard } from "./MaterialCard";

const CAPTION_CLASS = "font-[560] text-faint text-xs";

export function DayCard({ materials }: { materials: readonly ProjectMaterial[] }) {
  const { sources } = useProjectsPage();
  const dayKey = useStore(sources.journal, (journal) => journal.dayKey);
  // The caller hands over the whole project's list, and narrowing it to the day happens here on
  // each render.
  const ofDay = materialsOnDay(materials, dayKey);
  // Both lists keep the order of the day's materials. With three materials of which one is a
  // system material, resources holds one and entries two. The empty note looks at entries alone,
  // so a day with nothing but resources still shows it.
  const [resources, entries] = [
    ofDay.filter(isSystemMaterial),
    ofDay.filter((one) => !isSystemMaterial(one)),
  ];
  // The heading already names the day, so the cards are made without showsDay.
  const card = (material: ProjectMaterial) => <MaterialCard key={material.id} material={material} />;
  return (
    <section className="flex min-w-0 max-w-200 flex-col gap-3">
      <h3 className="font-semibold text-l tabular-nums">{dayKeyLabel(dayKey, sources.todayKey)}</h3>
      {resources.length > 0 && (
        <div className="flex flex-col gap-3 border-line border-b pb-3">
          <h4 className={CAPTION_CLASS}>Resources on this day</h4>
          {resources.map(card)}
        </div>
      )}
      {entries.map(card)}
      {entries.length === 0 && (
        <p className="text-muted">No journal entries for this day. Add notes, files, or updates below.</p>
      )}
      <EntryForm dayKey={dayKey} />
    </section>
  );
}

function EntryForm({ dayKey }: { dayKey: string }) {
  const page = useProjectsPage();
  const { sources } = page;
  // A store inside a store: sources.entry holds the current entry, which is itself a store with
  // the title and content. Subscribing to both redraws the form when the text changes and also
  // when another entry takes its place.
  const entry = useStore(sources.entry);
  const { title, content } = useStore(entry);
  const { type, materialRole } = useStore(sources.entryKind);
  const busy = useStore(page.busy);
  // Compared by identity, not by text: the fields lock only while the very entry on screen is the
  // sent one. Once sources.entry holds a different store, they open again, even if the text is
  // equal.
  const isSent = useStore(sources.sentEntry) === entry;
  // An empty string means no upload is running; otherwise the text stands, shortened, in the
  // button's label. The chooser takes the first file only, and a choice without a file does
  // nothing.
  const uploading = useStore(sources.uploading);
  return (
    <>
      <h4 className={`${CAPTION_CLASS} mt-3`}>Add to this day</h4>
      <div className="grid grid-cols-2 gap-3">
        <SelectMenu
          ariaLabel="Entry kind"
          value={type}
          options={JOURNAL_ENTRY_TYPES}
          onChange={(type) => patchStore(sources.entryKind, { type })}
        />
        <SelectMenu
          ariaLabel="Entry role"
          title="Canonical entries always inform chat; revision supersedes linked source in search."
          value={materialRole}
          options={MATERIAL_ROLE_OPTIONS}
          onChange={(role) => patchStore(sources.entryKind, { materialRole: role as MaterialRole })}
        />
      </div>
      <TextInput
        aria-label="Entry title"
        placeholder="Title (optional)"
        value={title}
        disabled={isSent}
        maxLength={PROJECT_MAX_TITLE_CHARS}
        onChange={(event) => patchStore(entry, { title: event.target.value })}
      />
      <TextArea
        aria-label="Entry content"
        placeholder="Meeting notes, ticket, diff, requirements…"
        value={content}
        disabled={isSent}
        onChange={(event) => patchStore(entry, { content: event.target.value })}
        className="max-h-100"
      />
      <Button kind="primary" disabled={busy} onClick={sources.saveEntry} className="self-start">
        {`Save to ${dayKey}`}
      </Button>
      <h4 className={`${CAPTION_CLASS} mt-3`}>Upload PDF or image</h4>
      <FileChooser accept={ACCEPTED_FILES} onChoose={([file]) => file && sources.uploadFile(file)}>
        {(open) => (
          <Button
            icon={<Upload />}
            busy={uploading !== ""}
            disabled={busy || !page.isConnected}
            onClick={open}
            className="self-start"
          >
            {uploading ? `Uploading “${truncatePreview(uploading)}”…` : `Choose file for ${dayKey}`}
          </Button>
        )}
      </FileChooser>
    </>
  );
}
