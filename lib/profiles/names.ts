import type { ResumeProfile } from "../records/profiles";
import { firstText } from "../values";

type Named = Pick<ResumeProfile, "name" | "fullName">;

/** Whom the profile is for, where its label doesn't say so: "Backend 2025" may be four people. */
export function personBeside({ name, fullName }: Named): string {
  const person = fullName.trim();
  const label = firstText(name, person);
  return label.toLowerCase().includes(person.toLowerCase()) ? "" : person;
}

/** "Backend 2025 · Ann Lee", where both stand alone. */
export const joinedNames = (label: string, person: string) => [label, person].filter(Boolean).join(" · ");

/** "Backend 2025 (Ann Lee)", for a sentence. */
export function labelWithPerson(profile: Named): string {
  const person = personBeside(profile);
  return `${firstText(profile.name, profile.fullName)}${person && ` (${person})`}`;
}
