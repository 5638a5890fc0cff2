import { contextBridge, ipcRenderer } from "electron";
import { buildPageBridge } from "#bridge/page";
import { regionSelectMembers } from "./pickerMembers";

contextBridge.exposeInMainWorld("__regionSelect", buildPageBridge(regionSelectMembers, ipcRenderer));
