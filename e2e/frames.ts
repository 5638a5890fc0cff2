import { measureAnalytics } from "./frames/analytics";
import { measureAssistant } from "./frames/assistant";
import { measureCalendar } from "./frames/calendar";
import { measureCaptionMemory } from "./frames/captionMemory";
import { measureChat } from "./frames/chat";
import { measureCaptions, onLiveBench } from "./frames/copilot";
import { measureJobs } from "./frames/jobs";
import { onBench } from "./frames/measure";
import { measureOverlay } from "./frames/overlay";
import { measureTailoring } from "./frames/tailoring";

/** `npm run frames` tells what each change costs the window, as a part of one frame; `-- ROOM` for one room. */
const rooms: Record<string, () => Promise<void>> = {
  jobs: () => onBench(measureJobs),
  tailoring: measureTailoring,
  chat: () => onBench(measureChat),
  calendar: () => onBench(measureCalendar),
  analytics: () => onBench(measureAnalytics),
  overlay: measureOverlay,
  copilot: () => onLiveBench(measureCaptions),
  assistant: measureAssistant,
  "two-hours": () => onLiveBench(measureCaptionMemory),
};

const [word = ""] = process.argv.slice(2);
for (const [room, measure] of Object.entries(rooms)) {
  if (!room.includes(word)) continue;
  console.log(room);
  await measure();
}
