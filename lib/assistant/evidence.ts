import type { PipelineEvidence } from "../records/assistant";
import { asList, asRecord } from "../values";

type EvidenceKey = keyof PipelineEvidence;

export const EVIDENCE_HEADING = "=== Resume pipeline evidence (profile + job) ===";

function cleanStringList(value: unknown): string[] {
  return asList(value)
    .map((entry) => (typeof entry === "object" ? "" : String(entry || "").trim()))
    .filter(Boolean);
}

/** What tailoring found out, as text for the assistant; "" when it found nothing. */
export function formatPipelineEvidence(value: unknown): string {
  const listOf = (key: EvidenceKey) => cleanStringList(asRecord(value)[key]);
  const bullets = (heading: string, key: EvidenceKey) =>
    listOf(key).length > 0 ? [heading, ...listOf(key).map((entry) => `- ${entry}`)] : [];
  const line = (label: string, key: EvidenceKey, separator = "; ") =>
    listOf(key).length > 0 ? [`${label}: ${listOf(key).join(separator)}`] : [];

  const sections = [
    bullets("Shared background (profile ↔ job):", "alignment_signals"),
    bullets("Gaps to address carefully (do not invent):", "gap_signals"),
    bullets("Key metrics:", "metrics"),
    bullets("Technologies:", "tech_stack"),
    [...line("Companies", "companies", ", "), ...line("Roles", "roles", ", ")],
    [
      ...line("Products/platforms", "products"),
      ...line("Systems/modules owned or built", "modules"),
      ...line("Integrations", "integrations"),
    ],
    [...line("Education", "education"), ...line("Certifications", "certifications")],
  ]
    .map((lines) => lines.join("\n"))
    .filter(Boolean);
  return sections.length > 0 ? [EVIDENCE_HEADING, ...sections].join("\n\n") : "";
}
