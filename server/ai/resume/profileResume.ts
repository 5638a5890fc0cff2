/** A profile as it stands, in the form of a resume. Tailoring starts from this, and its facts always win. */
import type { ProfileExperience, ResumeProfile } from "#lib/records/profiles";
import { ENTRY_FIELDS, type ResumeContent, type ResumeExperience } from "#lib/records/resume";
import { monthOf } from "#lib/resume/dates";
import { asList, asRecord, distinctTexts, firstText, trimmedText } from "#lib/values";
import { isTimeOff, isUntold } from "../career/untold";
import { sentencesOf } from "../matching";

export interface ProfileResume extends ResumeContent {
  headline: string;
  summary: string[];
  experience: (ResumeExperience & { bullets: string[] })[];
  skills: { category: string; items: string[] }[];
}

/** Without the bio: that is for the person's interviews, and no employer reads it. */
export function resumeOfProfile(profile: ResumeProfile): ProfileResume {
  const { otherLinks, ...contact } = profile.contact;
  const roles = withPresentRole(profile.experience).filter(({ company, role, products }) =>
    firstText(company, role, products),
  );
  const skills = distinctTexts(profile.techStackFocus);
  const sections = Object.entries(ENTRY_FIELDS).map(([section, fields]) => [
    section,
    asList(asRecord(profile)[section])
      .map((entry) => Object.fromEntries(fields.map((field) => [field, trimmedText(asRecord(entry)[field])])))
      .filter((entry) => Object.values(entry).some(Boolean)),
  ]);
  return {
    name: firstText(profile.fullName, profile.name),
    headline: firstText(...roles.map(({ role }) => role).filter((role) => !isTimeOff(role))),
    contact: { ...contact, links: otherLinks.filter(({ url }) => url.trim()) },
    summary: [],
    experience: roles.map(({ role, company, location, start, end, products }) => ({
      roleTitle: role.trim(),
      companyName: company.trim(),
      location: location.trim(),
      dateRange: [start.trim(), end.trim()].filter(Boolean).join(" - "),
      bullets: sentencesOf(products),
    })),
    skills: skills.length > 0 ? [{ category: "Technologies", items: skills }] : [],
    ...Object.fromEntries(sections),
  };
}

type Dated = Pick<ProfileExperience, "start" | "end">;

/**
 * The newest role goes on when no date ends it, as in "till date": the profile's form shows "Present" in the empty field.
 * "Sept 22" ended it, though when can't be read.
 */
function withPresentRole<Role extends Dated>(roles: readonly Role[]): Role[] {
  const starts = roles.map(({ start }) => monthOf(start) ?? Number.NEGATIVE_INFINITY);
  const newest = roles[starts.indexOf(Math.max(...starts))];
  const isOpen = newest && monthOf(newest.end) === undefined && !/\p{Nd}/u.test(newest.end);
  const goesOn = isOpen && monthOf(newest.start) !== undefined;
  return roles.map((role) => (goesOn && role === newest ? { ...role, end: "Present" } : role));
}

type Employed = Dated & Pick<ProfileExperience, "company" | "role">;

/**
 * Whole years at work, without time off, where roles that overlap count once. 0 where nobody can tell: a date is missing or
 * can't be read, or a role without an employer may be a search for work.
 */
export function yearsOfExperience(roles: readonly Employed[], now: number): number {
  const today = new Date(now);
  const present = today.getUTCFullYear() * 12 + today.getUTCMonth();
  const months = new Set<number>();
  const written = roles.filter(({ company, start, end }) => firstText(company, start, end));
  for (const { company, role, ...dates } of withPresentRole(written)) {
    if (company.trim() && isTimeOff(role)) continue;
    const [start, end] = [monthOf(dates.start), monthOf(dates.end)];
    if (!company.trim() || isUntold(company) || start === undefined || end === undefined) return 0;
    for (let month = start; month <= Math.min(present, end); month++) months.add(month);
  }
  return Math.floor(months.size / 12);
}
