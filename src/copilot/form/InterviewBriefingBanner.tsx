/*
 * Shows a short briefing on the active interview while the session is ready and has not yet been
 * started. The active interview gives the meeting line and the facts, and the list of known
 * interviews is searched for earlier rounds of the same chain. The button only sets a session
 * flag, which the must-know dialog reads to open itself.
 */
import { BookOpenCheck } from "lucide-react";
import { Button, Clipped, useStore } from "#kit";
import { formatPipelineEvidence } from "#lib/assistant/evidence";
import { interviewLanguageDisplayLabel } from "#lib/interviews/catalog";
import type { RegisteredInterview } from "#lib/records/interviews";
import { ownEntry, trimmedText } from "#lib/values";
import { candidateOf } from "../context";
import type { Copilot } from "../copilot";

const MODE_LABELS = { "phone-call": "Phone", "on-site": "On-site", "video-call": "Video call" };

/**
 * An interview without a round number counts as the first round.
 */
const roundOf = (interview: RegisteredInterview) => interview.roundNumber ?? 1;
/**
 * An interview without a root stands for its own chain, so a first round and the later ones that
 * name it as root get the same key.
 */
const chainOf = (interview: RegisteredInterview) => interview.chainRootId || interview.id;

function briefingFacts(
  interview: RegisteredInterview,
  all: readonly RegisteredInterview[],
): [string, string][] {
  // For round 3 this lists rounds 1 and 2 of the chain, lowest first. The strict comparison also
  // keeps out the interview itself and others with its number. The sort works on the array made by
  // filter, so the store's list keeps its order.
  const earlier = all
    .filter((other) => chainOf(other) === chainOf(interview) && roundOf(other) < roundOf(interview))
    .sort((a, b) => roundOf(a) - roundOf(b))
    .map((other) => `Round ${roundOf(other)}: ${other.meetingType || "Interview"}`);
  // Entries keep the order written here. Those with empty text are dropped, while the first two
  // have a fallback and so stay.
  return Object.entries({
    "Previous rounds": earlier.join(" · ") || "First round for this role",
    "Meeting type": interview.meetingType || "Interview",
    "Resume pipeline context": formatPipelineEvidence(interview.pipelineEvidence),
    Notes: [interview.meetingNotes, interview.personalNote].map(trimmedText).filter(Boolean).join("\n\n"),
  }).filter(([, text]) => text);
}

/** Stands above the live workspace from the preparation to the first start. */
export function InterviewBriefingBanner({ copilot }: { copilot: Copilot }) {
  const { activeInterview: interview, interviews } = useStore(copilot.inputs.interviews);
  const profile = useStore(copilot.interviewProfile);
  const isAboutToStart = useStore(
    copilot.state.session,
    ({ phase, startedOnce }) => phase === "ready" && !startedOnce,
  );
  // The return stands below the hooks because React needs the same hooks to run on each render.
  if (!interview || !isAboutToStart) return null;

  // An empty list is treated like a missing one and falls back to English.
  const languages = interview.meetingLanguages?.length ? interview.meetingLanguages : ["en"];
  const meeting = [
    candidateOf(interview, profile) || "Profile",
    `Round ${roundOf(interview)}`,
    ownEntry(MODE_LABELS, interview.meetingMode) ?? "Desktop call",
    languages.map(interviewLanguageDisplayLabel).join(", "),
  ];
  return (
    <section
      aria-label="Ready for this interview"
      className="mx-4 mb-3 max-h-64 shrink-0 overflow-y-auto rounded-m bg-accent-soft p-4"
    >
      <header className="flex items-start gap-4">
        <div className="min-w-0 flex-1">
          <p className="font-semibold text-accent-strong text-xs">Ready for this interview</p>
          <Clipped className="font-[620] text-m">
            {interview.companyName || "Company"} · {interview.title || "Interview"}
          </Clipped>
          <Clipped className="text-muted text-xs">{meeting.join(" · ")}</Clipped>
        </div>
        <Button icon={<BookOpenCheck />} onClick={() => copilot.session.setMustKnowOpen(true)}>
          Must know before joining
        </Button>
      </header>
      <dl className="mt-3 grid gap-x-8 gap-y-3 lg:grid-cols-2">
        {briefingFacts(interview, interviews).map(([name, text]) => (
          <div key={name}>
            <dt className="text-muted text-xs">{name}</dt>
            <dd className="whitespace-pre-wrap">{text}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
