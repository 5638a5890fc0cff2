import { derive } from "#lib/store";
import { isLiveSessionActive } from "../interviews/copilot";
import type { ViewBadge } from "../navigation/views";

export const copilotBadge = derive([isLiveSessionActive], (isActive): ViewBadge | null =>
  isActive ? { tone: "info", title: "Live session open" } : null,
);
