import type {
  ProfileQuota,
  ProfileShareRow,
  ProfileShareSync,
  ResumeProfile,
  ShareableMember,
} from "../records/profiles";
import type { Based } from "./kinds";

/** The profiles that somebody sees, and how many more they may make. */
interface ProfileList {
  profiles: ResumeProfile[];
  profileQuota: ProfileQuota;
}

/** A profile, with the people it is shared with where that was changed. */
export interface SavedProfile {
  profile: ResumeProfile;
  profileShareSync?: ProfileShareSync;
}

export interface ProfileApi {
  "GET /api/workspace/profiles": {
    /** The selection comes as some window once stored it. */
    reply: { state: ProfileList & { selectedProfileId: unknown; selectedProfileIds: unknown } };
  };
  "PUT /api/workspace/profiles/:id": {
    body: SavedProfile & Based<SavedProfile>;
    reply: { state: ProfileList };
  };
  "DELETE /api/workspace/profiles/:id": { reply: { state: ProfileList } };
}

export interface ProfileShareApi {
  "GET /api/profiles/:id/shares": { reply: { ok: true; shares: ProfileShareRow[] } };
  "GET /api/profiles/:id/shareable-users": {
    query: { q?: string; limit?: number; forTransfer?: true };
    reply: { ok: true; users: ShareableMember[] };
  };
  "POST /api/profiles/:id/transfer": { body: { targetClientId: string }; reply: { transferred: true } };
}
