import type { ServerResponse } from "node:http";
import { expect, onTestFinished, test, vi } from "vitest";
import { openTestWindow, startOddServer } from "#client/backend/testWindow";
import { GOOGLE_SIGN_IN_POLL_MS, runGoogleSignIn } from "./googleSignIn";

/** A server whose polls the test answers itself, in its own time. */
async function openGoogleSignIn() {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const openExternal = vi.fn(async () => ({ ok: true }));
  openTestWindow({ bridge: { openExternal } });

  const polls: ServerResponse[] = [];
  const { url, requests } = await startOddServer((response, { address }) => {
    if (address.includes("/poll")) polls.push(response);
    else response.end(JSON.stringify({ ok: true, authUrl: "https://accounts.example/1", state: "s 1" }));
  });
  const told: unknown[] = [];

  return {
    told,
    requests,
    async begin() {
      openExternal.mockClear();
      const attempt = runGoogleSignIn(url, {
        onResult: ({ username }) => told.push(username),
        onFailure: (text) => told.push(text),
      });
      await vi.waitFor(() => expect(openExternal).toHaveBeenCalledWith("https://accounts.example/1"));
      return attempt;
    },
    /** Lets the window ask once more, and gives the question. */
    async nextPoll() {
      const asked = polls.length;
      await vi.waitFor(() => {
        vi.advanceTimersByTime(GOOGLE_SIGN_IN_POLL_MS);
        expect(polls.length).toBeGreaterThan(asked);
      });
      return polls[asked];
    },
  };
}

const signedIn = (username: string) =>
  JSON.stringify({ ok: true, clientId: `c_${username}`, username, token: "t_1" });

test("the window asks on until the browser has signed in, and hears that once", async () => {
  const { begin, nextPoll, told } = await openGoogleSignIn();
  await begin();
  const [first, second, third] = [await nextPoll(), await nextPoll(), await nextPoll()];
  first.end('{"status":"expired"}');
  second.end(signedIn("ann"));
  await vi.waitFor(() => expect(told).toEqual(["ann"]));
  third.end('{"status":"error","error":"Too late"}');
  await begin();
  (await nextPoll()).end(signedIn("ben"));
  await vi.waitFor(() => expect(told).toEqual(["ann", "ben"]));
});

test("a cancelled sign-in that is answered late does not sign in", async () => {
  const { begin, nextPoll, told, requests } = await openGoogleSignIn();
  const attempt = await begin();
  const pending = await nextPoll();
  attempt.cancel();
  pending.end(signedIn("ann"));
  const cancelled = {
    address: "POST /api/auth/google/cancel",
    body: expect.stringContaining('"state":"s 1"'),
  };
  await vi.waitFor(() => expect(requests).toContainEqual(expect.objectContaining(cancelled)));

  await begin();
  (await nextPoll()).end(signedIn("ben"));
  await vi.waitFor(() => expect(told).toEqual(["ben"]));
});
