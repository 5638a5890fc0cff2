/** The interview button of a job: it leads to the job's interview, or to the form that registers one. */

import { buildCandidateContextNote } from "#client/interviews/candidateNote";
import {
  interviewCandidateProfiles,
  profileDisplayName,
  profilesWithRegisteredInterview,
  profilesWithResultsForRow,
  type RowInterviewAction,
  registeredInterviewsForRow,
  resolveRowInterviewAction,
} from "#client/interviews/rows";
import { createId } from "#lib/ids";
import { makeProgressKey } from "#lib/jobs/rows";
import { applicableProfiles } from "#lib/profiles/shares";
import type { ApplicationResult } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import { resumeHasContent } from "#lib/resume/content";
import { derive } from "#lib/store";
import { ownEntry, trimmedText } from "#lib/values";
import type { InterviewSeed } from "../../calendar/calendarInputs";
import type { JobInterviews } from "../../jobs/jobsInputs";
import { pageRows } from "../jobs/list/shown";
import { hasDetails, loadJobsByIdsFromServer } from "../jobs/records/jobs";
import { loadApplicationFromServer } from "../jobs/records/results";
import { findRow, jobProfileActivityByRowId, resultsByRowAndProfile } from "../jobs/records/workingCopies";
import { rememberView } from "../navigation/navigation";
import { switchTabWithFly } from "../navigation/switchView";
import { activeProfileId, profiles } from "../profiles/profiles";
import { clientId } from "../session/session";
import { showFailure, showToast } from "../toast";
import { calendarRequest, registeredInterviews } from "./interviews";
import { refreshRegisteredInterviews } from "./loading";
import { mayRegisterFor } from "./registration";

/** The selected profile's interview comes before those of others. Answers whether the job has one to show. */
function openCalendarForRow(rowId: string, chosenId: string): boolean {
  const newestFirst = registeredInterviewsForRow(
    registeredInterviews.get(),
    rowId,
    clientId.get(),
    profiles.get(),
  );
  const interview = newestFirst.find(({ profileId }) => profileId === chosenId) ?? newestFirst[0];
  if (!interview) return false;
  calendarRequest.set({ pendingInterviewSeed: null, interviewHighlightId: interview.id });
  switchTabWithFly("interviews");
  return true;
}

async function showInterviewOfRow(rowId: string): Promise<void> {
  const chosenId = activeProfileId.get();
  if (openCalendarForRow(rowId, chosenId)) return;
  const isStillHere = rememberView();
  await refreshRegisteredInterviews();
  if (isStillHere() && !openCalendarForRow(rowId, chosenId))
    showToast("No registered interview found for this job yet.");
}

interface Offer {
  profileId: string;
  result: ApplicationResult;
}

function offersOf(rowId: string, profileIds: readonly string[]): Offer[] {
  return profileIds.flatMap((profileId) => {
    const result = ownEntry(resultsByRowAndProfile.get(), makeProgressKey(rowId, profileId));
    return result ? { profileId, result } : [];
  });
}

/** The results of the job that the server has, which may be more than the list has brought. */
async function fetchRowApplicationResults(row: JobRow): Promise<Offer[]> {
  await loadJobsByIdsFromServer([row.id]);
  return offersOf(row.id, profilesWithResultsForRow(row, resultsByRowAndProfile.get(), profiles.get()));
}

/**
 * The resume to go into the interview with: that of the selected profile. Those that are shared for interviews alone
 * can't be selected, so the best of theirs stands in.
 */
async function chooseOffer(
  row: JobRow,
  chosenId: string,
  registered: ReadonlySet<string>,
): Promise<Offer | undefined> {
  const results = resultsByRowAndProfile.get();
  const candidates = interviewCandidateProfiles(row, profiles.get(), [chosenId], results, clientId.get());
  const others = applicableProfiles(profiles.get(), clientId.get()).filter(({ id }) => id !== chosenId);
  const isFree = ({ profileId }: Offer) =>
    !registered.has(profileId) && !others.some(({ id }) => id === profileId);
  const held = offersOf(row.id, candidates).filter(isFree);
  const offers = held.length > 0 ? held : (await fetchRowApplicationResults(row)).filter(isFree);
  const scoreOf = ({ result }: Offer) => result.atsScore ?? -1;
  return (
    offers.find(({ profileId }) => profileId === chosenId) ??
    offers.sort((a, b) => scoreOf(b) - scoreOf(a))[0]
  );
}

