/*
 * Drives sign-up and sign-in against real test servers, with a server of canned answers for what
 * those do not do. Each successful sign-up here passes through `enter`, which stores the session
 * as the page would, so later calls run while somebody is signed in. The cases cover plain
 * accounts, accounts that wait for a confirmed address, servers that demand a captcha, and the
 * body that a registration sends.
 */
import { expect, it } from "vitest";
import { signUpForm, startTestServer } from "../../../server/testing";
import { storeAuthSession } from "./session";
import {
  type AuthResult,
  fetchCaptcha,
  fetchGoogleSignInEnabled,
  loginWithEmail,
  loginWithUsername,
  registerAccount,
  resendVerificationEmail,
  sessionFrom,
} from "./signIn";
import { openTestWindow, startOddServer } from "./testWindow";

/** As the sign-in page does it. */
function enter(serverUrl: string, result: AuthResult) {
  // `sessionFrom` copies the address as given; `storeAuthSession` normalizes it.
  storeAuthSession(sessionFrom(result, serverUrl));
  return result.clientId;
}

async function signUp(serverUrl: string, fullName: string) {
  const result = await registerAccount(serverUrl, signUpForm(fullName));
  // This also narrows the union: a "verify-email" result has no `clientId` or token for `enter` to
  // use.
  if (result.kind !== "session") throw new Error("The account waits for its confirmation.");
  return enter(serverUrl, result);
}

it("signs people up and in, and says why it does not", async () => {
  openTestWindow();
  const { url } = await startTestServer();
  // An address as somebody may type it, with spaces around it and a slash at the end; the calls
  // below must cope with it.
  const server = ` ${url}/ `;
  const { email, password } = signUpForm("Ann Lee");
  expect(await fetchCaptcha(server, "sign-in")).toEqual({ disabled: true });
  expect(await fetchGoogleSignInEnabled(server)).toEqual({ googleEnabled: false });

  const clientId = await signUp(url, "Ann Lee");
  // The same form a second time is refused; the wording is left open, but there must be some.
  await expect(registerAccount(server, signUpForm("Ann Lee"))).rejects.toThrow(/\w+/);
  await expect(loginWithEmail(server, email, "wrong")).rejects.toThrow("Invalid email or password.");

  const { username } = await loginWithEmail(server, email, password);
  expect(await loginWithUsername(server, username, password)).toMatchObject({ clientId, hasAvatar: true });
});

it("asks for a confirmed address and the security check where the server wants them", async () => {
  openTestWindow();
  const form = signUpForm("Ann Lee");
  const { url } = await startTestServer({ emailConfirmation: true });
  expect(await registerAccount(url, form)).toMatchObject({ kind: "verify-email", email: form.email });
  await expect(loginWithEmail(url, form.email, form.password)).rejects.toThrow(
    /^Confirm your email before signing in\.$/,
  );
  expect(await resendVerificationEmail(url, form.email)).toEqual({ message: "Verification email sent." });

  const guarded = await startTestServer({ captcha: "always" });
  expect(await fetchCaptcha(guarded.url, "sign-in")).toMatchObject({
    imageSvg: expect.stringContaining("<svg"),
  });
  await expect(registerAccount(guarded.url, form)).rejects.toThrow("security check");
});

it("signs up with the country as nationality, and without an empty region", async () => {
  const { url, requests } = await startOddServer((response) => response.end('{"ok":true,"token":""}'));
  const form = {
    ...{ email: "a@b.c", password: "p", fullName: "Ann", avatar: { mimeType: "image/png", dataBase64: "" } },
    ...{ calendarTimezone: "UTC", locationCountryCode: " FR ", locationRegionCode: "", locationCity: "Lyon" },
    ...{ captchaId: "", captchaAnswer: "" },
  };
  // `ok` is true but the token is empty, and one missing part is enough for `parseAuthResponse` to
  // refuse. The reply has no `error`, so the fallback text appears.
  await expect(registerAccount(url, form)).rejects.toThrow("Authentication failed.");
  const sent = JSON.parse(requests[0].body);
  // " FR " arrives trimmed as "FR", and the empty region is absent from the JSON rather than sent
  // as "".
  expect([sent.nationalityCode, "locationRegionCode" in sent]).toEqual(["FR", false]);
});
