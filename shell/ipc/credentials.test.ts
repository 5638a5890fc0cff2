/*
 * Checks what becomes of an access token across restarts, by starting the application several
 * times over the same data directory. Each start has its own memory, so what a later start finds
 * can only come from the disk. The stores passed in decide whether a file may be written at all.
 */
import { existsSync, readdirSync } from "node:fs";
import { describe, expect, it } from "vitest";
import { dataFile, inHome, startApplication, textOf } from "./testApplication";

describe("access token", () => {
  // Stands in for a working keyring by reversing the text: "secret" is stored as "terces", which
  // no longer contains the clear token and turns back when read.
  const keyring = {
    getSelectedStorageBackend: () => "gnome_libsecret",
    isAsyncEncryptionAvailable: () => Promise.resolve(true),
    encryptStringAsync: async (text: string) => Buffer.from([...text].reverse().join("")),
    decryptStringAsync: async (stored: Buffer) => ({ result: [...stored.toString()].reverse().join("") }),
  };

  it("survives a restart under the system's protection, until the user signs out", async () => {
    await startApplication({ safeStorage: keyring }).credentials.setAccessToken(" secret ");
    expect(textOf(dataFile("access-token.bin"))).not.toContain("secret");
    const { credentials } = startApplication({ safeStorage: keyring });
    expect(await credentials.getAccessToken()).toBe("secret");
    await credentials.clearAccessToken();
    // A third start shows that the file went too, and not just the token in memory.
    expect(await startApplication({ safeStorage: keyring }).credentials.getAccessToken()).toBeNull();
  });

  it("moves on to a new key of the system", async () => {
    await startApplication({ safeStorage: keyring }).credentials.setAccessToken("secret");
    const rekeyed = {
      ...keyring,
      // A fixed text, unlike the reversed one, shows that reading the token also wrote the file
      // again.
      encryptStringAsync: async () => Buffer.from("under the new key"),
      decryptStringAsync: async (stored: Buffer) => ({
        ...(await keyring.decryptStringAsync(stored)),
        shouldReEncrypt: true,
      }),
    };
    expect(await startApplication({ safeStorage: rekeyed }).credentials.getAccessToken()).toBe("secret");
    expect(textOf(dataFile("access-token.bin"))).toBe("under the new key");
  });

  const unsafeStores: [name: string, safeStorage: object][] = [
    ["the store only obfuscates", { ...keyring, getSelectedStorageBackend: () => "basic_text" }],
    ["the keyring does not work", { ...keyring, encryptStringAsync: async () => Buffer.from("v10secret") }],
    [
      "the store refuses",
      { ...keyring, encryptStringAsync: async () => Promise.reject(new Error("Locked")) },
    ],
    ["there is no store", { isAsyncEncryptionAvailable: () => Promise.resolve(false) }],
  ];
  // Only Linux has those that obfuscate.
  it.each(unsafeStores.slice(process.platform === "linux" ? 0 : 2))(
    "lasts as long as the application where %s",
    async (_name, safeStorage) => {
      const { credentials } = startApplication({ safeStorage });
      await credentials.setAccessToken("secret");
      expect(await credentials.getAccessToken()).toBe("secret");
      // An empty folder shows that the token was not left under another file name either.
      expect(readdirSync(inHome("userData/kestrova"))).toEqual([]);
      expect(await startApplication().credentials.getAccessToken()).toBeNull();
    },
  );

  it("is not written by a sign-in that a sign-out overtook", async () => {
    const { credentials } = startApplication({ safeStorage: keyring });
    // Not awaited, so the sign-out comes while the token is still being encrypted. The sign-in
    // then finds another token in memory than its own and writes nothing.
    const signIn = credentials.setAccessToken("secret");
    await credentials.clearAccessToken();
    await signIn;
    expect(existsSync(dataFile("access-token.bin"))).toBe(false);
  });
});
