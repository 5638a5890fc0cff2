import { describe, expect, it } from "vitest";
import { type AuthForm, captchaToSend, emptyAuthForm, findFormFault, registrationFrom } from "./authForm";

const file = new File(["x"], "maya.png", { type: "image/png" });
const complete: AuthForm = {
  ...emptyAuthForm("America/Chicago"),
  identifier: " Maya@Example.com ",
  password: " ",
  confirmation: " ",
  fullName: "Maya Ruiz",
  avatar: { file, previewUrl: "data:" },
  regionCode: "TX",
  city: "Austin",
};
const captcha = { captchaId: "c1", captchaAnswer: "K7XAN", required: true };
const SERVER = "http://127.0.0.1:1";

describe("the form", () => {
  it.each<[fault: string | null, changes: Partial<AuthForm>]>([
    [null, {}],
    [null, { countryCode: "FR", regionCode: "" }],
    ["Enter your email.", { identifier: " ", password: "" }],
    ["Enter your password.", { password: "" }],
    ["Enter your full name.", { fullName: " M ", avatar: null }],
    ["Choose an avatar image.", { avatar: null, confirmation: "other" }],
    ["Passwords do not match.", { confirmation: "" }],
    ["Select your country.", { countryCode: "" }],
    ["Select your state.", { regionCode: "" }],
    ["Select your province.", { countryCode: "CA", regionCode: "", city: "" }],
    ["Enter your city.", { city: "A" }],
    ["Select your timezone.", { timeZone: " " }],
  ])("signing up: %s", (fault, changes) => {
    expect(findFormFault("signup", { ...complete, ...changes }, captcha, SERVER)?.text ?? null).toBe(fault);
  });

  it("asks for the security check only where the server does", () => {
    const typed = { ...emptyAuthForm(""), identifier: "maya", password: "x" };
    const unanswered = { ...captcha, captchaAnswer: " " };
    expect(findFormFault("login", typed, unanswered, SERVER)).toEqual({
      text: "Complete the security check.",
      field: "captchaAnswer",
    });
    expect(findFormFault("login", typed, { ...unanswered, required: false }, SERVER)).toBeNull();
    expect(findFormFault("login", typed, captcha, "")?.text).toContain("Backend URL is not configured.");
    expect(captchaToSend({ ...captcha, required: false })).toEqual({ captchaId: "", captchaAnswer: "" });
  });

  it("sends a region only for a country that has some", () => {
    const avatar = { mimeType: "image/png", dataBase64: "eA==" };
    expect(registrationFrom(complete, avatar, captchaToSend(captcha))).toMatchObject({
      email: "maya@example.com",
      password: " ",
      locationRegionCode: "TX",
    });
    const french = { ...complete, countryCode: "FR" };
    expect(registrationFrom(french, avatar, captchaToSend(captcha)).locationRegionCode).toBeUndefined();
  });
});
