/*
 * Plays whole interviews against the assistant: captions go into the stores, requests arrive at a
 * local HTTP server, and the tests compare the request bodies and the resulting state. Each test
 * builds its own call with startCall, sets off some work, takes the request with next and then
 * answers, breaks off or delays it. Work that waits for the server must be started without
 * awaiting it, since its promise settles after the test has answered. The last two tests send key
 * presses to the page instead.
 */
import type { ServerResponse } from "node:http";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import type { KestrovaBridge } from "#bridge";
import { openTestWindow, signInAt, startOddServer } from "#client/backend/testWindow";
import { defaultAssistantSnapshot, lastAnswerOf } from "#lib/assistant/snapshot";
import { SHORTCUT_GLOBAL_KEYS } from "#lib/copilotShortcuts";
import type { RegisteredInterview } from "#lib/records/interviews";
import { resumeToPlainText } from "#lib/resume/content";
import { createStore, patchStore } from "#lib/store";
import { testStorage } from "#lib/testStorage";
import type { ScreenCapture } from "../captures/capturesState";
import { createContext } from "../context";
import type { CopilotInputs } from "../copilotInputs";
import { createAssistant } from "./assistant";
import { answerVariants, previousAnswerOf } from "./shown";

/**
 * Without a text the snapshot is prepared but holds no answer yet. With one, that text is the
 * candidate's last message and so the latest answer.
 */
const snapshotWith = (text: string) => ({
  ...defaultAssistantSnapshot,
  isPrepared: true,
  messages: text ? [{ role: "candidate" as const, text }] : [],
});

/**
 * The preparing tests find these values again: the ids as "first:elena", the metric in the
 * personal note and the resume in the request. The cast allows the remaining fields to be left
 * out.
 */
const interview = {
  id: "first",
  rowId: "row",
  profileId: "elena",
  profileName: "Elena Markova",
  jobDescription: "You will own the pipelines that move our money every night.",
  resumeJson: { name: "Elena Markova", summary: ["Likes ledgers."] },
  pipelineEvidence: { metrics: ["9 minutes"] },
} as unknown as RegisteredInterview;

