import type { Server } from "../../frame/server";
import { channelRoutes } from "./channels";
import { messageRoutes } from "./messages";
import { pinRoutes } from "./pins";
import { presenceRoutes } from "./presence";
import { syncRoutes } from "./sync";

/** The team's chat. `access.ts` says who may do what; every answer has its content under `data`. */
export function chatRoutes(server: Server): void {
  for (const addRoutes of [syncRoutes, channelRoutes, messageRoutes, pinRoutes, presenceRoutes])
    addRoutes(server);
}
