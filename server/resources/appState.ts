import { asRecord, isFiniteNumber, isRecord } from "../../src/lib/values";
import type { Member } from "../data";
import type { Server } from "../frame/server";
import { promptSettingsOf } from "./prompts";

const isText = (value: unknown) => typeof value === "string";
const isList = (value: unknown) => Array.isArray(value);

/** What the window remembers of a workspace. It reads each value by its own rules; here only the kind must fit. */
const FIELDS: Record<string, (value: unknown) => boolean> = {
  selectedProfileId: isText,
  selectedProfileIds: isList,
  pageSize: isFiniteNumber,
  sortKey: isText,
  sortDir: isText,
  jobTableSortScopeByKey: isRecord,
  activeTab: isText,
  selectedExportFormat: isText,
  selectedExportPreset: isText,
  exportPresetByProfileId: isRecord,
  hiddenSectionsByProfileId: isRecord,
  styleOverridesByProfileId: isRecord,
  jobTableColumnWidths: isRecord,
  jobFilterFolders: isList,
  calendarTimezone: isText,
};

export function appStateOf({ data }: Server, { orgId, clientId }: Member): Record<string, unknown> {
  const stored = data.appStates.find({ orgId, clientId });
  return { selectedProfileId: "", selectedProfileIds: [], ...stored?.state };
}

export function appStateRoutes(server: Server): void {
  const { routes, data } = server;

  routes.member("GET /api/app-state/settings", ({ account, member, query }) => ({
    state: {
      ...appStateOf(server, member),
      ...promptSettingsOf(server, member, query),
      // The account's own time zone is newer than the one this workspace was last left with.
      ...account.settings,
    },
  }));

  routes.member("PUT /api/app-state", ({ member, body }) => {
    const { orgId, clientId } = member;
    const given = Object.entries(asRecord(body.state));
    const state = Object.fromEntries(
      given.filter(([field, value]) => Object.hasOwn(FIELDS, field) && FIELDS[field](value)),
    );
    data.appStates.put({ orgId, clientId, state });
  });
}
