import type { ApplicationResult } from "../lib/records/applications";
import type { ExportPresetId, StyleOverrides } from "../lib/records/renderConfig";
import type { ResumeSectionKey } from "../lib/records/resume";
import { applyHiddenSections } from "../lib/resume/sections";
import { renderClassicPdf } from "./classic/render";
import {
  renderAuroraPdf,
  renderBeaconPdf,
  renderHarborPdf,
  renderLedgerPdf,
  renderSummitPdf,
} from "./editorial/render";
import { classicPresetIds } from "./presets";

type Renderer = (result: ApplicationResult, title: string, overrides?: StyleOverrides) => Promise<Blob>;

const classicRenderers = (render: (id: ExportPresetId, ...args: Parameters<Renderer>) => Promise<Blob>) =>
  Object.fromEntries(
    classicPresetIds.map((id): [string, Renderer] => [id, (...args) => render(id, ...args)]),
  );

const pdfRenderersByPreset: Record<string, Renderer> = {
  ...classicRenderers(renderClassicPdf),
  aurora: renderAuroraPdf,
  beacon: renderBeaconPdf,
  harbor: renderHarborPdf,
  ledger: renderLedgerPdf,
  summit: renderSummitPdf,
};

export async function renderResumePdf(
  result: ApplicationResult,
  title: string,
  preset: ExportPresetId = "default",
  hiddenSections?: readonly ResumeSectionKey[],
  overrides?: StyleOverrides,
): Promise<Blob> {
  return pdfRenderersByPreset[preset](applyHiddenSections(result, hiddenSections), title, overrides);
}
