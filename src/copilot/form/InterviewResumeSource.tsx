/*
 * Offers the resume text for editing and, in the dock, a PDF preview above it. The text goes
 * through the form store in each layout, so the inline field and the dock edit the same value. The
 * preview is loaded separately and kept in local state: a missing value means loading, and
 * otherwise it holds either a PDF or an error to show. Editing the text does not change the
 * preview.
 */
import { RotateCw } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { Button, Field, PdfView, Spinner, TextArea, usePdfUrl, useStore } from "#kit";
import type { RegisteredInterview } from "#lib/records/interviews";
import { hasRealResume, needsManualCopilotPrep } from "#lib/resume/content";
import type { Copilot } from "../copilot";

type Preview = { pdf: Blob } | { error: string };

async function loadPreview(
  { inputs, bridge }: Copilot,
  { rowId, profileId, resumeJson }: RegisteredInterview,
): Promise<Preview> {
  // Failures come back as error values, so the effect below needs no catch of its own. The
  // application result is loaded before the export is asked for, and the export gets the
  // interview's own resume as a fallback.
  try {
    // The resume that the interview brings along serves in its place.
    await inputs.resumes.loadApplicationResult(rowId, profileId).catch(() => null);
    const path = await inputs.resumes.ensureExportFile(rowId, profileId, {
      forcePdf: true,
      fallbackResumeJson: resumeJson,
    });
    // Without a path the message depends on whether the interview carries real resume content,
    // since only then is there text to point to.
    if (!path) {
      return {
        error: hasRealResume({ resumeJson })
          ? "No PDF on disk yet. Showing resume text below - run generation in Kestrova for a PDF export."
          : "No resume PDF for this application. Generate a resume in Kestrova first.",
      };
    }
    // The ending is checked without regard to case: "cv.PDF" passes, while "cv.docx" gives the
    // message.
    if (!/\.pdf$/i.test(path))
      return { error: "Only PDF resumes can be previewed here. Re-export as PDF from Kestrova." };
    // The page's content policy lets a frame show only what the page holds itself.
    const bytes = (await bridge.fileExists?.(path)) && (await bridge.readFile?.(path));
    return bytes ? { pdf: new Blob([bytes.slice()]) } : { error: "PDF file is not available on disk yet." };
  } catch {
    return { error: "Failed to load resume preview." };
  }
}

function ResumePreview({
  copilot,
  interview,
  disabled,
}: {
  copilot: Copilot;
  interview: RegisteredInterview;
  disabled: boolean;
}) {
  const [preview, setPreview] = useState<Preview | null>(null);
  // As an effect event this reads the current copilot and interview without making them
  // dependencies, so a new object for the same interview does not start another load.
  const load = useEffectEvent(() => loadPreview(copilot, interview));
  useEffect(() => {
    // Clearing the preview is what starts a load, both on mount and when the retry button sets it
    // back to null.
    if (preview) return;
    // A load that ends after the component has gone is ignored, so a late result is not written to
    // it.
    let isWanted = true;
    void load().then((loaded) => isWanted && setPreview(loaded));
    return () => {
      isWanted = false;
    };
  }, [preview]);

  const error = preview && "error" in preview ? preview.error : null;
  const { url } = usePdfUrl(preview, async () => (preview && "pdf" in preview ? preview.pdf : null));

  if (url) {
    return (
      <div className="flex min-h-72 flex-3 overflow-hidden rounded-m bg-surface">
        <PdfView url={url} title="Resume PDF preview" />
      </div>
    );
  }
  return (
    <div
      role="status"
      className="flex min-h-40 flex-3 flex-col items-center justify-center gap-3 rounded-m bg-surface p-6 text-center text-muted"
    >
      {!error && <Spinner />}
      {error ?? "Preparing PDF preview…"}
      {error && (
        <Button
          size="s"
          icon={<RotateCw />}
          disabled={disabled}
          onClick={() => setPreview(null)}
          className="bg-hover!"
        >
          Retry PDF
        </Button>
      )}
    </div>
  );
}

/** The resume as the assistant gets it: in the form as text, in the dock beside it also as the PDF that was sent. */
export function InterviewResumeSource({
  copilot,
  variant,
}: {
  copilot: Copilot;
  variant: "inline" | "column";
}) {
  const interview = useStore(copilot.activeInterview);
  const value = useStore(copilot.state.form, (form) => form.candidateProfileText);
  const disabled = useStore(copilot.assistantBusy);
  const isManual = needsManualCopilotPrep(interview);
  // The three layouts spread these same props and differ only in size, caption and placeholder.
  const text = {
    value,
    disabled,
    onChange: (event: { target: { value: string } }) =>
      copilot.form.set({ candidateProfileText: event.target.value }),
  };
  const caption = isManual
    ? "Paste the full resume text for this interview."
    : "Paste the candidate resume text.";

  if (variant === "inline") {
    return (
      <Field label={caption}>
        <TextArea {...text} rows={8} placeholder="Paste the candidate resume text" className="max-h-72" />
      </Field>
    );
  }
  // With no interview, or one filled in by hand, there is no PDF to look for and the field takes
  // up the dock.
  if (isManual || !interview) {
    return (
      <Field label={caption}>
        <TextArea {...text} rows={18} placeholder="Paste resume: summary, experience, skills, education…" />
      </Field>
    );
  }
  // The key drops the old preview when the interview, its row or its profile changes. Without it
  // the former PDF would stay, because the effect does not load while a preview is held.
  return (
    <>
      <ResumePreview
        key={`${interview.id}:${interview.rowId}:${interview.profileId}`}
        copilot={copilot}
        interview={interview}
        disabled={disabled}
      />
      <Field label="Resume text">
        <TextArea
          {...text}
          rows={6}
          placeholder="Edit the candidate resume text the assistant should use."
          className="max-h-52"
        />
      </Field>
    </>
  );
}
