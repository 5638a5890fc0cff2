/*
 * Runs the account, credit, group, avatar and notification requests against a real test server,
 * started anew in each test. Every test opens a test window first, and `signUp` then registers an
 * account and stores its session there. Some calls, such as `fetchGroupManagement`, take neither a
 * server URL nor a client id, so they depend on the session stored last. The steps within a test
 * build on each other and can't be reordered freely.
 */
import { expect, it } from "vitest";
import { signUpForm, startTestServer } from "../../../../server/testing";
import { encodeAvatarFile, fetchMemberAvatar, fetchOwnAvatar } from "../../avatars";
import { getAuthSession, patchAuthSession, storeAuthSession } from "../session";
import { openTestWindow } from "../testWindow";
import {
  type AuthResult,
  changePassword,
  fetchCaptcha,
  fetchGoogleSignInEnabled,
  loginWithEmail,
  loginWithUsername,
  logout,
  registerAccount,
  resendVerificationEmail,
  sessionFrom,
  updateAccountProfile,
} from "./account";
import { consumeTailorCreditsRequest, fetchTailorCreditsRequest } from "./credits";
import {
  fetchGroupManagement,
  fetchGroups,
  fetchMyGroups,
  grantMemberCreditsRequest,
  switchOrganization,
  updateGroup,
} from "./groups";
import { fetchNotifications, markAllNotificationsReadInOrg } from "./notifications";

/** As the sign-in page does it. */
function enter(serverUrl: string, result: AuthResult) {
  storeAuthSession(sessionFrom(result, serverUrl));
  return result.clientId;
}

async function signUp(serverUrl: string, fullName: string) {
  const result = await registerAccount(serverUrl, signUpForm(fullName));
  // Narrows the result to the kind that `enter` can store; a server that wants the address
  // confirmed answers with "verify-email" instead.
  if (result.kind !== "session") throw new Error("The account waits for its confirmation.");
  return enter(serverUrl, result);
}

it("signs people up and in, and says why it does not", async () => {
  openTestWindow();
  const { url } = await startTestServer();
  // Spaces and a closing slash, as someone might type them: the calls given `server` also show
  // that the address is normalised.
  const server = ` ${url}/ `;
  const { email, password } = signUpForm("Ann Lee");
  expect(await fetchCaptcha(server)).toEqual({ disabled: true });
  expect(await fetchGoogleSignInEnabled(server)).toEqual({ googleEnabled: false });

  const clientId = await signUp(url, "Ann Lee");
  // The same form a second time must be refused; the pattern accepts any message that contains a
  // word.
  await expect(registerAccount(server, signUpForm("Ann Lee"))).rejects.toThrow(/\w+/);
  await expect(loginWithEmail(server, email, "wrong")).rejects.toThrow("Invalid email or password.");

  const next = "another quiet harbour";
  await expect(changePassword(server, "wrong", next)).rejects.toThrow(
    "Your current password is not correct.",
  );
  await changePassword(server, password, next);
  // The test never chose a username, so it takes the one from this answer for the next sign-in.
  const { username } = await loginWithEmail(server, email, next);
  expect(await loginWithUsername(server, username, next)).toMatchObject({ clientId, hasAvatar: true });

  // The new account has a picture already, which serves as the upload, so no image file is needed.
  const picture = new Blob([(await fetchOwnAvatar(url)) as Blob], { type: "image/png" });
  const { has_avatar } = await updateAccountProfile(server, { avatar: await encodeAvatarFile(picture) });
  expect(has_avatar).toBe(true);

  await logout(server);
  // Signing out has to come last, since it ends the session that the calls above rely on.
  await expect(fetchMyGroups(clientId)).rejects.toThrow("Your session expired. Sign in again, then retry.");
});

it("asks for a confirmed address and the security check where the server wants them", async () => {
  openTestWindow();
  const form = signUpForm("Ann Lee");
  const { url } = await startTestServer({ emailConfirmation: true });
  expect(await registerAccount(url, form)).toMatchObject({ kind: "verify-email", email: form.email });
  // Anchored at both ends because `toThrow` with a plain string would accept a longer message that
  // contains it.
  await expect(loginWithEmail(url, form.email, form.password)).rejects.toThrow(
    /^Confirm your email before signing in\.$/,
  );
  expect(await resendVerificationEmail(url, form.email)).toEqual({ message: "Verification email sent." });

  const guarded = await startTestServer({ captcha: true });
  expect(await fetchCaptcha(guarded.url)).toMatchObject({ imageSvg: expect.stringContaining("<svg") });
  await expect(registerAccount(guarded.url, form)).rejects.toThrow("security check");
});

it("serves groups: their members, credits and pictures, and the way from one to another", async () => {
  openTestWindow();
  const { url } = await startTestServer();
  const bert = await signUp(url, "Bert Hill");
  // Read before the next sign-up, which replaces the stored session. From then on the calls are
  // made as Ann, the last to enter.
  const bertsGroup = getAuthSession()!.orgId;
  const ann = await signUp(url, "Ann Lee");
  const annsGroup = getAuthSession()!.orgId;

  // Lists both groups though Ann belongs to one. Sorting both sides keeps the order of the answer
  // out of the check.
  expect((await fetchGroups(ann)).map(({ id }) => id).sort()).toEqual([annsGroup, bertsGroup].sort());
  expect((await updateGroup(annsGroup, { name: "Harbour" })).name).toBe("Harbour");
  await expect(updateGroup(bertsGroup, { name: "Mine now" })).rejects.toThrow(
    "You are not a member of this group.",
  );
  const { caps, members } = await fetchGroupManagement(annsGroup);
  expect([caps?.profileCount, members.map(({ clientId }) => clientId)]).toEqual([0, [ann]]);

  const { remaining = 0 } = await consumeTailorCreditsRequest(url, ann, 1, "once");
  // The same key again, apart from its spaces, must not charge twice: if 9 credits remain after
  // the first call, 9 remain after this one, and the grant of 5 makes 14.
  expect((await consumeTailorCreditsRequest(url, ann, 1, " once ")).remaining).toBe(remaining);
  expect(await grantMemberCreditsRequest(annsGroup, ann, 5)).toMatchObject({
    granted: 5,
    remaining: remaining + 5,
  });
  expect((await fetchTailorCreditsRequest(url, ann)).remaining).toBe(remaining + 5);

  // Ann may load the picture of someone whose group she is not in.
  expect((await fetchMemberAvatar(url, bertsGroup, bert, null)).type).toBe("image/png");
  const own = await fetchOwnAvatar(url);
  expect(own.size).toBeGreaterThan(0);

  await markAllNotificationsReadInOrg(url, ann, annsGroup);
  expect((await fetchNotifications(url, ann)).notifications).toBeInstanceOf(Array);

  const { orgId, token, groups, expiresAt } = await switchOrganization(annsGroup);
  // The switch returns a new token under `token`, but the session keeps it as `accessToken`. The
  // session is patched by hand so that the next call runs with it.
  patchAuthSession({ orgId, groups, expiresAt, accessToken: token });
  // Unlike `fetchGroups` above, this gives just her own group, under its new name.
  expect((await fetchMyGroups(ann)).map(({ name }) => name)).toEqual(["Harbour"]);
});
