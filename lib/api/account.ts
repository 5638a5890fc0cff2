import type { AvatarUpload } from "../records/avatars";
import type { Group } from "../records/groups";
import type { FileReply, Nothing } from "./kinds";

/** The account of whoever is signed in. */
export interface AccountApi {
  "POST /api/auth/switch-organization": {
    body: { orgId: string };
    /** The token takes the place of the session's. */
    reply: { ok: true; token: string; orgId: string; groups: Group[]; expiresAt: number | null };
  };
  "POST /api/auth/logout": { body: Nothing };
  "POST /api/auth/change-password": { body: { currentPassword: string; newPassword: string } };
  "PATCH /api/auth/profile": {
    body: { avatar: AvatarUpload };
    /** Under names of its own. */
    reply: { ok: true; profile: { full_name: string; has_avatar: boolean; updated_at: number } };
  };
  "GET /api/auth/avatar": { reply: FileReply };
}
