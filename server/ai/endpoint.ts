/**
 * One question to an endpoint that speaks OpenAI's chat completions. Many services and local programs do, and each leaves
 * out or adds something.
 */
import OpenAI, { APIError } from "openai";
import type {
  ChatCompletionCreateParamsStreaming,
  ChatCompletionMessageParam,
} from "openai/resources/chat/completions";
import { asList, asRecord, asText, isRecord, parseJsonOrNull } from "#lib/values";
import { type Refusal, refuse } from "../frame/refusals";
import { isFormRefused, isSystemRoleRefused, noModelThere, refusalFor } from "./failures";
import type { ModelMessage, ModelSettings, Usage } from "./model";

export interface Written {
  text: string;
  usage: Usage;
  /** The model reached its longest answer, or the service's filter stopped it. */
  isCutOff: boolean;
}

interface Question extends Pick<ChatCompletionCreateParamsStreaming, "reasoning_effort" | "response_format"> {
  instructions: string;
  messages: readonly ModelMessage[];
}
/** What not every endpoint takes, nor every model. */
type OptionalField = "reasoning_effort" | "response_format" | "stream_options";

/** Models on the person's own machine may take minutes to begin, also after their program has opened the answer. */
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

/** Many local models want the speakers to alternate. */
function inTurns(messages: readonly ModelMessage[]): ModelMessage[] {
  const turns: ModelMessage[] = [];
  for (const message of messages) {
    const last = turns.at(-1);
    if (last?.role !== message.role) {
      turns.push(message);
      continue;
    }
    const images = [...(last.images ?? []), ...(message.images ?? [])];
    turns[turns.length - 1] = { ...last, text: `${last.text}\n\n${message.text}`, images };
  }
  return turns;
}

function toWire({ role, text, images = [] }: ModelMessage): ChatCompletionMessageParam {
  if (role === "assistant" || images.length === 0) return { role, content: text };
  const pictures = images.map(({ base64, mimeType }) => ({
    type: "image_url" as const,
    image_url: { url: `data:${mimeType};base64,${base64}` },
  }));
  return { role, content: [{ type: "text", text }, ...pictures] };
}

/** Where a model knows no system role, the first question begins with the instructions. */
function wireMessages({ instructions, messages }: Question, hasSystemRole: boolean) {
  if (!hasSystemRole) return inTurns([{ role: "user", text: instructions }, ...messages]).map(toWire);
  const system: ChatCompletionMessageParam = { role: "system", content: instructions };
  return [system, ...inTurns(messages).map(toWire)];
}

/** Mistral's thinking models send lists, with their thoughts in parts of another type. */
function textOf(content: unknown): string {
  const parts = asList(content).map(asRecord);
  return asText(content) || parts.map(({ type, text }) => (type === "text" ? asText(text) : "")).join("");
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
    fetch: fetchWithReason,
    logLevel: "off",
  });
  /** What this endpoint has refused, and answered without. */
  const unknown = new Set<OptionalField>();
  let hasSystemRole = true;
  let hasWarned = false;
  /** Pieces of all answers. */
  let heard = 0;

  /** Many local programs answer one question after the other: whoever waited for the others has another try. */
  function tooLong(heardBefore: number): Refusal {
    if (heard === heardBefore) return refuse("AI_BUSY_TIMEOUT");
    return Object.assign(refuse("AI_BUSY"), { retryAfterMs: 1000 });
  }

  function warnOfSmallWindow({ instructions, messages }: Question, readTokens: number): void {
    const sent = messages.reduce((sum, { text }) => sum + text.length, instructions.length);
    if (hasWarned || !seemsCutShort(sent, readTokens)) return;
    hasWarned = true;
    print(
      `The AI model read ${readTokens} tokens of a question with ${sent} characters: its context window may be too small, and the rest is lost. Start Ollama with OLLAMA_CONTEXT_LENGTH=32768, or enlarge the window in the program that runs the model.`,
    );
  }

  /** Again without the field that the endpoint does not know. */
  async function begin(
    { reasoning_effort, response_format }: Question,
    messages: ChatCompletionMessageParam[],
    signal: AbortSignal,
  ) {
    const left = new Set(unknown);
    const optional = { reasoning_effort, response_format, stream_options: { include_usage: true } };
    for (;;) {
      const known = Object.entries(optional).filter(
        ([field, value]) => value && !left.has(field as OptionalField),
      );
      const sent = { model: name, messages, ...Object.fromEntries(known) };
      try {
        const begun = await client.chat.completions
          .create({ ...sent, stream: true }, { signal })
          .withResponse();
        for (const field of left) unknown.add(field);
        return begun;
      } catch (error) {
        const names = known.map(([field]) => field as OptionalField);
        const refused = names.find((field) => error instanceof APIError && error.message.includes(field));
        // Some don't name it.
        const next = refused ?? names.find((field) => field !== "stream_options");
        if (!isFormRefused(error) || isSystemRoleRefused(error) || !next) throw error;
        left.add(next);
      }
    }
  }

  return async function ask(
    question: Question,
    options: { signal?: AbortSignal; onText?: (text: string) => void },
    withSystemRole = hasSystemRole,
  ): Promise<Written> {
    const { signal, onText } = options;
    let text = "";
    let end = "";
    /** What a website says, or a program at another of its addresses. */
    let page: Response | undefined;
    const usage = { input: 0, output: 0, cached: 0 };
    let lastHeard = heard;
    const silence = new AbortController();
    const patience = setTimeout(() => silence.abort(tooLong(lastHeard)), PATIENCE_MS);
    const ending = signal ? AbortSignal.any([signal, silence.signal]) : silence.signal;
    try {
      const { data: stream, response } = await begin(
        question,
        wireMessages(question, withSystemRole),
        ending,
      );
      if (!response.headers.get("Content-Type")?.includes("event-stream")) page = response.clone();
      for await (const { choices, usage: counted } of stream) {
        page = undefined;
        patience.refresh();
        lastHeard = ++heard;
        usage.input = counted?.prompt_tokens ?? usage.input;
        usage.output = counted?.completion_tokens ?? usage.output;
        usage.cached = counted?.prompt_tokens_details?.cached_tokens ?? usage.cached;
        // The last piece of some services holds the count alone.
        const [choice] = choices ?? [];
        end = choice?.finish_reason ?? end;
        const piece = textOf(choice?.delta?.content);
        if (!piece) continue;
        text += piece;
        if (text.length > LONGEST_ANSWER) break;
        onText?.(withoutThoughts(text));
      }
    } catch (error) {
      ending.throwIfAborted();
      if (withSystemRole && isSystemRoleRefused(error)) {
        const written = await ask(question, options, false);
        hasSystemRole = false;
        return written;
      }
      throw refusalFor(error, { name, key }, print);
    } finally {
      clearTimeout(patience);
    }
    ending.throwIfAborted();
    if (page) throw noModelThere(await page.text(), print);
    if (!end) throw refuse("AI_ANSWER_BROKEN");
    warnOfSmallWindow(question, usage.input);
    return { text: withoutThoughts(text), usage, isCutOff: end === "length" || end === "content_filter" };
  };
}
