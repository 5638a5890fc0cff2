/** Refresh tokens open a person's mail for good. A copy of the database alone must not. */
import { createCipheriv, createDecipheriv, createHash, randomBytes } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";

const CIPHER = "aes-256-gcm";

function readKey(file: string): Buffer {
  if (!existsSync(file))
    writeFileSync(file, randomBytes(32).toString("base64url"), { mode: 0o600, flag: "wx" });
  return createHash("sha256").update(readFileSync(file, "utf8").trim()).digest();
}

export function openSealing(keyFile: string) {
  const key = readKey(keyFile);
  return {
    seal(secret: string): string {
      const nonce = randomBytes(12);
      const cipher = createCipheriv(CIPHER, key, nonce);
      const sealed = Buffer.concat([cipher.update(secret), cipher.final()]);
      return [nonce, cipher.getAuthTag(), sealed].map((part) => part.toString("base64url")).join(".");
    },
    /** Null when it was sealed with another key. */
    unseal(text: string): string | null {
      const [nonce, tag, sealed] = text.split(".").map((part) => Buffer.from(part, "base64url"));
      try {
        const decipher = createDecipheriv(CIPHER, key, nonce!).setAuthTag(tag!);
        return Buffer.concat([decipher.update(sealed!), decipher.final()]).toString();
      } catch {
        return null;
      }
    },
  };
}
