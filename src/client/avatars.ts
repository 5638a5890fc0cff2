/*
 * Builds the addresses of people's pictures, loads the pictures with the session's authorization,
 * and prepares a chosen file for upload or preview. Both public fetch functions build their
 * address here and share one request, which throws without authorization or on an answer that is
 * not ok. Encoding validates the file before reading it, whereas the preview relies on decoding it
 * as an image.
 */
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import type { AvatarUpload } from "#lib/records/avatars";
import { trimmedText } from "#lib/values";
import { authorizationFor, getAuthSession, getSessionOrgId, isSignedIn } from "./backend/session";
import { readFileAsBase64 } from "./base64";
import { avatarVersionTag } from "./imageCache";

// Where the pictures of people are. A new picture has a new time and so a new address.

type AvatarTime = number | null | undefined;

export function ownAvatarUrl(
  serverUrl: string,
  clientId: string | undefined,
  avatarUpdatedAt: AvatarTime,
): string {
  // The path names no person, so the id is put into the version and two accounts on one server get
  // different addresses. An id of "a1" starts the version with "a1:", which is encoded as "a1%3A".
  const version = `${trimmedText(clientId) || "self"}:${avatarVersionTag(avatarUpdatedAt)}`;
  return `${normalizeServerUrl(serverUrl)}/api/auth/avatar?v=${encodeURIComponent(version)}`;
}

export function memberAvatarUrl(
  serverUrl: string,
  orgId: string,
  clientId: string,
  avatarUpdatedAt: AvatarTime,
): string {
  // Encoded, so that an id with a slash stays one part of the path: "a/b" becomes "a%2Fb".
  const member = `${encodeURIComponent(orgId)}/members/${encodeURIComponent(clientId)}`;
  return `${normalizeServerUrl(serverUrl)}/api/groups/${member}/avatar?v=${avatarVersionTag(avatarUpdatedAt)}`;
}

/** Where the pictures of the open group's members are; null when no group is open. */
export function getMemberAvatarContext(): { serverUrl: string; orgId: string } | null {
  const { serverUrl = "", orgId = "" } = getAuthSession() ?? {};
  return serverUrl && orgId ? { serverUrl, orgId } : null;
}

const SIGNED_OUT_TEXT = "Authentication required.";

async function fetchAvatar(url: string, init?: RequestInit): Promise<Blob> {
  const headers = authorizationFor(url);
  if (!headers.Authorization) throw new Error(SIGNED_OUT_TEXT);
  // The headers come after the spread, so they replace any that init holds.
  const response = await fetch(url, { ...init, headers });
  if (!response.ok) throw new Error("Could not load avatar.");
  return response.blob();
}

/**
 * What is passed in goes before the session's values. A blank id counts as missing, and so does a
 * time of null, but a time of 0 is kept.
 */
export async function fetchOwnAvatar(
  serverUrl: string,
  { clientId, avatarUpdatedAt }: { clientId?: string; avatarUpdatedAt?: AvatarTime } = {},
): Promise<Blob> {
  const session = getAuthSession();
  const url = ownAvatarUrl(
    serverUrl,
    trimmedText(clientId) || session?.clientId,
    avatarUpdatedAt ?? session?.avatarUpdatedAt,
  );
  // With no-store the browser's HTTP cache is neither read nor filled.
  return fetchAvatar(url, { cache: "no-store" });
}

export async function fetchMemberAvatar(
  serverUrl: string,
  orgId: string,
  clientId: string,
  avatarUpdatedAt: AvatarTime,
): Promise<Blob> {
  // Comes before the organization check, so that someone signed out is told to sign in and not
  // that an organization is missing.
  if (!isSignedIn()) throw new Error(SIGNED_OUT_TEXT);
  const organization = orgId.trim() || getSessionOrgId();
  if (!organization) throw new Error("Organization context is required.");
  return fetchAvatar(memberAvatarUrl(serverUrl, organization, clientId, avatarUpdatedAt));
}

// Pictures that are uploaded

export const AVATAR_MAX_BYTES = 1024 * 1024;
export const AVATAR_MIME_TYPES: readonly string[] = ["image/jpeg", "image/png", "image/webp", "image/gif"];

/** What is wrong with the file; null when nothing is. */
export function validateAvatarFile(file: Pick<Blob, "type" | "size">): string | null {
  if (!AVATAR_MIME_TYPES.includes(file.type)) return "Avatar must be a JPEG, PNG, WebP, or GIF image.";
  if (file.size > AVATAR_MAX_BYTES) return "Avatar must be smaller than 1 MB.";
  // Size 0 is tested last, so an empty file of another type is refused for its type.
  return file.size > 0 ? null : "Choose an avatar image.";
}

export async function encodeAvatarFile(file: Blob): Promise<AvatarUpload> {
  // The error carries the same text that validateAvatarFile returns.
  const fault = validateAvatarFile(file);
  if (fault) throw new Error(fault);
  return { mimeType: file.type, dataBase64: await readFileAsBase64(file) };
}

/** The picture as an address for an image element. */
export async function readAvatarPreview(file: Blob): Promise<string> {
  // The bitmap is just a test and is closed at once to free its memory. A failure to decode and a
  // failure to read give the same error.
  try {
    // Whatever a file's name says, only a picture can be drawn.
    (await createImageBitmap(file)).close();
    return `data:${file.type};base64,${await readFileAsBase64(file)}`;
  } catch {
    throw new Error("Could not read avatar preview.");
  }
}
