/*
 * Shows one of the profile's resumes as a PDF in the style that applies to it. The outer component
 * lists the examples, settles which one is shown and reports that key back to the sources. Canvas
 * then renders it, fetching the full result only when the listed one has no content. The outer
 * component resolves the style, so Canvas deals with a single example and its finished style.
 */
import { useEffect } from "react";
import { PdfView, SelectMenu, usePdfUrl, useStore } from "#kit";
import { resumeHasContent } from "#lib/resume/content";
import { isPresetPdfCopy } from "#lib/resume/results";
import { firstText } from "#lib/values";
import { previewExamples, type StylePreviewExample, shownExample } from "./examples";
import type { PreviewSources, ResumeStyleState } from "./styleInputs";

/** One of the profile's resumes in the style that is chosen now. */
export function StylePreview({ sources }: { sources: PreviewSources }) {
  const state = useStore(sources);
  const examples = previewExamples(state);
  const example = shownExample(examples, state.selectedPreviewExampleKey, state.kestrovaFocusedJobId);
  // A resume that arrives later doesn't take the place of the one that is looked at.
  const shownKey = example?.key ?? "";
  // Reported from an effect because it writes to the store this component reads, which must not
  // happen during render. Without an example the key is an empty string.
  useEffect(() => sources.selectPreviewExample(shownKey), [sources, shownKey]);

  return (
    <div className="flex min-h-100 min-w-0 flex-1 flex-col overflow-hidden rounded-l border border-line bg-window">
      <div className="flex min-h-13 items-center gap-3 border-line border-b bg-panel px-4 py-2">
        <span className="shrink-0 font-[520] text-muted">Preview example</span>
        {example ? (
          <SelectMenu
            ariaLabel="Preview example"
            value={example.key}
            options={examples.map(({ key, label, detail }) => ({
              value: key,
              label: `${label} — ${detail}`,
            }))}
            onChange={sources.selectPreviewExample}
            className="min-w-0 max-w-150 flex-1"
          />
        ) : (
          <span className="text-faint text-xs">
            No resumes yet for this profile. Generate one in Runs to preview styles here.
          </span>
        )}
      </div>
      {example ? (
        <Canvas sources={sources} example={example} style={state.styleOf(example.profile, example.result)} />
      ) : (
        <p className="m-auto p-6 text-center text-muted">
          Choose a generated resume above to preview your style changes.
        </p>
      )}
    </div>
  );
}

interface CanvasProps {
  sources: PreviewSources;
  example: StylePreviewExample;
  style: ResumeStyleState;
}

function Canvas({ sources, example, style }: CanvasProps) {
  const { key, rowId, profile, result } = example;
  // The key is a string made from content, so objects rebuilt with equal values give the same key,
  // while hiding a section or regenerating the resume gives a new one.
  const { url, hasFailed } = usePdfUrl(JSON.stringify([key, style, result.resumeJson]), async () => {
    // An uploaded PDF is sent as it is: no style changes it.
    if (isPresetPdfCopy(result)) return null;
    // The listed result may come without its content, and then it is loaded by row and profile. If
    // that has none either, null stands for no PDF.
    const full = resumeHasContent(result) ? result : await sources.loadFullResult(rowId, profile.id);
    if (!full || !resumeHasContent(full)) return null;
    // Imported only here, so the renderer is not loaded until there is a resume with content to
    // draw.
    const { renderResumePdf } = await import("../../rendering");
    const title = firstText(profile.fullName, profile.name, "resume");
    return renderResumePdf(
      full,
      title,
      style.selectedExportPreset,
      style.hiddenSections,
      style.styleOverrides,
    );
  });
  // A failed rendering replaces the viewer with an alert; until then the viewer stays mounted and
  // receives whatever URL there is.
  if (!hasFailed) return <PdfView url={url} title="Resume style preview" />;
  return (
    <p role="alert" className="m-auto p-6 text-center text-danger">
      Preview could not be generated for this run.
    </p>
  );
}
