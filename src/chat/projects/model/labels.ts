import { formatDateInZone } from "#client/time/zones";
import { memberDisplayName } from "#lib/people/displayNames";
import type { CaptionGroup, Project, ProjectChatMessage, ProjectShare } from "#lib/records/projects";
import { firstText, singleSpaced, trimmedText } from "#lib/values";

export interface ProfileChoice {
  id: string;
  name: string;
  fullName: string;
}

export const profileOptionLabel = ({ id, name, fullName }: ProfileChoice) => firstText(fullName, name, id);

export function projectProfileLabel(
  { profileId, profileName }: Project,
  profiles: readonly ProfileChoice[],
): string {
  const profile = profiles.find(({ id }) => id === profileId);
  return firstText(profileName, profile && profileOptionLabel(profile), profileId) || "No profile";
}

export const lostProjectNotice = ({ name }: Project) =>
  `“${name}” was deleted, or is no longer shared with you.`;

export function projectOwnerName(project: Project): string {
  const {
    ownerClientId: clientId,
    ownerUsername: username,
    ownerEmail: email,
    ownerFullName: fullName,
  } = project;
  return memberDisplayName({ clientId, username, email, fullName });
}

export function projectShareDisplayName({ collaborator, collaboratorClientId }: ProjectShare): string {
  return collaborator ? memberDisplayName(collaborator) : collaboratorClientId;
}

/** Says nothing twice: a person's own profile has their name. */
export const dotted = (...parts: (string | false)[]) => [...new Set(parts)].filter(Boolean).join(" · ");

export function captionGroupLabel(group: CaptionGroup, timeZone: string): string {
  const name = firstText(group.companyName, group.interviewTitle, "Interview");
  const date = group.startedAt ? formatDateInZone(group.startedAt, timeZone) : "";
  return dotted(
    date ? `${name} - ${date}` : name,
    group.roundNumber > 1 && `R${group.roundNumber}`,
    group.lineCount > 0 && `${group.lineCount} lines`,
  );
}

export function captionGroupProjectName({ companyName, interviewTitle, profileName }: CaptionGroup): string {
  return [firstText(companyName, interviewTitle, "Project"), trimmedText(profileName)]
    .filter(Boolean)
    .join(" - ");
}

const PREVIEW_CHARS = 96;

/** A server may write what it read of the files under the message. */
function stripAttachmentBlocks(text: string): string {
  const pieces = text.trim().split(/\n\n(?=\[Attachment:)/);
  return pieces
    .filter((piece) => !piece.trimStart().startsWith("[Attachment:"))
    .join("\n\n")
    .trim();
}

export function projectMessageDisplayText({ content, attachments }: ProjectChatMessage): string {
  return attachments?.length ? content.trim() : stripAttachmentBlocks(content);
}

export function projectMessagePreview(message: ProjectChatMessage | undefined): string {
  if (!message) return "";
  if (message.role === "assistant") return singleSpaced(message.content).slice(0, PREVIEW_CHARS);
  const fileNames = (message.attachments ?? []).map(({ fileName }) => fileName).join(", ");
  return (projectMessageDisplayText(message) || fileNames).slice(0, PREVIEW_CHARS);
}
