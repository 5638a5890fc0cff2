import type { ResumeDocument } from "../document";
import { joinTexts } from "../documentLines";

/** A line that opens with a label in bold; without one the value stands alone. */
export interface LabelledLine {
  label: string;
  value: string;
}

export function labelledSkills(document: ResumeDocument): LabelledLine[] {
  return document.skills.map(({ category, items }) => ({
    label: `${category || "Skills"}: `,
    value: items.join(", "),
  }));
}

/** Nothing when there is neither label nor text. */
function withLabel(label: string, texts: readonly string[]): LabelledLine[] {
  const value = joinTexts(texts, ", ");
  return label || value ? [{ label, value: label && value ? ` - ${value}` : value }] : [];
}

export function labelledEducation(document: ResumeDocument): LabelledLine[] {
  return document.education.flatMap(({ institution, degree, start, end, location }) =>
    withLabel(institution, [degree, joinTexts([start, end], " ~ "), location]),
  );
}

export function labelledCertifications(document: ResumeDocument): LabelledLine[] {
  return document.certifications.flatMap(({ name, detail }) => withLabel(name, [detail]));
}
