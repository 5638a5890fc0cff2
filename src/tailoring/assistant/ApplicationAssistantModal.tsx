import { Check, Copy, MessageSquareText, SendHorizontal, X } from "lucide-react";
import { type FormEvent, useEffect, useId, useRef, useState } from "react";
import { desktopBridge } from "#client/backend/environment";
import { classNames, IconButton, ModalDialog, TextInput, wantsLessMotion } from "#kit";
import { applicationQuestionsFromMessages } from "#lib/resume/questions";
import { type JobChatInputs, useJobChat } from "./useJobChat";
import "./jobChat.css";

const suggestedInterviewQuestions = [
  "Why are you interested in this role?",
  "Tell me about yourself.",
  "What are your top strengths for this position?",
  "Describe a challenge you solved at work.",
  "Why should we hire you?",
  "What salary range are you targeting?",
];

const COPIED_MARK_MS = 2000;
const BUBBLE_CLASS = "job-chat-message max-w-[88%] break-words rounded-l px-3.5 py-2.5 leading-relaxed";

/** Which message was copied a moment ago. */
function useCopying() {
  const [copied, setCopied] = useState<{ index: number } | null>(null);
  useEffect(() => {
    const timer = copied ? setTimeout(() => setCopied(null), COPIED_MARK_MS) : undefined;
    return () => clearTimeout(timer);
  }, [copied]);
  const copy = (index: number, text: string) =>
    (desktopBridge().writeClipboardText?.(text) ?? navigator.clipboard.writeText(text)).then(
      () => setCopied({ index }),
      // The mark that doesn't come says it.
      () => {},
    );
  return { copiedIndex: copied?.index, copy };
}

/** Answers to an application's questions, written as the resume's owner would give them. */
export function ApplicationAssistantModal({ onClose, ...inputs }: JobChatInputs & { onClose(): void }) {
  const titleId = useId();
  const { messages, isThinking, isBusy, ask } = useJobChat(inputs);
  const { copiedIndex, copy } = useCopying();
  const [text, setText] = useState("");
  const area = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: follows the conversation
  useEffect(() => {
    const behavior = wantsLessMotion() ? "auto" : "smooth";
    area.current?.scrollTo({ top: area.current.scrollHeight, behavior });
  }, [messages.length]);

  // A field that is disabled loses the focus.
  useEffect(() => {
    if (!isBusy) field.current?.focus();
  }, [isBusy]);

  // Each answer is saved when it comes. One that did not reach the server then has another try.
  const close = () => {
    const answered = applicationQuestionsFromMessages(messages, Date.now());
    if (answered.length > 0) void inputs.onPersistApplicationQuestions(answered);
    onClose();
  };

  const send = (submit: FormEvent) => {
    submit.preventDefault();
    setText("");
    void ask(text);
  };

  return (
    <ModalDialog
      open
      onClose={close}
      onEscape={onClose}
      ariaLabelledBy={titleId}
      className="flex h-[min(86vh,760px)] w-[min(720px,96vw)] flex-col"
    >
      <header className="flex items-center gap-2.5 border-line border-b px-6 py-4">
        <MessageSquareText className="text-accent-strong" />
        <h2 id={titleId} className="flex-1 font-semibold font-title text-[18px]">
          Application Assistant
        </h2>
        <IconButton label="Close chat" icon={<X />} size="s" onClick={close} className="-mr-2" />
      </header>
      <div ref={area} className="min-h-0 flex-1 overflow-y-auto px-6 py-4">
        <fieldset
          aria-label="Common interview questions"
          disabled={isBusy}
          className="mb-4 flex flex-wrap gap-2"
        >
          {suggestedInterviewQuestions.map((question) => (
            <button
              key={question}
              type="button"
              onClick={() => ask(question)}
              className="rounded-full border border-edge px-3 py-1.5 text-left text-muted text-xs transition-colors enabled:hover:border-accent enabled:hover:text-text disabled:opacity-45"
            >
              {question}
            </button>
          ))}
        </fieldset>
        <div role="log" aria-label="Conversation" className="flex flex-col items-start gap-3">
          {messages.map(({ role, content }, index) => (
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: the same may be said twice
              key={index}
              className={classNames(BUBBLE_CLASS, role === "user" ? "self-end bg-accent-soft" : "bg-surface")}
            >
              <p
                className={classNames(
                  "whitespace-pre-wrap",
                  role === "assistant" && content.startsWith("Error:") && "text-danger",
                )}
              >
                {content}
              </p>
              {role === "assistant" && (
                <CopyButton isCopied={index === copiedIndex} onCopy={() => copy(index, content.trim())} />
              )}
            </div>
          ))}
          {isThinking && (
            <p className={classNames(BUBBLE_CLASS, "job-chat-thinking bg-surface text-muted")}>
              Thinking<span>.</span>
              <span>.</span>
              <span>.</span>
            </p>
          )}
        </div>
      </div>
      <form onSubmit={send} className="flex gap-2 border-line border-t px-6 py-4">
        <TextInput
          ref={field}
          aria-label="Your question"
          placeholder="Ask an application or interview question…"
          value={text}
          disabled={isBusy}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={(key) => key.key === "Enter" && key.shiftKey && key.preventDefault()}
          className="disabled:opacity-55!"
        />
        <IconButton
          kind="primary"
          type="submit"
          label="Send message"
          icon={<SendHorizontal />}
          disabled={isBusy || !text.trim()}
        />
      </form>
    </ModalDialog>
  );
}

function CopyButton({ isCopied, onCopy }: { isCopied: boolean; onCopy(): void }) {
  return (
    <button
      type="button"
      aria-label={isCopied ? "Copied" : "Copy assistant response"}
      data-tooltip="Copy response"
      onClick={onCopy}
      className={classNames(
        "mt-1.5 flex items-center gap-1.5 rounded-s text-xs [&>svg]:size-3.5!",
        isCopied ? "text-accent-strong" : "text-faint hover:text-text",
      )}
    >
      {isCopied ? <Check /> : <Copy />}
      {isCopied ? "Copied" : "Copy"}
    </button>
  );
}