function seedOf(row: JobRow, profile: ResumeProfile, result: ApplicationResult): InterviewSeed {
  const profileName = profileDisplayName(profile) || "Profile";
  return {
    token: createId(),
    rowId: row.id,
    jobTitle: row.jobTitle,
    companyName: row.companyName,
    companyDomain: trimmedText(row.companyDomain) || undefined,
    profileId: profile.id,
    profileName,
    personalNote: buildCandidateContextNote({ profile, profileName }) || undefined,
    jobDescription: row.jobDescription,
    resumeJson: result.resumeJson,
    pipelineEvidence: result.pipelineEvidence,
    sourceUrl: row.url.trim() || undefined,
  };
}

async function prepareRegistration(rowId: string): Promise<void> {
  const listed = findRow(rowId);
  if (!listed) return;
  const chosenId = activeProfileId.get();
  const isStillHere = rememberView();
  const [loaded] = hasDetails(listed) ? [] : await loadJobsByIdsFromServer([rowId]);
  const row = loaded ?? listed;
  if (!isStillHere()) return;

  const registered = profilesWithRegisteredInterview(
    registeredInterviews.get(),
    rowId,
    profiles.get(),
    clientId.get(),
  );
  if (registered.has(chosenId) && openCalendarForRow(rowId, chosenId)) {
    return showToast("This profile already has a registered interview for this job. Opening calendar.");
  }
  if (!row.jobDescription.trim())
    return showToast("Add job description before registering an interview.", "error");

  const offer = await chooseOffer(row, chosenId, registered);
  if (!isStillHere()) return;
  if (!offer) {
    return showToast("Generate at least one resume for this row before starting an interview.", "error");
  }
  const result = resumeHasContent(offer.result)
    ? offer.result
    : await loadApplicationFromServer(rowId, offer.profileId).catch(() => offer.result);
  if (!isStillHere()) return;
  if (!resumeHasContent(result)) return showToast("Resume data is still syncing. Try again in a moment.");
  const profile = profiles.get().find(({ id }) => id === offer.profileId);
  if (!mayRegisterFor(profile) || !profile) return;

  calendarRequest.set({ pendingInterviewSeed: seedOf(row, profile, result), interviewHighlightId: null });
  switchTabWithFly("interviews");
}

const startsUnderWay = new Set<string>();

export async function handleStartInterview(rowId: string, action: RowInterviewAction): Promise<void> {
  const key = `${action}:${rowId}`;
  if (startsUnderWay.has(key)) return;
  startsUnderWay.add(key);
  try {
    await (action === "open-calendar" ? showInterviewOfRow(rowId) : prepareRegistration(rowId));
  } catch (error) {
    showFailure(error, "Could not load this job.");
  } finally {
    startsUnderWay.delete(key);
  }
}

const interviewActionByRow = derive(
  [pageRows, registeredInterviews, jobProfileActivityByRowId, profiles, activeProfileId, clientId],
  (rows, interviews, activity, known, profileId, currentClientId) => {
    const rowIds = new Set(rows.map(({ id }) => id));
    const ofPage = interviews.filter(({ rowId }) => rowIds.has(rowId));
    const given = {
      profiles: known,
      activeProfileId: profileId,
      currentClientId,
      registeredInterviews: ofPage,
    };
    const actionOf = (row: JobRow) =>
      resolveRowInterviewAction({ ...given, row, jobProfileActivity: ownEntry(activity, row.id) });
    return Object.fromEntries(rows.map((row) => [row.id, actionOf(row)]));
  },
);

/** For the jobs view. */
export const jobInterviews: JobInterviews = { ...interviewActionByRow, startInterview: handleStartInterview };
