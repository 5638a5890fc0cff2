/*
 * Turns a stored application result and a preset id into a finished file, either PDF or Word. Both
 * paths first settle theme and layout in resolveLook, so the same preset and overrides shape both
 * formats, and then pass the prepared content to their own builder. When there is nothing to
 * export, prepareResumeForExport throws and the returned promise rejects.
 */
import type { ApplicationResult } from "#lib/records/applications";
import type { StyleOverrides } from "#lib/records/renderConfig";
import { prepareResumeForExport } from "../document";
import { buildDocxBlob, evenMargins, PAGE_SIZE } from "../docx/blocks";
import { exportPdfBlob } from "../pdf/writer";
import { DEFAULT_CLASSIC_THEME, exportPresetCatalog, isClassicPreset } from "../presets";
import { applyStyleOverrides } from "../styleOverrides";
import { buildClassicDocx } from "./docx";
import { buildClassicPdf } from "./pdf";

/** In twips. Those of the PDF, so that a resume of one page has one here too. */
const USUAL_MARGIN = 800;

function resolveLook(preset: string, overrides?: StyleOverrides) {
  // An id that is not a classic preset gets the default theme instead of an error; the overrides
  // still apply to it.
  const theme = isClassicPreset(preset) ? exportPresetCatalog[preset] : DEFAULT_CLASSIC_THEME;
  return applyStyleOverrides(theme, overrides);
}

export async function renderClassicPdf(
  preset: string,
  result: ApplicationResult,
  title: string,
  overrides?: StyleOverrides,
): Promise<Blob> {
  const { theme, layout } = resolveLook(preset, overrides);
  return exportPdfBlob(await buildClassicPdf(prepareResumeForExport(result), title, theme, layout));
}

export async function renderClassicDocx(
  preset: string,
  result: ApplicationResult,
  _title: string,
  overrides?: StyleOverrides,
): Promise<Blob> {
  const { theme, layout } = resolveLook(preset, overrides);
  // A marginScale of 1.25 makes 1000 twips on each side, and the children get the page width less
  // 2000.
  const margin = Math.round(USUAL_MARGIN * layout.marginScale);
  // Word counts font sizes in half-points, so a body of 10.5 pt becomes 21. Rounding keeps the
  // number whole.
  return buildDocxBlob({
    font: theme.docxFont,
    size: Math.round(theme.bodySizePt * 2),
    margins: evenMargins(margin),
    children: buildClassicDocx(prepareResumeForExport(result), theme, layout, PAGE_SIZE.width - 2 * margin),
  });
}
