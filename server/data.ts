import type { ApplicationResult } from "#lib/records/applications";
import type { GroupRole, JoinRequest } from "#lib/records/groups";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { JobRow } from "#lib/records/jobs";
import type { PresetResume, ResumeProfile, SharePermissions } from "#lib/records/profiles";
import type { PromptPreset, PromptState } from "#lib/records/prompts";
import type { UserSettings } from "#lib/records/settings";
import { EMPTY_RESUME } from "#lib/resume/content";
import { summarizeApplicationResult } from "#lib/resume/results";
import type { Store } from "./frame/store";
import { assistantTables } from "./resources/assistant/assistantTables";
import { chatTables } from "./resources/chat/chatTables";
import { copilotSessionTables } from "./resources/copilotSessions/copilotSessionRecords";
import { generationTable } from "./resources/generations/generationTables";
import { googleTables } from "./resources/google/googleRecords";
import { projectTables } from "./resources/projects/projectTables";

/** A person. The id is what the window calls the client id. */
export interface Account {
  id: string;
  /** Lower case, as is the user name. */
  email: string;
  username: string;
  fullName: string;
  nationalityCode: string;
  location: { countryCode: string; regionCode: string; city: string };
  /** None while the person signs in through the account service alone. */
  passwordHash: string | null;
  emailConfirmed: boolean;
  /** The picture is the file "avatar:" and the id. */
  avatarUpdatedAt: number | null;
  settings: UserSettings;
  /** The workspace that was open last. */
  orgId: string;
}

export interface Session {
  /** Digest of the access token; the token itself is kept nowhere. */
  id: string;
  clientId: string;
  /** The workspace that is open; "" in none. */
  orgId: string;
  expiresAt: number;
  /** Its window speaks with a newer one: no use makes it last longer. */
  isReplaced?: true;
  /** Its window was told of changes once, and may have missed some since. */
  hadFeed?: true;
}

/** A link that proves that an e-mail address belongs to its account. */
export interface Confirmation {
  /** Digest of what the link carries. */
  id: string;
  clientId: string;
  expiresAt: number;
}

/** A group and its workspace. Its picture is the file "group:" and the id. */
export interface Organization {
  id: string;
  name: string;
  subtitle: string | null;
  avatarUpdatedAt: number | null;
  maxSlots: number;
  maxProfileSlots: number;
  maxDailyCredits: number;
  reputation: number;
  updatedAt: number;
}

/** Every group has one member with the role "owner". */
export interface Member {
  orgId: string;
  clientId: string;
  role: GroupRole;
  profileQuota: number;
  dailyCreditQuota: number;
  canDirectMessage: boolean;
}

export interface StoredJoinRequest extends Pick<JoinRequest, "id" | "clientId" | "createdAt"> {
  orgId: string;
  status: "pending" | "approved" | "rejected";
  resolvedAt: number | null;
}

/** Access, share permissions and presets are worked out for whoever asks and never stored here. */
export interface StoredProfile {
  orgId: string;
  id: string;
  ownerId: string;
  content: ResumeProfile;
}

export interface Share {
  orgId: string;
  profileId: string;
  clientId: string;
  permissions: SharePermissions;
}

/** A posting. What a window keeps of it for itself stands at its default. */
export interface StoredJob {
  orgId: string;
  id: string;
  row: JobRow;
}

/** The resume of one job for one profile. Its document is the file "document:" and the result's asset id. */
export interface StoredApplication {
  orgId: string;
  jobId: string;
  profileId: string;
  result: ApplicationResult;
}

/** A resume kept with its profile. Its PDF is the file "document:" and the asset id. */
export interface StoredPreset extends Omit<PresetResume, "filePath" | "detailsLoaded"> {
  orgId: string;
  profileId: string;
  documentAssetId: string;
  updatedAt: number;
}

/** A line of the library. */
export type LightPreset = Omit<StoredPreset, "resumeJson">;

export interface StoredInterview {
  orgId: string;
  id: string;
  interview: RegisteredInterview;
  /** Its details are still those of the form that registered it. */
  isUntouched?: boolean;
}

/** What a person last chose in a workspace. */
export interface StoredAppState {
  orgId: string;
  clientId: string;
  state: Record<string, unknown>;
}

/** The prompts of one profile; with a client id in place of a profile id, those a person keeps for no profile. */
export interface PromptShelf {
  orgId: string;
  holderId: string;
  prompts: PromptPreset[];
}

/** A person's starred prompts and lock. */
export interface PromptChoices {
  orgId: string;
  clientId: string;
  choices: Omit<PromptState, "gptPromptPresets">;
}

export interface StoredNotification {
  id: string;
  /** Who it is for. */
  clientId: string;
  orgId: string;
  type: string;
  title: string;
  body: string;
  payload: Record<string, unknown>;
  createdAt: number;
  visibleAt: number;
  readAt: number | null;
}

