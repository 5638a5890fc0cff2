/*
 * Holds the state of the sign-in page in one hook and returns it together with the actions the
 * page can call. Password sign-in, registration and resending the confirmation all go through
 * submit, which clears old errors, awaits the request and turns a failure into page text. A
 * sign-in that succeeds, Google's included, ends in completeSignIn, which hands the session to the
 * caller. Raising round changes meeting, the signal on which the server is asked again what it
 * offers.
 */
import { useReducer, useState } from "react";
import { encodeAvatarFile, readAvatarPreview, validateAvatarFile } from "#client/avatars";
import { rememberedEmail, sessionEndText } from "#client/backend/session";
import {
  type AuthResult,
  fetchCaptcha,
  loginWithEmail,
  loginWithUsername,
  type RegistrationResult,
  registerAccount,
  resendVerificationEmail,
  sessionFrom,
} from "#client/backend/signIn";
import { deviceTimeZone } from "#client/time/zones";
import { useAppTimeZone } from "#kit";
import type { CaptchaAnswer, CheckedForm } from "#lib/api/signIn";
import { apiErrorMessage, hasCode } from "#lib/backend/errors";
import type { AuthSession } from "#lib/records/session";
import {
  type AuthForm,
  type AuthMode,
  type CaptchaState,
  captchaToSend,
  emptyAuthForm,
  type FormField,
  findFormFault,
  isCaptchaOpen,
  registrationFrom,
} from "./authForm";
import { useGoogleSignIn } from "./useGoogleSignIn";

/** As long as the address has to be confirmed first. */
export interface VerificationNotice {
  email: string;
  message: string;
}

/**
 * One text for each place that can show a fault. Setting a new object clears the other places,
 * while spreading the held one keeps them.
 */
interface AuthErrors {
  page?: string | null;
  avatar?: string | null;
  captcha?: string | null;
}

const FAILURES: Record<AuthMode, string> = {
  login: "Could not sign in. Check your credentials.",
  signup: "Could not create your account. Try again.",
};

export type SignIn = ReturnType<typeof useSignIn>;

interface SignInInputs {
  serverUrl: string;
  isServerLost: boolean;
  onLoginSuccess: (session: AuthSession) => void;
}

