import type { CreditApi } from "#lib/api/credits";
import type { CreditGrantApi } from "#lib/api/groups";
import { counted } from "#lib/counted";
import { roleCanUseTailorCredits } from "#lib/people/groupRoles";
import type { TailorCreditsState } from "#lib/records/credits";
import { nextTailorCreditsReset, tailorCreditsDayKey } from "#lib/tailorCredits";
import { isFiniteNumber, trimmedText } from "#lib/values";
import type { CreditKey, Member } from "../data";
import { memberOf } from "../frame/identity";
import { refuse } from "../frame/refusals";
import { requireRole } from "../frame/rights";
import type { Server } from "../frame/server";
import { notify, withdrawNotification } from "./notifications";

const MOST_GRANTED = 500;
const LONGEST_WAIT_MS = 60_000;

function creditDay({ data, now }: Server, { orgId, clientId }: Member) {
  const key = { orgId, clientId, dateKey: tailorCreditsDayKey(now()) };
  return data.creditDays.find(key) ?? { ...key, used: 0, granted: 0 };
}

export function creditsOf(server: Server, member: Member): TailorCreditsState {
  const { dateKey, used, granted } = creditDay(server, member);
  const limit = roleCanUseTailorCredits(member.role) ? Math.max(0, member.dailyCreditQuota + granted) : 0;
  return {
    remaining: Math.max(0, limit - used),
    limit,
    dateKey,
    nextRefreshAt: nextTailorCreditsReset(server.now()),
  };
}

type Payer = Pick<Member, "orgId" | "clientId">;

export function creditKeyOf({ orgId, clientId }: Payer, key: string): CreditKey {
  return { orgId, clientId, key: key.slice(0, 200) };
}

/** False, and nothing taken, when there are not enough left. A key that was counted before costs nothing more. */
export function consumeCredits(server: Server, member: Member, count: number, key = ""): boolean {
  // Nothing was paid, so the key must not open anything either.
  if (count === 0) return true;
  const counted = creditKeyOf(member, key);
  if (key && server.data.creditKeys.find(counted)) return true;
  if (creditsOf(server, member).remaining < count) return false;
  const day = creditDay(server, member);
  server.data.creditDays.put({ ...day, used: day.used + count });
  if (key) server.data.creditKeys.put(counted);
  announceCredits(server, member);
  return true;
}

/** One credit goes back to the day that it was taken from, and its keys count as unpaid again. */
export function refundCredit(server: Server, payer: Payer, dateKey: string, keys: readonly string[]): void {
  const { data } = server;
  const { orgId, clientId } = payer;
  const day = data.creditDays.find({ orgId, clientId, dateKey });
  if (day) data.creditDays.put({ ...day, used: Math.max(0, day.used - 1) });
  for (const key of keys) data.creditKeys.remove(creditKeyOf(payer, key));
  const member = data.members.find({ orgId, clientId });
  if (member) announceCredits(server, member);
}

/** Tells every window of the member; the answer is the new count. */
export function announceCredits(server: Server, member: Member): TailorCreditsState {
  const { orgId, clientId } = member;
  const state = creditsOf(server, member);
  server.live.tell((reader) =>
    reader.clientId === clientId && reader.orgId === orgId ? { type: "credits", data: state } : undefined,
  );
  return state;
}

export function creditRoutes(server: Server): void {
  const { routes, data, write, live, now, onStop } = server;

  const reply = (creditsState: TailorCreditsState) => {
    const { remaining, limit, dateKey } = creditsState;
    return { remaining, limit, dateKey, creditsState };
  };

  routes.member<CreditApi>({
    "GET /api/tailor-credits": ({ member }) => reply(creditsOf(server, member)),

    "POST /api/tailor-credits/consume": ({ member, body }) => {
      const count = Math.max(0, Math.floor(isFiniteNumber(body.count) ? body.count : 1));
      const ok = consumeCredits(server, member, count, trimmedText(body.idempotencyKey));
      return { ok, ...reply(creditsOf(server, member)) };
    },
  });

  /** For today alone: tomorrow the member has the usual number again. */
  const grant = (owner: Member, clientId: string, amount: number) => {
    requireRole(owner, "groups", "update");
    const member = memberOf(data, owner.orgId, clientId);
    if (!roleCanUseTailorCredits(member.role)) throw refuse("ORG_ROLE_CREDIT_FORBIDDEN");
    const day = creditDay(server, member);
    // Counted from what is left, as more may be used today than a lowered allowance has.
    const total = day.used + creditsOf(server, member).remaining + amount;
    data.creditDays.put({ ...day, granted: total - member.dailyCreditQuota });
    const { remaining, limit } = announceCredits(server, member);
    return { remaining, limit };
  };
  const readAmount = (sent: unknown) => {
    const amount = isFiniteNumber(sent) ? Math.round(sent) : 0;
    if (amount < 1 || amount > MOST_GRANTED) throw refuse(400, `Enter 1 to ${MOST_GRANTED} credits.`);
    return amount;
  };

  routes.member<CreditGrantApi>({
    "POST /api/groups/:orgId/members/:clientId/credits/grant": ({ member, params, body }) => {
      const granted = readAmount(body.amount);
      const state = grant(member, params.clientId, granted);
      notify(server, params.clientId, {
        orgId: member.orgId,
        type: "credits_granted",
        actorId: member.clientId,
        title: "Quota added",
        body: `You have ${counted(granted, "more tailor credit")} today.`,
      });
      return { ...state, granted };
    },

    "POST /api/groups/:orgId/members/:clientId/credits/revoke": ({ member, params, body }) => {
      const { remaining } = creditsOf(server, memberOf(data, member.orgId, params.clientId));
      const revoked = Math.min(readAmount(body.amount), remaining);
      return { ...grant(member, params.clientId, -revoked), revoked };
    },
  });

  /** Those who are there at 09:00 UTC see their new credits at once. */
  const announceNewDay = () => {
    const there = new Map(live.readers().map((reader) => [`${reader.orgId} ${reader.clientId}`, reader]));
    for (const { orgId, clientId } of there.values()) {
      const member = data.members.find({ orgId, clientId });
      const { remaining, dateKey } = member ? announceCredits(server, member) : { remaining: 0, dateKey: "" };
      if (remaining === 0) continue;
      // Yesterday's word about it has nothing more to say.
      for (const old of data.notifications.list({ clientId, orgId, type: "credits_refreshed" })) {
        withdrawNotification(server, old);
      }
      notify(server, clientId, {
        orgId,
        type: "credits_refreshed",
        about: { dateKey },
        title: "Daily credits refreshed",
        body: `You have ${remaining} tailor credits for today.`,
      });
    }
  };
  let timer: NodeJS.Timeout;
  const waitForNewDay = () => {
    const next = nextTailorCreditsReset(now());
    // In one go it would come late by as long as the machine slept.
    const wait = Math.min(next - now(), LONGEST_WAIT_MS);
    timer = setTimeout(() => {
      try {
        if (now() >= next) write(announceNewDay);
      } catch (error) {
        // The credits are there all the same; a full disk costs the word about them.
        server.print(`The new day's credits could not be announced.\n${(error as Error).stack}`);
      }
      waitForNewDay();
    }, wait);
  };
  waitForNewDay();
  onStop(() => clearTimeout(timer));
}
