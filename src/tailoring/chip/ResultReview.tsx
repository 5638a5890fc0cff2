/*
 * Shows a result's resume and cover letter in a modal window, with buttons to edit them or keep
 * the resume as a preset. The content comes with the result or is loaded once the window is open;
 * it decides whether there is a letter tab, feeds the letter's preview and fills the form. The
 * form's opening state belongs to the parent, which hears of it through `onEdit`, so the window
 * can outlive a result that somebody else removes. Each preview ends in a PDF or in an offer to
 * download the file.
 */
import { Download, FileText, Pencil, TriangleAlert, X } from "lucide-react";
import { useEffect, useEffectEvent, useId, useState } from "react";
import {
  Button,
  Clipped,
  EmptyState,
  IconButton,
  ModalDialog,
  PdfView,
  TabPanel,
  Tabs,
  usePdfUrl,
  useStore,
} from "#kit";
import type { Edits } from "#lib/mergeEdits";
import { canAddProfilePresets } from "#lib/profiles/shares";
import type { ApplicationResult } from "#lib/records/applications";
import type { ResumeContent } from "#lib/records/resume";
import { resumeHasContent } from "#lib/resume/content";
import { isPresetPdfCopy } from "#lib/resume/results";
import { firstText, isFiniteNumber } from "#lib/values";
import { atsScoreTextColor } from "../score/advice";
import type { ChipInputs } from "../tailoringInputs";
import { ChipEditDialog } from "./ChipEditDialog";
import { type ChipActions, hasCoverLetter } from "./chipActions";
import type { ChipView } from "./chipView";
import { ProfileLine } from "./ResultChipCard";
import { ROUND_BUTTON_CLASS, SaveAsPreset } from "./SaveAsPreset";

/**
 * The resume has to stay first: without a letter, the list is cut to its first entry.
 */
const REVIEW_TABS = [
  { id: "resume", label: "Resume" },
  { id: "coverLetter", label: "Cover Letter" },
] as const;

export interface EditedResult {
  content: ResumeContent;
  /** As it was when the editing began. */
  result: ApplicationResult;
}

interface ResultReviewProps {
  chip: ChipView;
  result: ApplicationResult;
  /** Somebody has removed it, or its job or profile. */
  isGone: boolean;
  /** What the form for edits began with; null while it is closed. */
  edited: EditedResult | null;
  /**
   * Content opens the form, null closes it.
   */
  onEdit(content: ResumeContent | null): void;
  inputs: ChipInputs;
  actions: ChipActions;
  onClose(): void;
}

/** The result's content; one that came without is loaded, and held for as long as it is looked at. */
function useContent(result: ApplicationResult, actions: ChipActions): ResumeContent | undefined {
  const [loaded, setLoaded] = useState<ResumeContent>();
  const hasContent = resumeHasContent(result);
  // An effect event sees the `actions` of the latest render without being a dependency. As a plain
  // dependency, a new `actions` object on each render would load again and again.
  const load = useEffectEvent(async () => setLoaded((await actions.loadContent()) ?? undefined));
  // Loads on mounting and whenever the result loses its content, not when other parts of it
  // change. If loading brings nothing, `loaded` stays undefined and the review goes on without a
  // letter tab.
  useEffect(() => {
    if (!hasContent) void load();
  }, [hasContent]);
  // Content in the result itself goes first, so a newer version shows as soon as the result brings
  // it.
  return hasContent ? result.resumeJson : loaded;
}

