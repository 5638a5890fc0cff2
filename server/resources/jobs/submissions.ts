import type { JobRow } from "../../../src/lib/records/jobs";
import type { Member } from "../../data";
import type { Server } from "../../frame/server";
import { announce } from "../notifications";

/** Rows of an imported file come in closer than this, even over a slow line. */
const PAUSE_MS = 2000;

/**
 * Teammates hear of a new job at once. What the same person hands in right after it, a file for instance, is told
 * together when it is over. The answer says whether the job was told of by itself.
 */
export function openSubmissions(server: Server): (member: Member, job: JobRow) => boolean {
  const followers = new Map<string, { count: number; timer: NodeJS.Timeout }>();
  server.onStop(() => {
    for (const { timer } of followers.values()) clearTimeout(timer);
  });

  const tell = ({ orgId, clientId }: Member, message: string, about = {}) =>
    announce(
      server,
      { orgId, type: "job_submitted", actorId: clientId, about, message },
      (reader) => reader.orgId === orgId && reader.clientId !== clientId,
    );

  return (member, { id: jobId, jobTitle, companyName }) => {
    const key = `${member.orgId} ${member.clientId}`;
    const following = followers.get(key);
    if (following) {
      following.count += 1;
      following.timer.refresh();
      return false;
    }
    const timer = setTimeout(() => {
      const count = followers.get(key)?.count ?? 0;
      followers.delete(key);
      if (count > 0) tell(member, `${count} more new ${count === 1 ? "job" : "jobs"}`);
    }, PAUSE_MS);
    followers.set(key, { count: 0, timer });
    const title = [jobTitle || "Untitled", companyName].filter(Boolean).join(" at ");
    tell(member, `New job: ${title}`, { jobId, nowTs: server.now() });
    return true;
  };
}
