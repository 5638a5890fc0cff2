import type { GoogleCalendarEvent } from "#lib/records/google";
import { parseInstant } from "#lib/time/zonedDates";
import { asList, asRecord, asText, trimmedText } from "#lib/values";
import type { GoogleDoor } from "./door";
import type { GoogleLink } from "./googleRecords";

const DAY_MS = 86_400_000;
const MOST_PAGES = 8;

/** A date alone is read as midnight UTC, and so still says the same date. */
function instantOf(time: unknown): string {
  const { dateTime, date } = asRecord(time);
  return parseInstant(trimmedText(dateTime ?? date) || null)?.toISOString() ?? "";
}

/** What the person has declined is no appointment, nor is "Home", where they work that day. */
function isAppointment({ status, eventType, attendees }: Record<string, unknown>): boolean {
  const own = asList(attendees)
    .map(asRecord)
    .find(({ self }) => self === true);
  return status !== "cancelled" && eventType !== "workingLocation" && own?.responseStatus !== "declined";
}

function readEvent(item: unknown, { id: integrationId, googleEmail }: GoogleLink): GoogleCalendarEvent[] {
  const { id, summary, description, location, htmlLink, start, end } = asRecord(item);
  const event = {
    id: asText(id),
    integrationId,
    googleEmail,
    summary: asText(summary),
    description: asText(description),
    location: asText(location),
    htmlLink: asText(htmlLink),
    startIso: instantOf(start),
    endIso: instantOf(end),
    allDay: asRecord(start).dateTime === undefined,
  };
  return event.id && event.startIso && isAppointment(asRecord(item)) ? [event] : [];
}

/** Of the account's own calendar, each occurrence of a series by itself. */
export async function listEvents(door: GoogleDoor, link: GoogleLink, from: number, to: number) {
  const events: GoogleCalendarEvent[] = [];
  let pageToken = "";
  for (let page = 0; page === 0 || (pageToken && page < MOST_PAGES); page += 1) {
    // Google places whole days in the zone of its calendar, which may be a day off the reader's.
    const answer = await door.ask(link, "/calendar/v3/calendars/primary/events", {
      query: Object.entries({
        timeMin: new Date(from - DAY_MS).toISOString(),
        timeMax: new Date(to + DAY_MS).toISOString(),
        singleEvents: "true",
        orderBy: "startTime",
        maxResults: "250",
        ...(pageToken && { pageToken }),
      }),
    });
    events.push(...asList(answer.items).flatMap((item) => readEvent(item, link)));
    pageToken = asText(answer.nextPageToken);
  }
  return events.filter(
    ({ allDay, startIso, endIso }) =>
      allDay || (Date.parse(startIso) < to && Date.parse(endIso || startIso) >= from),
  );
}
