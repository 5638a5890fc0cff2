/**
 * One question to an endpoint that speaks OpenAI's chat completions. Many services and local programs do, and each leaves
 * out or adds something.
 */
import OpenAI, { APIError } from "openai";
import type { ChatCompletionCreateParamsStreaming } from "openai/resources/chat/completions";
import { asRecord, isRecord, parseJsonOrNull } from "../../src/lib/values";
import { refuse } from "../frame/refusals";
import { isFormRefused, refusalFor } from "./failures";
import type { ModelSettings, Usage } from "./model";

export interface Written {
  text: string;
  usage: Usage;
  /** The model reached its longest answer, or the service's filter stopped it. */
  isCutOff: boolean;
}

type Question = Pick<
  ChatCompletionCreateParamsStreaming,
  "messages" | "reasoning_effort" | "response_format"
>;
/** What not every endpoint takes, nor every model. */
type OptionalField = "reasoning_effort" | "response_format" | "stream_options";

/** Models on the person's own machine may take minutes to begin. */
const PATIENCE_MS = 5 * 60 * 1000;
const LONGEST_ANSWER = 1_000_000;
/** In English. Other languages need more tokens for the same text. */
const CHARACTERS_OF_TOKEN = 4;

/** Some services say what is wrong elsewhere than the library looks for it. */
async function fetchWithReason(...request: Parameters<typeof fetch>): Promise<Response> {
  const response = await fetch(...request);
  if (response.ok) return response;
  const text = await response.text();
  const isReadable = isRecord(asRecord(parseJsonOrNull(text)).error);
  return new Response(isReadable ? text : JSON.stringify({ error: { message: text } }), response);
}

/** Local models think aloud before they answer, and not all of their programs keep that apart. */
function withoutThoughts(text: string): string {
  const end = text.indexOf("</think>");
  if (end >= 0) return text.slice(end + "</think>".length);
  const begun = text.trimStart();
  return begun.startsWith("<think>") || "<think>".startsWith(begun) ? "" : text;
}

/** A context window that is too small for the question loses its beginning, and no error tells of it. */
function seemsCutShort(sentCharacters: number, readTokens: number): boolean {
  const expected = sentCharacters / CHARACTERS_OF_TOKEN;
  const isFullWindow = readTokens % 1024 === 0 && readTokens < expected;
  return readTokens > 0 && (isFullWindow || readTokens < 0.6 * expected);
}

export function openEndpoint({ url, name, key }: ModelSettings, print: (text: string) => void) {
  const client = new OpenAI({
    baseURL: url,
    // The client wants one even where the endpoint does not.
    apiKey: key || "none",
    organization: null,
    project: null,
    // The window asks again, and tells the person that it does.
    maxRetries: 0,
    timeout: PATIENCE_MS,
    fetch: fetchWithReason,
    logLevel: "off",
  });
  /** What this endpoint has refused, and answered without. */
  const unknown = new Set<OptionalField>();
  let hasWarned = false;

  function warnOfSmallWindow(messages: Question["messages"], readTokens: number): void {
    const texts = messages.flatMap(({ content }) =>
      Array.isArray(content)
        ? content.map((part) => ("text" in part ? part.text.length : 0))
        : (content?.length ?? 0),
    );
    const sent = texts.reduce((sum, length) => sum + length, 0);
    if (hasWarned || !seemsCutShort(sent, readTokens)) return;
    hasWarned = true;
    print(
      `The AI model read ${readTokens} tokens of a question with ${sent} characters: its context window may be too small, and the rest is lost. Start Ollama with OLLAMA_CONTEXT_LENGTH=32768, or enlarge the window in the program that runs the model.`,
    );
  }

  /** Again without the field that the endpoint does not know. */
  async function begin(question: Question, signal: AbortSignal | undefined) {
    const left = new Set(unknown);
    const { messages, reasoning_effort, response_format } = question;
    const optional = { reasoning_effort, response_format, stream_options: { include_usage: true } };
    for (;;) {
      const known = Object.entries(optional).filter(
        ([field, value]) => value && !left.has(field as OptionalField),
      );
      const sent = { model: name, messages, ...Object.fromEntries(known) };
      try {
        const stream = await client.chat.completions.create({ ...sent, stream: true }, { signal });
        for (const field of left) unknown.add(field);
        return stream;
      } catch (error) {
        const names = known.map(([field]) => field as OptionalField);
        const refused = names.find((field) => error instanceof APIError && error.message.includes(field));
        // Some don't name it.
        const next = refused ?? names.find((field) => field !== "stream_options");
        if (!isFormRefused(error) || !next) throw error;
        left.add(next);
      }
    }
  }

  return async function ask(
    question: Question,
    { signal, onText }: { signal?: AbortSignal; onText?: (text: string) => void },
  ): Promise<Written> {
    let text = "";
    let end = "";
    const usage = { input: 0, output: 0, cached: 0 };
    try {
      for await (const { choices, usage: counted } of await begin(question, signal)) {
        usage.input = counted?.prompt_tokens ?? usage.input;
        usage.output = counted?.completion_tokens ?? usage.output;
        usage.cached = counted?.prompt_tokens_details?.cached_tokens ?? usage.cached;
        // The last piece of some services holds the count alone.
        const [choice] = choices ?? [];
        end = choice?.finish_reason ?? end;
        if (!choice?.delta?.content) continue;
        text += choice.delta.content;
        if (text.length > LONGEST_ANSWER) break;
        onText?.(withoutThoughts(text));
      }
    } catch (error) {
      signal?.throwIfAborted();
      throw refusalFor(error, { name, key }, print);
    }
    signal?.throwIfAborted();
    if (!end) throw refuse("AI_ANSWER_BROKEN");
    warnOfSmallWindow(question.messages, usage.input);
    return { text: withoutThoughts(text), usage, isCutOff: end === "length" || end === "content_filter" };
  };
}
