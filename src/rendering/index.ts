/*
 * Turns a resume result into a PDF or DOCX blob in the layout that a preset names. Each format has
 * a table from preset to renderer, and both tables go through the same wrapper, which looks up the
 * renderer, removes hidden sections and hands on title and style overrides. The PDF path first
 * strips emoji from a copy of the resume, so the caller's result stays as it was.
 */
import type { ApplicationResult } from "#lib/records/applications";
import type { ExportPresetId, StyleOverrides } from "#lib/records/renderConfig";
import type { ResumeSectionKey } from "#lib/records/resume";
import { applyHiddenSections } from "#lib/resume/sections";
import { ownEntry } from "#lib/values";
import { renderClassicDocx, renderClassicPdf } from "./classic/render";
import {
  renderAuroraDocx,
  renderAuroraPdf,
  renderBeaconDocx,
  renderBeaconPdf,
  renderHarborDocx,
  renderHarborPdf,
  renderLedgerDocx,
  renderLedgerPdf,
  renderSummitDocx,
  renderSummitPdf,
} from "./editorial/render";
import { withoutEmojiDeep } from "./pdf/emoji";
import { type ClassicPresetId, classicPresetIds } from "./presets";

type Renderer = (result: ApplicationResult, title: string, overrides?: StyleOverrides) => Promise<Blob>;
type RendererTable = Record<ExportPresetId, Renderer>;

/**
 * The classic presets share one render function, so each id gets a small function that passes the
 * id in front of the usual arguments.
 */
function classicRenderers(
  render: (id: ClassicPresetId, ...args: Parameters<Renderer>) => Promise<Blob>,
): Record<ClassicPresetId, Renderer> {
  const renderers = classicPresetIds.map((id): [string, Renderer] => [id, (...args) => render(id, ...args)]);
  // The cast is needed because `Object.fromEntries` forgets which keys it was given; completeness
  // rests on `classicPresetIds`.
  return Object.fromEntries(renderers) as Record<ClassicPresetId, Renderer>;
}

/**
 * The `Record` type makes a preset without a renderer a compile error.
 */
const pdfRenderersByPreset: RendererTable = {
  ...classicRenderers(renderClassicPdf),
  aurora: renderAuroraPdf,
  beacon: renderBeaconPdf,
  harbor: renderHarborPdf,
  ledger: renderLedgerPdf,
  summit: renderSummitPdf,
};

const docxRenderersByPreset: RendererTable = {
  ...classicRenderers(renderClassicDocx),
  aurora: renderAuroraDocx,
  beacon: renderBeaconDocx,
  harbor: renderHarborDocx,
  ledger: renderLedgerDocx,
  summit: renderSummitDocx,
};

function resumeRenderer(table: RendererTable) {
  return async (
    result: ApplicationResult,
    title: string,
    preset: ExportPresetId = "default",
    hiddenSections?: readonly ResumeSectionKey[],
    overrides?: StyleOverrides,
  ): Promise<Blob> => {
    const render = ownEntry(table, preset);
    // Inside an async function this reaches the caller as a rejected promise, not as a synchronous
    // throw.
    if (!render) throw new Error(`There is no resume layout "${preset}".`);
    return render(applyHiddenSections(result, hiddenSections), title, overrides);
  };
}

/** The resume as a file, without the hidden sections. */
export const renderResumeDocx = resumeRenderer(docxRenderersByPreset);
/**
 * Not exported, so that callers in other modules get PDFs through `renderResumePdf` and its emoji
 * step.
 */
const renderPrintableResume = resumeRenderer(pdfRenderersByPreset);

/** As the DOCX, but without emoji. The title goes into the file's properties. */
export const renderResumePdf: typeof renderResumeDocx = (result, ...options) =>
  renderPrintableResume({ ...result, resumeJson: withoutEmojiDeep(result.resumeJson) }, ...options);
