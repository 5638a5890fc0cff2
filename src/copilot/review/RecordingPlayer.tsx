import { type Ref, type SyntheticEvent, useImperativeHandle, useRef, useState } from "react";
import type { RecordedVideo } from "./useSavedSession";

type VideoEvent = SyntheticEvent<HTMLVideoElement>;

export interface RecordingControls {
  /** Plays from this moment of the session on. */
  seek(offsetMs: number): void;
}

interface RecordingPlayerProps {
  /** One, or those in which the recording went on: each is played after the one before. */
  videos: readonly RecordedVideo[];
  onPosition(offsetMs: number): void;
  ref: Ref<RecordingControls>;
}

export function RecordingPlayer({ videos, onPosition, ref }: RecordingPlayerProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [index, setIndex] = useState(0);
  /** Where to begin in a file that is being opened; null once it is open. */
  const entry = useRef<{ seconds: number; plays: boolean } | null>({ seconds: 0, plays: false });
  const { url, offsetMs } = videos[index]!;

  function enter(): void {
    if (!video.current || !entry.current) return;
    const { seconds, plays } = entry.current;
    const isPast = seconds >= video.current.duration;
    if (isPast && index + 1 < videos.length) {
      play(index + 1, 0);
      return;
    }
    entry.current = null;
    video.current.currentTime = seconds;
    // At its end it would play from the beginning.
    if (plays && !isPast) video.current.play().catch(() => {});
  }

  function play(wanted: number, seconds: number): void {
    const isOpen = wanted === index && !entry.current;
    entry.current = { seconds, plays: true };
    if (isOpen) enter();
    else setIndex(wanted);
  }

  useImperativeHandle(ref, () => ({
    seek(moment) {
      const begun = videos.findLastIndex((known) => known.offsetMs <= moment);
      const wanted = Math.max(0, begun);
      play(wanted, Math.max(0, moment - videos[wanted]!.offsetMs) / 1000);
    },
  }));

  /** Some recordings have no length at their beginning. The browser learns it at the end. */
  function findLength({ currentTarget }: VideoEvent): void {
    if (Number.isFinite(currentTarget.duration)) enter();
    else currentTarget.currentTime = Number.MAX_SAFE_INTEGER;
  }

  function takePosition({ currentTarget }: VideoEvent): void {
    if (!entry.current) onPosition(offsetMs + Math.max(0, Math.round(currentTarget.currentTime * 1000)));
  }

  function goOn({ currentTarget }: VideoEvent): void {
    if (!entry.current && currentTarget.ended && index + 1 < videos.length) play(index + 1, 0);
  }

  return (
    // biome-ignore lint/a11y/useMediaCaption: the captions stand beside it
    <video
      // It keeps the double-click from full screen, but leaves the button, greyed.
      controlsList="nofullscreen"
      ref={video}
      src={url}
      controls
      onLoadedMetadata={findLength}
      onDurationChange={({ currentTarget }) => Number.isFinite(currentTarget.duration) && enter()}
      onTimeUpdate={takePosition}
      onSeeked={takePosition}
      onEnded={goOn}
      className="size-full object-contain [&::-webkit-media-controls-fullscreen-button]:hidden"
    />
  );
}
