import { contextBridge, ipcRenderer } from "electron";
import { bridgeMembers, credentialMembers } from "#bridge/members";
import { buildPageBridge } from "#bridge/page";

contextBridge.exposeInMainWorld("kestrova", buildPageBridge(bridgeMembers, ipcRenderer));
contextBridge.exposeInMainWorld("kestrovaCredentials", buildPageBridge(credentialMembers, ipcRenderer));
