import type { ApplicationResult } from "../../lib/records/applications";
import type { StyleOverrides } from "../../lib/records/renderConfig";
import { prepareResumeForExport } from "../document";
import { exportPdfBlob } from "../pdf/writer";
import { DEFAULT_CLASSIC_THEME, exportPresetCatalog, isClassicPreset } from "../presets";
import { applyStyleOverrides } from "../styleOverrides";
import { buildClassicPdf } from "./pdf";

function resolveLook(preset: string, overrides?: StyleOverrides) {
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
