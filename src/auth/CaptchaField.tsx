import { RotateCw } from "lucide-react";
import { useEffect, useEffectEvent, useReducer, useState } from "react";
import { type CaptchaChallenge, fetchCaptcha } from "#client/backend/signIn";
import { Button, classNames, TextInput } from "#kit";
import type { CheckedForm } from "#lib/api/signIn";
import { apiErrorMessage } from "#lib/backend/errors";

interface CaptchaEvents {
  onCaptchaIdChange: (captchaId: string) => void;
  onCaptchaAnswerChange: (answer: string) => void;
  onRequiredChange: (required: boolean) => void;
  onError: (text: string | null) => void;
}

interface CaptchaFieldProps extends CaptchaEvents {
  serverUrl: string;
  form: CheckedForm;
  /** What is known so far. */
  required: boolean;
  disabled: boolean;
  captchaId: string;
  captchaAnswer: string;
}

/** Letters and numbers to type over. Draws nothing when the server asks for none. */
export function CaptchaField({
  serverUrl,
  form,
  required,
  disabled,
  captchaId,
  captchaAnswer,
  ...events
}: CaptchaFieldProps) {
  const { imageSvg, shown, loading, refresh } = useChallenge({ serverUrl, form, required }, events);
  if (!shown) return null;
  return (
    <div>
      <div className="mb-1.5 flex items-center justify-between text-muted">
        <span className="font-[520]">Security check</span>
        <Button
          kind="quiet"
          size="s"
          aria-label="Refresh captcha"
          icon={<RotateCw />}
          busy={loading}
          disabled={disabled}
          onClick={refresh}
          className="-my-1 -mr-2"
        >
          Refresh
        </Button>
      </div>
      <div className="flex items-center gap-3">
        <span className="grid h-13 w-42 shrink-0 place-items-center overflow-hidden rounded-m bg-surface text-faint text-xs">
          {imageSvg ? (
            <img
              src={`data:image/svg+xml;charset=utf-8,${encodeURIComponent(imageSvg)}`}
              alt="Captcha letters and numbers"
              width={168}
              height={52}
              className={classNames(
                "transition-opacity invert-[0.88] hue-rotate-180 light:filter-none",
                loading && "opacity-45",
              )}
            />
          ) : (
            loading && "Loading captcha…"
          )}
        </span>
        <TextInput
          name="captchaAnswer"
          aria-label="Security check"
          placeholder="Enter characters"
          autoComplete="off"
          autoCapitalize="characters"
          spellCheck={false}
          value={captchaAnswer}
          disabled={disabled || loading || !captchaId}
          onChange={(event) => events.onCaptchaAnswerChange(event.target.value)}
          className="h-13 uppercase tracking-[0.2em] placeholder:normal-case placeholder:tracking-normal"
        />
      </div>
    </div>
  );
}

/** What the server asks; `refresh` has it ask something else. */
function useChallenge(
  { serverUrl, form, required }: Pick<CaptchaFieldProps, "serverUrl" | "form" | "required">,
  { onCaptchaIdChange, onCaptchaAnswerChange, onRequiredChange, onError }: CaptchaEvents,
) {
  const [imageSvg, setImageSvg] = useState("");
  const [shown, setShown] = useState(required);
  const [loading, setLoading] = useState(false);
  const [round, refresh] = useReducer((rounds: number) => rounds + 1, 0);

  const show = useEffectEvent((challenge: CaptchaChallenge) => {
    const isAsked = !challenge.disabled;
    setShown(isAsked);
    onRequiredChange(isAsked);
    onCaptchaIdChange(isAsked ? challenge.captchaId : "");
    onCaptchaAnswerChange("");
    setImageSvg(isAsked ? challenge.imageSvg : "");
  });
  const fail = useEffectEvent((error: unknown) => {
    onCaptchaIdChange("");
    setImageSvg("");
    onError(apiErrorMessage(error, "Could not load captcha."));
  });
  const begin = useEffectEvent(() => {
    setLoading(true);
    onError(null);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks for another picture
  useEffect(() => {
    if (!serverUrl) return;
    let isWanted = true;
    const ifWanted =
      <Value,>(then: (value: Value) => void) =>
      (value: Value) =>
        isWanted && then(value);
    begin();
    fetchCaptcha(serverUrl, form)
      .then(ifWanted(show), ifWanted(fail))
      .finally(() => isWanted && setLoading(false));
    return () => {
      isWanted = false;
    };
  }, [serverUrl, form, round]);

  return { imageSvg, shown, loading, refresh };
}
