/*
 * Runs a text field that suggests companies while a name is typed. The text goes to the caller,
 * comes back as `value` and drives the search, whose results show in a panel beside the field.
 * Picking a suggestion reports its name and domain together, while typing reports the name alone.
 * The focus stays in the field: the arrow keys only move an index, and `aria-activedescendant`
 * names the row it stands for.
 */
import { Building2 } from "lucide-react";
import { type KeyboardEvent, useEffect, useId, useRef, useState } from "react";
import type { CompanySuggestion } from "#lib/api/companies";
import { classNames } from "../classNames";
import { TEXT_INPUT_CLASS } from "../forms/TextInput";
import { LAYER, useLayer } from "../overlays/layers";
import { useOutsidePress } from "../overlays/useOutsidePress";
import { usePlaceBeside } from "../overlays/usePlaceBeside";
import { OptionList, OptionRow } from "../selects/optionList";
import { placeOptionPanel } from "../selects/optionPanel";
import { OptionPanel } from "../selects/selectParts";
import { Spinner } from "../status/Spinner";
import { CompanyLogo } from "./CompanyLogo";
import { COMPANY_SEARCH_MIN_LENGTH, TYPING_PAUSE_MS, useCompanySearch } from "./useCompanySearch";

/**
 * One array for all renders. `useSuggestionKeys` starts over whenever it gets a new array, so a
 * fresh one at each render would set off its effect again and again during a search.
 */
const NO_COMPANIES: readonly CompanySuggestion[] = [];
/**
 * In pixels; has to match the `h-12` of the rows and the `min-h-12` of the status text.
 */
const ROW_HEIGHT = 48;
const MAX_ROWS_IN_SIGHT = 6;

const VARIANTS = {
  default: { field: "h-control pl-10", logo: "left-1.5 w-6.5", logoSize: "sm" },
  comfortable: { field: "h-11 pl-12", logo: "left-1.5 w-8", logoSize: "input" },
} as const;

interface CompanyAutocompleteProps {
  value: string;
  /** Of the company that was picked; a typed name has none. */
  domain?: string;
  /**
   * An edit calls this without a domain. The caller has to store that too, or the logo of the
   * company picked before would stay beside the new name.
   */
  onChange: (name: string, domain?: string) => void;
  serverUrl: string;
  disabled?: boolean;
  readOnly?: boolean;
  placeholder?: string;
  ariaLabel?: string;
  variant?: keyof typeof VARIANTS;
}

