import type { PageBridge } from "./kinds";
import type { bridgeMembers, credentialMembers } from "./members";

export type * from "./copilotTypes";
export type { IpcResult, Unsubscribe } from "./kinds";
export type * from "./types";

/** What the desktop shell offers the workspace page. */
export type KestrovaBridge = PageBridge<typeof bridgeMembers>;
export type KestrovaCredentials = PageBridge<typeof credentialMembers>;

declare global {
  interface Window {
    /** Missing when the page runs without the desktop shell. */
    kestrova?: KestrovaBridge;
    kestrovaCredentials?: KestrovaCredentials;
  }
}
