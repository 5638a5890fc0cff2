/** The three forms of the lock on the prompts. Each answers with what is wrong, or with nothing when it is done. */

import { changePromptPassword, createPromptLock, verifyPromptPassword } from "#client/profiles/promptLock";
import { apiErrorMessage } from "#lib/backend/errors";
import type { PromptLibrary } from "./promptsInputs";

/**
 * The message in problemOf spells this number out, so the two have to change together.
 */
const LEAST_PASSWORD_LENGTH = 4;

/**
 * All three texts are present whichever form is open; a form's fields list says which of them it
 * asks for.
 */
export type Passwords = Record<"current" | "password" | "confirmation", string>;
type Lockable = Pick<PromptLibrary, "get" | "savePromptLock" | "setSessionUnlocked">;

export interface LockForm {
  title: string;
  warning?: string;
  fields: readonly [field: keyof Passwords, placeholder: string][];
  button: string;
  submit(typed: Passwords, library: Lockable): Promise<string | undefined>;
}

/**
 * Spreading the password counts code points, so four emoji of two UTF-16 units each pass as four
 * characters, though their length is 8. Length is judged before equality: "abc" against "abd" is
 * reported as too short, not as a mismatch.
 */
function problemOf({ password, confirmation }: Passwords): string | undefined {
  if ([...password].length < LEAST_PASSWORD_LENGTH) return "Use at least 4 characters.";
  return password === confirmation ? undefined : "Passwords do not match.";
}

export const LOCK_FORMS = {
  set: {
    title: "Lock prompts",
    warning:
      "A forgotten password can't be reset: your prompts go on working, but you can't edit them any more.",
    fields: [
      ["password", "Password"],
      ["confirmation", "Confirm"],
    ],
    button: "Set lock",
    async submit(typed, library) {
      const problem = problemOf(typed);
      if (problem) return problem;
      try {
        // The save is awaited before the session flag changes, so a failed save ends in the catch
        // and leaves the flag as it was.
        await library.savePromptLock(await createPromptLock(typed.password));
        library.setSessionUnlocked(false);
      } catch {
        return "Could not set lock.";
      }
    },
  },
  unlock: {
    title: "Unlock prompts",
    fields: [["password", "Password"]],
    button: "Unlock",
    async submit({ password }, library) {
      const lock = library.get().gptPromptLock;
      try {
        // A wrong password returns before the session is marked unlocked. Without a stored lock
        // there is nothing to verify, and the session is unlocked directly.
        if (lock && !(await verifyPromptPassword(password, lock))) return "Incorrect password.";
        library.setSessionUnlocked(true);
      } catch {
        return "Could not verify.";
      }
    },
  },
  change: {
    title: "Change password",
    warning: "A forgotten password can't be undone.",
    fields: [
      ["current", "Current"],
      ["password", "New"],
      ["confirmation", "Confirm"],
    ],
    button: "Update",
    async submit(typed, library) {
      const lock = library.get().gptPromptLock;
      const problem = problemOf(typed);
      if (problem || !lock) return problem;
      try {
        // The new password comes first and the current one second. Both are plain strings, so the
        // compiler would not notice a swap.
        await library.savePromptLock(await changePromptPassword(typed.password, typed.current, lock));
      } catch (error) {
        // The error is passed on for the message here, where the other two forms answer with a
        // fixed sentence.
        return apiErrorMessage(error, "Could not change password.");
      }
    },
  },
} satisfies Record<string, LockForm>;
