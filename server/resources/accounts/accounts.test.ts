import { expect, test } from "vitest";
import { call, type Json, openWindow, PASSWORD, signUp, signUpForm, startTestServer } from "../../testing";
import { readCaptcha } from "./readCaptcha";

test("a new person signs up, finds a workspace of their own and comes back by e-mail or user name", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  expect(ann.groups).toMatchObject([
    { id: ann.orgId, name: "Ann Lee's workspace", role: "owner", isManager: true, hasOpenSlot: true },
  ]);
  const { state } = await ann.ask("GET /api/workspace/profiles");
  expect(state).toMatchObject({ profiles: [], profileQuota: { used: 0 } });

  const avatar = await ann.call("GET /api/auth/avatar?v=self:0");
  expect(avatar.headers.get("Content-Type")).toBe("image/png");

  for (const name of [{ email: "Ann.Lee@example.com" }, { username: "ann.lee" }]) {
    const { body } = await call(url, "POST /api/auth/login", { ...name, password: PASSWORD });
    expect(body).toMatchObject({ ok: true, clientId: ann.clientId, orgId: ann.orgId, hasAvatar: true });
    const { settings } = await openWindow(url, body).ask("GET /api/auth/settings");
    expect(settings).toMatchObject({ navLayout: "left", calendarTimezone: "America/Chicago" });
  }
});

test.each<[what: string, change: object, status: number, error: string]>([
  ["an address that is taken", { email: "Ann.Lee@example.com" }, 409, "Sign in instead"],
  ["an address with line breaks in it", { email: "eve\n@example.com" }, 400, "valid email"],
  ["a short password", { password: "1234567" }, 400, "at least 8 characters"],
  ["a country without its region", { locationRegionCode: "" }, 400, "Select your state."],
  ["no picture", { avatar: null }, 400, "Choose an avatar image."],
  [
    "a page that calls itself a picture",
    { avatar: { mimeType: "image/png", dataBase64: btoa("<script>alert(1)</script>") } },
    400,
    "JPEG, PNG, WebP, or GIF",
  ],
])("sign-up refuses %s", async (_what, change, status, error) => {
  const { url } = await startTestServer();
  await signUp(url, "Ann Lee");
  const reply = await call(url, "POST /api/auth/register", { ...signUpForm("Eve Stone"), ...change });
  expect(reply).toMatchObject({ status, body: { error: expect.stringContaining(error) } });
});

test("the security check lets in who reads the picture, and bears a mistyped password", async () => {
  const { url } = await startTestServer({ captcha: "always" });
  const { captchaId, imageSvg } = (await call(url, "GET /api/auth/captcha")).body;
  const read = { captchaId, captchaAnswer: readCaptcha(imageSvg).toLowerCase() };
  const form = signUpForm("Ann Lee");

  const answers = [
    { captchaId, captchaAnswer: "?" },
    { captchaId: "", captchaAnswer: "" },
  ];
  for (const answer of answers) {
    expect((await call(url, "POST /api/auth/register", { ...form, ...answer })).status).toBe(400);
  }
  expect((await call(url, "POST /api/auth/register", { ...form, ...read, password: "short" })).status).toBe(
    400,
  );
  expect((await call(url, "POST /api/auth/register", { ...form, ...read })).status).toBe(200);
  expect((await call(url, "POST /api/auth/login", { ...form, ...read })).body.error).toContain("expired");
});

test("only a sign-up after several others from one place asks for the security check", async () => {
  const { url } = await startTestServer({ captcha: "sometimes" });
  const asks = async (form: string, origin: string) => {
    const headers = { "X-Forwarded-For": `10.0.0.1, ${origin}` };
    const { body } = await call(url, `GET /api/auth/captcha?for=${form}`, undefined, headers);
    return body.disabled !== true;
  };
  const register = (name: string, origin: string) =>
    call(url, "POST /api/auth/register", signUpForm(name), { "X-Forwarded-For": origin });
  for (const name of ["Ann Lee", "Bo Park", "Cy Dunn"]) {
    expect(await asks("sign-up", "2001:db8:1:2::7")).toBe(false);
    expect((await register(name, "2001:db8:1:2::7")).status).toBe(200);
  }
  expect(await asks("sign-up", "2001:db8:1:2::8")).toBe(true);
  expect((await register("Di Moss", "2001:db8:1:2::8")).status).toBe(400);
  expect(await asks("sign-in", "2001:db8:1:2::7")).toBe(false);
  expect((await call(url, "POST /api/auth/login", signUpForm("Ann Lee"))).status).toBe(200);
  expect((await register("Di Moss", "10.0.0.9")).status).toBe(200);
  const atOnce = ["Eve A", "Eve B", "Eve C", "Eve D", "Eve E"].map((name) => register(name, "10.0.0.7"));
  const accepted = (await Promise.all(atOnce)).filter(({ status }) => status === 200);
  expect(accepted, "all at once are no fewer").toHaveLength(3);
});

