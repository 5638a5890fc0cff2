/*
 * Makes, checks and replaces password locks, each a random salt with a hash over salt and
 * password. Creating and verifying share one hash function, and a change verifies the current
 * password before it builds an entirely new lock.
 */
import type { PromptLock } from "#lib/records/prompts";

function toHex(bytes: Uint8Array): string {
  // Padding keeps two digits for each byte: 10 becomes "0a", so 16 bytes always give 32
  // characters.
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

export async function hashPromptPassword(password: string, salt: string): Promise<string> {
  const text = new TextEncoder().encode(`${salt}::${password}`);
  return toHex(new Uint8Array(await crypto.subtle.digest("SHA-256", text)));
}

export async function createPromptLock(password: string): Promise<PromptLock> {
  const salt = toHex(crypto.getRandomValues(new Uint8Array(16)));
  return { salt, hash: await hashPromptPassword(password, salt) };
}

export async function verifyPromptPassword(password: string, lock: PromptLock): Promise<boolean> {
  return (await hashPromptPassword(password, lock.salt)) === lock.hash;
}

export async function changePromptPassword(
  newPassword: string,
  currentPassword: string,
  lock: PromptLock,
): Promise<PromptLock> {
  if (!(await verifyPromptPassword(currentPassword, lock))) {
    throw new Error("Current password is incorrect.");
  }
  return createPromptLock(newPassword);
}
