import { json } from "node:stream/consumers";
import type { Json } from "../testing";
import { startTestService } from "../testService";

/** The pieces of a stream, or a refusal with its status. */
type Said = Json[] | { status: number; body: object; retryAfter?: string };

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
      const headers = {
        "Content-Type": "application/json",
        ...(retryAfter && { "Retry-After": retryAfter }),
      };
      response.writeHead(status, headers).end(JSON.stringify(body));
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
