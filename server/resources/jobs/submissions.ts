import { isolated } from "#lib/isolated";
import type { JobRow } from "#lib/records/jobs";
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
  const followers = new Map<string, { count: number; last?: JobRow; timer: NodeJS.Timeout }>();
  server.onStop(() => {
    for (const { timer } of followers.values()) clearTimeout(timer);
  });

  const tell = ({ orgId, clientId }: Member, message: string, about = {}) =>
    announce(
      server,
      { orgId, type: "job_submitted", actorId: clientId, about, message },
      (reader) => reader.orgId === orgId && reader.clientId !== clientId,
    );

  const tellOfJob = (member: Member, { id: jobId, jobTitle, companyName }: JobRow, about: object) => {
    // A dash stands for what nobody knows.
    const [role, company] = [jobTitle, companyName].map((text) => text?.trim().replace(/^-$/, ""));
    const title = [role || "Untitled", company].map(isolated).filter(Boolean).join(" at ");
    tell(member, `New job: ${title}`, { jobId, ...about });
  };

  return (member, job) => {
    const key = `${member.orgId} ${member.clientId}`;
    const following = followers.get(key);
    if (following) {
      following.count += 1;
      following.last = job;
      following.timer.refresh();
      return false;
    }
    const timer = setTimeout(() => {
      const { count = 0, last } = followers.get(key) ?? {};
      followers.delete(key);
      // It has been read by now, so no window may wait for that.
      if (count === 1 && last) tellOfJob(member, last, { isRead: true });
      else if (count > 1) tell(member, `${count} more new jobs`);
    }, PAUSE_MS);
    followers.set(key, { count: 0, timer });
    tellOfJob(member, job, { nowTs: server.now() });
    return true;
  };
}
