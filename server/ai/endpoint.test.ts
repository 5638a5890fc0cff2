import { expect, onTestFinished, test, vi } from "vitest";
import { asText } from "#lib/values";
import type { Json } from "../testing";
import { openModel } from "./model";
import { startHeldModel } from "./resume/heldModel";
import { SERVICES, says, startRawEndpoint } from "./testEndpoint";

const KEY = "sk-secret-key";

async function startEndpoint(answer: Parameters<typeof startRawEndpoint>[0]) {
  const { url, asked, stop } = await startRawEndpoint(answer);
  onTestFinished(stop);
  const printed: string[] = [];
  const print = (text: string) => void printed.push(text);
  const model = openModel({ url, name: "some-model", key: KEY }, { now: Date.now, print });
  return { model, asked, printed };
}

const question = {
  instructions: "Be brief.",
  messages: [{ role: "user", text: "Hello" }],
  isUrgent: true,
} as const;
const greeting = {
  ...question,
  name: "greeting",
  schema: { type: "object" },
  read: ({ text }: Json) => asText(text) || null,
};

test.each([
  [
    "reasoning_effort",
    { error: { message: "Unrecognized request argument supplied: reasoning_effort", param: null } },
  ],
  ["reasoning_effort", { error: { message: 'think value "low" is not supported for this model' } }],
  [
    "response_format",
    { error: { message: "This response_format type is unavailable now", code: "invalid_request_error" } },
  ],
  [
    "stream_options",
    { object: "error", message: { detail: [{ type: "extra_forbidden", loc: ["body", "stream_options"] }] } },
  ],
])("an endpoint without %s is asked without it, and not offered it again", async (field, body) => {
  const { model, asked } = await startEndpoint((sent) =>
    sent[field] ? { status: 422, body } : says('{"text":"Good morning"}'),
  );
  for (const _time of [1, 2]) {
    expect(await model.json(greeting)).toMatchObject({ value: "Good morning", usage: { input: 100 } });
  }
  const optional = ["reasoning_effort", "response_format", "stream_options"];
  expect(asked.map((sent) => optional.filter((name) => sent[name]))).toEqual([
    optional,
    optional.filter((name) => name !== field),
    optional.filter((name) => name !== field),
  ]);
  expect(asked[0].response_format.json_schema.strict).toBe(true);
});

test("a model's thoughts are not part of its answer, nor shown while it thinks", async () => {
  const pieces = ["<thi", "nk>\nHm {", "}", "</think>", "\nGood", " day"];
  const { model } = await startEndpoint(() => [
    ...pieces.map((content) => ({ choices: [{ delta: { content } }] })),
    { choices: [{ delta: {}, finish_reason: "stop" }] },
  ]);
  const seen: string[] = [];
  const { value } = await model.text({ ...question, onText: (text) => seen.push(text.trim()) });
  expect(value).toBe("Good day");
  expect(new Set(seen)).toEqual(new Set(["", "Good", "Good day"]));
});

test("what was cut off is marked, or refused where only the whole is of use", async () => {
  const { model, asked } = await startEndpoint(({ response_format }) =>
    says(response_format ? '{"text":"Good mor' : "Good mor", "length"),
  );
  expect(await model.text(question)).toMatchObject({ value: "Good mor", isCutOff: true });
  const part = await model.json({ ...greeting, takesPart: true });
  expect(part).toMatchObject({ value: "Good mor", isCutOff: true });
  await expect(model.json(greeting)).rejects.toMatchObject({
    status: 422,
    message: expect.stringContaining("cut off"),
  });
  expect(asked).toHaveLength(3);
});

test("speakers alternate, as many models demand", async () => {
  const { model, asked } = await startEndpoint(() => says("Hi."));
  const messages = [
    { role: "user", text: "My resume" },
    { role: "user", text: "Who am I?" },
    { role: "assistant", text: "Ann." },
    { role: "user", text: "And?" },
  ] as const;
  await model.text({ ...question, messages });
  expect(asked[0].messages.slice(1)).toEqual([
    { role: "user", content: "My resume\n\nWho am I?" },
    { role: "assistant", content: "Ann." },
    { role: "user", content: "And?" },
  ]);
});

