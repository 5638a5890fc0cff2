import type { AiStatusApi } from "#lib/api/ai";
import type { Server } from "../frame/server";

/** Windows say what needs a model where none is set up. */
export function aiStatusRoutes({ routes, ai }: Server): void {
  routes.account<AiStatusApi>({
    "GET /api/ai/status": () => ({ data: { hasModel: ai.hasModel, providerLabel: ai.providerLabel } }),
  });
}
