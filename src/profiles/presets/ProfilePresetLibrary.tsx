/*
 * Lists the preset resumes of a profile and lets those with the rights upload, view and remove
 * them. The list lives in the presets store of the profiles context, and the components here keep
 * just what belongs to the screen: a loading flag, the preset in view and the tag being typed.
 * Mounting asks the store to fetch; uploads and removals go to the store as well, and what it then
 * holds is what gets drawn.
 */
import { Eye, FileStack, FileText, Trash2, Upload } from "lucide-react";
import { type FormEvent, useEffect, useRef, useState } from "react";
import {
  Button,
  Clipped,
  classNames,
  ErrorState,
  Field,
  IconButton,
  SkeletonText,
  TEXT_INPUT_CLASS,
  TextInput,
  useStore,
} from "#kit";
import { counted } from "#lib/counted";
import { canAddProfilePresets, canRemoveProfilePresets } from "#lib/profiles/shares";
import type { PresetResume, ResumeProfile } from "#lib/records/profiles";
import { ownEntry } from "#lib/values";
import { useProfiles } from "../context";
import { ProfileSection } from "../editor/ProfileSection";
import { PresetPdfPreviewDialog } from "./PresetPdfPreviewDialog";

/**
 * A positive result puts b first: with uploads at 100 for a and 200 for b it is 100, so the later
 * b leads. Equal times give 0, which lets the file name decide and keeps the order steady.
 */
const newestFirst = (a: PresetResume, b: PresetResume) =>
  b.uploadedAt - a.uploadedAt || a.fileName.localeCompare(b.fileName);

/** Finished resumes that can stand in for a tailored one. They are saved at once, and not with the profile. */
export function ProfilePresetLibrary({ profile }: { profile: ResumeProfile }) {
  const { presets: library, workspace } = useProfiles();
  const { clientId } = useStore(workspace);
  // Undefined means that the presets were not listed yet, which is not the same as an empty list.
  // The rendering below depends on that difference.
  const presets = useStore(library, (state) => ownEntry(state.presetsByProfileId, profile.id));
  // Is also the request to load: it starts true so that mounting fetches, and Retry sets it to
  // true again to make the effect run once more.
  const [isLoading, setLoading] = useState(true);
  // Holds the preset itself and not its position, so the open preview does not change when the
  // list is sorted anew or gets longer.
  const [viewed, view] = useState<PresetResume | null>(null);
  // Decides on the upload form and the description. Removal has a check of its own on the rows, so
  // the one right does not imply the other.
  const canAdd = canAddProfilePresets(profile, clientId);

  useEffect(() => {
    // The flag is cleared on success and on failure alike. Which of them it was shows in the
    // store: if there is still no list once loading has ended, the error with its Retry appears.
    if (isLoading) void library.fetchProfilePresets(profile.id).finally(() => setLoading(false));
  }, [library, profile.id, isLoading]);

  // Without a list there is a skeleton while loading and an error after it; with one, the count
  // and the rows show even during a fetch. Sorting uses toSorted, which makes a copy, because the
  // array belongs to the store and must not be reordered in place.
  return (
    <ProfileSection
      title="Preset resumes"
      icon={FileStack}
      description={
        canAdd
          ? "Upload tagged PDF resumes for this profile. These are suggested later from staged chips using ATS score ranking."
          : "Preset resumes shared with your team for this profile. You can use them from Kestrova; uploading requires apply, edit, or preset permissions."
      }
    >
      {canAdd && <PresetUpload profileId={profile.id} />}
      {!presets && isLoading && <SkeletonText lines={3} />}
      {!presets && !isLoading && (
        <ErrorState title="Failed to load preset resumes." onRetry={() => setLoading(true)} />
      )}
      {presets && <p className="mb-2 text-faint text-xs">{counted(presets.length, "preset")} in library</p>}
      {presets?.length === 0 && (
        <p className="rounded-l border border-edge border-dashed p-6 text-center text-muted">
          No preset PDFs uploaded yet.
        </p>
      )}
      <ul className="flex flex-col gap-2">
        {presets?.toSorted(newestFirst).map((preset) => (
          <li key={preset.id} className="flex items-center gap-1 rounded-m bg-surface py-2.5 pr-2.5 pl-4">
            <FileText className="mr-2 text-muted" />
            <div className="min-w-0 flex-1">
              <Clipped className="font-[550]">{preset.fileName}</Clipped>
              <Clipped className="text-muted text-xs">Tag: {preset.tag || "General"}</Clipped>
            </div>
            <IconButton
              label={`View ${preset.fileName}`}
              tooltip="View PDF"
              icon={<Eye />}
              onClick={() => view(preset)}
            />
            {canRemoveProfilePresets(profile, clientId) && (
              <IconButton
                label="Remove preset resume"
                icon={<Trash2 />}
                removesRow
                onClick={() => library.removePresetResume(profile.id, preset.id)}
              />
            )}
          </li>
        ))}
      </ul>
      {viewed && <PresetPdfPreviewDialog profileId={profile.id} preset={viewed} onClose={() => view(null)} />}
    </ProfileSection>
  );
}

function PresetUpload({ profileId }: { profileId: string }) {
  const { presets: library } = useProfiles();
  // The store names the one profile that is being uploaded to, so an upload for another profile
  // does not make this button busy.
  const isBusy = useStore(library, (state) => state.presetUploadBusyProfileId === profileId);
  // The same word that the list shows for a preset with an empty tag.
  const [tag, setTag] = useState("General");
  // The browser keeps the chosen file of a file input, so it is read and cleared through this ref
  // and not through state.
  const chooser = useRef<HTMLInputElement>(null);
  const upload = async (submit: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    submit.preventDefault();
    const file = chooser.current?.files?.[0];
    // Submitting without a file uploads nothing and leads the person to the input that is still
    // empty.
    if (!file) return chooser.current?.focus();
    await library.uploadPresetResume(profileId, file, tag);
    // The form may be gone by the time the upload ends, hence the second look at the ref. Clearing
    // the input keeps the next submit from sending the same file again; the tag stays for a
    // further upload. If the upload rejects, this line is not reached and the file remains chosen.
    if (chooser.current) chooser.current.value = "";
  };

  return (
    <form onSubmit={upload} className="mb-6 flex flex-wrap items-end gap-3">
      <Field label="Tag" className="flex-1 basis-48">
        <TextInput
          value={tag}
          placeholder="e.g. backend, pm, english"
          onChange={({ target }) => setTag(target.value)}
        />
      </Field>
      <Field label="PDF file" className="flex-2 basis-64">
        <input
          ref={chooser}
          type="file"
          accept="application/pdf,.pdf"
          className={classNames(
            TEXT_INPUT_CLASS,
            "h-control p-0! text-muted! file:mr-3 file:h-full file:bg-hover file:px-3 file:font-[550] file:text-text",
          )}
        />
      </Field>
      <Button type="submit" icon={<Upload />} busy={isBusy}>
        {isBusy ? "Uploading..." : "Upload preset"}
      </Button>
    </form>
  );
}
