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
  const followers = new Map<string, { jobs: JobRow[]; timer: NodeJS.Timeout }>();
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
    const title = [role || "Untitled", company].filter(Boolean).join(" at ");
    tell(member, `New job: ${title}`, { jobId, ...about });
  };

  return (member, job) => {
    const key = `${member.orgId} ${member.clientId}`;
    const following = followers.get(key);
    if (following) {
      following.jobs.push(job);
      following.timer.refresh();
      return false;
    }
    const jobs: JobRow[] = [];
    const timer = setTimeout(() => {
      followers.delete(key);
      // It has been read by now, so no window may wait for that.
      if (jobs.length === 1) tellOfJob(member, jobs[0]!, { isRead: true });
      else if (jobs.length > 1) tell(member, `${jobs.length} more new jobs`);
    }, PAUSE_MS);
    followers.set(key, { jobs, timer });
    tellOfJob(member, job, { nowTs: server.now() });
    return true;
  };
}
