import { Building2, Globe, Lock, Mail, Map as MapIcon, MapPin, UserRound } from "lucide-react";
import { type ComponentProps, type FocusEvent, type ReactElement, useEffect, useRef } from "react";
import {
  AvatarPicker,
  Button,
  classNames,
  SelectMenu,
  TabPanel,
  Tabs,
  TextInput,
  TimeZoneSelect,
} from "#kit";
import {
  buildCountryOptions,
  buildRegionOptions,
  countryHasRegions,
  getRegionFieldLabel,
} from "#lib/countries/countries";
import type { TypedField } from "./authForm";
import { ErrorLines, SecurityCheck } from "./formParts";
import { SIGN_IN_SELECT_TRIGGER_CLASS, SignInField } from "./SignInField";
import type { SignIn } from "./useSignIn";

const TABS = [
  { id: "login", label: "Sign in" },
  { id: "signup", label: "Sign up" },
] as const;

const SUBMIT_LABELS = {
  login: { idle: "Sign in", busy: "Signing in…" },
  signup: { idle: "Create account", busy: "Creating account…" },
};

const GOOGLE_LOGO_URL = "./google.svg";

export function SignInForm({ signIn }: { signIn: SignIn }) {
  const { mode, busy, submitting } = signIn;
  const keepFocus = useKeptFocus(busy);
  return (
    <form
      onFocus={keepFocus}
      onSubmit={(event) => {
        event.preventDefault();
        const missing = signIn.submitAuthForm();
        const control = `[name="${missing}"], [data-field="${missing}"] button`;
        // What is missing is said at the end of the form, which stays in sight until the person types.
        event.currentTarget.querySelector<HTMLElement>(control)?.focus({ preventScroll: true });
      }}
      className="flex flex-col gap-4"
    >
      <Tabs
        label="Authentication mode"
        tabs={TABS}
        active={mode}
        onChange={signIn.chooseMode}
        className="flex!"
      />
      <TabPanel tab={mode} className="contents">
        {signIn.google.enabled && <GoogleSignIn signIn={signIn} />}
        <Fields signIn={signIn} />
        <SecurityCheck signIn={signIn} />
        <ErrorLines signIn={signIn} />
        <Button type="submit" kind="primary" size="l" busy={submitting} disabled={busy} className="mt-1">
          {SUBMIT_LABELS[mode][submitting ? "busy" : "idle"]}
        </Button>
      </TabPanel>
    </form>
  );
}

/** Fields that are off while a request is under way lose the focus. Whoever is refused types on where they were. */
function useKeptFocus(busy: boolean) {
  const focused = useRef<HTMLElement>(null);
  useEffect(() => {
    if (!busy && document.activeElement === document.body) focused.current?.focus();
  }, [busy]);
  return (event: FocusEvent<HTMLElement>) => {
    focused.current = event.target;
  };
}

function GoogleSignIn({ signIn }: { signIn: SignIn }) {
  const { google, busy } = signIn;
  const logo = (
    <img
      src={GOOGLE_LOGO_URL}
      alt=""
      width={20}
      height={20}
      referrerPolicy="no-referrer"
      className="size-5"
    />
  );
  return (
    <>
      <div className="flex gap-2">
        <Button
          size="l"
          icon={logo}
          busy={google.waiting}
          disabled={busy}
          onClick={signIn.startGoogle}
          className="min-w-0 flex-1 shrink"
        >
          {google.waiting ? "Waiting for Google…" : "Continue with Google"}
        </Button>
        {google.waiting && (
          <Button size="l" kind="quiet" onClick={signIn.cancelGoogle}>
            Cancel
          </Button>
        )}
      </div>
      <p className="flex items-center gap-3 text-faint text-xs before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line">
        or
      </p>
    </>
  );
}

