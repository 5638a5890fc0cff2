/*
 * Lets the person change their password. The three inputs live in one object; submitting checks
 * them on the device first, then sends the current and the new password. Success empties the
 * inputs, while a failure leaves them as typed, to be corrected. A fault found here and one from
 * the server share the same alert.
 */
import { type FormEvent, useState } from "react";
import { callServer } from "#client/backend/callServer";
import { Alert, Button, Field, Section, TextInput } from "#kit";
import { userFacingError } from "#lib/backend/errors";

/**
 * Both the start and the state after a success. Its keys make up the type, so FIELDS cannot name
 * an input that is not here.
 */
const EMPTY = { current: "", next: "", repeated: "" };
type Passwords = typeof EMPTY;

const FIELDS: [field: keyof Passwords, label: string, autoComplete: string][] = [
  ["current", "Current password", "current-password"],
  ["next", "New password", "new-password"],
  ["repeated", "Confirm new password", "new-password"],
];

/** What is wrong before the server is asked; null when nothing is. */
function passwordFault({ current, next, repeated }: Passwords): string | null {
  // The first fault found is the one shown, so the order counts: with a current password given,
  // "abc" repeated as "abd" is reported as too short, not as a mismatch.
  if (!current) return "Enter your current password.";
  if (next.length < 8) return "New password must be at least 8 characters.";
  if (next !== repeated) return "New passwords do not match.";
  return next === current ? "New password must be different from your current password." : null;
}

export function PasswordForm({ serverUrl }: { serverUrl: string }) {
  const [passwords, setPasswords] = useState(EMPTY);
  const [isUpdating, setUpdating] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [isUpdated, setUpdated] = useState(false);

  const submit = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Drops a second submit while the first is still under way.
    if (isUpdating) return;
    setUpdated(false);
    const fault = passwordFault(passwords);
    // Null here also takes away the error of the last attempt.
    setError(fault);
    if (fault) return;
    setUpdating(true);
    try {
      const body = { currentPassword: passwords.current, newPassword: passwords.next };
      await callServer({ serverUrl }, "POST /api/auth/change-password", { body });
      setPasswords(EMPTY);
      setUpdated(true);
    } catch (failure) {
      setError(userFacingError(failure, "Could not update password."));
    }
    setUpdating(false);
  };

  return (
    <Section title="Change password">
      <form className="flex flex-col gap-4" onSubmit={submit}>
        {FIELDS.map(([field, label, autoComplete]) => (
          <Field key={field} label={label}>
            <TextInput
              type="password"
              autoComplete={autoComplete}
              value={passwords[field]}
              onChange={(event) => setPasswords({ ...passwords, [field]: event.target.value })}
            />
          </Field>
        ))}
        {error && <Alert>{error}</Alert>}
        {isUpdated && <Alert tone="success">Password updated.</Alert>}
        <Button type="submit" busy={isUpdating} className="self-start">
          {isUpdating ? "Updating…" : "Update password"}
        </Button>
      </form>
    </Section>
  );
}
