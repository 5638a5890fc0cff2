/** Who did what a notification tells of, as its payload says it. */
import type { Person } from "#lib/records/groups";
import type { ActivityEvent, InboxNotification } from "#lib/records/notifications";
import { asRecord, firstText, isFiniteNumber, trimmedText } from "#lib/values";

/** The server's own doings carry the product's name. */
const PRODUCT_NAME = "kestrova";
export const SYSTEM_ACTOR = "system";

/** Null when it was no person. */
export function notificationActor(payload: unknown): Person | null {
  const fields = asRecord(payload);
  const clientId = firstText(fields.actorClientId, fields.ownerClientId, fields.registeredByClientId);
  const username = trimmedText(fields.actorUsername);
  const email = trimmedText(fields.actorEmail);
  const isProduct = [username, email].some((name) => name.toLowerCase() === PRODUCT_NAME);
  if (!clientId || clientId === SYSTEM_ACTOR || isProduct) return null;
  return {
    clientId,
    fullName: firstText(fields.actorDisplayName, username, email, clientId),
    username,
    email,
    hasAvatar: fields.actorHasAvatar === true,
    avatarUpdatedAt: isFiniteNumber(fields.actorAvatarUpdatedAt) ? fields.actorAvatarUpdatedAt : null,
  };
}

const isSameName = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

function joinNames(username: string, email: string): string {
  return isSameName(username, email) ? username : [username, email].filter(Boolean).join(" · ");
}

export function payloadActorLine(payload: unknown): string {
  const { actorUsername, actorEmail } = asRecord(payload);
  return joinNames(trimmedText(actorUsername), trimmedText(actorEmail));
}

/** Some notifications name the person in their text alone: "Shared by Ann Lee · Harbour". */
const NAME_IN_BODY = /\sby\s+(.+?)\s·\s/i;

/** "" when nobody is named. */
export function notificationActorLine({ payload, body }: InboxNotification): string {
  return payloadActorLine(payload) || (NAME_IN_BODY.exec(trimmedText(body))?.[1]?.trim() ?? "");
}

type Actor = Pick<ActivityEvent, "actorUsername" | "actorDisplayName" | "actorEmail">;

export function activityActorLabel({ actorUsername, actorDisplayName, actorEmail }: Actor): string {
  const username = trimmedText(actorUsername);
  if (username) return joinNames(username, trimmedText(actorEmail));
  return trimmedText(actorDisplayName) || "Kestrova";
}

/** What a toast calls the actor, and the address under it where that says more. */
export function activityActorNames({ actorUsername, actorDisplayName, actorEmail }: Actor) {
  const name = firstText(actorUsername, actorDisplayName);
  const email = trimmedText(actorEmail);
  return { name, email: isSameName(email, name) ? "" : email };
}