/** A prepared assistant in a running call. Its server answers each request when the test says so. */
async function startCall(storage = testStorage()) {
  // Holds one listener for each name, which lets send play the desktop's part.
  const listeners: Record<string, (value: never) => void> = {};
  const listen = (name: string) => (listener: (value: never) => void) => {
    listeners[name] = listener;
    return () => delete listeners[name];
  };
  const bridge = { onCopilotGlobalShortcut: listen("shortcut"), onCopilotAutoPrefToggle: listen("toggle") };
  const { page } = openTestWindow({ storage });
  // Gives instanceof checks a class to test against, and the last test builds its field from it.
  vi.stubGlobal("HTMLElement", class {});
  // Requests stay open here until next takes them out.
  const waiting: { route: string; body: Record<string, unknown>; response: ServerResponse }[] = [];
  const { url, requests } = await startOddServer((response, { address, body }) => {
    // Answered at once, since end waits for the reset and no test takes that request.
    if (address.endsWith("/reset")) response.end('{"data":{}}');
    else waiting.push({ route: address, body: JSON.parse(body), response });
  });
  signInAt(url);

  const inputs = {
    workspace: createStore({ serverUrl: url, clientId: "client-1" }),
    profiles: createStore([]),
    interviews: createStore({ activeInterview: interview }),
  } as unknown as CopilotInputs;
  const context = createContext(inputs, bridge as Partial<KestrovaBridge>);
  const { state } = context;
  // Tests push pictures into this array, and the assistant empties it through takeStagedCaptures.
  // An empty array afterwards therefore shows that a capture was used up.
  const staged: ScreenCapture[] = [];
  // The promise sits in an object so that a test can replace it later: capturesTaken reads the
  // current one at each call.
  const capturing = { done: Promise.resolve() };
  const onPrepared = vi.fn();
  const takeScreenCapture = vi.fn();
  const assistant = createAssistant(context, {
    validateRecordingsFolder: async () => ({ ok: true }),
    onPrepared,
    captures: {
      takeScreenCapture,
      selectCaptureRegion: async () => true,
      clearCaptures() {},
      takeStagedCaptures: () => staged.splice(0),
      capturesTaken: () => capturing.done,
    },
  });
  // Registered with the runner, so the assistant is stopped even when an expectation fails
  // halfway.
  onTestFinished(assistant.stop);
  // Skips the preparation: the call starts with "Before." as the answer that already stands, and
  // with capture running.
  patchStore(state.preparation, { assistantSnapshot: snapshotWith("Before.") });
  patchStore(state.session, { phase: "capturing" });

  return {
    assistant,
    state,
    staged,
    capturing,
    requests,
    onPrepared,
    takeScreenCapture,
    page,
    send: (name: string, value: unknown) => listeners[name]?.(value as never),
    hear(text: string, speaker: "interviewer" | "candidate" = "interviewer") {
      // Appends to a copy and numbers the line by the current count, so the first is "line-0" with
      // ts 0.
      const lines = state.captions.get().captionLines;
      const line = { id: `line-${lines.length}`, ts: lines.length, text, speaker, pending: false };
      patchStore(state.captions, { captionLines: [...lines, line] });
    },
    /** The last line is heard on. */
    hearOn(text: string) {
      // Replaces the last line but keeps its id, so to the assistant the same line has grown. At
      // least one line must have been heard, as with(-1) throws on an empty list.
      const lines = state.captions.get().captionLines;
      patchStore(state.captions, { captionLines: lines.with(-1, { ...lines.at(-1)!, text }) });
    },
    end() {
      // The running work is aborted first, and the assistant is cleared after that.
      context.abortInterview();
      return assistant.reset(true);
    },
    // Waits for a request to this route and removes the oldest one, so a second call gets the
    // following request and not the same again. The limit of ten seconds leaves room for the
    // pauses before a retry.
    async next(route: string) {
      const find = () => waiting.findIndex((request) => request.route.endsWith(route));
      await vi.waitUntil(() => find() >= 0, { timeout: 10_000 });
      const [{ body, response }] = waiting.splice(find(), 1);
      // Writes a server-sent event; the blank line at its end is what completes it.
      const event = (type: string, data: object) =>
        `event: message\ndata: ${JSON.stringify({ type, data })}\n\n`;
      return {
        body,
        response,
        // Leaves the response open for more, whereas result ends it.
        progress: (data: object) => response.write(event("progress", data)),
        result: (data: object) => response.end(event("result", data)),
      };
    },
  };
}

/**
 * Turns the automatic notes off, which would otherwise send requests of their own and upset the
 * counts.
 */
const quiet = () => testStorage({ "copilot-auto-notes": "false" });

