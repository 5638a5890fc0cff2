import type { RenderConfig } from "#lib/records/renderConfig";
import type { GenerationStatus, PromptSelectionMode } from "#lib/records/tailoring";
import type { Store } from "../../frame/store";

/** One attempt to tailor a resume. Its result is kept with the job. */
export interface StoredGeneration {
  id: string;
  orgId: string;
  /** Who started it, and pays. */
  clientId: string;
  jobId: string;
  profileId: string;
  promptSelectionMode: PromptSelectionMode;
  manualPresetId: string;
  renderConfig: RenderConfig;
  /** The first was charged, on this day. The others are of starts that joined it. */
  creditKeys: string[];
  creditDay: string;
  /** Tells what the chip held at the start, which nobody else may have changed when the resume is ready. */
  heldResume?: string;
  status: GenerationStatus;
  error?: { status: number; message: string; code: string };
  createdAt: number;
}

export function generationTable({ collection }: Store) {
  return collection<StoredGeneration>("generations", {
    key: ["id"],
    columns: ["orgId", "clientId", "jobId", "profileId", "status", "createdAt"],
    indexes: [["orgId", "jobId", "profileId"]],
  });
}
