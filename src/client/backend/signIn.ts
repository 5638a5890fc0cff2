/** Signing in and signing up, as the sign-in page does it. What a server answers is read with care: it may be any. */
import type { CaptchaAnswer, CheckedForm, Registration } from "#lib/api/signIn";
import { withErrorText } from "#lib/backend/errors";
import type { Group } from "#lib/records/groups";
import type { AuthSession } from "#lib/records/session";
import type { UserSettings } from "#lib/records/settings";
import { asList, asText, isFiniteNumber, isRecord, trimmedText } from "#lib/values";
import { callServer } from "./callServer";

type Reply = Record<string, unknown>;

/** Whoever else may be signed in has no part in it. */
const skipAuth = true;

/**
 * The server's own words win; the fallback serves when `error` is missing or blank.
 */
function refusalIn(reply: Reply, fallback: string): Error {
  return new Error(trimmedText(reply.error) || fallback);
}

// Who signed in

export interface AuthResult {
  clientId: string;
  username: string;
  email?: string;
  fullName?: string;
  hasAvatar: boolean;
  orgId?: string;
  groups: Group[];
  settings?: UserSettings;
  /**
   * The server's clock, or this device's when the reply has no finite number. `sessionFrom` uses
   * it as the avatar's date.
   */
  serverTime: number;
  token: string;
  /**
   * Left out when the server names no end; `sessionFrom` then writes null, which session.ts reads
   * as a session that does not expire by the clock.
   */
  expiresAt?: number;
}

/**
 * All or nothing: one field of the wrong kind makes `parseAuthResponse` drop the settings as a
 * whole, while the sign-in itself still succeeds.
 */
export function isValidUserSettings(value: unknown): value is UserSettings {
  if (!isRecord(value)) return false;
  const { navLayout, navCollapsed, windowZoomFactor } = value;
  return (
    (navLayout === "top" || navLayout === "left") &&
    typeof navCollapsed === "boolean" &&
    typeof windowZoomFactor === "number"
  );
}

/**
 * The one gate from an unchecked reply to an `AuthResult`, shared by login, registration and the
 * Google poll. Without identity or token it throws; a flaw in the other fields costs just that
 * field, which becomes undefined, false, an empty list or the current time.
 */
export function parseAuthResponse(reply: Reply): AuthResult {
  const { ok, clientId, username, token, settings } = reply;
  // Tested before the conversion below, because `String(undefined)` would give the non-empty text
  // "undefined". A numeric id such as 7 passes and becomes "7".
  if (!ok || !clientId || !username || !token) throw refusalIn(reply, "Authentication failed.");
  return {
    clientId: String(clientId),
    username: String(username),
    email: asText(reply.email) || undefined,
    fullName: asText(reply.fullName) || undefined,
    hasAvatar: reply.hasAvatar === true,
    orgId: trimmedText(reply.orgId) || undefined,
    groups: asList(reply.groups) as Group[],
    settings: isValidUserSettings(settings) ? settings : undefined,
    serverTime: isFiniteNumber(reply.serverTime) ? reply.serverTime : Date.now(),
    token: String(token),
    expiresAt: isFiniteNumber(reply.expiresAt) ? reply.expiresAt : undefined,
  };
}

// Signing in and signing up

export function sessionFrom(result: AuthResult, serverUrl: string): AuthSession {
  // Absent texts become "" and an absent end becomes null, as `AuthSession` wants them. With an
  // avatar and a `serverTime` of 5000, `avatarUpdatedAt` is 5000; without an avatar it is null.
  return {
    username: result.username,
    email: result.email ?? "",
    fullName: result.fullName ?? "",
    clientId: result.clientId,
    serverUrl,
    accessToken: result.token,
    orgId: result.orgId ?? "",
    groups: result.groups,
    expiresAt: result.expiresAt ?? null,
    hasAvatar: result.hasAvatar,
    avatarUpdatedAt: result.hasAvatar ? result.serverTime : null,
  };
}

function login(
  serverUrl: string,
  credentials: { email?: string; username?: string; password: string },
  captcha?: CaptchaAnswer,
): Promise<AuthResult> {
  // Reading the reply belongs inside the wrapper too, so that a refusal thrown by
  // `parseAuthResponse` takes the same way out as a failed call.
  return withErrorText("Login failed.", async () => {
    // Spreading an undefined captcha adds nothing, so the body then holds the credentials alone.
    const body = { ...credentials, ...captcha };
    return parseAuthResponse({
      ...(await callServer({ serverUrl }, "POST /api/auth/login", { body, skipAuth })),
    });
  });
}

export const loginWithEmail = (serverUrl: string, email: string, password: string, captcha?: CaptchaAnswer) =>
  login(serverUrl, { email, password }, captcha);

export const loginWithUsername = (
  serverUrl: string,
  username: string,
  password: string,
  captcha?: CaptchaAnswer,
) => login(serverUrl, { username, password }, captcha);

/**
 * Callers must check `kind` first: the account may exist while nobody is signed in yet.
 */
export type RegistrationResult =
  { kind: "verify-email"; email: string; message: string } | ({ kind: "session" } & AuthResult);

