/*
 * Checks the two halves of the workspace sync: what the parser lets through from a server, and how
 * the hub spreads it. The table pairs a received value with the fields that should differ once it
 * is parsed. The second test holds the hub to its promise when a listener throws or removes
 * another in the middle of a round.
 */
import { expect, it } from "vitest";
import { parseWorkspaceSyncPatch, publishWorkspaceSync, subscribeWorkspaceSync } from "./workspaceSync";

/**
 * Both ids are needed for news of a channel; the row that has `channelId` alone is dropped.
 */
const inChannel = { orgId: "o", channelId: "c" };
const job = { id: "j", url: "https://example.com", companyName: "Harbour" };
const profile = { id: "p", name: "Ann" };

// Null means dropped, and {} means passed on unchanged. A field given as undefined must be gone,
// since `toEqual` treats the two alike: `more: 1` does not survive.
it.each<[received: unknown, passedOn: object | null]>([
  [{ op: "interview.upsert", interview: { id: "i", scheduleIso: "", title: "T" } }, {}],
  [{ op: "interview.removed", interviewId: " i " }, { interviewId: "i" }],
  [{ op: "interview.removed", interviewId: " " }, null],
  [{ op: "jobs.invalidate", more: 1 }, { more: undefined }],
  [{ op: "jobs.upsert", job, isSubmission: true, jdAnalyzing: false }, {}],
  [{ op: "jobs.upsert", job: { ...job, id: 7 } }, null],
  [{ op: "jobs.profileActivity", activityByJobId: 1 }, { activityByJobId: {} }],
  [{ op: "chat.message", ...inChannel, message: { id: "m", channelId: "c" } }, {}],
  [{ op: "chat.message", channelId: "c", message: { id: "m", channelId: "c" } }, null],
  [{ op: "chat.message.unpinned", ...inChannel }, null],
  [{ op: "chat.reaction.updated", ...inChannel, messageId: "m" }, { reactions: [] }],
  [{ op: "chat.typing", ...inChannel, typistClientIds: ["a", 1] }, { typistClientIds: ["a"] }],
  [{ op: "app-state.reload", sections: ["jobs"] }, null],
  [
    { op: "app-state.reload", sections: ["jobs", "profiles"], profiles: [profile, { id: "q" }] },
    { sections: ["profiles"], profiles: [profile] },
  ],
  [
    { op: "generation.queued", generationId: "", queuePosition: null, jobId: 1 },
    { queuePosition: 1, jobId: undefined },
  ],
  [{ op: "generation.progress", generationId: "g", pct: 150.4, stage: "Writing" }, { pct: 100 }],
  [{ op: "generation.progress", generationId: "g", pct: "abc" }, null],
  [{ op: "generation.failed", generationId: "g", message: "No" }, { code: "RESUME_GENERATION_FAILED" }],
  [{ op: "generation.failed", generationId: "g" }, null],
  [{ op: "generation.result", generationId: "g", result: null }, null],
  [{ op: "constructor" }, null],
  ["jobs.invalidate", null],
])("passes %j on as %j", (received, passedOn) => {
  // The expected fields are laid over the received ones, so a row names just the differences; null
  // stays null.
  expect(parseWorkspaceSyncPatch(received)).toEqual(passedOn && { ...(received as object), ...passedOn });
});

it("tells every subscriber, whatever the others do", () => {
  const heard: string[] = [];
  const stops = [
    subscribeWorkspaceSync(() => {
      // The third listener is removed while the first still runs, so it must not hear even this
      // round. The error that follows must neither stop the second nor escape from
      // `publishWorkspaceSync`.
      stops[2]();
      throw new Error("Broken view");
    }),
    subscribeWorkspaceSync(({ op }) => heard.push(op)),
    subscribeWorkspaceSync(() => heard.push("removed before its turn")),
  ];
  publishWorkspaceSync({ op: "jobs.invalidate" });
  for (const stop of stops) stop();
  // By now all have unsubscribed, so `heard` keeps its single entry.
  publishWorkspaceSync({ op: "jobs.invalidate" });
  expect(heard).toEqual(["jobs.invalidate"]);
});
