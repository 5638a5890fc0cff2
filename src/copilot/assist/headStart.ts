import { generateAssistantReply } from "#client/backend/askAi";
import type { GenerateReplyRequest, GenerateReplyResult, ReplyProgress } from "#lib/records/assistant";
import type { CopilotContext } from "../context";

/** After a question's mark. The recogniser sets it only when it has heard what follows, or that nothing does. */
const HEAD_START_MS = 200;

interface Following {
  signal: AbortSignal;
  onProgress(progress: ReplyProgress): void;
  onRetry(failedAttempts: number, error: unknown): void;
}

/** A request that is under way already. */
export interface HeadStart {
  lastMessage: string;
  hasFailed: boolean;
  stop(): void;
  follow(options: Following): Promise<GenerateReplyResult>;
}

/**
 * Asks for an automatic reply while it is still being waited whether the interviewer goes on: most of the time until an
 * answer stands there is the model's. Nothing of it is shown before the reply is due, and what is not wanted then is
 * broken off.
 */
export function createHeadStart(
  { interviewSignal, syncTarget }: Pick<CopilotContext, "interviewSignal" | "syncTarget">,
  buildRequest: (question: string) => GenerateReplyRequest | null,
) {
  let planned = "";
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running: HeadStart | null = null;

  function begin(): void {
    const request = buildRequest(planned);
    if (!request) return;
    const own = new AbortController();
    const kept: ReplyProgress[] = [];
    let hear: Following["onProgress"] = (progress) => kept.push(progress);
    let retry: Following["onRetry"] = () => own.abort();
    const result = generateAssistantReply(request, syncTarget(), {
      signal: AbortSignal.any([interviewSignal(), own.signal]),
      onProgress: (progress) => hear(progress),
      onRetry: (...failure) => retry(...failure),
    });
    const started: HeadStart = {
      lastMessage: request.lastMessage,
      hasFailed: false,
      stop: () => own.abort(),
      follow({ signal, onProgress, onRetry }) {
        signal.addEventListener("abort", () => own.abort(), { once: true });
        kept.forEach(onProgress);
        hear = onProgress;
        retry = onRetry;
        return result;
      },
    };
    result.catch(() => {
      started.hasFailed = true;
    });
    running = started;
  }

  function stop(): void {
    clearTimeout(timer);
    running?.stop();
    running = null;
    planned = "";
  }

  return {
    stop,
    /** What is about to be asked; "" when nothing is any more. */
    plan(question: string): void {
      if (question === planned) return;
      stop();
      planned = question;
      if (question) timer = setTimeout(begin, HEAD_START_MS);
    },
    /** Hands over what is under way, for a request that may turn out to be another one. */
    take() {
      const started = running;
      running = null;
      stop();
      return ({ lastMessage, screenshots }: GenerateReplyRequest): HeadStart | null => {
        const isWanted = started?.lastMessage === lastMessage && !started.hasFailed && !screenshots;
        if (!isWanted) started?.stop();
        return isWanted ? started : null;
      };
    },
  };
}