test("a model gets five minutes for each word, and whoever waited for others meanwhile is asked again", async () => {
  const held = await startHeldModel();
  onTestFinished(held.stop);
  const model = openModel(held.settings, { now: Date.now, print() {} });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  let seen = "";
  const onText = (text: string) => {
    seen = text;
  };
  const answer = model.text({ ...question, onText }).catch((refusal) => refusal);
  await expect.poll(held.waiting).toBe(1);
  const behind = model.text(question).catch((refusal) => refusal);
  await expect.poll(held.waiting).toBe(2);
  for (const [word, all] of [
    ["Good", "Good"],
    [" day", "Good day"],
  ] as const) {
    vi.advanceTimersByTime(290_000);
    held.say(word);
    await expect.poll(() => seen).toBe(all);
  }
  expect(await behind).toMatchObject({ code: "AI_BUSY", retryAfterMs: 1000 });
  vi.advanceTimersByTime(300_000);
  expect(await answer).toMatchObject({ code: "AI_BUSY_TIMEOUT" });
  await expect.poll(held.waiting).toBe(0);
});

test("a context window that is too small is told of, once", async () => {
  const { model, printed } = await startEndpoint(() => says("Hi.", "stop", 2050));
  const messages = [{ role: "user", text: "A posting of a page. ".repeat(1000) }] as const;
  await model.text(question);
  expect(printed).toEqual([]);
  await model.text({ ...question, messages });
  await model.text({ ...question, messages });
  expect(printed).toEqual([expect.stringContaining("OLLAMA_CONTEXT_LENGTH=32768")]);
});

test.each<[keyof typeof SERVICES, outcome: object, printed?: string]>([
  ["a thinking model of Mistral", { value: "Good day" }],
  ["Gemma at Gemini's address", { value: "Good day" }],
  ["Gemma in vLLM", { value: "Good day" }],
  ["an old Mistral in vLLM", { value: "Good day" }],
  ["a Mistral in LM Studio", { value: "Good day" }],
  ["Gemini, for a minute", { code: "AI_BUSY", retryAfterMs: 37_200 }],
  ["Gemini, for today", { status: 424, message: expect.stringContaining("today") }],
  ["LM Studio without /v1", { status: 424, message: expect.stringContaining("--ai-url") }, "Unexpected endp"],
  ["a website", { status: 424, message: expect.stringContaining("--ai-url") }, "Welcome"],
  ["Ollama without memory", { status: 424, message: expect.stringContaining("memory") }, "5.6 GiB"],
])("%s is understood", async (service, outcome, said = "") => {
  const { model, asked, printed } = await startEndpoint(SERVICES[service]);
  const ask = () => model.text(question).catch((refusal) => refusal);
  expect(await ask()).toMatchObject(outcome);
  expect(printed.join()).toContain(said);
  // What it does without is remembered, and all that was said reaches it.
  const requests = asked.length;
  await ask();
  expect(asked).toHaveLength(requests + 1);
  expect(JSON.stringify(asked.at(-1).messages)).toMatch(/Be brief.*Hello/);
});

const error = (message: string, more = {}) => ({ error: { message, ...more } });

test.each([
  ["a wrong key", 400, [error("API key not valid. Please pass a valid API key.")], "KESTROVA_SERVER_AI_KEY"],
  ["an empty account", 400, error("Your credit balance is too low to access the API."), "no credit left"],
  ["an empty account", 402, error("Insufficient Balance"), "no credit left"],
  ["an empty account", 429, error("Check your plan.", { code: "insufficient_quota" }), "no credit left"],
  ["no proof", 400, error("Your organization must be verified to stream this model."), "verified"],
  ["a long question", 400, error("This model's maximum context length is 8192 tokens."), "too long"],
  ["another name", 400, error("some-model is not a valid model ID"), '"some-model"'],
  ["a picture", 400, error("image_url is only supported by certain models."), "can't read pictures"],
  ["something else", 400, error("Odd."), "log says why"],
])("of %s (%i) the person reads what to do, and the server's log the service's words", async (...row) => {
  const [, status, body, advice] = row;
  const { model, printed } = await startEndpoint(() => ({ status, body }));
  const refusal = await model.text(question).catch((thrown) => thrown);
  expect(refusal).toMatchObject({ status: 424, message: expect.stringContaining(advice) });
  expect(printed[0]).toContain([body].flat()[0].error.message);
});

test("a busy service's wish for patience is passed on, and the key is not", async () => {
  const { model, printed } = await startEndpoint(() => ({
    status: 429,
    body: error(`Slow down, ${KEY}`),
    retryAfter: "7",
  }));
  await expect(model.text(question)).rejects.toMatchObject({ code: "AI_BUSY", retryAfterMs: 7000 });
  expect(printed.join()).not.toContain(KEY);
});
