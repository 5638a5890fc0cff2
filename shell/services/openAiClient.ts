import { setTimeout as wait } from "node:timers/promises";
import { asRecord, asText, firstText, parseJsonOrNull, trimmedText } from "#lib/values";

const TIMEOUT_MS = 60_000;
const RETRIES = 3;
const RETRY_STEP_MS = 500;

/** The one thing that the main process asks of OpenAI; null without a key. */
export function getOpenAIClient() {
  const key = trimmedText(process.env.OPENAI_API_KEY);
  if (!key) return null;
  const address = `${firstText(process.env.OPENAI_BASE_URL, "https://api.openai.com/v1")}/audio/transcriptions`;

  async function post(body: FormData, attempt = 0): Promise<Response> {
    const mayRetry = attempt < RETRIES;
    try {
      const headers = { Authorization: `Bearer ${key}` };
      const reply = await fetch(address, {
        method: "POST",
        headers,
        body,
        signal: AbortSignal.timeout(TIMEOUT_MS),
      });
      if (!mayRetry || (reply.status !== 429 && reply.status < 500)) return reply;
    } catch (error) {
      if (!mayRetry) throw error;
    }
    await wait(RETRY_STEP_MS * 2 ** attempt);
    return post(body, attempt + 1);
  }

  async function transcribe(file: File, model: string, language: string): Promise<string> {
    const form = new FormData();
    form.set("file", file);
    form.set("model", model);
    if (language) form.set("language", language);
    const reply = await post(form);
    const text = await reply.text();
    const answer = parseJsonOrNull(text);
    if (reply.ok) return answer === null ? text : asText(asRecord(answer).text);
    throw new Error(
      firstText(asRecord(asRecord(answer).error).message, `Transcription failed with ${reply.status}.`),
    );
  }

  return { transcribe };
}
