/*
 * Turns the form and the active interview, if there is one, into the request that preparation
 * sends. Meeting facts are put in front of the job description, while evidence and language
 * settings are added to the personal note. The resume goes along in its stored structure or is
 * parsed anew from the form's text.
 */
import { formatPipelineEvidence } from "#lib/assistant/evidence";
import { INTERVIEW_TYPES, languageLabel } from "#lib/interviews/catalog";
import type { PrepareAgentRequest } from "#lib/records/assistant";
import type { RegisteredInterview } from "#lib/records/interviews";
import { needsManualCopilotPrep, resumeFromPlainText, resumeToPlainText } from "#lib/resume/content";
import { firstText } from "#lib/values";
import type { FormState } from "../form/formState";

/**
 * Empty texts are dropped, so "a", "" and "b" are joined with one blank line between "a" and "b".
 */
const paragraphs = (...texts: string[]) => texts.filter(Boolean).join("\n\n");

/** The interview's own resume, unless the text in the form says something else. */
function resumeOf(text: string, interview: RegisteredInterview | null) {
  // The stored structure is sent when the form's text equals its plain rendering; after an edit,
  // the text is parsed and also sent as typed.
  const isUntouched =
    interview && !needsManualCopilotPrep(interview) && text === resumeToPlainText(interview.resumeJson);
  return isUntouched
    ? { resumeJson: interview.resumeJson }
    : { resumeJson: resumeFromPlainText(text), resumeText: text };
}

export function buildPrepareRequest(
  form: FormState,
  interview: RegisteredInterview | null,
): PrepareAgentRequest {
  const interviewType = firstText(form.meetingType, INTERVIEW_TYPES[0]);
  const company = form.companyName.trim();
  // With no language selected the join gives an empty string, and the label for "en" is used.
  const languages = form.selectedInterviewLanguages.map(languageLabel).join(", ") || languageLabel("en");
  const header = [
    `Meeting type: ${interviewType}`,
    ...(company ? [`Company name: ${company}`] : []),
    `Interview languages: ${languages}`,
  ];
  // Extra context that equals this text exactly is left out of the note below, so the same
  // evidence isn't sent twice.
  const evidence = formatPipelineEvidence(interview?.pipelineEvidence);
  const extraContext = form.manualExtraContext.trim();
  const assistLanguage = languageLabel(form.assistLanguage);
  const answerLanguage = languageLabel(form.answerLanguage);

  return {
    interviewId: firstText(interview?.id) || undefined,
    profileId: firstText(interview?.profileId) || undefined,
    interviewType,
    jobDescription: paragraphs(header.join("\n"), form.jobDescription.trim()),
    personalNote: paragraphs(
      form.personalNote.trim(),
      evidence,
      extraContext === evidence ? "" : extraContext,
      "Translation settings:",
      `Assist language: ${assistLanguage}`,
      `Answer language: ${answerLanguage}`,
    ),
    givenNote: form.givenNote,
    ...resumeOf(form.candidateProfileText.trim(), interview),
    pipelineEvidence: interview?.pipelineEvidence,
    assistLanguage,
    answerLanguage,
  };
}
