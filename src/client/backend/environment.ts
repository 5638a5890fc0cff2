import type { KestrovaBridge, KestrovaCredentials } from "#bridge";
import type { LogoService } from "#lib/jobs/companyDomains";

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

/** Returns what ends the subscription. */
export function onWindowEvent(name: string, listener: (event: Event) => void): () => void {
  const events = windowEvents();
  events.addEventListener(name, listener);
  return () => events.removeEventListener(name, listener);
}

// Settings of the build; without a value there is none.

export const DEFAULT_SERVER_URL: string = import.meta.env.VITE_DEFAULT_SERVER_URL ?? "";

/** Drawn from while the server has no logo of a company, or is still asked for it. */
export const LOGO_SERVICE: LogoService = {
  baseUrl: import.meta.env.VITE_LOGO_SERVICE_URL ?? "",
  token: import.meta.env.VITE_LOGO_SERVICE_TOKEN ?? "",
};

/** Whom to ask about features for partners. */
export const PARTNER_CONTACT_EMAIL: string = import.meta.env.VITE_PARTNER_CONTACT_EMAIL ?? "";
