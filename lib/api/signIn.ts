import type { AvatarUpload } from "../records/avatars";
import type { Group } from "../records/groups";
import type { UserSettings } from "../records/settings";
import type { Unparsed } from "./kinds";

export interface CaptchaAnswer {
  captchaId: string;
  captchaAnswer: string;
}

/** What the person is about to do: a server may ask for a check before one of them alone. */
export type CheckedForm = "sign-in" | "sign-up";

/** Who signed in, where they are, and the token that the window speaks with. */
export interface SignedIn {
  ok: true;
  clientId: string;
  username: string;
  email: string;
  fullName: string;
  hasAvatar: boolean;
  avatarUpdatedAt: number | null;
  settings: UserSettings;
  serverTime: number;
  token: string;
  /** Null: the server alone knows when the session ends, for its use makes it last longer. */
  expiresAt: number | null;
  /** The group that is open. */
  orgId: string;
  groups: Group[];
}

export interface Registration extends CaptchaAnswer {
  email: string;
  password: string;
  fullName: string;
  avatar: AvatarUpload;
  /** The country of the address when left out. */
  nationalityCode?: string;
  calendarTimezone: string;
  locationCountryCode: string;
  locationRegionCode?: string;
  locationCity: string;
}

/** Before anybody is known. */
export interface SignInApi {
  "GET /api/auth/captcha": {
    /** Without it, the answer is the one for a sign-up. */
    query: { for?: CheckedForm };
    reply: { ok: true; disabled?: true } & Partial<{
      captchaId: string;
      imageSvg: string;
      expiresAt: number;
    }>;
  };
  "POST /api/auth/login": {
    body: { email?: string; username?: string; password: string } & Partial<CaptchaAnswer>;
    reply: SignedIn;
  };
  "POST /api/auth/register": {
    body: Registration;
    reply: SignedIn | { requiresEmailVerification: true; email: string; message: string };
  };
  "POST /api/auth/resend-verification": {
    body: { email: string } & Partial<CaptchaAnswer>;
    reply: { ok: true; message: string };
  };
  /** The link of the message, which no window opens, and the form that it shows. */
  "GET /api/auth/confirm-email": { query: { code?: string }; reply: Unparsed };
  "POST /api/auth/confirm-email": { query: { code?: string }; body: { password: string }; reply: Unparsed };
}

export interface GoogleSignInOfferApi {
  "GET /api/auth/google": { reply: { ok: true; enabled: boolean } };
}

/** Happens in the system's browser, while the window asks how it went. */
export interface GoogleSignInApi {
  "GET /api/auth/google/start": { reply: { ok: true; authUrl: string; state: string } };
  "GET /api/auth/google/poll": {
    query: { state: string };
    reply: SignedIn | { status: "pending" | "expired" | "error"; error?: string };
  };
  "POST /api/auth/google/cancel": { body: { state: string } };
  "GET /api/auth/google/page": { query: { id?: string }; reply: Unparsed };
  "POST /api/auth/google/page": {
    query: { id?: string };
    body: { email: string; fullName: string };
    reply: Unparsed;
  };
}
