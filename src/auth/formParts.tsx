import { Alert } from "#kit";
import { CaptchaField } from "./CaptchaField";
import type { SignIn } from "./useSignIn";

/** What the form and the confirmation screen have in common. */
export function SecurityCheck({ signIn }: { signIn: SignIn }) {
  const { serverUrl, checkedForm, meeting, busy, captcha, changeCaptcha, showCaptchaError } = signIn;
  return (
    <CaptchaField
      key={meeting}
      serverUrl={serverUrl}
      form={checkedForm}
      required={captcha.required}
      disabled={busy}
      captchaId={captcha.captchaId}
      captchaAnswer={captcha.captchaAnswer}
      onCaptchaIdChange={(captchaId) => changeCaptcha({ captchaId })}
      onCaptchaAnswerChange={(captchaAnswer) => changeCaptcha({ captchaAnswer })}
      onRequiredChange={(required) => changeCaptcha({ required })}
      onError={showCaptchaError}
    />
  );
}

export function ErrorLines({ signIn }: { signIn: SignIn }) {
  const { captcha, page } = signIn.errors;
  return [captcha, page].map((text) => text && <Alert key={text}>{text}</Alert>);
}
