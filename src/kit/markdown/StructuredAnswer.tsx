import { useMemo } from "react";
import { type AnswerBlock, parseAnswerBlocks } from "#lib/answers/copilotAnswerStructure";
import { classNames } from "../classNames";

interface StructuredAnswerProps {
  text: string;
  className?: string;
}

function Block({ block, isLead }: { block: AnswerBlock; isLead: boolean }) {
  if (block.type === "paragraph") {
    return (
      <p className={isLead ? "text-text" : "text-[color-mix(in_oklab,var(--text)_92%,var(--muted))]"}>
        {block.text}
      </p>
    );
  }
  const [List, marker] =
    block.type === "bullets" ? (["ul", "list-disc"] as const) : (["ol", "list-decimal"] as const);
  return (
    <List className={classNames("space-y-1 pl-6 marker:text-faint", marker)}>
      {block.items.map((item, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an item has nothing but its place.
        <li key={position}>{item}</li>
      ))}
    </List>
  );
}

/** An answer to be spoken, in the beats and lists in which it was written. */
export function StructuredAnswer({ text, className }: StructuredAnswerProps) {
  const blocks = useMemo(() => parseAnswerBlocks(text), [text]);
  if (blocks.length === 0) return null;
  return (
    <div className={classNames("answer-structured wrap-anywhere space-y-2 whitespace-pre-wrap", className)}>
      {blocks.map((block, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a block has nothing but its place.
        <Block key={position} block={block} isLead={position === 0} />
      ))}
    </div>
  );
}
