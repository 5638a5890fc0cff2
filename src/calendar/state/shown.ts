/** What of all interviews is shown, after the search and the legend. */
import { callServer } from "#client/backend/callServer";
import { isLiveJobRowId } from "#client/interviews/rows";
import type { RegisteredInterview } from "#lib/records/interviews";
import { createStore, derive, onChange, together } from "#lib/store";
import type { CalendarInputs } from "../calendarInputs";
import { type Entry, entryHoldsText, entryOf, groupByDay } from "../model/entries";
import type { CalendarView } from "./view";

const SEARCH_DELAY_MS = 200;
/**
 * One hour, with both ends counted in: at 14:00 an interview that starts at 15:00 sharp is listed,
 * one that starts a second later is not.
 */
const UPCOMING_MS = 3_600_000;

export interface LegendEntry {
  /** The first of the profile's, which tells its name and colour. */
  entry: Entry;
  eventCount: number;
}

/**
 * Each store derives from the one before: interviews become entries, the search narrows them, the
 * legend hides profiles, and the rest is grouped by day. The requests for descriptions and job
 * activity begin only with `follow`.
 */
export function createShown({ interviews, profiles, workspace, jobs }: CalendarInputs, view: CalendarView) {
  const list = derive([interviews], (state) => state.registeredInterviews);

  // A zone's clock is slow to read, and there are thousands: each is placed once, and keeps its entry until it changes.
  const describer = derive([profiles, workspace], (known, current) => {
    // New profiles or a new workspace bring a new map, so entries made with the old ones are
    // dropped. The key is the object itself: a changed interview must come as a new object, or its
    // old entry stays.
    const described = new WeakMap<RegisteredInterview, Entry>();
    return (interview: RegisteredInterview) => {
      const entry = described.get(interview) ?? entryOf(interview, known, current);
      described.set(interview, entry);
      return entry;
    };
  });
  const entries = derive([list, describer], (all, describe) => all.map(describe));

  const query = derive([view.search], (text) => text.trim().toLowerCase());
  // The ids go with the text they were found for, so that they can be checked against what is
  // typed now.
  const inDescriptions = createStore({ text: "", ids: new Set<string>() });
  // After an answer for "ann", typing "anna" keeps those ids until its own answer comes, as "anna"
  // contains "ann"; typing "bob" puts them out of use at once.
  const searched = derive([entries, query, inDescriptions], (all, text, found) => {
    // While one types on, what the shorter text has found stays.
    const isInDescription = ({ id }: Entry) => text.includes(found.text) && found.ids.has(id);
    return text ? all.filter((entry) => isInDescription(entry) || entryHoldsText(entry, text)) : all;
  });
  // Taken before the legend hides anything: a hidden profile keeps its line and its count in
  // `legendEntries`.
  const searchedByDay = derive([searched], groupByDay);
  const hiddenKeys = derive([view.legend], ({ hiddenProfileKeys }) => hiddenProfileKeys);
  const visible = derive([searched, hiddenKeys], (found, hidden) =>
    found.filter(({ profileKey }) => !hidden.includes(profileKey)),
  );
  const byDay = derive([visible], groupByDay);

  const legendEntries = derive([searchedByDay, view.countedDays], (days, counted) => {
    const byProfile = new Map<string, LegendEntry>();
    for (const entry of counted.flatMap((day) => days.get(day) ?? [])) {
      // The first entry stays while the count grows: days with profiles A, B, A give A with 2 and
      // B with 1, in the order in which they first appear.
      const known = byProfile.get(entry.profileKey) ?? { entry, eventCount: 0 };
      byProfile.set(entry.profileKey, { ...known, eventCount: known.eventCount + 1 });
    }
    return [...byProfile.values()];
  });

  // Made from all entries, so neither the search nor the legend takes anything away here. The sort
  // works on the filtered copy and leaves the shared list in its order.
  const upcoming = derive([entries, view.now], (all, now) =>
    all
      .filter(({ isHold, startMs }) => !isHold && startMs >= now && startMs <= now + UPCOMING_MS)
      .sort((a, b) => a.startMs - b.startMs),
  );

  // Looked up among all entries: a search that hides the chosen interview does not unselect it.
  // Undefined when no id matches.
  const selected = derive([entries, view.selectedId], (all, id) => all.find((entry) => entry.id === id));

  /** The rounds of the selected interview. */
  const chain = derive([entries, selected], (all, chosen) => {
    // An interview without a root is its own: "a" without one and "b" with root "a" both give "a",
    // and so stand in one chain.
    const rootOf = ({ interview }: Entry) => interview.chainRootId ?? interview.id;
    const roundOf = ({ interview }: Entry) => interview.roundNumber ?? 1;
    if (!chosen || chosen.isHold) return [];
    return all
      .filter((entry) => rootOf(entry) === rootOf(chosen))
      .sort((a, b) => roundOf(a) - roundOf(b) || a.startMs - b.startMs);
  });

  // Asks 200 ms after the last change, so quick typing leads to one request and not to one for
  // each letter.
  function followSearch(): () => void {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const search = async () => {
      const text = query.get();
      // Without an answer, titles and profiles are found all the same.
      const ids = await interviews.searchDescriptions(text).catch(() => []);
      // An answer that comes after the text has changed is dropped; otherwise a slow early one
      // could replace a later one.
      if (text === query.get()) inDescriptions.set({ text, ids: new Set(ids) });
    };
    const searchSoon = () => {
      clearTimeout(timer);
      // An emptied search only cancels the waiting request, since `searched` then gives everything
      // back anyway.
      if (query.get()) timer = setTimeout(search, SEARCH_DELAY_MS);
    };
    // When the number of interviews changes the same text is asked again, because the descriptions
    // of newcomers have not been searched for it.
    const count = derive([list], (all) => all.length);
    return together(onChange(query, searchSoon), onChange(count, searchSoon), () => clearTimeout(timer));
  }

  /** Asks what came of the jobs of the interviews in sight: the warning about the analytics needs it. */
  function followJobActivity(): () => void {
    // Holds the ids under way and those answered. One that the answer leaves out never reaches the
    // store, and would without this set be asked for at every change.
    const asked = new Set<string>();
    const stop = new AbortController();
    const rowIds = derive([byDay, view.shownDays, upcoming], (days, shown, soon) => {
      const inSight = [...shown.flatMap((day) => days.get(day) ?? []), ...soon];
      // The set removes doubles: an interview that is both on a shown day and upcoming is met
      // twice.
      return [...new Set(inSight.map(({ interview }) => interview.rowId).filter(isLiveJobRowId))];
    });
    const ask = async () => {
      const known = jobs.get().jobProfileActivityByRowId;
      const missing = rowIds.get().filter((id) => !asked.has(id) && !Object.hasOwn(known, id));
      if (missing.length === 0) return;
      // Marked before the wait, so that a change during the request does not ask for the same ids
      // again.
      for (const id of missing) asked.add(id);
      const { serverUrl, clientId } = workspace.get();
      try {
        const { activityByJobId = {} } = await callServer(
          { serverUrl, clientId },
          "POST /api/jobs/profile-activity",
          { body: { jobIds: missing }, signal: stop.signal },
        );
        if (!stop.signal.aborted) jobs.mergeJobProfileActivity(activityByJobId);
      } catch {
        // No warning is shown until they are asked for again.
        for (const id of missing) asked.delete(id);
      }
    };
    // For the rows already in sight; after this, changes of `rowIds` lead to it.
    void ask();
    return together(onChange(rowIds, ask), () => stop.abort());
  }

  return {
    list,
    entries,
    visible,
    byDay,
    legendEntries,
    upcoming,
    selected,
    chain,
    follow: () => together(followSearch(), followJobActivity()),
  };
}
