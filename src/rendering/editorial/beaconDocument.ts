import type { ApplicationResult } from "#lib/records/applications";
import { cleanResumeText } from "#lib/resume/text";
import { prepareResumeForExport, type ResumeDocument, readResumeDocument } from "../document";
import { type ContactItem, contactHref, distinctContactItems, joinTexts, linkText } from "../documentLines";

/** This layout keeps contact entries that the Portfolio section repeats. */
export function prepareBeaconDocument(result: ApplicationResult): ResumeDocument {
  return prepareResumeForExport(result, readResumeDocument);
}

export interface BeaconContactItem extends ContactItem {
  /** Set on the address, which is printed paler than the rest. */
  tone?: "meta";
}

export function buildBeaconContactItems({ contact }: ResumeDocument): BeaconContactItem[] {
  return distinctContactItems<BeaconContactItem>([
    { text: contact.address, tone: "meta" },
    { text: contact.phone },
    { text: contact.email, href: contactHref(contact.email, "email") },
    { text: contact.linkedin, href: contactHref(contact.linkedin, "url") },
    { text: contact.github },
    { text: contact.portfolio },
    ...contact.links
      .filter(({ url }) => url)
      .map((link) => ({ text: linkText(link), href: contactHref(link.url, "url") })),
  ]);
}

const achievementLabel = /^key achievements?\s*:/i;

/** Bullets that call themselves key achievements stand in a list of their own, without that label. */
export function splitKeyAchievements(bullets: readonly string[]): { main: string[]; achievements: string[] } {
  const texts = bullets.map(cleanResumeText).filter(Boolean);
  return {
    main: texts.filter((text) => !achievementLabel.test(text)),
    achievements: texts
      .filter((text) => achievementLabel.test(text))
      .map((text) => cleanResumeText(text.replace(achievementLabel, "")))
      .filter(Boolean),
  };
}

export function placeText({ location, workMode }: { location: string; workMode: string }): string {
  return joinTexts([location, workMode], " | ");
}
