import type { AccountApi } from "./account";
import type { AiStatusApi, ApplicationWritingApi, AssistantApi, GenerationApi } from "./ai";
import type { AnalyticsApi } from "./analytics";
import type { ApplicationApi } from "./applications";
import type { ChatApi } from "./chat";
import type { CompanyApi, CompanyLogoApi } from "./companies";
import type { CopilotSessionApi } from "./copilotSessions";
import type { CreditApi } from "./credits";
import type { GoogleApi, GoogleConnectApi, GoogleLinkingApi } from "./google";
import type {
  AllowanceApi,
  CreditGrantApi,
  GroupApi,
  GroupListApi,
  GroupMemberApi,
  InvitationApi,
  JoinRequestApi,
} from "./groups";
import type { HealthApi } from "./health";
import type { InterviewApi } from "./interviews";
import type { JobApi } from "./jobs";
import type { NotificationApi } from "./notifications";
import type { PresetApi } from "./presets";
import type { ProfileApi, ProfileShareApi } from "./profiles";
import type { ProjectApi } from "./projects";
import type { PromptApi } from "./prompts";
import type { AccountSettingsApi, SettingsApi } from "./settings";
import type { GoogleSignInApi, GoogleSignInOfferApi, SignInApi } from "./signIn";

/** All that the window can ask the server: one table for each resource. */
export interface Api
  extends AnalyticsApi,
    AccountApi,
    AccountSettingsApi,
    AiStatusApi,
    AllowanceApi,
    ApplicationApi,
    ApplicationWritingApi,
    AssistantApi,
    CompanyApi,
    CompanyLogoApi,
    ChatApi,
    CopilotSessionApi,
    CreditApi,
    CreditGrantApi,
    GenerationApi,
    GoogleApi,
    GoogleConnectApi,
    GoogleLinkingApi,
    GoogleSignInApi,
    GoogleSignInOfferApi,
    GroupApi,
    GroupListApi,
    GroupMemberApi,
    HealthApi,
    InterviewApi,
    InvitationApi,
    JobApi,
    JoinRequestApi,
    NotificationApi,
    PresetApi,
    ProfileApi,
    ProfileShareApi,
    ProjectApi,
    PromptApi,
    SettingsApi,
    SignInApi {}