describe("replies", () => {
  test("a question asked during a reply waits for the next one", async () => {
    const { assistant, state, hear, next } = await startCall(quiet());
    hear("Why Kafka?");
    const first = assistant.submitReply();
    const asked = await next("generate-reply");
    asked.progress({ replyPreview: "Because" });
    // Waits until the draft has arrived, so that what follows really happens in the middle of a
    // reply.
    await vi.waitUntil(() => state.assist.get().streamingReplyText === "Because");

    hear("It scales.", "candidate");
    hear("And what broke?");
    // This can be awaited without an answer from the server: the call is turned down on the spot
    // and sends nothing.
    await assistant.submitReply();
    expect(state.session.get().status).toContain("already generating");
    asked.result({ analysis: { question_type: 2 }, snapshot: snapshotWith("Because it scales.") });
    await first;
    // The server's analysis names no question, so the one shown is the text that was asked. The
    // question heard in the meantime has not slipped in.
    expect(state.assist.get()).toMatchObject({
      isGeneratingReply: false,
      replyAnalysis: { questionMessage: "Why Kafka?" },
    });
    expect(state.session.get().status).toContain("Detected question type: Technical.");

    void assistant.submitReply();
    // The last message holds what the interviewer said since the question sent before, while the
    // transcript repeats the whole talk with both speakers.
    expect((await next("generate-reply")).body).toMatchObject({
      interviewId: "first",
      lastMessage: "And what broke?",
      questionType: 5,
      recentTranscript: "Interviewer: Why Kafka?\nMe: It scales.\nInterviewer: And what broke?",
    });
  });

  test("a result without its snapshot is a failure: answer and question stay, the capture is spent", async () => {
    const { assistant, state, staged, hear, next } = await startCall(quiet());
    staged.push({ image: { base64: "AA==", mimeType: "image/jpeg" } } as ScreenCapture);
    hear("Solve this?");
    const replying = assistant.submitReply();
    const { body, result } = await next("generate-reply");
    expect(body).toMatchObject({
      questionType: 2,
      liveCodingIntent: true,
      screenshots: [{ base64: "AA==" }],
    });
    // There is an analysis but no snapshot, which must not replace the answer that stands.
    result({ analysis: {} });
    await replying;
    expect(state.preparation.get().assistantSnapshot).toEqual(snapshotWith("Before."));
    expect(state.assist.get()).toMatchObject({
      previousAnswer: "Before.",
      replyFailure: expect.stringContaining("incomplete"),
    });
    expect(staged).toEqual([]);

    void assistant.submitReply();
    // The failed attempt did not mark the words as answered, so the same question goes out again
    // without being heard anew.
    expect((await next("generate-reply")).body.lastMessage).toBe("Solve this?");
  });

  test("a reply takes along the picture that is still being taken, and answers what was said until then", async () => {
    const { assistant, state, staged, capturing, hear, next } = await startCall(quiet());
    hear("Solve this?");
    // The picture lands 50 ms later, just before the promise resolves. A reply that did not wait
    // for it would be sent without a screenshot.
    capturing.done = new Promise((resolve) =>
      setTimeout(() => {
        staged.push({ image: { base64: "AA==", mimeType: "image/jpeg" } } as ScreenCapture);
        resolve();
      }, 50),
    );
    void assistant.submitReply();
    // Already true before the first wait, so a second request made while the picture is pending
    // finds a reply under way.
    expect(state.assist.get().isGeneratingReply).toBe(true);
    // Heard after the reply was asked for but before its request leaves. The words are fixed at
    // the asking, so this question belongs to the next reply.
    hear("And why Go?");
    const { body, result } = await next("generate-reply");
    expect(body).toMatchObject({ lastMessage: "Solve this?", screenshots: [{ base64: "AA==" }] });
    result({ analysis: {}, snapshot: snapshotWith("Like so.") });
    await vi.waitUntil(() => !state.assist.get().isGeneratingReply);
    void assistant.submitReply();
    expect((await next("generate-reply")).body.lastMessage).toBe("And why Go?");
  });

  test("asked for too early, a question's other half can be answered too", async () => {
    const { assistant, state, hear, hearOn, next } = await startCall(quiet());
    // Nothing was heard yet, so no request is sent and a notice says why. The next reply that does
    // begin clears it.
    await assistant.submitReply();
    expect(state.session.get().notice).toMatch(/no new interviewer segment/);
    hear("Tell me about a ti");
    const early = assistant.submitReply();
    expect(state.session.get().notice).toBe("");
    (await next("generate-reply")).result({ analysis: {}, snapshot: snapshotWith("One.") });
    await early;
    hearOn("Tell me about a time when you failed.");
    void assistant.submitReply();
    // Sent words are counted, not compared letter by letter. "Tell me about a ti" was five words,
    // so the grown line goes on from its sixth, and the completed "time" is not sent again. The
    // text shown as asked is still the whole line.
    expect((await next("generate-reply")).body.lastMessage).toBe("when you failed.");
    expect(state.assist.get().askedText).toBe("Tell me about a time when you failed.");
  });

  test("the next question need not wait for the alternative, and ends it", async () => {
    const { assistant, state, hear, next } = await startCall(quiet());
    hear("Why Kafka?");
    const first = assistant.submitReply();
    const asked = await next("generate-reply");
    const analysis = { question: "Why Kafka?", reply_keywords: ["scale"] };
    // This stage already carries the analysis and the snapshot, so the reply counts as done and
    // submitReply returns, although the response stays open for the alternative.
    asked.progress({ stage: "answered", analysis, snapshot: snapshotWith("It scales.") });
    await first;
    expect(state.assist.get()).toMatchObject({
      isGeneratingReply: false,
      replyAnalysis: { replyKeywords: ["scale"] },
    });
    // Listens before the next question is asked, since the close could otherwise pass unnoticed.
    const closed = new Promise((resolve) => asked.response.once("close", resolve));
    hear("And Go?");
    void assistant.submitReply();
    const second = await next("generate-reply");
    // The new question hangs up on the first response, which was still waiting for its
    // alternative.
    await closed;
    expect(second.body.lastMessage).toBe("And Go?");

    second.progress({ stage: "answered", analysis, snapshot: snapshotWith("Fast.") });
    // The alternative arrives after the answer and is added to the analysis on show.
    second.result({
      analysis: { ...analysis, alternative_question: "Why not Rust?", alternative_reply: "Slower to write." },
      snapshot: snapshotWith("Fast."),
    });
    await vi.waitUntil(() => state.assist.get().replyAnalysis?.alternativeReply);
    expect(state.assist.get().replyAnalysis?.replyKeywords).toEqual(["scale"]);
  });

  test("a question that the server knows no interview for is answered once that is prepared again", async () => {
    const { assistant, state, hear, next, onPrepared } = await startCall(quiet());
    hear("Why Kafka?");
    const asking = assistant.submitReply();
    const { response } = await next("generate-reply");
    // This code makes the assistant prepare the interview again and then repeat the question, all
    // within the one call to submitReply.
    response.writeHead(409).end('{"error":"Prepare first.","code":"ASSISTANT_NOT_PREPARED"}');
    (await next("preprocess")).result({ snapshot: snapshotWith("") });
    const again = await next("generate-reply");
    expect(again.body.lastMessage).toBe("Why Kafka?");
    again.result({ analysis: {}, snapshot: snapshotWith("It scales.") });
    await asking;
    expect(state.assist.get().replyFailure).toBe("");
    // A preparation made on the way to an answer is not announced like one that the user asked
    // for.
    expect(onPrepared).not.toHaveBeenCalled();
  });

  test("a steering note has the last question answered anew, and nothing answered twice", async () => {
    const { assistant, state, hear, next, send, requests } = await startCall(quiet());
    // The note stands in the form before the first reply, so it is in force for both questions.
    patchStore(state.form, { manualExtraContext: "Stress Kafka" });
    send("toggle", "auto-reply");
    hear("Why Kafka?");
    const steered = assistant.submitReply();
    (await next("generate-reply")).result({ analysis: {}, snapshot: snapshotWith("One.") });
    await steered;
    hear("Take your time.");
    hear("And why Go?");
    // The message opens with the two new lines, and "Why Kafka?" is not in front of them, as it
    // was answered by hand. More text follows after the line break.
    expect((await next("generate-reply")).body.lastMessage).toMatch(/^Take your time\. And why Go\?\n/);
    // One request by hand and one by itself: switching the automatic reply on did not send the
    // answered question again.
    expect(requests).toHaveLength(2);
  });

  test("the words of an attempt that broke off are gone before the next begins, and the wait is explained", async () => {
    const { assistant, state, hear, next } = await startCall(quiet());
    hear("Why Kafka?");
    void assistant.submitReply();
    const broken = await next("generate-reply");
    broken.progress({ replyPreview: "Because" });
    await vi.waitUntil(() => state.assist.get().streamingReplyText === "Because");
    // Ends the stream without a result, which counts as a broken attempt and not as an empty
    // answer.
    broken.response.end();
    const second = await next("generate-reply");
    // The key went from 0 to 1 when the reply began and to 2 with the retry, while the
    // half-written "Because" was dropped.
    expect(state.assist.get()).toMatchObject({ streamingReplyText: "", replyStreamKey: 2 });
    // The second attempt loses its connection altogether. By the third the status line tells the
    // user why it takes so long.
    second.response.destroy();
    await next("generate-reply");
    expect(state.session.get().status).toContain("Kestrova will keep retrying");
  });

  test("the automatic reply answers each question once, with all that led to it; what was no question is not taken for answered", async () => {
    const { assistant, state, hear, next, send, requests } = await startCall(quiet());
    // The desktop's toggle switches the preference on and also stores it.
    send("toggle", "auto-reply");
    expect(localStorage.getItem("copilot-auto-reply")).toBe("true");
    hear("We move money.");
    hear("Why us?");
    const first = await next("generate-reply");
    // The first line is no question by itself, yet it goes along as what led to one.
    expect(first.body.lastMessage).toBe("We move money. Why us?");
    // It is asked ahead of time, and counts once it is due.
    await vi.waitUntil(() => state.assist.get().isGeneratingReply);
    hear("Well.", "candidate");
    hear("And why now?");
    first.result({ analysis: {}, snapshot: snapshotWith("One.") });
    const second = await next("generate-reply");
    expect(second.body.lastMessage).toBe("And why now?");
    // The user types a draft while the reply is under way, and its result must leave that text
    // alone.
    assistant.choose({ lastMessageDraft: "And wh" });
    second.result({ analysis: {}, snapshot: snapshotWith("Two.") });
    await vi.waitUntil(() => lastAnswerOf(state.preparation.get().assistantSnapshot) === "Two.");
    expect(state.assist.get().lastMessageDraft).toBe("And wh");
    // From here on nothing is awaited, so the checks see the moment in which the question was
    // heard but not yet sent. It is shown without the "Fine." before it and with an empty answer,
    // while "Two." moves to the previous one. The count of two requests belongs to the same
    // moment.
    hear("Fine. Tell me about a failure.");
    const { assistantSnapshot } = state.preparation.get();
    expect(previousAnswerOf(state.assist.get(), assistantSnapshot)).toBe("Two.");
    expect(answerVariants(state.assist.get(), assistantSnapshot)[0]).toMatchObject({
      question: "Tell me about a failure.",
      answer: "",
    });
    expect(requests).toHaveLength(2);
  });
});

