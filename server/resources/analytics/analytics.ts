import type { AnalyticsApi } from "#lib/api/analytics";
import { JOB_REGION_CODES } from "#lib/records/jobs";
import type { Account, Member } from "../../data";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { dashboardOf } from "./dashboard";
import { detailsOf } from "./details";
import { gatherFacts, readableProfileNames } from "./facts";
import type { ScopeTexts } from "./period";

interface Question {
  account: Account;
  member: Member;
  query: ScopeTexts;
}

export function analyticsRoutes({ routes, data, now }: Server): void {
  const factsFor = ({ account, member, query }: Question) => {
    requireRole(member, "analytics", "read");
    const timeZone = account.settings.calendarTimezone ?? "UTC";
    return gatherFacts(data, member, query, { timeZone, now: now() });
  };

  routes.member<AnalyticsApi>(
    {
      "GET /api/analytics/dashboard": (call) => dashboardOf(factsFor(call), now()),

      "GET /api/analytics/details": (call) => detailsOf(factsFor(call), call.query),

      "GET /api/analytics/filters": ({ member }) => {
        requireRole(member, "analytics", "read");
        const jobs = [...data.jobs.held(member.orgId).values()];
        const names = [...readableProfileNames(data, member)];
        return {
          profiles: names.map(([profileId, profileName]) => ({ profileId, profileName })),
          locations: JOB_REGION_CODES.filter((code) =>
            jobs.some(({ jobLocations }) => jobLocations.includes(code)),
          ),
        };
      },
    },
    {
      "GET /api/analytics/dashboard": { inTurn: true },
      "GET /api/analytics/details": { inTurn: true },
    },
  );
}
