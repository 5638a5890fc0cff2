import { expect, it, vi } from "vitest";
import { subscribeWorkspaceSync } from "#client/backend/workspaceSync";
import { subscribeTailorCredits } from "./credits";
import { dispatchNotificationEnvelope } from "./stream";

const one = { id: "n1", type: "chat_mention" };
const event = { id: "a1", message: "Hello", actorClientId: "c1" };
const snapshot = {
  notifications: [one, { id: "n2" }],
  unreadCount: "3.7",
  unreadCountByOrgId: { " g1 ": "3.7", g2: -1, g3: "many", " ": 4 },
  creditsState: { remaining: "5" },
};
const readSnapshot = {
  notifications: [one],
  unreadCount: 3,
  unreadCountByOrgId: { g1: 3, g2: 0, g3: 0 },
};

it.each<[type: string, data: unknown, told: unknown]>([
  ["snapshot", snapshot, readSnapshot],
  ["snapshot", { creditsState: { remaining: 5 } }, undefined],
  ["notification", { notification: one }, [one]],
  ["notification", { notification: { id: "n1" } }, undefined],
  ["batch", { notifications: [one, { id: "n2" }, one] }, [one, one]],
  ["batch", { notifications: [{ id: "n2" }] }, undefined],
  ["activity", { activity: event }, event],
  ["activity", { activity: { ...event, message: 1 } }, undefined],
  ["credits", { remaining: 4 }, { remaining: 4 }],
  ["credits", { remaining: "4" }, undefined],
  ["sync", { patch: { op: "jobs.invalidate" } }, { op: "jobs.invalidate" }],
  ["sync", { patch: { op: "jobs.unheard" } }, undefined],
  ["constructor", {}, undefined],
  ["notification", null, undefined],
])("passes %s %j on as %j", (type, data, told) => {
  const hear = vi.fn();
  const ends = [subscribeTailorCredits(hear), subscribeWorkspaceSync(hear)];
  const handlers = { onSnapshot: hear, onNotifications: hear, onActivity: hear };
  dispatchNotificationEnvelope({ channel: "notifications", task: "other", type, data }, handlers);
  expect(hear).not.toHaveBeenCalled();
  dispatchNotificationEnvelope({ channel: "notifications", task: "feed", type, data }, handlers);
  expect(hear.mock.calls).toEqual(told === undefined ? [] : [[told]]);
  for (const end of ends) end();
});
