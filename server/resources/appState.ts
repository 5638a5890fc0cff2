import type { SettingsApi } from "#lib/api/settings";
import { asRecord, isFiniteNumber, isRecord, ownEntry } from "#lib/values";
import type { Member } from "../data";
import { settleEdits } from "../frame/edits";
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
  // A window that is told of no feeds goes on with those of the group that it comes from.
  return { selectedProfileId: "", selectedProfileIds: [], jobFilterFolders: [], ...stored?.state };
}

/** A field whose kind doesn't fit is passed over, for it must not cost the others. */
function readState(sent: unknown): Record<string, unknown> {
  const given = Object.entries(asRecord(sent));
  return Object.fromEntries(given.filter(([field, value]) => ownEntry(FIELDS, field)?.(value)));
}

export function appStateRoutes(server: Server): void {
  const { routes, data } = server;
  routes.member<SettingsApi>(
    {
      "GET /api/app-state/settings": ({ account, member, query }) => ({
        state: {
          ...appStateOf(server, member),
          ...promptSettingsOf(server, member, query),
          // The account's own time zone is newer than the one this workspace was last left with.
          ...account.settings,
        },
      }),

      "PUT /api/app-state": ({ member: { orgId, clientId }, body }) => {
        const edited = readState(body.state);
        const base = readState(asRecord(body.base).state);
        const present = data.appStates.find({ orgId, clientId })?.state ?? {};
        const state = body.base ? settleEdits({ base, edited }, present, body.replace) : edited;
        data.appStates.put({ orgId, clientId, state });
      },
    },
    { "GET /api/app-state/settings": { inTurn: true, atOnce: 20 } },
  );
}
