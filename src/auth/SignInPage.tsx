import { BrandMark, Button, classNames, LinkButton } from "#kit";
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import type { AuthSession } from "#lib/records/session";
import { AuthBackdrop } from "./AuthBackdrop";
import { ErrorLines, SecurityCheck } from "./formParts";
import { SignInForm } from "./SignInForm";
import { type SignIn, useSignIn } from "./useSignIn";

const headings = (hasGoogle: boolean) => ({
  login: {
    title: "Welcome back",
    subtitle: `Sign in with your email${hasGoogle ? " or continue with Google" : ""}.`,
  },
  signup: {
    title: "Create your account",
    subtitle: "A unique account ID is assigned automatically when you sign up.",
  },
});

interface SignInPageProps {
  serverUrl: string;
  isServerLost?: boolean;
  /** The page keeps nothing: the caller stores the session and shows the workspace. */
  onLoginSuccess: (session: AuthSession) => void;
}

export function SignInPage({ serverUrl, isServerLost = false, onLoginSuccess }: SignInPageProps) {
  const signIn = useSignIn({ serverUrl: normalizeServerUrl(serverUrl), isServerLost, onLoginSuccess });
  const { mode, notice } = signIn;
  const { title, subtitle } = notice
    ? { title: "Confirm your email", subtitle: notice.message }
    : headings(signIn.google.enabled)[mode];
  const isWide = mode === "signup" && !notice;

  return (
    <main className="relative h-full overflow-hidden">
      <AuthBackdrop />
      <div className="relative h-full overflow-y-auto">
        <div className="grid min-h-full place-items-center px-4 py-10">
          <section className={classNames("w-full text-center", isWide ? "max-w-155" : "max-w-105")}>
            <BrandMark />
            <h1 className="mt-4.5 font-semibold font-title text-xl leading-tight">{title}</h1>
            <p role="status" className="mt-1.5 mb-6 text-balance text-m text-muted">
              {subtitle}
            </p>
            <div className="rounded-[20px] bg-panel p-5.5 text-left shadow-float">
              {notice ? (
                <Confirmation signIn={signIn} email={notice.email} />
              ) : (
                <SignInForm signIn={signIn} />
              )}
            </div>
          </section>
        </div>
      </div>
    </main>
  );
}

function Confirmation({ signIn, email }: { signIn: SignIn; email: string }) {
  return (
    <div className="flex flex-col gap-4">
      <p className="text-muted">
        We sent a confirmation link to <strong className="break-words text-text">{email}</strong>. Open it,
        then sign in below.
      </p>
      <SecurityCheck signIn={signIn} />
      <ErrorLines signIn={signIn} />
      <Button
        kind="primary"
        size="l"
        busy={signIn.submitting}
        disabled={signIn.busy}
        onClick={signIn.resendConfirmation}
      >
        Resend confirmation email
      </Button>
      <LinkButton className="self-center" onClick={signIn.backToSignIn}>
        Back to sign in
      </LinkButton>
    </div>
  );
}
