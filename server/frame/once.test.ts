import { request } from "node:http";
import { expect, onTestFinished, test, vi } from "vitest";
import type { Address } from "#lib/api/kinds";
import { startHeldModel } from "../ai/resume/heldModel";
import { joinGroup, openWindow, signUp, startTestServer, type TestWindow } from "../testing";

/** The connection ends when the work is done and before the answer is read, or when the test says so. */
function sendAndLose(url: string, window: TestWindow, address: Address, body: object) {
  const [method, path] = address.split(" ");
  const headers = { ...window.headers(), "Content-Type": "application/json" };
  const sent = request(url + path, { method, headers });
  const lost = new Promise<void>((resolve) => sent.on("close", resolve).on("error", () => {}));
  sent.on("response", () => sent.destroy()).end(JSON.stringify(body));
  return { lost, breakOff: () => sent.destroy() };
}

test("what was done without an answer is done once, though it is sent again after a restart", async () => {
  let time = 1.8e12;
  const { url, folder, stop } = await startTestServer({ now: () => time });
  const ann = await signUp(url, "Ann Lee");
  const ben = await signUp(url, "Ben Okafor");
  await joinGroup(ann, ben);
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Nurse" } });
  const { project } = (await ann.ask("POST /api/projects", { name: "First", profileId: "p1" })).data;
  const { session } = (await ann.ask(`POST /api/projects/${project.id}/chat/sessions`, {})).data;
  const { channel } = (await ann.ask("POST /api/chat/channels", { name: "News", visibility: "global" })).data;
  const { message } = (await ann.ask(`POST /api/chat/channels/${channel.id}/messages`, { body: "Hi" })).data;
  const credits = `/api/groups/${ann.orgId}/members/${ben.clientId}/credits/grant` as const;

  const presses: [Address, object][] = [
    [`POST /api/projects/${project.id}/materials`, { type: "note", content: "Asked about night shifts." }],
    [`POST /api/projects/${project.id}/materials/upload`, { fileName: "a.txt", dataBase64: btoa("Shifts") }],
    ["POST /api/projects", { name: "Second", profileId: "p1" }],
    ["POST /api/chat/channels", { name: "Offers", visibility: "global" }],
    [`POST /api/projects/${project.id}/chat`, { sessionId: session.id, message: "Which shifts?" }],
    [`POST ${credits}`, { amount: 5 }],
    [`POST /api/chat/messages/${message.id}/reactions`, { emoji: "👍" }],
  ];
  const { remaining } = await ben.ask("GET /api/tailor-credits");
  const present = async (window: TestWindow) => {
    const inProject = async (path: string) =>
      (await window.ask(`GET /api/projects/${project.id}/${path}` as Address)).data;
    const { messages } = (await window.ask(`GET /api/chat/channels/${channel.id}/messages`)).data;
    return {
      materials: (await inProject("materials")).materials.length,
      answers: (await inProject(`chat/sessions/${session.id}/messages`)).messages.length,
      projects: (await window.ask("GET /api/projects")).data.projects.length,
      channels: (await window.ask("GET /api/chat/sync")).data.channels.length,
      reactions: messages[0].reactions.length,
    };
  };

  for (const [address, body] of presses)
    await sendAndLose(url, ann, address, { ...body, requestKey: "k" }).lost;
  const once = await present(ann);
  expect(once).toMatchObject({ materials: 2, answers: 2, projects: 2, reactions: 1 });

  await stop();
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const restarted = await startTestServer({ folder, now: () => time });
  const [annAgain, benAgain] = [openWindow(restarted.url, ann), openWindow(restarted.url, ben)];
  for (const [address, body] of presses) await annAgain.ask(address, { ...body, requestKey: "k" });
  expect(await present(annAgain)).toEqual(once);
  expect((await benAgain.ask("GET /api/tailor-credits")).remaining).toBe(remaining + 5);

  // The key is the person's own, in this group, for a day.
  const [address, body] = presses[2]!;
  const projectId = async (window: TestWindow) =>
    (await window.ask(address, { ...body, requestKey: "k" })).data.project.id;
  const second = await projectId(annAgain);
  const hour = 60 * 60 * 1000;
  time += 25 * hour;
  vi.advanceTimersByTime(hour);
  expect(await projectId(annAgain)).not.toBe(second);
});

test("a second request waits for the first, and asks the model itself when that has ended", async () => {
  const model = await startHeldModel();
  onTestFinished(model.stop);
  const { url } = await startTestServer({ model: model.settings });
  const ann = await signUp(url, "Ann Lee");
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Nurse" } });
  const { project } = (await ann.ask("POST /api/projects", { name: "First", profileId: "p1" })).data;
  const chat = `/api/projects/${project.id}/chat` as const;
  const { session } = (await ann.ask(`POST ${chat}/sessions`, {})).data;
  const question = { sessionId: session.id, message: "Which shifts?", requestKey: "k" };

  const first = sendAndLose(url, ann, `POST ${chat}`, question);
  await expect.poll(model.waiting, { timeout: 10_000 }).toBe(1);
  const answers: object[] = [];
  const askAgain = async () => void answers.push(await ann.ask(`POST ${chat}`, question));
  const others = Promise.all([askAgain(), askAgain()]);
  first.breakOff();
  await first.lost;
  const finish = () => {
    model.finish(JSON.stringify({ answer: "Nights.", sources: [] }));
    return answers.length;
  };
  await expect.poll(finish, { timeout: 10_000 }).toBe(2);
  await others;
  expect(answers[1]).toEqual(answers[0]);
  expect((await ann.ask(`GET ${chat}/sessions/${session.id}/messages`)).data.messages).toHaveLength(2);
});