/** A company's name, with suggestions that bring its logo along. */
export function CompanyAutocomplete({
  value,
  domain,
  onChange,
  serverUrl,
  disabled = false,
  readOnly = false,
  placeholder = "Company name",
  ariaLabel = "Company name",
  variant = "default",
}: CompanyAutocompleteProps) {
  // Says only that the field is in use; whether a panel shows also depends on the text and on what
  // the search brings.
  const [isOpen, setOpen] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const listId = useId();

  const isSearched = isOpen && !readOnly && !disabled && value.trim().length >= COMPANY_SEARCH_MIN_LENGTH;
  // A hook has to be called at every render, so an unwanted search is given an empty text instead
  // of being skipped.
  const { searching, enabled, suggestions } = useCompanySearch(serverUrl, isSearched ? value : "");
  // Suggestions are held back during a search, so that Enter cannot pick one that belongs to an
  // earlier text.
  const options = searching ? NO_COMPANIES : suggestions;
  // A search that ends without results shows no panel, unless suggestions are not enabled: then it
  // opens to say so.
  const isPanelOpen = isSearched && (searching || options.length > 0 || !enabled);

  const close = () => setOpen(false);
  // Reports straight to the caller and not through the input's change handler, which would open
  // the panel again.
  const pick = ({ name, domain }: CompanySuggestion) => {
    close();
    onChange(name, domain);
  };
  const { active, setActive, onKeyDown } = useSuggestionKeys(options, pick);
  useLayer(isPanelOpen, close);
  const inside = useOutsidePress(isOpen, close);

  // Worked out from the row count, with 8 pixels for the list's padding. Two suggestions give 2 *
  // 48 + 8 = 104; ten stop at 6 * 48 + 8 = 296, which is the list's `max-h-74`. The status text
  // counts as one row.
  const height = Math.min(options.length || 1, MAX_ROWS_IN_SIGHT) * ROW_HEIGHT + 8;
  const place = usePlaceBeside(isPanelOpen, field, (box, view) => placeOptionPanel(box, view, height));
  const look = VARIANTS[variant];
  // Used for the rows and for `aria-activedescendant`, which have to agree; `listId` keeps the ids
  // of several fields on a page apart.
  const rowId = (index: number) => `${listId}-${index}`;

  return (
    <span
      className={classNames(
        "relative flex min-w-0 items-center",
        (disabled || readOnly) && "pointer-events-none opacity-45",
      )}
      {...inside}
    >
      <span className={classNames("pointer-events-none absolute grid place-items-center", look.logo)}>
        <TypedCompanyLogo name={value} domain={domain} serverUrl={serverUrl} size={look.logoSize} />
      </span>
      <input
        ref={field}
        role="combobox"
        aria-label={ariaLabel}
        aria-autocomplete="list"
        aria-expanded={isPanelOpen}
        aria-controls={listId}
        aria-activedescendant={options[active] && rowId(active)}
        autoComplete="off"
        value={value}
        placeholder={placeholder}
        disabled={disabled}
        readOnly={readOnly}
        onChange={(event) => {
          // After a pick the field still has the focus, so no focus event would open the panel
          // again; typing does.
          setOpen(true);
          onChange(event.target.value);
        }}
        onFocus={() => setOpen(true)}
        onBlur={close}
        onKeyDown={onKeyDown}
        className={classNames(TEXT_INPUT_CLASS, look.field)}
      />
      {place && (
        <OptionPanel place={place} className={LAYER.options}>
          {options.length > 0 ? (
            <OptionList
              id={listId}
              aria-label="Companies"
              // The field keeps the focus, also while the list is scrolled.
              onMouseDown={(event) => event.preventDefault()}
              className="max-h-74 p-1"
            >
              {options.map((company, index) => (
                <OptionRow
                  key={company.domain}
                  id={rowId(index)}
                  selected={index === active}
                  active={index === active}
                  onPoint={() => setActive(index)}
                  onChoose={() => pick(company)}
                  mark={
                    <CompanyLogo
                      company={company.name}
                      domain={company.domain}
                      serverUrl={serverUrl}
                      size="input"
                    />
                  }
                  className="h-12"
                >
                  <span className="min-w-0 leading-tight">
                    <span className="block truncate font-[520]">{company.name}</span>
                    <span className="block truncate text-faint text-xs">{company.domain}</span>
                  </span>
                </OptionRow>
              ))}
            </OptionList>
          ) : (
            <p role="status" className="flex min-h-12 items-center gap-2.5 px-3.5 text-muted text-xs">
              {searching ? (
                <>
                  <Spinner />
                  Searching companies…
                </>
              ) : (
                "Company suggestions need the company-logo service to be set up on the sync server."
              )}
            </p>
          )}
        </OptionPanel>
      )}
    </span>
  );
}

/** The arrow keys go round; the first suggestion waits for Enter. */
function useSuggestionKeys(
  options: readonly CompanySuggestion[],
  pick: (company: CompanySuggestion) => void,
) {
  // -1 stands for no suggestion: `options[-1]` is undefined, so the field names no row.
  const [active, setActive] = useState(-1);
  const count = options.length;
  // A new list starts over, whatever was active in the one before.
  useEffect(() => setActive(options.length > 0 ? 0 : -1), [options]);

  const onKeyDown = (event: KeyboardEvent) => {
    // While an input method is composing text, the arrows and Enter belong to it. Without
    // suggestions they keep their usual effect in the field.
    if (count === 0 || event.nativeEvent.isComposing) return;
    // With 3 suggestions, ArrowDown from 2 gives 3 % 3 = 0, and ArrowUp from 0 gives 3 - 1 = 2.
    if (event.key === "ArrowDown") setActive((active + 1) % count);
    else if (event.key === "ArrowUp") setActive(active > 0 ? active - 1 : count - 1);
    else if (event.key === "Enter" && options[active]) pick(options[active]);
    else return;
    // Reached only by a key that was used above; keeps the arrows from moving the caret and Enter
    // from submitting a form around the field.
    event.preventDefault();
  };
  return { active, setActive, onKeyDown };
}

interface TypedCompanyLogoProps {
  name: string;
  domain?: string;
  serverUrl: string;
  size: "sm" | "input";
}

/** Waits for a pause in the typing: each half-typed name may be another company's. */
function TypedCompanyLogo({ name, domain, ...logo }: TypedCompanyLogoProps) {
  // Starts as the given name, so a field that is filled from the beginning shows its logo without
  // the pause.
  const [settledName, setSettledName] = useState(name);
  useEffect(() => {
    const timer = setTimeout(() => setSettledName(name), TYPING_PAUSE_MS);
    // Each change stops the timer of the one before, so only a name that stands for the whole
    // pause is settled.
    return () => clearTimeout(timer);
  }, [name]);

  // A domain comes with a picked company, whose name is complete and needs no pause.
  const shownName = domain ? name : settledName;
  if (!name.trim()) return <Building2 className="text-faint" />;
  // After the first letter in an empty field the settled name is still empty, so the typed one is
  // used: "" || "A" gives "A".
  return <CompanyLogo company={shownName || name} domain={domain} {...logo} />;
}
