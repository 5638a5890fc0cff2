import type { AiStatus } from "../../records/ai";
import { route } from "./route";

export const fetchAiStatus = route<[], AiStatus>("GET /api/ai/status");
