import { type KeyboardEvent, useRef } from "react";
import { searchable } from "#lib/plainLetters";
import { classNames } from "../classNames";
import { LAYER } from "../overlays/layers";
import { usePlaceBeside } from "../overlays/usePlaceBeside";
import {
  OptionIcon,
  OptionList,
  OptionRow,
  OptionSearch,
  type SelectOption,
  useOptionKeys,
} from "./optionList";
import { type PanelDirection, placeOptionPanel } from "./optionPanel";
import { OptionPanel, SelectTrigger } from "./selectParts";
import { useSearchPanel } from "./useSearchPanel";

/** A longer list starts with a search field. */
const MOST_WITHOUT_SEARCH = 60;

interface SelectMenuProps {
  value: string;
  options: readonly SelectOption[];
  onChange: (value: string) => void;
  placeholder?: string;
  className?: string;
  /** Size and shape of the trigger, in place of the usual ones. */
  triggerClassName?: string;
  panelClassName?: string;
  panelMinWidth?: number;
  disabled?: boolean;
  title?: string;
  ariaLabel?: string;
  showAbbreviation?: boolean;
  dropdownDirection?: PanelDirection;
  /** Everybody knows where to look in it, as in the hours of a day: it needs no search field, however long it is. */
  isInOrder?: boolean;
}

export function SelectMenu({
  value,
  options: all,
  onChange,
  placeholder = "Select",
  className,
  triggerClassName,
  panelClassName,
  panelMinWidth,
  disabled = false,
  title,
  ariaLabel,
  showAbbreviation = true,
  dropdownDirection = "auto",
  isInOrder = false,
}: SelectMenuProps) {
  const { open, query, search, trigger, goBack, inside, toggle } = useSearchPanel();
  const isSearched = all.length > MOST_WITHOUT_SEARCH && !isInOrder;
  const options = query.trim() ? findOptions(all, query) : all;
  const selectedIndex = options.findIndex((option) => option.value === value);
  const selected = all.find((option) => option.value === value);
  const estimatedHeight = Math.min(256, 36 * all.length + 10) + (isSearched ? 50 : 0);

  const place = usePlaceBeside(open, trigger, (box, view) =>
    placeOptionPanel(box, view, estimatedHeight, { minWidth: panelMinWidth, direction: dropdownDirection }),
  );
  const keys = useOptionKeys(options.length, (index) => {
    goBack();
    onChange(options[index]!.value);
  });
  const typing = useTyping(options, keys.setActive);

  const openPanel = () => {
    typing.startOver();
    toggle(keys);
    if (!isSearched) keys.setActive(Math.max(selectedIndex, 0));
  };

  const onKeyDown = (event: KeyboardEvent) => {
    if (!open) {
      if (event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
      event.preventDefault();
      openPanel();
    } else if (event.key === "Tab") {
      toggle(keys);
    } else if (event.key === " " && !typing.isUnderWay(event)) {
      event.preventDefault();
      keys.chooseActive();
    } else if (event.key.length === 1 && !event.ctrlKey && !event.metaKey) {
      typing.find(event);
    } else {
      keys.onKeyDown(event);
    }
  };

  return (
    <div className={classNames("min-w-0", className)} {...inside}>
      <SelectTrigger
        ref={trigger}
        open={open}
        disabled={disabled}
        title={title}
        ariaLabel={ariaLabel}
        className={triggerClassName}
        onClick={() => (open ? toggle(keys) : openPanel())}
        onKeyDown={onKeyDown}
        {...(open && keys.ownerProps)}
      >
        {selected && <OptionIcon {...selected} />}
        <span
          className={classNames("min-w-0 flex-1 truncate", !selected && !value.trim() && "text-faint")}
          {...(!title && { "data-tooltip": "", "data-tooltip-clipped": "" })}
        >
          {selected?.label ?? (value.trim() ? value : placeholder)}
        </span>
        {showAbbreviation && selected?.abbreviation && (
          <span className="text-faint text-xs">{selected.abbreviation}</span>
        )}
        {selected?.helper && <span className="truncate text-faint text-xs">{selected.helper}</span>}
      </SelectTrigger>
      {place && (
        <OptionPanel place={place} className={LAYER.options}>
          {isSearched && (
            <div className="border-line border-b p-2">
              <OptionSearch keys={keys} {...search} placeholder="Search…" />
            </div>
          )}
          <OptionList
            opensAtSelected
            id={keys.listId}
            aria-label={ariaLabel}
            className={classNames("max-h-64 p-1", panelClassName)}
          >
            {options.map((option, index) => (
              <OptionRow key={option.value} selected={option === selected} {...keys.rowProps(index)}>
                <OptionIcon {...option} />
                <span className="min-w-0 flex-1 truncate" data-tooltip="" data-tooltip-clipped="">
                  {option.label}
                </span>
                {option.abbreviation && <span className="text-faint text-xs">{option.abbreviation}</span>}
                {option.helper && <span className="truncate text-faint text-xs">{option.helper}</span>}
              </OptionRow>
            ))}
            {options.length === 0 && <p className="px-3 py-4 text-center text-faint">Nothing found.</p>}
          </OptionList>
        </OptionPanel>
      )}
    </div>
  );
}

/** "UK" finds the United Kingdom before Ukraine. "Ire" means Ireland before Côte d'Ivoire. */
function findOptions(options: readonly SelectOption[], query: string): readonly SelectOption[] {
  const wanted = searchable(query.trim());
  const names = ({ label, abbreviation = "", otherNames = [] }: SelectOption) =>
    [label, abbreviation, ...otherNames].map(searchable);
  const begins = (option: SelectOption) => names(option).some((name) => name.startsWith(wanted));
  return options
    .filter((option) => names(option).some((name) => name.includes(wanted)))
    .sort((a, b) => Number(begins(b)) - Number(begins(a)));
}

/** Letters typed within this time belong together. */
const TYPING_MS = 700;

/** Leads to the option that starts with the letters typed. Where none does, none is marked, and Enter chooses none. */
function useTyping(options: readonly SelectOption[], setActive: (index: number) => void) {
  const typed = useRef({ text: "", at: 0 });
  const isUnderWay = ({ timeStamp }: KeyboardEvent) =>
    typed.current.text !== "" && timeStamp - typed.current.at < TYPING_MS;

  return {
    isUnderWay,
    startOver() {
      typed.current = { text: "", at: 0 };
    },
    find(event: KeyboardEvent) {
      event.preventDefault();
      const text = (isUnderWay(event) ? typed.current.text : "") + event.key.toLowerCase();
      typed.current = { text, at: event.timeStamp };
      const begins = (name: string) => name.toLowerCase().startsWith(text);
      setActive(options.findIndex(({ label, otherNames = [] }) => [label, ...otherNames].some(begins)));
    },
  };
}