test("an interviewer who goes on after a question is heard out, and only the whole of it is answered", async () => {
  const { state, hear, next, send } = await startCall(quiet());
  send("toggle", "auto-reply");
  hear("Which language do you like?");
  const early = await next("generate-reply");
  // Set up before the interviewer goes on, because that is what makes the assistant drop the early
  // request.
  const closed = new Promise((resolve) => early.response.once("close", resolve));
  early.progress({ replyPreview: "Go" });
  hear("And why?");
  const whole = await next("generate-reply");
  await closed;
  expect(whole.body.lastMessage).toBe("Which language do you like? And why?");
  whole.progress({ replyPreview: "Because" });
  // Waits for whatever text comes first, so a leftover "Go" from the dropped request would be
  // caught by the next line.
  await vi.waitUntil(() => state.assist.get().streamingReplyText);
  expect(state.assist.get().streamingReplyText).toBe("Because");
});

describe("notes", () => {
  test("many requests during a refresh make one more; a failure leaves a guess and the name", async () => {
    const { assistant, state, hear, next, requests } = await startCall(quiet());
    assistant.choose({ questionType: 6 });
    hear("I am Priya.");
    const noting = assistant.refreshInterviewNotes();
    const first = await next("analyze-context");
    hear("How big was it?");
    // The three calls fall into the running refresh and are folded into a single one after it.
    for (let count = 0; count < 3; count++) void assistant.refreshInterviewNotes();
    // The reply is itself a JSON text inside the JSON answer, and it names the interviewer.
    first.response.end(
      JSON.stringify({ data: { conversationId: "c", reply: '{"interviewerName":"Priya"}' } }),
    );

    const second = await next("analyze-context");
    // The second request goes on in the conversation that the first one opened. The learned name
    // now labels the older line too, and both lines count as the latest message because the
    // candidate did not speak in between.
    expect(second.body).toMatchObject({
      conversationId: "c",
      questionTypePreference: 5,
      latestInterviewerMessage: "I am Priya. How big was it?",
      conversationTranscript: "Priya: I am Priya.\nPriya: How big was it?",
    });
    // A refused request is not sent again, unlike one whose connection broke, so the count stays
    // at two.
    second.response.writeHead(422).end('{"error":"No."}');
    await noting;
    expect(requests).toHaveLength(2);
    // The name came from the first answer and outlives the failure of the second.
    expect(state.assist.get().interviewNotes).toMatchObject({
      interviewerName: "Priya",
      shouldFollowUp: false,
    });
  });

  test("are taken by themselves when the turn changes, and leave the status line alone, also when the line broke", async () => {
    // Just the exact text "false" turns the automatic notes off, so "FALSE" leaves them on.
    const { state, hear, next } = await startCall(testStorage({ "copilot-auto-notes": "FALSE" }));
    const { status } = state.session.get();
    hear("Welcome.");
    hear("Thanks.", "candidate");
    // The candidate's line changed the turn and set this request off. Its connection is cut, and
    // the same notes are asked for again without any new line.
    (await next("analyze-context")).response.destroy();
    const { body, response } = await next("analyze-context");
    // The candidate appears under the first name from the interview's profile, while the
    // interviewer has no known name yet.
    expect(body.conversationTranscript).toBe("Interviewer: Welcome.\nElena: Thanks.");
    response.end('{"data":{"reply":"{}"}}');
    await vi.waitUntil(() => state.assist.get().interviewNotes);
    expect(state.session.get().status).toBe(status);

    // A failure is told, and so is its end.
    hear("And your last job?");
    // An answer that refuses, unlike a broken line, shows its error in the status.
    (await next("analyze-context")).response.writeHead(422).end('{"error":"No model."}');
    await vi.waitUntil(() => state.session.get().status === "No model.");
    hear("A bank.", "candidate");
    (await next("analyze-context")).response.end('{"data":{"reply":"{}"}}');
    // Success is announced here because a failure was on show; the success further up left the
    // status as it was.
    await vi.waitUntil(() => state.session.get().status === "Notes updated automatically.");
  });
});

