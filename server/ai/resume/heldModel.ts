import type { ServerResponse } from "node:http";
import { startTestService } from "../../testService";

/** What a model might write for `testProfile`. */
export const TEST_ANSWER = {
  headline: "Payments Engineer",
  summary: ["Keeps money moving with Go and Kafka."],
  experience: [
    {
      companyName: "Tidewater Pay",
      roleTitle: "Backend Engineer",
      bullets: ["Settled payments with Kafka."],
    },
  ],
  skills: [{ category: "Backend", items: ["Go", "Kafka"] }],
  coverLetter: ["Dear team,", "I keep money moving.", "Sincerely,\nAna Ruiz"],
};

/** An endpoint that says nothing until a test lets it, for what happens while a resume is being written. */
export async function startHeldModel() {
  const open = new Set<ServerResponse>();
  const service = await startTestService((request, response) => {
    request.resume();
    response.writeHead(200, { "Content-Type": "text/event-stream" }).flushHeaders();
    open.add(response);
    response.on("close", () => open.delete(response));
  });
  const url = `${service.url}/v1`;

  const send = (response: ServerResponse, content: string, finish_reason: string | null) => {
    const choices = [{ index: 0, delta: { role: "assistant", content }, finish_reason }];
    response.write(`data: ${JSON.stringify({ id: "held", object: "chat.completion.chunk", choices })}\n\n`);
  };
  return {
    settings: { url, name: "held-model", key: "" },
    serverArgs: ["--ai-url", url, "--ai-model", "held-model"],
    /** The questions that wait for their answer. */
    waiting: () => open.size,
    /** A piece of the answer to the oldest of them. */
    say(text: string): void {
      const [oldest] = open;
      send(oldest!, text, null);
    },
    /** The rest of the answer to all of them. */
    finish(text = JSON.stringify(TEST_ANSWER)): void {
      for (const response of open) {
        send(response, text, "stop");
        response.end("data: [DONE]\n\n");
      }
      open.clear();
    },
    stop: service.stop,
  };
}
