import { EventEmitter } from "node:events";
import type { PowerMonitor } from "electron";

/** Says nothing. A system that shuts down sends this process a signal, and the application quits as it always does. */
export const powerMonitor = new EventEmitter() as PowerMonitor;
