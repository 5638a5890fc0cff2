import { AudioLines, BookOpenCheck, Pause, Play, Square } from "lucide-react";
import {
  Button,
  Chip,
  type ChipTone,
  Clipped,
  classNames,
  PageHeader,
  ProgressRing,
  Tabs,
  useStore,
} from "#kit";
import { countryByCode } from "#lib/countries/countries";
import { PROFILE_NAME_TINTED_CLASS, profileAccentStyle } from "#lib/profiles/colors";
import { candidateOf } from "../context";
import type { Copilot } from "../copilot";
import type { CopilotTab } from "../review/reviewState";
import { INITIAL_STATUS, isCapturingSession, UNSAVED_TEXT, workspaceOpen } from "../session/sessionState";
import { withOwnKeys } from "../shortcuts/accelerators";
import { interviewDurationLabel, pageStatus, statusTone } from "./status";
import { usePageFacts } from "./usePageFacts";

const TABS = [
  { id: "new-session", label: "New Copilot Session" },
  { id: "saved-recordings", label: "Copilot Saved Recordings" },
] as const;

const SUBTITLES: Readonly<Record<CopilotTab, string>> = {
  "new-session": "Prepare materials, then use Prepare Agent in the footer",
  "saved-recordings": "Sort and filter saved sessions by time, company, and profile",
};

const TONE_TEXTS: Readonly<Record<ChipTone, string>> = {
  plain: "text-faint",
  accent: "text-accent-strong",
  success: "text-success",
  warning: "text-warning",
  danger: "text-danger",
  info: "text-info",
};

export function CopilotHeader({ copilot }: { copilot: Copilot }) {
  const isLive = useStore(copilot.state.session, workspaceOpen);
  const tab = useStore(copilot.state.review, ({ copilotTab }) => copilotTab);
  return (
    <>
      <PageHeader
        icon={<AudioLines />}
        title="Co-pilot Assistant"
        subtitle={isLive ? <StatusRow copilot={copilot} /> : SUBTITLES[tab]}
      >
        {isLive && <SessionButtons copilot={copilot} />}
      </PageHeader>
      <div
        className={classNames(
          "flex shrink-0 flex-wrap items-center gap-x-4 gap-y-2 px-5.5 pb-3",
          isLive && "-mt-1.5",
        )}
      >
        {!isLive && <Tabs tabs={TABS} active={tab} onChange={copilot.review.setTab} label="Co-pilot views" />}
        <StatusLine copilot={copilot} showsHint={!isLive && tab === "new-session"} />
      </div>
    </>
  );
}

/** Until something happens it hints at how to prepare, which means something above the form alone. */
function StatusLine({ copilot, showsHint }: { copilot: Copilot; showsHint: boolean }) {
  const status = useStore(copilot.state.session, (session) =>
    session.phase === "ending" ? "Saving the session…" : session.status,
  );
  const keys = useStore(copilot.state.shortcuts, ({ settings }) => settings);
  const isCapturing = useStore(copilot.state.session, isCapturingSession);
  const isSaved = useStore(
    copilot.state.storage,
    ({ activeSession }) => activeSession !== null && !activeSession.isRefused,
  );
  return (
    <Clipped role="status" className="min-h-lh flex-1 basis-60 text-muted text-xs">
      {/* Other news doesn't take its place. */}
      {isCapturing && !isSaved && !status.includes(UNSAVED_TEXT) && `${UNSAVED_TEXT} `}
      <span key={status} className="animate-appear">
        {(showsHint || status !== INITIAL_STATUS) && withOwnKeys(status, keys)}
      </span>
    </Clipped>
  );
}

