import { apiErrorStatus } from "#lib/backend/errors";
import { derive } from "#lib/store";
import type { CopilotInputs } from "../../copilot/copilotInputs";
import { ensureExportFile } from "../exports/exportFiles";
import { copilotInterviews } from "../interviews/copilot";
import { activeInterview } from "../interviews/interviews";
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
import { rememberWorkspace } from "../workspace/phase";

async function resumeInterview(id: string): Promise<"gone" | undefined> {
  const isSameWorkspace = rememberWorkspace();
  try {
    const interview = await copilotInterviews.loadInterviewDetail(id);
    if (interview && isSameWorkspace()) activeInterview.set((active) => active ?? interview);
  } catch (error) {
    if (apiErrorStatus(error) === 404) return "gone";
  }
}

export const copilotInputs: CopilotInputs = {
  workspace: derive([session], (current) => ({
    serverUrl: current?.serverUrl ?? "",
    clientId: current?.clientId ?? "",
  })),
  profiles,
  interviews: copilotInterviews,
  resumeInterview,
  resumes: { loadApplicationResult: loadFullResult, ensureExportFile },
  answerOverlay: {
    ...derive([answerOverlay], ({ enabled, draggable }) => ({ enabled, draggable })),
    setAnswerOverlayEnabled,
    toggleAnswerOverlayDraggable,
    cycleAnswerOverlayOpacity,
    pickAnswerOverlayRegion,
  },
};
