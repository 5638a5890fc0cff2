import { contextBridge, ipcRenderer } from "electron";
import { buildPageBridge } from "#bridge/page";
import { overlayMembers } from "./overlayMembers";

contextBridge.exposeInMainWorld("__answerOverlay", buildPageBridge(overlayMembers, ipcRenderer));
