/*
 * Reports encryption as unavailable and rejects both encrypting and decrypting with the same
 * error.
 */
import type { SafeStorage } from "electron";

async function refuse(): Promise<never> {
  throw new Error("This system offers no protected storage.");
}

export const safeStorage = {
  isAsyncEncryptionAvailable: async () => false,
  encryptStringAsync: refuse,
  decryptStringAsync: refuse,
} satisfies Partial<SafeStorage>;
