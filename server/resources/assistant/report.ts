/** Shows the person what the assistant read, and what it made of it. */
import { counted } from "#lib/counted";
import type { PreparationDetails, PrepItem } from "#lib/records/assistant";
import type { Ai } from "../../ai/ai";
import { type Briefing, type Languages, SETTINGS_IN_NOTE } from "../../ai/assistant/briefing";
import type { Prepared } from "../../ai/assistant/prepare";

interface Sources extends Languages {
  briefing: Briefing;
}

function inputItem(key: string, label: string, text: string): PrepItem {
  const included = text !== "";
  const detail = included ? `${text.length.toLocaleString("en-US")} characters` : "None given";
  return { key, label, detail, status: included ? "included" : "empty", included };
}

/** Without a detail, it is still to come. */
function outputItem(key: string, label: string, detail: string | null): PrepItem {
  if (detail === null) return { key, label, detail: "", status: "planned", included: false };
  return {
    key,
    label,
    detail: detail || "Nothing found",
    status: detail ? "ready" : "empty",
    included: detail !== "",
  };
}

function outputsOf(prepared: Prepared | null): PrepItem[] {
  const joined = (...parts: (string | null | false)[]) => parts.filter(Boolean).join(" · ");
  const { candidateProfile: profile, jobDescription: job, mustKnowItems } = prepared ?? {};
  const positions = profile?.work_history.length ?? 0;
  return [
    outputItem(
      "candidateProfile",
      "Your profile",
      profile
        ? joined(profile.profile_name, positions > 0 && counted(positions, "position"), profile.key_skills)
        : null,
    ),
    outputItem("jobDescription", "The role", job ? joined(job.target_role, job.required_core_skill) : null),
    outputItem(
      "mustKnow",
      "Must-know answers",
      mustKnowItems ? counted(mustKnowItems.length, "answer") : null,
    ),
  ];
}

function builtInNotes({ assistLanguage, answerLanguage }: Languages): string[] {
  const others = [...new Set([answerLanguage, assistLanguage])].filter((language) => language !== "English");
  return [
    "Answers are put together from your own resume and notes. Code, designs and screen captures need an AI model.",
    ...others.map((language) => `${language} needs an AI model: the built-in writer writes English only.`),
  ];
}

export function preparationReport(ai: Ai, sources: Sources, prepared: Prepared | null): PreparationDetails {
  const { resumeText, jobDescription, personalNote, evidence } = sources.briefing;
  return {
    provider: ai.providerLabel,
    phase: prepared ? "output" : "input",
    inputChars: resumeText.length + jobDescription.length + personalNote.length,
    inputs: [
      inputItem("resume", "Resume", resumeText),
      inputItem("jobDescription", "Job description", jobDescription),
      inputItem(
        "personalNote",
        "Personal notes",
        personalNote.replace(SETTINGS_IN_NOTE, "").replace(evidence, "").trim(),
      ),
      inputItem("pipelineEvidence", "Evidence from tailoring", evidence),
    ],
    outputs: outputsOf(prepared),
    notes: ai.hasModel ? [] : builtInNotes(sources),
  };
}