describe("preparing", () => {
  const fill = (candidateProfileText: string) => ({ candidateProfileText, jobDescription: "The posting" });

  test("sends the interview's resume, or the whole text once that was edited", async () => {
    const { assistant, state, next, onPrepared } = await startCall();
    // The plain text of the interview's own resume. As long as the form holds exactly this, the
    // structured resume is sent and no text.
    const own = resumeToPlainText(interview.resumeJson);
    const evidence = "=== Resume pipeline evidence (profile + job) ===\n\nKey metrics:\n- 9 minutes";
    patchStore(state.form, { ...fill(own), manualExtraContext: evidence, answerLanguage: "de" });
    let preparing = assistant.prepareAssistant();
    const untouched = await next("preprocess");
    // The posting gets the meeting type and languages put in front. The note gets the assist and
    // answer languages added behind it, with the code "de" written out as "Deutsch".
    expect(untouched.body).toMatchObject({
      resumeJson: interview.resumeJson,
      jobDescription: "Meeting type: Initial Screen\nInterview languages: English\n\nThe posting",
      personalNote: `${evidence}\n\nTranslation settings:\n\nAssist language: English\n\nAnswer language: Deutsch`,
    });
    expect(untouched.body).not.toHaveProperty("resumeText");
    // The server reports success but sends no snapshot, so the interview does not count as
    // prepared.
    untouched.result({ message: "Done." });
    await preparing;
    expect(onPrepared).not.toHaveBeenCalled();
    expect(state.preparation.get().preparationFailure).toContain("not prepared");

    // Long enough to show that an edited resume goes out whole, down to its last line.
    const edited = `${own}${"\nMore".repeat(20)}\nLast line`;
    patchStore(state.form, fill(edited));
    preparing = assistant.prepareAssistant();
    const { body, result } = await next("preprocess");
    expect(body.resumeText).toBe(edited);
    result({ snapshot: snapshotWith("") });
    await preparing;
    expect(onPrepared).toHaveBeenCalledOnce();
    // The key joins the interview's id and the profile's id, and the success clears the failure
    // left by the first attempt.
    expect(state.preparation.get()).toMatchObject({
      preparedInterviewKey: "first:elena",
      isPreparingAgent: false,
      preparationFailure: "",
    });
  });

  test("nothing that was under way, and no code, outlives the interview", async () => {
    const { assistant, state, hear, next, end, onPrepared } = await startCall(quiet());
    const analysis = { coding_files: [{ path: "main.py", content: "x" }] };
    hear("Two sum?");
    const coding = assistant.submitReply();
    (await next("generate-reply")).result({ analysis, snapshot: snapshotWith("Like so.") });
    await coding;
    // The code in the analysis became the draft and marked the coding pane as unread.
    expect(state.coding.get()).toMatchObject({ codingPaneUnread: true, liveCodeDraft: "x" });
    // Kept to compare by identity: a spoken answer with a list in it, marked as having no coding
    // scope, must leave the very same session object in place.
    const { liveCodingSession } = state.coding.get();
    const spoken = "For the system design:\n- a queue\n- a cache";
    assistant.coding.takeReply({ coding_session_scope: "none" }, spoken, "And if it grows?");
    expect(state.coding.get().liveCodingSession).toBe(liveCodingSession);

    hear("Faster?");
    patchStore(state.form, fill("A resume"));
    // A preparation, a reply and a notes refresh are all open at once when the interview ends.
    const work = [assistant.prepareAssistant()];
    const preparation = await next("preprocess");
    work.push(assistant.submitReply(), assistant.refreshInterviewNotes());
    const [reply, notes] = [await next("generate-reply"), await next("analyze-context")];
    await end();
    // Answers that come after the end, with code and a snapshot that would be taken over in a
    // running interview.
    for (const late of [preparation, reply]) late.result({ analysis, snapshot: snapshotWith("Late.") });
    notes.response.end('{"data":{"reply":"{}"}}');
    // Aborted work has to settle without throwing, or this line would fail the test.
    await Promise.all(work);

    expect(state.preparation.get()).toMatchObject({ assistantSnapshot: defaultAssistantSnapshot });
    // Ending the interview is no failure of the reply, so none is reported.
    expect(state.assist.get()).toMatchObject({ replyAnalysis: null, interviewNotes: null, replyFailure: "" });
    expect(state.coding.get().liveCodingSession.solutions).toEqual([]);
    expect(onPrepared).not.toHaveBeenCalled();
  });
});

