/*
 * Reports that encryption is unavailable and throws when asked to encrypt or decrypt.
 */
import type { SafeStorage } from "electron";

function refuse(): never {
  throw new Error("This system offers no protected storage.");
}

export const safeStorage = {
  isEncryptionAvailable: () => false,
  encryptString: refuse,
  decryptString: refuse,
} satisfies Partial<SafeStorage>;