/** Fields that both modes show stay the same elements, so that what is typed and focused survives the switch. */
function Fields({ signIn }: { signIn: SignIn }) {
  const isSignUp = signIn.mode === "signup";
  const fieldClass = isSignUp ? undefined : "sm:col-span-2";
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      {isSignUp && (
        <TextField
          signIn={signIn}
          name="fullName"
          label="Full name"
          icon={<UserRound />}
          autoComplete="name"
        />
      )}
      <TextField
        key="identifier"
        signIn={signIn}
        name="identifier"
        label="Email"
        icon={<Mail />}
        type={isSignUp ? "email" : "text"}
        placeholder={isSignUp ? "you@example.com" : "you@example.com or username"}
        autoComplete="username"
        autoFocus={!signIn.form.identifier}
        fieldClass={fieldClass}
      />
      {isSignUp && <PersonFields signIn={signIn} />}
      <TextField
        key="password"
        signIn={signIn}
        name="password"
        label="Password"
        icon={<Lock />}
        type="password"
        autoFocus={signIn.form.identifier !== ""}
        autoComplete={isSignUp ? "new-password" : "current-password"}
        fieldClass={fieldClass}
      />
      {isSignUp && (
        <TextField
          signIn={signIn}
          name="confirmation"
          label="Confirm password"
          icon={<Lock />}
          type="password"
          autoComplete="new-password"
        />
      )}
    </div>
  );
}

const COUNTRIES = buildCountryOptions();
const SELECT_PANEL_WIDTH = 280;

function PersonFields({ signIn }: { signIn: SignIn }) {
  const { form, errors, busy, change } = signIn;
  const hasRegions = countryHasRegions(form.countryCode);
  const regionLabel = getRegionFieldLabel(form.countryCode);
  return (
    <>
      <div data-field="avatar" className="sm:col-span-2">
        <AvatarPicker
          required
          previewUrl={form.avatar?.previewUrl ?? null}
          disabled={busy}
          error={errors.avatar}
          onFileSelected={signIn.chooseAvatar}
        />
      </div>
      <SignInField
        name="countryCode"
        required
        label="Country"
        icon={<Globe />}
        className={classNames(!hasRegions && "sm:col-span-2")}
      >
        <SelectMenu
          ariaLabel="Select country"
          placeholder="Select country"
          value={form.countryCode}
          options={COUNTRIES}
          onChange={(countryCode) => change({ countryCode, regionCode: "" })}
          disabled={busy}
          triggerClassName={SIGN_IN_SELECT_TRIGGER_CLASS}
          panelMinWidth={SELECT_PANEL_WIDTH}
        />
      </SignInField>
      {hasRegions && (
        <SignInField name="regionCode" required label={regionLabel} icon={<MapIcon />}>
          <SelectMenu
            ariaLabel={`Select ${regionLabel.toLowerCase()}`}
            placeholder={`Select ${regionLabel.toLowerCase()}`}
            value={form.regionCode}
            options={buildRegionOptions(form.countryCode)}
            onChange={(regionCode) => change({ regionCode })}
            disabled={busy}
            triggerClassName={SIGN_IN_SELECT_TRIGGER_CLASS}
            panelMinWidth={SELECT_PANEL_WIDTH}
          />
        </SignInField>
      )}
      <TextField
        signIn={signIn}
        name="city"
        label="City"
        icon={<Building2 />}
        placeholder="e.g. Austin"
        autoComplete="address-level2"
      />
      <SignInField name="timeZone" required label="Timezone" icon={<MapPin />}>
        <TimeZoneSelect
          ariaLabel="Select timezone"
          placeholder="Select timezone"
          value={form.timeZone}
          onChange={(timeZone) => change({ timeZone })}
          disabled={busy}
          triggerClassName={SIGN_IN_SELECT_TRIGGER_CLASS}
          panelMinWidth={360}
        />
      </SignInField>
    </>
  );
}

interface TextFieldProps extends Omit<ComponentProps<"input">, "name"> {
  signIn: SignIn;
  name: Exclude<TypedField, "captchaAnswer">;
  label: string;
  icon: ReactElement;
  fieldClass?: string;
}

function TextField({ signIn, name, label, icon, fieldClass, ...input }: TextFieldProps) {
  return (
    <SignInField label={label} icon={icon} required={signIn.mode === "signup"} className={fieldClass}>
      <TextInput
        {...input}
        name={name}
        aria-required
        value={signIn.form[name]}
        disabled={signIn.busy}
        onChange={(event) => signIn.change({ [name]: event.target.value })}
        className="h-10"
      />
    </SignInField>
  );
}
