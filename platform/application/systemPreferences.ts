import type { SystemPreferences } from "electron";

export const systemPreferences = {
  // The browser asks the person itself, when it is time.
  getMediaAccessStatus: () => "granted",
  askForMediaAccess: async () => true,
} satisfies Partial<SystemPreferences>;
