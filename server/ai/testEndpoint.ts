import { json } from "node:stream/consumers";
import type { Json } from "../testing";
import { startTestService } from "../testService";

/** The pieces of a stream, or what comes in place of one. */
type Said = Json[] | { status: number; body: object | string; retryAfter?: string };

/** An endpoint whose every word the test chooses, for what services do differently. */
export async function startRawEndpoint(answer: (body: Json) => Said) {
  const asked: Json[] = [];
  const { url, stop } = await startTestService(async (request, response) => {
    const body = (await json(request)) as Json;
    asked.push(body);
    const said = answer(body);
    if (Array.isArray(said)) {
      response.writeHead(200, { "Content-Type": "text/event-stream" });
      response.end(`${said.map((piece) => `data: ${JSON.stringify(piece)}\n\n`).join("")}data: [DONE]\n\n`);
    } else {
      const { status, body, retryAfter } = said;
      const isPage = typeof body === "string";
      const headers = {
        "Content-Type": isPage ? "text/html" : "application/json",
        ...(retryAfter && { "Retry-After": retryAfter }),
      };
      response.writeHead(status, headers).end(isPage ? body : JSON.stringify(body));
    }
  });
  return {
    url: `${url}/v1`,
    /** The bodies of all requests. */
    asked,
    stop,
  };
}

/** As a local program writes it: without a role, and with the count in a piece of its own. */
export const says = (text: string, finish_reason = "stop", prompt_tokens = 100) => [
  { choices: [{ delta: { content: text } }] },
  { choices: [{ delta: {}, finish_reason }] },
  { usage: { prompt_tokens, completion_tokens: 5 } },
];

const hasSystemRole = ({ messages }: Json) => messages.some(({ role }: Json) => role === "system");

/** Gemini's refusals are lists, and what its code speaks of stands in their details. */
const geminiRefuses = (code: number, message: string, details: object[] = []) => ({
  status: code,
  body: [{ error: { code, message, details } }],
});

const geminiIsBusy = (seconds: number, quotaId: string) =>
  geminiRefuses(429, `You exceeded your current quota. Please retry in ${seconds}s.`, [
    { "@type": "type.googleapis.com/google.rpc.QuotaFailure", violations: [{ quotaId }] },
    { "@type": "type.googleapis.com/google.rpc.RetryInfo", retryDelay: `${Math.floor(seconds)}s` },
  ]);

/** Services and programs in their own ways. Those that answer say "Good day". */
export const SERVICES = {
  "a thinking model of Mistral": () => [
    { choices: [{ delta: { content: [{ type: "thinking", thinking: [{ type: "text", text: "Hm." }] }] } }] },
    { choices: [{ delta: { content: [{ type: "text", text: "Good " }] } }] },
    { choices: [{ delta: { content: "day" }, finish_reason: "stop" }] },
  ],
  "Gemma at Gemini's address": (sent) =>
    hasSystemRole(sent)
      ? geminiRefuses(400, "Developer instruction is not enabled for models/gemma-3-27b-it")
      : says("Good day"),
  "Gemma in vLLM": (sent) =>
    hasSystemRole(sent)
      ? { status: 400, body: { object: "error", message: "System role not supported", code: 400 } }
      : says("Good day"),
  "an old Mistral in vLLM": ({ messages }) =>
    messages.some(({ role }: Json, index: number) => (role === "user") !== (index % 2 === 0))
      ? {
          status: 400,
          body: { message: "Conversation roles must alternate user/assistant/user/assistant/..." },
        }
      : says("Good day"),
  // It tells of it in the stream.
  "a Mistral in LM Studio": (sent) =>
    hasSystemRole(sent)
      ? [{ error: { message: 'Error in a template: "Only user and assistant roles are supported!"' } }]
      : says("Good day"),
  "Gemini, for a minute": () => geminiIsBusy(37.2, "GenerateRequestsPerMinutePerProjectPerModel-FreeTier"),
  "Gemini, for today": () => geminiIsBusy(58, "GenerateRequestsPerDayPerProjectPerModel-FreeTier"),
  "LM Studio without /v1": () => ({
    status: 200,
    body: { error: "Unexpected endpoint or method. (POST /chat/completions)" },
  }),
  "a website": () => ({ status: 200, body: "<!doctype html><title>Welcome</title>" }),
  "Ollama without memory": () => ({
    status: 500,
    body: {
      error: { message: "model requires more system memory (5.6 GiB) than is available (3.1 GiB)" },
    },
  }),
} satisfies Record<string, (sent: Json) => Said>;
