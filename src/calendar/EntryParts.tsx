/** The pieces of an interview that stand in several places of the page. */
import { TriangleAlert } from "lucide-react";
import type { ComponentProps, SyntheticEvent } from "react";
import { openExternalLink } from "#client/externalLinks";
import { publishToast } from "#client/ui/toastBus";
import { classNames, useStore } from "#kit";
import { countryByCode } from "#lib/countries/countries";
import { PROFILE_NAME_TINTED_CLASS, profileAccentStyle } from "#lib/profiles/colors";
import { useFlagPicture } from "./flags";
import { type Entry, isInterviewOutsideAnalytics, nameWithPerson } from "./model/entries";
import { useCalendar } from "./state/calendar";

/** In the profile's colour, after its flag. It flows with the text around it. */
export function ProfileName({ entry, text = nameWithPerson(entry) }: { entry: Entry; text?: string }) {
  const { profile } = entry;
  const flagSrc = useFlagPicture(countryByCode(profile?.nationalityCode)?.flagSrc);
  return (
    <span className={PROFILE_NAME_TINTED_CLASS} style={profileAccentStyle(profile?.color)}>
      {flagSrc && <span className="profile-flag" style={{ backgroundImage: `url(${flagSrc})` }} />}
      {text || "Profile"}
    </span>
  );
}

const OUTSIDE_ANALYTICS = "This interview is not reflected in analytics.";
const keepToItself = (event: SyntheticEvent) => event.stopPropagation();

export function InterviewTitleInline({ entry: { interview } }: { entry: Entry }) {
  const { jobs } = useCalendar().inputs;
  const showWarning = useStore(jobs, (state) => isInterviewOutsideAnalytics(interview, state));
  return (
    <>
      {showWarning && (
        <TriangleAlert
          role="img"
          aria-label={OUTSIDE_ANALYTICS}
          data-tooltip={OUTSIDE_ANALYTICS}
          className="relative mr-1 inline size-3.5! align-[-2px] text-warning"
          onClick={keepToItself}
          onPointerDown={keepToItself}
        />
      )}
      {interview.title || "Interview"}
    </>
  );
}

/** Opens an address in the system's browser, or says why not. */
export function openLink(address: string): void {
  openExternalLink(address).catch(() =>
    publishToast({ message: "Could not open the link.", variant: "error" }),
  );
}

/** A teammate has typed it: what is no address of the web is shown, and leads nowhere. */
export function MeetingLink({ href, className, ...link }: ComponentProps<"a"> & { href: string }) {
  if (!/^https?:\/\//i.test(href)) return <span className={className}>{link.children}</span>;
  return (
    <a
      {...link}
      href={href}
      className={classNames("rounded-s text-accent-strong underline-offset-3 hover:underline", className)}
      onClick={(event) => {
        event.preventDefault();
        openLink(href);
      }}
    />
  );
}