test("a shortcut acts once: not while held, not as the echo of the desktop's, not while keys are chosen", async () => {
  const { state, page, send, takeScreenCapture } = await startCall(quiet());
  const press = (more = {}) =>
    page.dispatchEvent(
      Object.assign(new Event("keydown"), { key: "S", code: "KeyS", ctrlKey: true, shiftKey: true, ...more }),
    );
  press();
  press({ repeat: true });
  patchStore(state.shortcuts, { listeningFor: "helpMe" });
  press();
  // Of three presses the first one counts: the second is the key being held, and the third comes
  // while a new shortcut is being chosen.
  expect(takeScreenCapture).toHaveBeenCalledTimes(1);

  patchStore(state.shortcuts, { listeningFor: null });
  send("shortcut", { key: SHORTCUT_GLOBAL_KEYS.captureScreen });
  // The desktop has already reported this shortcut, and the page then sees the same keys. The
  // total rises from one to two, not to three.
  press();
  expect(takeScreenCapture).toHaveBeenCalledTimes(2);
});

test("a blank typed with Shift held belongs to the field, unless a call is captured", async () => {
  const { state, page } = await startCall(quiet());
  const field = Object.assign(new HTMLElement(), { isContentEditable: true });
  const isTaken = () => {
    // The event must be cancelable, as dispatchEvent returns false just when a listener has
    // prevented the default. That is how isTaken learns that the assistant took the key.
    const press = new Event("keydown", { cancelable: true });
    // An own property hides the event's built-in target, which would otherwise be the page and not
    // the field.
    Object.defineProperty(press, "target", { value: field });
    return !page.dispatchEvent(Object.assign(press, { key: " ", code: "Space", shiftKey: true }));
  };
  expect(isTaken()).toBe(true);
  patchStore(state.session, { phase: "ready" });
  // Outside a capture the default is not prevented, so the blank is typed into the field.
  expect(isTaken()).toBe(false);
});
