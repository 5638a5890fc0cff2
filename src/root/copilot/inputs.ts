import type { CopilotInputs } from "../../copilot/inputs";
import { derive } from "../../lib/store";
import { ensureExportFile } from "../exports/exportFiles";
import { copilotInterviews } from "../interviews/copilot";
import { profiles } from "../profiles/profiles";
import { session } from "../session/session";
import {
  answerOverlay,
  cycleAnswerOverlayOpacity,
  pickAnswerOverlayRegion,
  setAnswerOverlayEnabled,
  toggleAnswerOverlayDraggable,
} from "../settings/answerOverlay";
import { loadFullResult } from "../tailoring/fullResult";

export const copilotInputs: CopilotInputs = {
  workspace: derive([session], (current) => ({
    serverUrl: current?.serverUrl ?? "",
    clientId: current?.clientId ?? "",
  })),
  profiles,
  interviews: copilotInterviews,
  resumes: { loadApplicationResult: loadFullResult, ensureExportFile },
  answerOverlay: {
    ...derive([answerOverlay], ({ enabled, draggable }) => ({ enabled, draggable })),
    setAnswerOverlayEnabled,
    toggleAnswerOverlayDraggable,
    cycleAnswerOverlayOpacity,
    pickAnswerOverlayRegion,
  },
};