/** The tailoring credits of one member on one day. */
export interface CreditDay {
  orgId: string;
  clientId: string;
  dateKey: string;
  used: number;
  /** Given or, below 0, taken away for this day alone. */
  granted: number;
}

/** A consumption that was counted. A generation that asks again with its key pays nothing more. */
export interface CreditKey {
  orgId: string;
  clientId: string;
  key: string;
}

/** A job, a profile or a chip's resume that was deleted. A window that hasn't heard of it must not bring it back. */
export interface RemovedThing {
  orgId: string;
  id: string;
}

/** What a member's request was answered. Sent again with its key, it gets the same, and changes nothing more. */
export interface StoredAnswer {
  id: string;
  answer?: unknown;
  answeredAt: number;
}

export type Data = ReturnType<typeof openData>;

/** Everything the server keeps. */
export function openData(store: Store) {
  const { collection } = store;
  return {
    accounts: collection<Account>("accounts", { key: ["id"], columns: ["email", "username"] }),
    sessions: collection<Session>("sessions", { key: ["id"], columns: ["clientId"] }),
    confirmations: collection<Confirmation>("confirmations", { key: ["id"], columns: ["clientId"] }),

    organizations: collection<Organization>("organizations", { key: ["id"] }),
    members: collection<Member>("members", { key: ["orgId", "clientId"], columns: ["role"] }),
    joinRequests: collection<StoredJoinRequest>("join_requests", {
      key: ["id"],
      columns: ["orgId", "clientId", "status"],
    }),
    creditDays: collection<CreditDay>("credit_days", { key: ["orgId", "clientId", "dateKey"] }),
    creditKeys: collection<CreditKey>("credit_keys", { key: ["orgId", "clientId", "key"] }),

    removedThings: collection<RemovedThing>("removed_things", { key: ["orgId", "id"] }),
    answers: collection<StoredAnswer>("answers", { key: ["id"], columns: ["answeredAt"] }),

    // Who may see what is asked for every reader of every change.
    profiles: collection<StoredProfile, StoredProfile>("profiles", {
      key: ["orgId", "id"],
      columns: ["ownerId"],
      hold: (profile) => profile,
    }),
    shares: collection<Share, SharePermissions>("shares", {
      key: ["orgId", "profileId", "clientId"],
      hold: ({ permissions }) => permissions,
    }),
    appStates: collection<StoredAppState>("app_states", { key: ["orgId", "clientId"] }),
    promptShelves: collection<PromptShelf, PromptPreset[]>("prompt_shelves", {
      key: ["orgId", "holderId"],
      hold: ({ prompts }) => prompts.map(withoutText),
      shelfVersion: 1,
    }),
    promptChoices: collection<PromptChoices>("prompt_choices", { key: ["orgId", "clientId"] }),

    jobs: collection<StoredJob, JobRow>("jobs", {
      key: ["orgId", "id"],
      // Few lists look into the descriptions, which are ten times as long as all else.
      hold: ({ row }) => lightJob(row),
      shelfVersion: 1,
      searched: true,
    }),
    applications: collection<StoredApplication, ApplicationResult>("applications", {
      key: ["orgId", "jobId", "profileId"],
      hold: ({ result }) => summarizeApplicationResult(result),
      shelfVersion: 1,
    }),
    presets: collection<StoredPreset, LightPreset>("presets", {
      key: ["orgId", "profileId", "id"],
      hold: ({ resumeJson, ...light }) => light,
      shelfVersion: 1,
    }),
    interviews: collection<StoredInterview, RegisteredInterview>("interviews", {
      key: ["orgId", "id"],
      hold: ({ interview }) => lightInterview(interview),
      shelfVersion: 1,
    }),
    ...copilotSessionTables(store),
    ...assistantTables(store),
    generations: generationTable(store),
    ...googleTables(store),

    ...chatTables(store),
    ...projectTables(store),

    notifications: collection<StoredNotification>("notifications", {
      key: ["id"],
      columns: ["clientId", "orgId", "type"],
      // By itself, "readAt" would lead through what everybody else has left unread.
      indexes: [
        ["clientId", "orgId"],
        ["clientId", "readAt"],
      ],
    }),
  };
}

export function withoutText(prompt: PromptPreset): PromptPreset {
  return { ...prompt, text: "", textLoaded: false };
}

/** As lists show it. Whoever needs the description, or changes the job, finds the whole one. */
export function lightJob(row: JobRow): JobRow {
  return { ...row, jobDescription: "", detailsLoaded: false };
}

/** As lists and live changes carry it: the resume and the description are fetched when somebody opens it. */
function lightInterview(interview: RegisteredInterview): RegisteredInterview {
  const { pipelineEvidence, ...light } = interview;
  return { ...light, resumeJson: EMPTY_RESUME, jobDescription: "", detailsLoaded: false };
}
