/**
 * The server that `npm start` runs on this machine. Should another program hold its port, it takes one for the day; what
 * is stored goes on naming the usual address, so that neither session nor settings are lost.
 */

import { normalizeServerUrl } from "#lib/backend/serverUrl";
import { desktopBridge } from "./environment";

const USUAL_URL = "http://127.0.0.1:8787";

/** Where it answers today. */
export const localServerUrl = () =>
  normalizeServerUrl(desktopBridge().bootstrapSyncConfig?.localServerUrl) || USUAL_URL;

export function fromStoredServerUrl(url: string): string {
  return normalizeServerUrl(url) === USUAL_URL ? localServerUrl() : url;
}

export function toStoredServerUrl(url: string): string {
  return normalizeServerUrl(url) === localServerUrl() ? USUAL_URL : url;
}
