import type { KestrovaBridge, KestrovaCredentials } from "../../../bridge";

/** What the client uses of the window around it. In a plain browser and in tests there is less, or no window. */
function page(): Window | undefined {
  return globalThis.window;
}

export function desktopBridge(): Partial<KestrovaBridge> {
  return page()?.kestrova ?? {};
}

export function credentialStore(): KestrovaCredentials | undefined {
  return page()?.kestrovaCredentials;
}

const eventsWithoutWindow = new EventTarget();

export function windowEvents(): EventTarget {
  return page() ?? eventsWithoutWindow;
}

// Settings of the build; without a value there is none.

export const DEFAULT_SERVER_URL: string = import.meta.env.VITE_DEFAULT_SERVER_URL ?? "";

/** Whom to ask about features for partners. */
export const PARTNER_CONTACT_EMAIL: string = import.meta.env.VITE_PARTNER_CONTACT_EMAIL ?? "";
