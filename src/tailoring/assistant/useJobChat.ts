import { useRef, useState } from "react";
import { isSyncBackendConfigured, sendAiChat } from "#client/backend/askAi";
import { apiErrorMessage } from "#lib/backend/errors";
import type { ApplicationQuestion } from "#lib/records/applications";
import type { ResumeContent } from "#lib/records/resume";
import type { JobChatRequest } from "#lib/records/tailoring";
import {
  applicationChatInitialMessages,
  type JobChatMessage,
  upsertApplicationQuestion,
} from "#lib/resume/questions";
import { asText, firstText } from "#lib/values";

export interface JobChatInputs {
  jobDescription: string;
  resumeJson: ResumeContent;
  savedQuestions: ApplicationQuestion[] | undefined;
  /** As they are by now: an answer takes its time, and another may be saved meanwhile. */
  readSavedQuestions(): ApplicationQuestion[] | undefined;
  /** Tells its own failure. */
  onPersistApplicationQuestions(questions: ApplicationQuestion[]): Promise<void>;
}

/** What a server that keeps the conversation itself knows it by. */
type ConversationIds = Pick<JobChatRequest, "conversationId" | "previousResponseId">;

/** The conversation about one job. Every answered question is saved, also when nobody looks any more. */
export function useJobChat({ jobDescription, resumeJson, savedQuestions, ...inputs }: JobChatInputs) {
  const [said, setSaid] = useState(() => applicationChatInitialMessages(savedQuestions));
  const [asked, setAsked] = useState<JobChatMessage | null>(null);
  const [isSaving, setSaving] = useState(false);
  const conversation = useRef<{ about: string; ids: ConversationIds }>(null);

  // The saved list is the truth: errors and unanswered questions drop out when a new one comes.
  const saved = JSON.stringify(savedQuestions);
  const [shownSaved, setShownSaved] = useState(saved);
  if (saved !== shownSaved) {
    setShownSaved(saved);
    setSaid(applicationChatInitialMessages(savedQuestions));
  }

  async function fetchAnswer(messages: JobChatMessage[]): Promise<string> {
    if (!isSyncBackendConfigured()) throw new Error("Sync backend is not configured.");
    const held = conversation.current?.about === jobDescription ? conversation.current.ids : {};
    const answer = await sendAiChat({ jobDescription, resumeJson, messages, ...held });
    const reply = asText(answer?.reply);
    if (!reply) throw new Error("Failed to get response");
    const ids = {
      conversationId: firstText(answer.conversationId) || held.conversationId,
      previousResponseId: firstText(answer.responseId) || held.previousResponseId,
    };
    conversation.current = { about: jobDescription, ids };
    return reply;
  }

  async function ask(text: string): Promise<void> {
    const question: JobChatMessage = { role: "user", content: text.trim() };
    if (!question.content) return;
    const show = (content: string) => {
      setSaid((before) => [...before, question, { role: "assistant", content }]);
      setAsked(null);
    };
    setAsked(question);
    const reply = await fetchAnswer([...said, question]).catch((error) =>
      show(`Error: ${apiErrorMessage(error, "Unknown error")}`),
    );
    if (!reply) return;
    show(reply);
    setSaving(true);
    const questions = upsertApplicationQuestion(inputs.readSavedQuestions(), text, reply, Date.now());
    await inputs.onPersistApplicationQuestions(questions).finally(() => setSaving(false));
  }

  return {
    messages: asked ? [...said, asked] : said,
    isThinking: asked !== null,
    isBusy: asked !== null || isSaving,
    ask,
  };
}
