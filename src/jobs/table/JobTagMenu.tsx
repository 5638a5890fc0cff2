/*
 * Shows a floating menu at the pressed point for tagging one job and setting its bookmark.
 * `JobTagMenu` finds the row in the page store by its id and closes once the row is gone; while it
 * is there, `OpenTagMenu` places the menu and handles its closing. `TagChoice` and `RowMarks`
 * never change the tags themselves: they hand a whole new list up to `changeTags`, which writes it
 * to the row, and the store then draws the menu with the new tags. Only the text of the search is
 * kept locally.
 */
import { BookmarkMinus, BookmarkPlus, Eraser, Tag } from "lucide-react";
import {
  type KeyboardEvent,
  type ReactElement,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { tagChipStyle } from "#client/jobs/colors";
import {
  Button,
  CheckMark,
  classNames,
  isEnter,
  LAYER,
  TextInput,
  useDialogFocus,
  useLayer,
  useOutsidePress,
  useStore,
} from "#kit";
import type { JobRow } from "#lib/records/jobs";
import { firstText } from "#lib/values";
import { useJobs } from "../context";
import { findTags, hasTag, keepInWindow, sameTag, toggleTag } from "./tagMenu";

/** Where the row was pressed, in window coordinates. */
export interface TagMenuPlace {
  /**
   * The id and not the record, so the menu reads the row as it is now and not as it was when
   * pressed.
   */
  rowId: string;
  x: number;
  y: number;
}

export function JobTagMenu({ place, onClose }: { place: TagMenuPlace; onClose: () => void }) {
  // Looks only among the rows of the current page, so a row that moves to another page counts as
  // gone as well.
  const row = useStore(useJobs().page, ({ pageRows }) => pageRows.find(({ id }) => id === place.rowId));
  const isGone = row === undefined;
  // Lets the effect call the latest `onClose` without depending on it; a new function from the
  // parent does not run the effect again.
  const close = useEffectEvent(onClose);
  // A row that comes back later must not bring its menu along.
  useEffect(() => {
    if (isGone) close();
  }, [isGone]);
  return row && <OpenTagMenu row={row} place={place} onClose={onClose} />;
}

function OpenTagMenu({ row, place, onClose }: { row: JobRow; place: TagMenuPlace; onClose: () => void }) {
  const menu = useRef<HTMLDivElement>(null);
  const { rows } = useJobs();
  const tags = row.tags ?? [];
  // The list given here replaces the old one, so callers must pass every tag that is to stay.
  const changeTags = (next: string[]) => rows.changeRow(row.id, { tags: next });

  useLayer(true, onClose);
  const inside = useOutsidePress(true, onClose);
  useDialogFocus(menu);
  useCloseOnScroll(menu, onClose);
  // Without a dependency list it runs after each render of this component, since another set of
  // tags can change the menu's size. It measures before the browser paints, so the menu is not
  // seen jumping to its place. Typing in the search renders `TagChoice` alone and leaves the
  // position as it is.
  useLayoutEffect(() => {
    const box = menu.current;
    if (!box) return;
    box.style.left = `${keepInWindow(place.x, box.offsetWidth, window.innerWidth)}px`;
    box.style.top = `${keepInWindow(place.y, box.offsetHeight, window.innerHeight)}px`;
  });

  // In the body, the menu is not clipped by the table. React events still bubble through the
  // component tree and not the DOM, which is why the menu stops its own mouse presses.
  return createPortal(
    <div
      ref={menu}
      role="dialog"
      aria-label="Tag Job"
      tabIndex={-1}
      {...inside}
      onMouseDown={(event) => event.stopPropagation()}
      className={classNames(
        "fixed w-70 animate-appear rounded-[12px] bg-raised shadow-float outline-none",
        LAYER.popup,
      )}
    >
      <div className="px-3.5 pt-3 pb-2.5">
        <h2 className="flex items-center gap-2 font-semibold">
          <Tag className="size-4! text-muted" />
          Tag Job
        </h2>
        <p className="mt-0.5 truncate text-muted text-xs" data-tooltip="" data-tooltip-clipped="">
          {firstText(row.jobTitle, row.companyName) || "Untitled job"}
        </p>
      </div>
      <TagChoice tags={tags} onChange={changeTags} />
      <RowMarks
        row={row}
        onClose={onClose}
        onClearTags={tags.length > 0 ? () => changeTags([]) : undefined}
      />
    </div>,
    document.body,
  );
}

function useCloseOnScroll(menu: React.RefObject<HTMLElement | null>, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const onScroll = ({ target }: Event) => {
      // The list of tags scrolls inside the menu, and that must not close it. Any other scrolling
      // would leave the menu standing away from its row.
      if (!(target instanceof Node && menu.current?.contains(target))) close();
    };
    // Scroll events of elements do not bubble; the window hears them only in the capture phase.
    window.addEventListener("scroll", onScroll, true);
    return () => window.removeEventListener("scroll", onScroll, true);
  }, [menu]);
}