/** The resume and its letter as they will be sent. */
export function ResultReview({
  chip,
  result,
  isGone,
  edited,
  onEdit,
  inputs,
  actions,
  onClose,
}: ResultReviewProps) {
  const { row, profile, profileName } = chip;
  const titleId = useId();
  const content = useContent(result, actions);
  const [chosenTab, setTab] = useState<"resume" | "coverLetter">("resume");
  const mayAddPresets = useStore(inputs.workspace, ({ clientId }) => canAddProfilePresets(profile, clientId));
  // The store names one profile whose preset is being saved, so the button is busy just in the
  // reviews of that profile.
  const isSavingPreset = useStore(
    inputs.workspace,
    (state) => state.presetLibrarySaveBusyProfileId === profile.id,
  );
  const tabs = hasCoverLetter(content) ? REVIEW_TABS : REVIEW_TABS.slice(0, 1);
  // The choice is kept but not followed while there is no letter. If the letter is open and an
  // edit empties it, the resume shows instead of a tab that is no longer listed.
  const tab = tabs.length > 1 ? chosenTab : "resume";
  const isBuilding = chip.state === "building";

  // Passes the `generatedAt` of the result the form began with. The one on display may come from a
  // later run by now, and its time would not fit the edits.
  const saveEdits = async (edits: Edits<ResumeContent>) => {
    const isSaved = await actions.saveEdits(edits, edited?.result.generatedAt);
    // A failed save leaves the tab as it is; the answer goes back to the dialog, which then stays
    // open.
    if (isSaved) setTab("resume");
    return isSaved;
  };

  // If the content isn't there yet, the edit button asks for it again, now with a message; should
  // that bring null, the form just stays closed. The form's name includes `generatedAt`, so a new
  // run's result doesn't pick up the draft of the one before. The suggested tag is the job's
  // title, else the file name without its last ending: `a.b.pdf` gives `a.b`. A PDF copy of a
  // preset gets neither button.
  return (
    <ModalDialog
      open
      onClose={onClose}
      ariaLabelledBy={titleId}
      className="flex h-[calc(100vh-var(--title-bar)-48px)] w-240 flex-col overflow-hidden"
    >
      <header className="flex min-h-17 flex-wrap items-center gap-x-4 gap-y-2 border-line border-b px-6 py-3">
        {isFiniteNumber(result.atsScore) && (
          <p className="text-center text-[11px] text-faint leading-tight">
            <span
              className="block font-bold text-l tabular-nums"
              style={{ color: atsScoreTextColor(result.atsScore) }}
            >
              {result.atsScore}
            </span>
            ATS
          </p>
        )}
        <div className="min-w-0 flex-1 basis-40">
          <h2 id={titleId} className="font-semibold text-m">
            <Clipped>
              {tab === "resume" ? chip.fileName : chip.letterFileName}
              {isBuilding && ` • ${profileName}`}
            </Clipped>
          </h2>
          {isBuilding && <ProfileLine chip={chip} fallback="Profile" />}
        </div>
        <Tabs label="Documents" tabs={tabs} active={tab} onChange={setTab} />
        <IconButton label="Close review" icon={<X />} size="s" onClick={onClose} className="-mr-2" />
      </header>
      <TabPanel tab={tab} className="relative flex min-h-0 flex-1 flex-col bg-window">
        {tab === "coverLetter" && content ? (
          <LetterPreview chip={chip} content={content} actions={actions} />
        ) : (
          <ResumePreview chip={chip} result={result} actions={actions} />
        )}
        {!isPresetPdfCopy(result) && (
          <div className="absolute right-7 bottom-5 flex gap-3">
            <IconButton
              kind="primary"
              size="l"
              label="Edit resume and cover letter"
              icon={<Pencil />}
              onClick={async () =>
                onEdit(content ?? (await actions.loadContent("Resume data is still syncing")))
              }
              className={ROUND_BUTTON_CLASS}
            />
            {tab === "resume" && mayAddPresets && (
              <SaveAsPreset
                isSaving={isSavingPreset}
                suggestedTag={firstText(row.jobTitle, chip.cleanFileName.replace(/\.\w+$/, ""))}
                onSave={(tag) => inputs.results.saveChipResumeToPresetLibrary(row.id, profile.id, tag)}
              />
            )}
          </div>
        )}
      </TabPanel>
      {edited && (
        <ChipEditDialog
          name={`resume ${row.id} ${profile.id} ${edited.result.generatedAt}`}
          content={edited.content}
          isGone={isGone}
          onSave={saveEdits}
          onClose={() => onEdit(null)}
        />
      )}
    </ModalDialog>
  );
}

type PreviewProps = Pick<ResultReviewProps, "chip" | "actions">;

function ResumePreview({ chip, result, actions }: PreviewProps & { result: ApplicationResult }) {
  if (chip.format === "docx") {
    return <NoPreview title="DOCX preview not supported in-app" onDownload={actions.downloadResume} />;
  }
  // A stored document is told apart by its id. Without one, the content and its render settings
  // are written out as text, so that a change in either makes a new preview. The text only marks
  // the version; `loadResumePreview` gets the document.
  const { documentAssetId, resumeJson, renderConfig } = result;
  return (
    <PdfPreview
      title="Resume preview"
      source={documentAssetId ?? JSON.stringify([resumeJson, renderConfig])}
      load={actions.loadResumePreview}
      loading="Loading preview..."
      failure="Could not load this resume preview."
      onDownload={actions.downloadResume}
    />
  );
}

function LetterPreview({ chip, content, actions }: PreviewProps & { content: ResumeContent }) {
  if (chip.format === "docx") {
    return (
      <NoPreview
        title="DOCX cover letter preview not supported in-app"
        onDownload={actions.downloadCoverLetter}
      />
    );
  }
  // The letter is rendered from the content, so `source` has to name all that goes into it, the
  // layout included. The `load` function is a new one on each render and can't tell whether
  // anything changed.
  return (
    <PdfPreview
      title="Cover letter preview"
      source={JSON.stringify([content, chip.layout])}
      load={() => actions.renderLetter(content)}
      loading="Loading cover letter preview..."
      failure="Could not load this cover letter preview."
      onDownload={actions.downloadCoverLetter}
    />
  );
}

interface PdfPreviewProps {
  title: string;
  /** What the document is made of: it is made anew when that changes. */
  source: string;
  load(): Promise<Blob | null>;
  loading: string;
  failure: string;
  onDownload(): void;
}

/**
 * Until there is a URL, the viewer shows `loading`. After a failure the download is still offered
 * in its place.
 */
function PdfPreview({ title, source, load, loading, failure, onDownload }: PdfPreviewProps) {
  const { url, hasFailed } = usePdfUrl(source, load);
  if (hasFailed) return <NoPreview title={failure} onDownload={onDownload} hasFailed />;
  return <PdfView url={url} title={title} loading={loading} />;
}

/**
 * Serves two cases: a format that can't be shown here, and a preview that failed. `hasFailed`
 * changes the icon and the wording of the button, not what the button does.
 */
function NoPreview({
  title,
  onDownload,
  hasFailed,
}: {
  title: string;
  onDownload(): void;
  hasFailed?: boolean;
}) {
  return (
    <EmptyState
      icon={hasFailed ? <TriangleAlert className="text-danger" /> : <FileText />}
      title={title}
      action={
        <Button icon={<Download />} onClick={onDownload}>
          {hasFailed ? "Try download" : "Download to view"}
        </Button>
      }
      className="m-auto"
    />
  );
}
