/** What went wrong at the endpoint: for the person in our words, for whoever runs the server in the service's own. */
import { APIConnectionError, APIError } from "openai";
import { parseRetryAfterMs } from "#lib/backend/retryAfter";
import { singleSpaced } from "#lib/values";
import { type Refusal, refuse } from "../frame/refusals";
import type { ModelSettings } from "./model";

const LONGEST_REASON = 500;

/** `npm start` takes them from the environment alone. */
const URL_SETTING = "KESTROVA_SERVER_AI_URL (--ai-url)";
const MODEL_SETTING = "KESTROVA_SERVER_AI_MODEL (--ai-model)";

/** The services agree on few statuses and codes, so their words are looked at too. The first that fits holds. */
const REASONS: readonly { statuses: number[]; words: RegExp; text: (model: string) => string }[] = [
  {
    statuses: [402],
    words: /insufficient_quota|credit|balance|billing|spending limit/i,
    text: () => "The account of the server's AI key has no credit left.",
  },
  {
    statuses: [],
    words: /must be verified|verify (?:your )?organi[sz]ation/i,
    text: (model) =>
      `The AI service gives "${model}" to verified organisations only. Verify yours on its website, or choose another ${MODEL_SETTING}.`,
  },
  {
    statuses: [413],
    words: /context.{0,10}(?:length|window|size)|too (?:long|large|many tokens)|maximum.{0,40}tokens/i,
    text: (model) => `This is too long for the AI model "${model}".`,
  },
  {
    statuses: [404],
    words:
      /model.{0,80}(?:not (?:found|exist|supported|available)|does not exist|unknown)|(?:invalid|not a valid) model/i,
    text: (model) =>
      `The AI service has no model "${model}" for this key. Check ${MODEL_SETTING} and ${URL_SETTING}.`,
  },
  {
    statuses: [401, 403],
    words: /api[ _-]?key|unauthori[sz]ed|authenticat/i,
    text: () => "The AI service refused the server's key. Check KESTROVA_SERVER_AI_KEY.",
  },
  {
    statuses: [],
    words: /image|vision|multi-?modal/i,
    text: (model) => `The AI model "${model}" can't read pictures.`,
  },
];

/** Some send an error in the middle of their answer, with its status as a code. */
const statusOf = (error: APIError) => error.status ?? (Number(error.code) || 0);

/** So a field that the endpoint does not know is refused. */
export function isFormRefused(error: unknown): boolean {
  return error instanceof APIError && [400, 422].includes(statusOf(error));
}

/** Gemma, for one, knows the person and itself alone. Some templates only count who speaks when. */
export function isSystemRoleRefused(error: unknown): boolean {
  return (
    error instanceof APIError &&
    /system (?:role|message)|developer instruction|roles must alternate|only user and assistant roles/i.test(
      error.message,
    )
  );
}

/** For an address that answers with success, and with no word of a model. */
export function noModelThere(said: string, print: (text: string) => void): Refusal {
  print(`${URL_SETTING} answers, but not as an AI model: ${singleSpaced(said).slice(0, LONGEST_REASON)}`);
  return refuse(424, `No AI model answers at this address. Check ${URL_SETTING}: most of them end in /v1.`);
}

export function refusalFor(
  error: unknown,
  { name, key }: Pick<ModelSettings, "name" | "key">,
  print: (text: string) => void,
): Refusal {
  if (error instanceof APIConnectionError) {
    const { cause } = error;
    print(`The AI service cannot be reached: ${(cause instanceof Error && cause.cause) || cause}`);
    return refuse(424, `The AI model cannot be reached. Check ${URL_SETTING}.`);
  }
  const said = error instanceof APIError ? error.message : String(error);
  const reason = singleSpaced(key ? said.replaceAll(key, "…") : said).slice(0, LONGEST_REASON);
  print(`The AI service refused a question: ${reason}`);
  if (!(error instanceof APIError)) return refuse("AI_ANSWER_BROKEN");

  const status = statusOf(error);
  if (/requires more system memory/i.test(said)) {
    return refuse(
      424,
      `The AI model "${name}" needs more memory than its machine has free. Choose a smaller one.`,
    );
  }
  const isBusy = [429, 503, 529].includes(status) && error.code !== "insufficient_quota";
  if (isBusy) {
    // Gemini would have one come back in a minute all the same.
    if (/quotaId\W+[\w-]*PerDay/i.test(wholeOf(error))) {
      return refuse(424, `The AI service's limit for today is reached for "${name}". Try again tomorrow.`);
    }
    const busy = refuse("AI_BUSY");
    busy.retryAfterMs = retryAfterOf(error);
    return busy;
  }
  if (status < 400 || status >= 500) return refuse("AI_ANSWER_BROKEN");
  const words = `${error.code} ${error.message}`;
  const known =
    REASONS.find((entry) => entry.words.test(words)) ??
    REASONS.find(({ statuses }) => statuses.includes(status));
  return refuse(
    424,
    known?.text(name) ?? `The AI service refused the question (${status}). The server's log says why.`,
  );
}

/** Its details, too, which are no part of the message. */
const wholeOf = ({ message, error }: APIError) => `${message} ${JSON.stringify(error)}`;

function retryAfterOf(error: APIError): number | undefined {
  const { headers } = error;
  const ms = Number(headers?.get("retry-after-ms")) || parseRetryAfterMs(headers?.get("retry-after") ?? null);
  if (ms) return ms;
  // Gemini says it in the body alone.
  const whole = wholeOf(error);
  const said = /retry in ([\d.]+)s\b/i.exec(whole) ?? /retryDelay\W+([\d.]+)s/.exec(whole);
  return said ? Math.max(1000, Number(said[1]) * 1000) : undefined;
}
