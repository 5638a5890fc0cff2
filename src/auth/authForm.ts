import type { CaptchaAnswer, Registration } from "#lib/api/signIn";
import { countryHasRegions, DEFAULT_COUNTRY_CODE, getRegionFieldLabel } from "#lib/countries/countries";
import type { AvatarUpload } from "#lib/records/avatars";

/** What is typed and chosen, and what it means: the checks before a request, and what the request carries. */

export type AuthMode = "login" | "signup";

interface ChosenAvatar {
  file: File;
  previewUrl: string;
}

export interface AuthForm {
  /** An e-mail address; to sign in, a user name will do. */
  identifier: string;
  password: string;
  confirmation: string;
  fullName: string;
  avatar: ChosenAvatar | null;
  countryCode: string;
  regionCode: string;
  city: string;
  timeZone: string;
}

export function emptyAuthForm(timeZone: string, identifier = ""): AuthForm {
  return {
    identifier,
    password: "",
    confirmation: "",
    fullName: "",
    avatar: null,
    countryCode: DEFAULT_COUNTRY_CODE,
    regionCode: "",
    city: "",
    timeZone,
  };
}

export interface CaptchaState extends CaptchaAnswer {
  /** Until the server says that it asks for none. */
  required: boolean;
}

/** Whether there is a check that waits for its answer. */
export function isCaptchaOpen({ required, captchaId, captchaAnswer }: CaptchaState): boolean {
  return required && captchaId.trim() !== "" && !captchaAnswer.trim();
}

/** What goes to the server: nothing but empty texts where it asks for no captcha. */
export function captchaToSend({ required, captchaId, captchaAnswer }: CaptchaState): CaptchaAnswer {
  if (!required) return { captchaId: "", captchaAnswer: "" };
  return { captchaId: captchaId.trim(), captchaAnswer: captchaAnswer.trim() };
}

/** Texts that are typed are found by name, and can be gone back to. */
export type TypedField = "identifier" | "password" | "confirmation" | "fullName" | "city" | "captchaAnswer";

export type FormField = TypedField | "avatar" | "countryCode" | "regionCode" | "timeZone";

type Check = [isWrong: boolean, text: string, field?: FormField];

function signUpChecks(form: AuthForm): Check[] {
  const region = getRegionFieldLabel(form.countryCode).toLowerCase();
  return [
    [form.fullName.trim().length < 2, "Enter your full name.", "fullName"],
    [!form.avatar, "Choose an avatar image.", "avatar"],
    [form.password !== form.confirmation, "Passwords do not match.", "confirmation"],
    [!form.countryCode.trim(), "Select your country.", "countryCode"],
    [countryHasRegions(form.countryCode) && !form.regionCode.trim(), `Select your ${region}.`, "regionCode"],
    [form.city.trim().length < 2, "Enter your city.", "city"],
    [!form.timeZone.trim(), "Select your timezone.", "timeZone"],
  ];
}

/** The first thing that is missing; null when the form can be sent. */
export function findFormFault(
  mode: AuthMode,
  form: AuthForm,
  captcha: CaptchaState,
  serverUrl: string,
): { text: string; field?: FormField } | null {
  const checks: Check[] = [
    [!form.identifier.trim(), "Enter your email.", "identifier"],
    [!form.password, "Enter your password.", "password"],
    [!serverUrl, "Backend URL is not configured. Check your app settings or .env file."],
    [isCaptchaOpen(captcha), "Complete the security check.", "captchaAnswer"],
    ...(mode === "signup" ? signUpChecks(form) : []),
  ];
  const [, text, field] = checks.find(([isWrong]) => isWrong) ?? [];
  return text ? { text, field } : null;
}

export function registrationFrom(form: AuthForm, avatar: AvatarUpload, captcha: CaptchaAnswer): Registration {
  return {
    email: form.identifier.trim().toLowerCase(),
    password: form.password,
    fullName: form.fullName.trim(),
    avatar,
    calendarTimezone: form.timeZone.trim(),
    locationCountryCode: form.countryCode.trim(),
    locationRegionCode: countryHasRegions(form.countryCode) ? form.regionCode.trim() : undefined,
    locationCity: form.city.trim(),
    ...captcha,
  };
}