export function registerAccount(serverUrl: string, form: Registration): Promise<RegistrationResult> {
  return withErrorText("Registration failed.", async () => {
    // The overriding fields stand after `...form`, or the form's raw values would replace them. A
    // missing or blank nationality takes the trimmed country, and an empty region becomes
    // undefined, which JSON leaves out.
    const body = {
      ...form,
      nationalityCode: form.nationalityCode?.trim() || form.locationCountryCode.trim(),
      locationRegionCode: form.locationRegionCode || undefined,
    };
    const reply: Reply = {
      ...(await callServer({ serverUrl }, "POST /api/auth/register", { body, skipAuth })),
    };
    // Nothing short of an exact `true` means that a confirmation is awaited. Any other reply has
    // to be a complete sign-in, or `parseAuthResponse` throws.
    if (reply.requiresEmailVerification !== true) return { kind: "session", ...parseAuthResponse(reply) };
    // The address falls back to the one just entered, so the page can name it and pass it to
    // `resendVerificationEmail`.
    return {
      kind: "verify-email",
      email: asText(reply.email) || form.email,
      message: asText(reply.message) || "Check your email to confirm your account before signing in.",
    };
  });
}

export function resendVerificationEmail(
  serverUrl: string,
  email: string,
  captcha?: CaptchaAnswer,
): Promise<{ message: string }> {
  // One text for both uses: the wrapper's, and a refusal in which the server gives no reason.
  const failure = "Could not resend verification email.";
  return withErrorText(failure, async () => {
    const body = { email, ...captcha };
    const reply: Reply = {
      ...(await callServer({ serverUrl }, "POST /api/auth/resend-verification", { body, skipAuth })),
    };
    if (reply.ok !== true) throw refusalIn(reply, failure);
    return { message: asText(reply.message) || "Verification email sent." };
  });
}

/**
 * `disabled?: undefined` on the second form lets TypeScript tell the two apart by `disabled`
 * alone.
 */
export type CaptchaChallenge =
  { disabled: true } | { disabled?: undefined; captchaId: string; imageSvg: string; expiresAt: number };

/**
 * Ten minutes, or 600,000 ms: assumed when the server gives no finite `expiresAt`, and counted
 * from the arrival of the reply.
 */
const CAPTCHA_LIFE_MS = 10 * 60_000;

export function fetchCaptcha(serverUrl: string, form: CheckedForm): Promise<CaptchaChallenge> {
  const failure = "Could not load captcha.";
  return withErrorText(failure, async () => {
    const query = { for: form };
    const reply: Reply = {
      ...(await callServer({ serverUrl }, "GET /api/auth/captcha", { query, skipAuth })),
    };
    // Comes before the check for a picture, since a server without captchas sends none and would
    // otherwise look like a failure.
    if (reply.ok === true && reply.disabled === true) return { disabled: true };
    const { captchaId, imageSvg, expiresAt } = reply;
    if (reply.ok !== true || !captchaId || !imageSvg) throw refusalIn(reply, failure);
    return {
      captchaId: String(captchaId),
      imageSvg: String(imageSvg),
      expiresAt: isFiniteNumber(expiresAt) ? expiresAt : Date.now() + CAPTCHA_LIFE_MS,
    };
  });
}

// Signing in with Google, which happens in the browser while the window asks how it went

/** False also when nobody can tell: the button then stays away. */
export async function fetchGoogleSignInEnabled(serverUrl: string): Promise<{ googleEnabled: boolean }> {
  // A failed call becomes null, and the optional chaining below turns that into false, so this
  // promise does not reject when the server is out of reach.
  const offer = await callServer({ serverUrl }, "GET /api/auth/google", { skipAuth }).catch(() => null);
  return { googleEnabled: offer?.ok === true && offer.enabled === true };
}

export interface GoogleSignInStart {
  /** Google's page, for the system's browser. */
  authUrl: string;
  /** Names this attempt. */
  state: string;
}

/**
 * Opens an attempt. The returned `state` has to be kept, as `pollGoogleSignIn` and
 * `cancelGoogleSignIn` find the attempt by it. There is no `withErrorText` here, so a failed call
 * reaches the caller with its own error.
 */
export async function startGoogleSignIn(serverUrl: string): Promise<GoogleSignInStart> {
  const reply = await callServer({ serverUrl }, "GET /api/auth/google/start", { skipAuth });
  const { ok, authUrl, state } = reply;
  if (!ok || !authUrl || !state) throw refusalIn({ ...reply }, "Google sign-in is not available.");
  return { authUrl: String(authUrl), state: String(state) };
}

/** Null while the user is still in the browser. */
export async function pollGoogleSignIn(serverUrl: string, state: string): Promise<AuthResult | null> {
  // Each call asks once; repeating it is up to the caller.
  const query = { state };
  const reply: Reply = {
    ...(await callServer({ serverUrl }, "GET /api/auth/google/poll", { query, skipAuth })),
  };
  if (reply.status === "pending" || reply.status === "expired") return null;
  if (reply.status === "error") throw refusalIn(reply, "Google sign-in failed.");
  // Any status not handled above is read as a finished sign-in, so a reply without a token is
  // refused here.
  return parseAuthResponse(reply);
}

export async function cancelGoogleSignIn(serverUrl: string, state: string): Promise<void> {
  // The answer is not looked at, but a failed call rejects and is the caller's to handle.
  await callServer({ serverUrl }, "POST /api/auth/google/cancel", { body: { state }, skipAuth });
}
