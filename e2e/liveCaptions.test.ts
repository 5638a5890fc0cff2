import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import type { TranscriptLine } from "#lib/records/captions";
import type { SessionArtifact } from "#lib/records/interviews";
import { joinGroup, PASSWORD, signUp, type TestWindow } from "../server/testing";
import { until } from "./application";
import { captionBubbles, endInterview, pauseLive, prepareAgent, seeCaptioned, startLive } from "./copilot";
import { shareApplication } from "./shareApplication";
import { shareSound } from "./shareSound";
import { fill, openView, press, see } from "./user";

/** What is said in an interview and what is stored of it, with real sound and the server's own recogniser. */
const sound = shareSound();
const application = shareApplication({ variables: sound.variables, serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;

// That recogniser gets a word wrong now and then: any one of these tells which sentence it heard.
const SAID = {
  question: ["Why do you want to work here?", /want|work here/],
  answer: ["I like building things with other people.", /building|things|people/],
  unnoticed: ["How long have you lived in the city?", /long|lived|city/],
  beforeOutage: ["What was your last project about?", /last|project/],
  afterOutage: ["We made a small computer for children.", /small|computer|children/],
  lastWords: ["Thank you very much for your time.", /thank|very much|time/i],
} as const;

let maya: TestWindow;
let theo: TestWindow;
let interviewId: string;

async function enterWorkspace(): Promise<void> {
  await fill(page(), "Email", "maya.ruiz@example.com");
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await page().locator("main button ::-p-text(Maya Ruiz's workspace)").click();
  await press(page(), "Jump into workspace");
  await page().waitForSelector(".workspace-view");
}

async function prepareInterview(): Promise<void> {
  await openView(page(), "Interviews");
  await press(page(), "Jump");
  await fill(
    page(),
    "Paste the full resume text for this interview.",
    "Maya Ruiz built a payments API in Go, and led its move to a new platform with five engineers.",
  );
  await page()
    .locator('textarea[aria-label="Job description"]')
    .fill("You will own our platform, write Go, and mentor the team.");
  await prepareAgent(page());
}

const say = (voice: "microphone" | "call", [sentence, words]: readonly [string, RegExp]) =>
  seeCaptioned(page(), words, () => sound.speak(voice, sentence));

async function seeFinished([sentence, words]: readonly [string, RegExp]): Promise<void> {
  await until(`the finished caption of "${sentence}"`, async () => {
    const last = (await captionBubbles(page())).at(-1) ?? "";
    return words.test(last) && /[.?]$/.test(last);
  });
}

/** The oldest first. */
async function savedSessions(): Promise<SessionArtifact[]> {
  return (await maya.ask(`GET /api/interviews/${interviewId}`)).interview.sessionArtifacts.toReversed();
}

async function linesOnServer({ id }: SessionArtifact): Promise<TranscriptLine[]> {
  return (await maya.ask(`GET /api/interviews/${interviewId}/copilot-sessions/${id}/transcript`)).lines;
}

const linesInFile = (path = "") =>
  readFileSync(path, "utf8")
    .trim()
    .split("\n")
    .map((line) => JSON.parse(line))
    .flatMap(({ type, ...line }) => (type === "line" ? [line] : []));

const heard = (speaker: string, [, words]: readonly [string, RegExp]) => ({
  speaker,
  text: expect.stringMatching(words),
});

/** On a busy machine a sentence can come in two lines. */
function turnsOf(lines: readonly TranscriptLine[]) {
  const turns: { speaker: string; text: string }[] = [];
  for (const { speaker, text } of lines) {
    const last = turns.at(-1);
    if (last?.speaker === speaker) last.text += ` ${text}`;
    else turns.push({ speaker, text });
  }
  return turns;
}

test("the call is captioned as the interviewer, and the microphone as the candidate", async () => {
  maya = await signUp(application.current.serverAddress, "Maya Ruiz");
  theo = await signUp(application.current.serverAddress, "Theo Almeida");
  const ownGroup = maya.orgId;
  await joinGroup(theo, maya);
  await maya.enter(ownGroup);
  await maya.ask("PUT /api/workspace/profiles/p1", { profile: { id: "p1", name: "Maya Ruiz" } });
  const { interview } = await maya.ask("POST /api/interviews", {
    profileId: "p1",
    title: "Platform Engineer",
    companyName: "Lumen Pay",
    scheduleIso: new Date(Date.now() + 10 * 60_000).toISOString(),
  });
  interviewId = interview.id;
  await enterWorkspace();
  await prepareInterview();
  const printed: string[] = [];
  page().on("console", (message) => printed.push(message.text()));
  await startLive(page());
  await see(page(), "Basic English captions");

  await say("call", SAID.question);
  await say("microphone", SAID.answer);
  expect(await captionBubbles(page())).toEqual([
    expect.stringMatching(/^Interviewer/),
    expect.stringMatching(/^Maya/),
  ]);
  expect(printed.join()).not.toContain("falls back to the script processor");
});

test("what is said while the page stands still is heard afterwards", async () => {
  const debug = await page().createCDPSession();
  await debug.send("Debugger.enable");
  const stopped = new Promise((resolve) => debug.once("Debugger.paused", resolve));
  await debug.send("Debugger.pause");
  await stopped;
  await sound.speak("call", SAID.unnoticed[0]);
  await debug.detach();
  await seeFinished(SAID.unnoticed);
});

test("a pause stores what was said, in both places, and nothing for the silence", async () => {
  await pauseLive(page());
  const [session] = await savedSessions();
  const lines = await linesOnServer(session);
  expect(turnsOf(lines)).toEqual([
    heard("interviewer", SAID.question),
    heard("candidate", SAID.answer),
    heard("interviewer", SAID.unnoticed),
  ]);
  expect(linesInFile(session.transcriptPath)).toEqual(lines);
});

test("every line is saved once, though the server goes away and the interview ends on a last word", async () => {
  const [paused] = await savedSessions();
  await startLive(page(), "Resume live");
  await say("call", SAID.beforeOutage);
  await application.current.stopServer();
  await see(page(), "Connection lost (mic or system caption lane)");
  await application.current.startServer();
  await page().waitForFunction(() => document.body.textContent?.split("Reconnected (mic").length === 2);
  await say("microphone", SAID.afterOutage);
  await sound.speak("call", SAID.lastWords[0]);
  await endInterview(page());

  const [, session] = await until("the end of the session", async () => {
    const sessions = await savedSessions();
    return sessions[1]?.endedAt ? sessions : null;
  });
  const lines = await linesOnServer(session);
  expect(turnsOf(lines)).toEqual([
    heard("interviewer", SAID.beforeOutage),
    heard("candidate", SAID.afterOutage),
    heard("interviewer", SAID.lastWords),
  ]);
  expect(lines).toEqual(expect.arrayContaining(linesInFile(session.transcriptPath)));
  expect(new Set(lines.map(({ text }) => text)).size).toBe(lines.length);
  expect(await linesOnServer(paused)).toHaveLength(paused.lineCount);
});

test("changing the group or signing out during a call pauses it first, and the interview waits", async () => {
  const lastTurns = async () => {
    const session = (await savedSessions()).at(-1)!;
    // The server learns of the file at a pause.
    expect(session.transcriptPath).toBeDefined();
    return turnsOf(await linesOnServer(session));
  };
  await prepareInterview();
  await startLive(page());
  await say("call", SAID.question);
  await press(page(), "Theo Almeida's workspace");
  await press(page(), "Cancel");
  await see(page(), "Swap speakers");
  await press(page(), "Theo Almeida's workspace");
  await press(page(), "Leave the call");
  await see(page(), "Job Application Support");
  expect(await lastTurns()).toEqual([heard("interviewer", SAID.question)]);

  await press(page(), "Maya Ruiz's workspace");
  await see(page(), "Group Owner");
  await openView(page(), "Co-pilot");
  await see(page(), "Lumen Pay · Platform Engineer");
  await startLive(page());
  await say("microphone", SAID.answer);
  await press(page(), "Open profile for Maya Ruiz");
  await press(page(), "Sign out");
  await press(page(), "Leave the call");
  await see(page(), "Welcome back");
  expect(await lastTurns()).toEqual([heard("candidate", SAID.answer)]);
  expect(await savedSessions()).toHaveLength(4);
});

test("whoever loses the right to the Co-pilot during a call is no longer listened to", async () => {
  await joinGroup(maya, theo);
  await enterWorkspace();
  await openView(page(), "Co-pilot");
  const microphone = await page().evaluateHandle(() => {
    const taken: { stream?: MediaStream } = {};
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      taken.stream = await ask(wanted);
      return taken.stream;
    };
    return taken;
  });
  const isListening = () => microphone.evaluate(({ stream }) => stream?.active);
  await startLive(page());
  expect(await isListening()).toBe(true);
  await maya.ask(`PATCH /api/groups/${maya.orgId}/members/${theo.clientId}`, { role: "owner" });
  await until("the microphone to be released", async () => !(await isListening()));
});