function TagChoice({ tags, onChange }: { tags: readonly string[]; onChange: (tags: string[]) => void }) {
  const available = useStore(useJobs().rows, ({ availableTags }) => availableTags);
  const [search, setSearch] = useState("");
  const typed = search.trim();
  // Filtering gets the text as typed, while adding and the button's label use the trimmed one.
  const found = findTags(available, search);
  const add = () => {
    // Blank text and a tag that the row already has change nothing, and the text stays in the
    // field. Enter comes here too, past the button's disabled state.
    if (!typed || hasTag(tags, typed)) return;
    onChange([...tags, typed]);
    setSearch("");
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isEnter(event)) return;
    // Keeps Enter from doing anything else in the browser, such as submitting a form around the
    // field.
    event.preventDefault();
    add();
  };

  return (
    <>
      <div className="flex gap-1.5 px-3 pb-2">
        <TextInput
          autoFocus
          value={search}
          aria-label="Tag"
          placeholder="Filter existing tags or create one"
          className="text-ellipsis"
          onChange={(event) => setSearch(event.target.value)}
          onKeyDown={onKeyDown}
        />
        <Button kind="selected" disabled={!typed} onClick={add}>
          {available.some((tag) => sameTag(tag, typed)) ? "Add" : "Create"}
        </Button>
      </div>
      {found.length === 0 ? (
        <p className="px-3.5 pb-3 text-faint text-xs">
          {available.length === 0
            ? "No tags yet. Create the first one above."
            : "No matching tags. Create this tag above."}
        </p>
      ) : (
        <ul className="max-h-56 overflow-y-auto overscroll-contain px-1.5 pb-1.5">
          {found.map((tag) => (
            <TagRow
              key={tag}
              tag={tag}
              isOn={hasTag(tags, tag)}
              onToggle={() => onChange(toggleTag(tags, tag))}
            />
          ))}
        </ul>
      )}
    </>
  );
}

/**
 * Keeps no state: a click asks for the change, and `isOn` follows once the row has its new tags.
 * Only a tag that is on wears its chip colours.
 */
function TagRow({ tag, isOn, onToggle }: { tag: string; isOn: boolean; onToggle: () => void }) {
  return (
    <li>
      <button
        type="button"
        aria-pressed={isOn}
        onClick={onToggle}
        className="flex h-9 w-full items-center gap-2.5 rounded-[8px] px-2 text-left outline-none hover:bg-hover focus-visible:row-active"
      >
        <CheckMark checked={isOn} className="size-4!" />
        <span
          style={isOn ? tagChipStyle(tag) : undefined}
          className={classNames("truncate", isOn && "rounded-[7px] border px-2 py-0.5 text-xs")}
        >
          {tag}
        </span>
      </button>
    </li>
  );
}

/** The job's bookmark, and all of its tags at once. */
function RowMarks({
  row,
  onClose,
  onClearTags,
}: {
  row: JobRow;
  onClose: () => void;
  /**
   * Left out when the row has no tags, and then the button is not drawn.
   */
  onClearTags?: () => void;
}) {
  const { newJobs } = useJobs();
  const isUnseen = useStore(newJobs, ({ unseenJobIds }) => unseenJobIds.has(row.id));
  const action = (label: string, icon: ReactElement, act: () => void) => (
    <button
      type="button"
      onClick={() => {
        // Acts first and closes after. Toggling a tag, by contrast, leaves the menu open for the
        // next one.
        act();
        onClose();
      }}
      className="flex h-9 w-full items-center gap-2.5 rounded-[8px] px-2 text-left text-muted outline-none hover:bg-hover hover:text-text focus-visible:row-active"
    >
      {icon}
      {label}
    </button>
  );
  return (
    <div className="border-line border-t p-1.5">
      {isUnseen
        ? action("Remove bookmark", <BookmarkMinus />, () => newJobs.removeJobBookmark(row.id))
        : action("Restore bookmark", <BookmarkPlus />, () => newJobs.restoreJobBookmark(row.id))}
      {onClearTags && action("Clear row tags", <Eraser />, onClearTags)}
    </div>
  );
}