function StatusRow({ copilot }: { copilot: Copilot }) {
  const facts = usePageFacts(copilot);
  const { interviewerSpeaking, candidateSpeaking } = useStore(copilot.state.audio);
  const interview = useStore(copilot.activeInterview);
  const profile = useStore(copilot.interviewProfile);
  const { meetingType, selectedInterviewLanguages } = useStore(copilot.state.form);

  const tone = statusTone(facts);
  const speaking = interviewerSpeaking ? "accent" : candidateSpeaking ? "success" : "warning";
  const isLive = facts.connectionState === "live";
  const flag = countryByCode(profile?.nationalityCode)?.flagSrc;
  const crumbs = {
    job: interview ? [interview.companyName, interview.title].filter(Boolean).join(" · ") : "PREPARE AGENT",
    profile: interview && candidateOf(interview, profile),
    duration: interview && interviewDurationLabel(interview.durationMinutes),
    type: (interview ? interview.meetingType : meetingType)?.toUpperCase(),
    languages: selectedInterviewLanguages.join(" / ").toUpperCase(),
  };

  return (
    <span className="flex items-center gap-2 whitespace-nowrap text-muted">
      <span
        className={classNames(
          "size-2 shrink-0 rounded-full bg-current",
          TONE_TEXTS[isLive ? speaking : tone],
          isLive && "status-bloom",
        )}
      />
      <span className={classNames("font-semibold", TONE_TEXTS[tone])}>{pageStatus(facts)}</span>
      {Object.entries(crumbs).map(
        ([name, text]) =>
          text && (
            <span
              key={name}
              className={classNames(
                "flex items-center gap-2",
                name === "job" && "min-w-16 shrink-[9]",
                name === "profile" && "min-w-0",
                name !== "job" && "max-md:hidden",
              )}
            >
              <span aria-hidden className="text-faint">
                /
              </span>
              {name === "profile" && flag && (
                <img src={flag} alt="" className="size-4 shrink-0 rounded-[3px] object-contain" />
              )}
              {name === "profile" ? (
                <Clipped
                  className={classNames("font-bold", PROFILE_NAME_TINTED_CLASS)}
                  style={profileAccentStyle(profile?.color)}
                >
                  {text}
                </Clipped>
              ) : (
                <Clipped>{text}</Clipped>
              )}
            </span>
          ),
      )}
    </span>
  );
}

function SessionButtons({ copilot }: { copilot: Copilot }) {
  const { state, session, bridge } = copilot;
  const { isBusy, isTransitioning, isPrepared } = usePageFacts(copilot);
  const isCapturing = useStore(state.session, isCapturingSession);
  const startedOnce = useStore(state.session, (held) => held.startedOnce);
  const isRecording = useStore(state.recording, (held) => held.isRecording);

  return (
    <div className="relative flex flex-wrap items-center gap-2">
      {isRecording && (
        <Chip
          tone="danger"
          icon={<span className="size-2 animate-breathe rounded-full bg-current" />}
          className="mr-1"
        >
          REC
        </Chip>
      )}
      <Button kind="danger" icon={<Square />} onClick={session.endInterview}>
        End Interview
      </Button>
      <Button
        icon={<BookOpenCheck />}
        tooltip="Must know before joining"
        disabled={!isPrepared}
        onClick={() => session.setMustKnowOpen(true)}
      >
        Must know
      </Button>
      {isCapturing ? (
        <Button
          icon={<Pause />}
          data-autofocus
          disabled={isTransitioning}
          onClick={() => session.pauseLiveSession()}
        >
          Pause
        </Button>
      ) : (
        <Button
          kind="primary"
          icon={<Play />}
          data-autofocus
          disabled={isTransitioning || isBusy || !isPrepared || !bridge.displayMediaListSources}
          onClick={session.openStartDialog}
        >
          {startedOnce ? "Resume live" : "Start live"}
        </Button>
      )}
      <PrepareProgressRing copilot={copilot} />
    </div>
  );
}

function PrepareProgressRing({ copilot }: { copilot: Copilot }) {
  const { isPreparingAgent, prepareProgressPct, prepareProgressLabel } = useStore(copilot.state.preparation);
  if (!isPreparingAgent) return null;
  return (
    <span
      role="status"
      className="absolute -top-4 right-0 flex items-center gap-2 rounded-full bg-raised py-0.5 pr-3 pl-0.5 text-xs shadow-float"
    >
      <ProgressRing value={prepareProgressPct} size={28} strokeWidth={3} showLabel={false} />
      {prepareProgressPct}% {prepareProgressLabel || "Preparing…"}
    </span>
  );
}