/** The state of the sign-in page and all that can be done on it. The caller keeps the session. */
export function useSignIn({ serverUrl, isServerLost, onLoginSuccess }: SignInInputs) {
  const { applyTimeZoneFromServer: setTimeZone } = useAppTimeZone();
  const [mode, setMode] = useState<AuthMode>("login");
  const [form, setForm] = useState(() => emptyAuthForm(deviceTimeZone(), rememberedEmail()));
  // Starts as required, so that a page that has not yet heard from the server does not assume that
  // no check is wanted.
  const [captcha, setCaptcha] = useState<CaptchaState>({ captchaId: "", captchaAnswer: "", required: true });
  // The first page error tells why the last session ended, if there is such a text. Any later
  // setErrors that does not spread the held value removes it.
  const [errors, setErrors] = useState<AuthErrors>(() => ({ page: sessionEndText() }));
  const [notice, setNotice] = useState<VerificationNotice | null>(null);
  const [submitting, setSubmitting] = useState(false);
  // A counter whose value has no meaning of its own: going from 0 to 1 turns meeting from "0
  // false" into "1 false", and effects that depend on it run again.
  const [round, meetAgain] = useReducer((rounds: number) => rounds + 1, 0);
  /** A server that was away, or has changed its mind, is asked anew what it offers and wants. */
  const meeting = `${round} ${isServerLost}`;
  // An open notice counts as sign-up even though signUp has set the mode back to login, because
  // resending the email uses the sign-up check.
  const checkedForm: CheckedForm = mode === "signup" || notice ? "sign-up" : "sign-in";
  const google = useGoogleSignIn(serverUrl, meeting, {
    onResult: completeSignIn,
    onFailure: (page) => setErrors({ page }),
  });
  // Covers the wait for Google too, so that neither the form nor a second Google attempt can start
  // during it.
  const busy = submitting || google.waiting;

  // Merges into the latest held form and not the rendered one, so a change made after an await
  // does not undo what was typed meanwhile.
  const change = (fields: Partial<AuthForm>) => setForm((held) => ({ ...held, ...fields }));

  // A missing or blank time zone leaves the present one alone. The zone is set before the caller
  // learns of the session.
  function completeSignIn(result: AuthResult): void {
    const timeZone = result.settings?.calendarTimezone?.trim();
    if (timeZone) setTimeZone(timeZone);
    onLoginSuccess(sessionFrom(result, serverUrl));
  }

  /** One request at a time; its failure stands in the page's error line. */
  async function submit(request: () => Promise<void>, fallback: string): Promise<void> {
    setSubmitting(true);
    setErrors({});
    try {
      await request();
    } catch (error) {
      setErrors({ page: apiErrorMessage(error, fallback) });
      // It may ask for a check from now on.
      if (!captcha.required) meetAgain();
    } finally {
      setSubmitting(false);
    }
  }

  /** No check ever came while the server was away. By now it may want none. */
  async function answeredCheck(): Promise<CaptchaAnswer> {
    // Three cases: no check required, or one with an id, is sent as held. Required without an id
    // means asking the server now, and only a "disabled" answer lets the request go on.
    if (!captcha.required || captcha.captchaId) return captchaToSend(captcha);
    const { disabled } = await fetchCaptcha(serverUrl, checkedForm);
    meetAgain();
    if (!disabled) throw new Error("Complete the security check.");
    return captchaToSend({ ...captcha, required: false });
  }

  async function login(): Promise<void> {
    const identifier = form.identifier.trim();
    const check = await answeredCheck();
    if (!identifier.includes("@"))
      return completeSignIn(await loginWithUsername(serverUrl, identifier, form.password, check));
    const email = identifier.toLowerCase();
    try {
      completeSignIn(await loginWithEmail(serverUrl, email, form.password, check));
    } catch (error) {
      // Just this code leads to the notice. Any other failure is thrown on to submit, which shows
      // it in the page's error line.
      if (!(error instanceof Error && hasCode(error.cause, "AUTH_EMAIL_NOT_VERIFIED"))) throw error;
      // The link may be lost by now, or too old: a new one can be asked for there.
      setNotice({ email, message: error.message });
    }
  }

  async function signUp(): Promise<void> {
    // The form is not sent without a picture.
    const avatar = await encodeAvatarFile(form.avatar!.file);
    const registration = registrationFrom(form, avatar, await answeredCheck());
    const answer: RegistrationResult = await registerAccount(serverUrl, registration);
    // Set for both kinds of answer, so the chosen zone also holds while the address is
    // unconfirmed. A zone in the answer's settings can still replace it in completeSignIn.
    setTimeZone(registration.calendarTimezone);
    if (answer.kind === "verify-email") {
      setNotice({ email: answer.email, message: answer.message });
      setMode("login");
      change({ password: "", confirmation: "" });
      return;
    }
    const { email, fullName } = registration;
    // What the answer leaves out is filled from the form just sent. A picture was part of that
    // registration, hence hasAvatar.
    completeSignIn({
      ...answer,
      email: answer.email ?? email,
      fullName: answer.fullName ?? fullName,
      hasAvatar: true,
    });
  }

  return {
    serverUrl,
    checkedForm,
    meeting,
    mode,
    form,
    captcha,
    errors,
    notice,
    submitting,
    busy,
    google,
    change,
    changeCaptcha: (fields: Partial<CaptchaState>) => setCaptcha((held) => ({ ...held, ...fields })),
    showCaptchaError: (text: string | null) => setErrors((held) => ({ ...held, captcha: text })),

    chooseMode(next: AuthMode): void {
      setMode(next);
      setErrors({});
    },

    async chooseAvatar(file: File): Promise<void> {
      const fault = validateAvatarFile(file);
      // Replaces all errors: a good file clears an earlier avatar fault, a bad one leaves the held
      // picture as it was.
      setErrors({ avatar: fault });
      if (fault) return;
      try {
        change({ avatar: { file, previewUrl: await readAvatarPreview(file) } });
      } catch (error) {
        setErrors({ avatar: apiErrorMessage(error, "Could not read avatar.") });
      }
    },

    /** Returns the field that has to be filled in first. */
    submitAuthForm(): FormField | undefined {
      if (busy) return;
      const fault = findFormFault(mode, form, captcha, serverUrl);
      if (fault) {
        setErrors((held) => ({ ...held, page: fault.text }));
        return fault.field;
      }
      // The promise can be left alone because submit catches the request's failure itself.
      void submit(mode === "signup" ? signUp : login, FAILURES[mode]);
    },

    resendConfirmation(): void {
      if (!notice || submitting) return;
      if (isCaptchaOpen(captcha)) {
        setErrors((held) => ({ ...held, page: "Complete the security check to resend the email." }));
        return;
      }
      void submit(async () => {
        const { message } = await resendVerificationEmail(serverUrl, notice.email, await answeredCheck());
        // Keeps the address and changes only the message, so the email can be asked for again.
        setNotice({ ...notice, message });
        // The check is spent.
        meetAgain();
      }, "Could not resend verification email.");
    },

    backToSignIn(): void {
      setNotice(null);
      setErrors({});
    },

    startGoogle(): void {
      if (busy) return;
      setErrors(serverUrl ? {} : { page: "Backend URL is not configured." });
      if (serverUrl) google.start();
    },

    cancelGoogle(): void {
      google.cancel();
      setErrors({ page: "Google sign-in was canceled." });
    },
  };
}
