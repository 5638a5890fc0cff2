import { useEffect, useState } from "react";
import { StructuredAnswer } from "../../../kit/markdown/StructuredAnswer";

const REVEAL_STEP_MS = 48;

/** The next word with the blanks before it, or the blanks that are left. */
function nextRevealChunk(text: string, position: number): string {
  return /^\s*\S*/.exec(text.slice(position))?.[0] ?? "";
}

/** Shows a growing text word by word, and never takes one back. A new answer gets a new `key`. */
export function StreamingAnswer({ text }: { text: string }) {
  const [shown, setShown] = useState("");
  useEffect(() => {
    // Another attempt has other words.
    const step = () =>
      setShown((known) => (text.startsWith(known) ? known + nextRevealChunk(text, known.length) : ""));
    step();
    const timer = setInterval(step, REVEAL_STEP_MS);
    return () => clearInterval(timer);
  }, [text]);

  if (shown.length >= text.length) return <StructuredAnswer text={shown} />;
  return (
    <p className="wrap-anywhere whitespace-pre-wrap">
      {shown}
      <span
        aria-hidden
        className="copilot-answer-stream-cursor ml-0.5 inline-block h-[1.1em] w-0.5 animate-breathe bg-accent align-text-bottom"
      />
    </p>
  );
}
