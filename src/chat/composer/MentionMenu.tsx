/*
 * Offers people while a mention is being typed. The hook searches the text for an unfinished
 * mention, keeps track of the marked row and writes the completed text back through the function
 * it is given. The composer passes keys to takeKey, and the menu draws the same completion object
 * for the mouse. The focus stays in the text field throughout, so the marked row is state here and
 * not a focused element.
 */
import { type KeyboardEvent, useId, useMemo, useState } from "react";
import { Button, classNames } from "#kit";
import { mentionHandle } from "#lib/chat/mentions";
import { chatDisplayName } from "#lib/people/displayNames";
import type { MentionCandidate } from "#lib/records/chat";
import { ChatAvatar, keepFocus } from "../pieces";
import { completeMention, searchMention } from "./editing";

type MentionCompletion = ReturnType<typeof useMentionCompletion>;

/**
 * Used for the rows and for aria-activedescendant, which have to agree.
 */
const rowId = (list: string, row: number) => `${list}-${row}`;

export function useMentionCompletion(
  text: string,
  candidates: readonly MentionCandidate[],
  write: (text: string) => void,
) {
  const id = useId();
  // Undefined means that no mention is being typed, which is different from a search that finds
  // nobody: the first closes the menu, the second shows a message.
  const search = useMemo(() => searchMention(text, candidates), [text, candidates]);
  const { query, suggestions = [] } = search ?? {};
  // A row is marked in one list only: in any other the first is.
  const list = `${query} ${suggestions.length}`;
  const [marked, setMarked] = useState({ list, row: 0 });
  // Sets the state during rendering, so React renders again at once with the new list. If row 2
  // was marked for "an 3" and the text now gives "ann 1", the mark goes back to row 0 and cannot
  // point past the end.
  if (marked.list !== list) setMarked({ list, row: 0 });
  const row = marked.list === list ? marked.row : 0;
  // Stops at both ends and does not wrap: of three rows, down from row 2 stays at 2 and up from
  // row 0 stays at 0.
  const mark = (next: number) =>
    setMarked({ list, row: Math.max(0, Math.min(suggestions.length - 1, next)) });
  // Without a person it ends the mention with nobody chosen; Escape and the dismiss button use it
  // so.
  const complete = (person?: MentionCandidate) => write(completeMention(text, person));

  /** Answers whether the key was one for the list. */
  function takeKey({ key }: KeyboardEvent): boolean {
    if (!search) return false;
    // Escape comes before the test for an empty list, so that the message about no matches can be
    // closed by key too. Past that test the other keys can count on a row to choose.
    if (key === "Escape") complete();
    else if (suggestions.length === 0) return false;
    else if (key === "ArrowDown") mark(row + 1);
    else if (key === "ArrowUp") mark(row - 1);
    else if (key === "Enter" || key === "Tab") complete(suggestions[row]);
    else if (key === "Backspace" && query === "") complete();
    else return false;
    // True makes the composer cancel the key's default action, so arrows do not move the caret and
    // Tab does not leave the field.
    return true;
  }

  /** A screen reader names the marked person while the field keeps the focus. */
  const fieldProps = suggestions.length > 0 && {
    "aria-autocomplete": "list" as const,
    "aria-controls": id,
    "aria-activedescendant": rowId(id, row),
  };

  return { id, isOpen: search !== undefined, suggestions, row, mark, complete, takeKey, fieldProps };
}

export function MentionMenu({ completion, floats }: { completion: MentionCompletion; floats: boolean }) {
  const { id, isOpen, suggestions, row, mark, complete } = completion;
  if (!isOpen) return null;
  // In the editing form the panel stands in the normal flow above the field and does not float
  // over the messages.
  const panel = classNames(
    "z-20 mb-1.5 w-96 max-w-full rounded-[12px] bg-raised p-1 shadow-float",
    floats && "absolute bottom-full left-0",
  );
  if (suggestions.length === 0) {
    return (
      <div className={`${panel} flex items-center justify-between gap-2 pl-3 text-muted`}>
        No matching people in this conversation.
        <Button kind="quiet" size="s" onMouseDown={keepFocus} onClick={() => complete()}>
          Dismiss
        </Button>
      </div>
    );
  }
  // Moving the mouse marks a row in the same state as the arrow keys, so there is one mark
  // whichever is used. The comparison avoids setting it again on each movement within a row.
  return (
    <div id={id} role="listbox" aria-label="People to mention" className={panel}>
      {suggestions.map((person, index) => (
        <button
          key={person.clientId}
          id={rowId(id, index)}
          type="button"
          role="option"
          aria-selected={index === row}
          onMouseDown={keepFocus}
          onMouseMove={() => index !== row && mark(index)}
          onClick={() => complete(person)}
          className={classNames(
            "flex h-9 w-full items-center gap-2.5 rounded-[8px] px-2 text-left",
            index === row && "bg-hover",
          )}
        >
          <ChatAvatar person={person} />
          <span className="truncate font-[550]">{chatDisplayName(person)}</span>
          <span className="truncate text-faint text-xs">@{mentionHandle(person)}</span>
        </button>
      ))}
    </div>
  );
}