test("with e-mail confirmation on, the newest printed link opens the account, for whoever signed up last", async () => {
  const { url, printed } = await startTestServer({ emailConfirmation: true });
  const register = (password = PASSWORD) =>
    call(url, "POST /api/auth/register", { ...signUpForm("Ann Lee"), password });
  const logIn = () => call(url, "POST /api/auth/login", signUpForm("Ann Lee"));
  const newestLink = () => printed.at(-1)?.match(/http\S+/)?.[0] ?? "";
  const open = async (link: string) => (await fetch(link)).text();
  const confirm = async (link: string, password = PASSWORD) =>
    (await fetch(link, { method: "POST", body: new URLSearchParams({ password }) })).text();

  expect((await register()).body).toMatchObject({
    requiresEmailVerification: true,
    email: "ann.lee@example.com",
  });
  expect((await logIn()).body.code).toBe("AUTH_EMAIL_NOT_VERIFIED");
  const lost = newestLink();
  expect(lost).toContain(`${url}/`);
  // Somebody else signs up with her address, and the link reaches her all the same.
  await register("somebody else's");
  expect(await open(lost)).toContain("no longer valid");
  expect(await open(newestLink())).toContain('type="password"');
  expect(await confirm(newestLink())).toContain("not the password of the last sign-up");
  expect(
    (await call(url, "POST /api/auth/login", { ...signUpForm("Ann Lee"), password: "somebody else's" }))
      .status,
  ).toBe(403);

  await register();
  await call(url, "POST /api/auth/resend-verification", { email: "ann.lee@example.com" });
  expect(await confirm(newestLink())).toContain("is confirmed");
  expect((await logIn()).body.username).toBe("ann.lee");
  expect((await register()).status).toBe(409);
});

test("sessions end: by signing out, by a new password elsewhere, and by their age", async () => {
  let now = Date.parse("2026-03-02T12:00:00Z");
  const { url } = await startTestServer({ now: () => now });
  const ann = await signUp(url, "Ann Lee");
  const logIn = async (password: string) =>
    openWindow(url, (await call(url, "POST /api/auth/login", { username: "ann.lee", password })).body);
  const [laptop, phone] = [await logIn(PASSWORD), await logIn(PASSWORD)];

  const feed = await laptop.openFeed();
  await laptop.ask("POST /api/auth/logout");
  await feed.ended;
  expect((await laptop.call("GET /api/groups/mine")).body.code).toBe("AUTH_TOKEN_EXPIRED");

  const change = { currentPassword: PASSWORD, newPassword: "a louder harbour" };
  const wrong = await ann.call("POST /api/auth/change-password", { ...change, currentPassword: "guess" });
  expect(wrong).toMatchObject({ status: 400, body: { error: "Your current password is not correct." } });
  // After a line that broke, a browser sends it again by itself, and later the person may.
  const send = () => ann.ask("POST /api/auth/change-password", change);
  await Promise.all([send(), send()]);
  await send();
  expect((await phone.call("GET /api/groups/mine")).status).toBe(401);
  expect((await ann.call("GET /api/groups/mine")).status).toBe(200);
  expect((await call(url, "POST /api/auth/login", signUpForm("Ann Lee"))).body.code).toBe(
    "AUTH_INVALID_CREDENTIALS",
  );

  now += 31 * 24 * 60 * 60 * 1000;
  expect((await ann.call("GET /api/groups/mine")).status).toBe(401);
});

test("whoever goes on working stays signed in, but not by a token that was replaced", async () => {
  let now = Date.parse("2026-03-02T12:00:00Z");
  const { url } = await startTestServer({ now: () => now });
  const ann = await signUp(url, "Ann Lee");
  const isSignedIn = async (window = ann) => (await window.call("GET /api/groups/mine")).status === 200;
  for (let week = 1; week <= 6; week++) {
    now += 7 * 24 * 60 * 60 * 1000;
    expect(await isSignedIn()).toBe(true);
  }

  const before = openWindow(url, { ...ann });
  const { token, expiresAt } = await ann.ask("POST /api/auth/switch-organization", { orgId: ann.orgId });
  Object.assign(ann, { token });
  // The window leaves the end to the server.
  expect(expiresAt).toBeNull();
  expect(await isSignedIn(before)).toBe(true);
  now += 60_000;
  expect([await isSignedIn(before), await isSignedIn()]).toEqual([false, true]);
});

test("Google sign-in is off unless it is turned on, and never opens an account that has a password", async () => {
  const off = await startTestServer();
  expect((await call(off.url, "GET /api/auth/google")).body).toEqual({ ok: true, enabled: false });
  expect((await call(off.url, "GET /api/auth/google/start")).status).toBe(404);

  const { url } = await startTestServer({ googleSignIn: true });
  await signUp(url, "Ann Lee");
  const signInAs = async (email: string): Promise<Json[]> => {
    const { authUrl, state } = (await call(url, "GET /api/auth/google/start")).body;
    const poll = () => call(url, `GET /api/auth/google/poll?state=${state}`);
    const waiting = (await poll()).body;
    const body = new URLSearchParams({ email, fullName: "Bo Park" });
    const elsewhere = await fetch(authUrl, {
      method: "POST",
      body,
      headers: { "Sec-Fetch-Site": "cross-site" },
    });
    expect(elsewhere.status).toBe(403);
    await fetch(authUrl, { method: "POST", body });
    const answers = await Promise.all([poll(), poll()]);
    return [waiting, ...answers.map((answer) => answer.body)];
  };
  expect(await signInAs("ann.lee@example.com")).toMatchObject([
    { status: "pending" },
    { status: "error" },
    { status: "expired" },
  ]);
  const [, bo, late] = await signInAs("bo@example.com");
  expect(bo).toMatchObject({ ok: true, fullName: "Bo Park", hasAvatar: false });
  expect(late.status).toBe("expired");
  expect((await signInAs("bo@example.com"))[1].clientId).toBe(bo.clientId);
});

test("settings keep what was right in a patch that holds something wrong", async () => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  const patch = {
    navLayout: "top",
    windowZoomFactor: "big",
    colorTheme: "violet",
    calendarTimezone: "Mars/Olympus",
  };
  const { settings } = await ann.ask("PATCH /api/auth/settings", patch);
  expect(settings).toEqual({
    navLayout: "top",
    navCollapsed: false,
    windowZoomFactor: 0.8,
    calendarTimezone: "America/Chicago",
    colorTheme: "violet",
  });
});
