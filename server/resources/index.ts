import type { Server } from "../frame/server";
import { accountRoutes } from "./accounts/accounts";
import { googleSignInRoutes } from "./accounts/google";
import { signInRoutes } from "./accounts/signIn";
import { aiStatusRoutes } from "./aiStatus";
import { analyticsRoutes } from "./analytics/analytics";
import { applicationRoutes } from "./applications/applications";
import { applicationWritingRoutes } from "./applicationWriting";
import { appStateRoutes } from "./appState";
import { assistantRoutes } from "./assistant/assistant";
import { captionSocket } from "./captions/captions";
import { chatRoutes } from "./chat/chat";
import { companyRoutes } from "./companies/companies";
import { copilotSessionRoutes } from "./copilotSessions/copilotSessions";
import { creditRoutes } from "./credits";
import { generationRoutes } from "./generations/generations";
import { googleRoutes } from "./google/google";
import { allowanceRoutes } from "./groups/allowances";
import { groupRoutes } from "./groups/groups";
import { joinRequestRoutes } from "./groups/joinRequests";
import { memberRoutes } from "./groups/members";
import { interviewRoutes } from "./interviews/interviews";
import { jobRoutes } from "./jobs/jobs";
import { notificationRoutes } from "./notificationRoutes";
import { presetRoutes } from "./presets";
import { profileRoutes } from "./profiles/profiles";
import { shareRoutes } from "./profiles/shares";
import { projectRoutes } from "./projects/projects";
import { promptRoutes } from "./prompts";

/** One module for each resource: its routes and its rules. */
export const resources: ((server: Server) => void)[] = [
  signInRoutes,
  googleSignInRoutes,
  accountRoutes,
  groupRoutes,
  joinRequestRoutes,
  memberRoutes,
  allowanceRoutes,
  creditRoutes,
  profileRoutes,
  shareRoutes,
  appStateRoutes,
  promptRoutes,
  presetRoutes,
  jobRoutes,
  applicationRoutes,
  generationRoutes,
  applicationWritingRoutes,
  interviewRoutes,
  googleRoutes,
  captionSocket,
  copilotSessionRoutes,
  companyRoutes,
  chatRoutes,
  projectRoutes,
  analyticsRoutes,
  notificationRoutes,
  aiStatusRoutes,
  assistantRoutes,
];
