/*
 * Draws a tree of filter groups and rules as nested fieldsets, and keeps no state of its own. The
 * expression comes in as a prop, and an edit goes out as a changed copy: a value input reports to
 * its rule row, the row to its group, and a nested group to the one around it. Each of these sets
 * the copy into its own object, so the outermost callback gets a whole new expression. Nothing on
 * screen changes until the owner passes that expression back in.
 */
import { FolderPlus, Plus, X } from "lucide-react";
import { Button, Chip, classNames, IconButton, SelectMenu, TextInput } from "#kit";
import {
  changeRuleField,
  FILTER_FIELDS,
  type FilterExpression,
  type FilterField,
  type FilterMatch,
  type FilterRule,
  newFilterGroup,
  newFilterRule,
  splitFilterList,
  toggleInFilterList,
} from "#lib/jobs/list/filterRules";
import { type RuleSuggestions, ruleChips, ruleChoices } from "./ruleValues";

/**
 * Keyed by the values that a group's op can have. The order here is the order in the menu, since
 * the options are made from the entries.
 */
const GROUP_LOGIC = {
  and: { option: "Match ALL rules (AND)", heading: "Match ALL (AND)" },
  or: { option: "Match ANY rule (OR)", heading: "Match ANY (OR)" },
};
/**
 * The entries' keys are typed as plain strings, so the group's menu maps its answer back to "and"
 * or "or" before it stores it.
 */
const FILTER_GROUP_LOGIC_OPTIONS = Object.entries(GROUP_LOGIC).map(([value, { option }]) => ({
  value,
  label: option,
}));
/**
 * These two values exist only in the menu. A rule keeps a boolean, negated, and its row translates
 * in both directions.
 */
const RULE_MODE_OPTIONS = [
  { value: "include", label: "Include" },
  { value: "exclude", label: "Exclude (NOT)" },
];
/**
 * The record type demands a label for each match mode. Which modes a row offers is decided by the
 * matches of its field.
 */
const MATCH_LABELS: Record<FilterMatch, string> = {
  anyOf: "Any of",
  contains: "Contains",
  equals: "Equals",
};
/**
 * The menu lists the fields in the order of FILTER_FIELDS.
 */
const FIELD_OPTIONS = FILTER_FIELDS.map(({ key, label }) => ({ value: key, label }));

const SELECT_CLASS = "h-8 rounded-[9px] px-2.5 text-xs";

interface FilterExpressionEditorProps {
  expression: FilterExpression;
  /**
   * Takes the whole group as it is to be, not just what changed in it.
   */
  onChange: (expression: FilterExpression) => void;
  suggestions: RuleSuggestions;
  /** For a group inside another. */
  onRemove?: () => void;
}

/** Rules that a job must or must not meet, in groups within groups. */
export function FilterExpressionEditor({
  expression,
  onChange,
  suggestions,
  onRemove,
}: FilterExpressionEditorProps) {
  // Rules and groups are two separate lists, so a group's rules are drawn before its nested
  // groups, in whatever order they were added.
  const { op, rules, groups } = expression;
  // Builds on the expression of the current render. Two calls from one event would both start from
  // the same old group, and the second would undo the first, so a handler has to put all its
  // changes into one call.
  const change = (changes: Partial<FilterExpression>) => onChange({ ...expression, ...changes });
  const heading = `Group · ${GROUP_LOGIC[op].heading}`;
  // Nested groups count too: no rules and one group make 1, so the hint stays away even if that
  // inner group holds nothing.
  const isEmpty = rules.length + groups.length === 0;

  // A missing onRemove marks the outermost group: it has no border and no remove button, and it
  // alone explains how groups combine. Edits go through with, toSpliced and spreads, which leave
  // the prop untouched: removing index 1 from three rules yields a new list of the first and
  // third. Rules are keyed by id, so the rows after a removed one keep their elements. An added
  // group starts with the opposite logic, "or" inside "and" and the other way round, as nesting
  // the same logic would add nothing.
  return (
    <fieldset
      aria-label={heading}
      className={classNames("min-w-0", onRemove && "rounded-m border-line border-l-2 bg-surface/40 p-3")}
    >
      <div className="flex items-center gap-2">
        <span aria-hidden className="flex-1 font-[560] text-xs">
          {heading}
        </span>
        <SelectMenu
          ariaLabel="Filter group logic"
          value={op}
          options={FILTER_GROUP_LOGIC_OPTIONS}
          onChange={(next) => change({ op: next === "or" ? "or" : "and" })}
          triggerClassName={SELECT_CLASS}
          className="w-52"
        />
        {onRemove && <IconButton size="s" label="Remove group" icon={<X />} removesRow onClick={onRemove} />}
      </div>
      {!onRemove && (
        <p className="mt-1 text-faint text-xs">
          Rules and nested groups combine using the logic below — e.g. (React OR Vue) AND US.
        </p>
      )}
      {isEmpty && (
        <p className="mt-3 rounded-m bg-surface px-3.5 py-3 text-muted text-xs">
          Add rules to define when a job matches. Use Include to require a match, Exclude (NOT) to block
          matches.
        </p>
      )}
      <div className="mt-3 flex flex-col gap-2 empty:hidden">
        {rules.map((rule, index) => (
          <RuleRow
            key={rule.id}
            rule={rule}
            suggestions={suggestions}
            onChange={(changed) => change({ rules: rules.with(index, changed) })}
            onRemove={() => change({ rules: rules.toSpliced(index, 1) })}
          />
        ))}
        {groups.map((group, index) => (
          <FilterExpressionEditor
            // biome-ignore lint/suspicious/noArrayIndexKey: groups have no ids, and nothing of their own to mix up
            key={index}
            expression={group}
            suggestions={suggestions}
            onChange={(changed) => change({ groups: groups.with(index, changed) })}
            onRemove={() => change({ groups: groups.toSpliced(index, 1) })}
          />
        ))}
      </div>
      <div className="mt-2 flex gap-1">
        <Button
          kind="quiet"
          size="s"
          icon={<Plus />}
          onClick={() => change({ rules: [...rules, newFilterRule()] })}
        >
          Add rule
        </Button>
        <Button
          kind="quiet"
          size="s"
          icon={<FolderPlus />}
          onClick={() => change({ groups: [...groups, newFilterGroup(op === "and" ? "or" : "and")] })}
        >
          Add group
        </Button>
      </div>
    </fieldset>
  );
}

interface RuleRowProps {
  rule: FilterRule;
  suggestions: RuleSuggestions;
  /**
   * The rule given here takes the place of the present one, at the same index in the group.
   */
  onChange: (rule: FilterRule) => void;
  onRemove: () => void;
}

/**
 * Each control sends a copy of the rule with its own part changed. The field alone goes through
 * changeRuleField, because the match modes and the kind of value depend on it; a plain spread
 * would carry over a match that the new field need not offer.
 */
function RuleRow({ rule, suggestions, onChange, onRemove }: RuleRowProps) {
  // A rule's field must be listed in FILTER_FIELDS. For an unknown one find gives undefined, and
  // the destructuring throws while the row is drawn.
  const { matches } = FILTER_FIELDS.find(({ key }) => key === rule.field)!;
  return (
    <div
      className={classNames(
        "flex flex-wrap items-center gap-1.5 rounded-m p-1.5",
        rule.negated ? "bg-warning/10" : "bg-surface/70",
      )}
    >
      <SelectMenu
        ariaLabel="Include or exclude rule"
        value={rule.negated ? "exclude" : "include"}
        options={RULE_MODE_OPTIONS}
        onChange={(mode) => onChange({ ...rule, negated: mode === "exclude" })}
        triggerClassName={classNames(SELECT_CLASS, rule.negated && "text-warning")}
        className="w-36"
      />
      <SelectMenu
        ariaLabel="Filter field"
        value={rule.field}
        options={FIELD_OPTIONS}
        onChange={(field) => onChange(changeRuleField(rule, field as FilterField))}
        panelMinWidth={168}
        triggerClassName={SELECT_CLASS}
        className="w-34"
      />
      <SelectMenu
        ariaLabel="Filter match mode"
        value={rule.match}
        options={matches.map((match) => ({ value: match, label: MATCH_LABELS[match] }))}
        onChange={(match) => onChange({ ...rule, match: match as FilterMatch })}
        triggerClassName={SELECT_CLASS}
        className="w-26"
      />
      <FilterRuleValueInput
        rule={rule}
        suggestions={suggestions}
        onChange={(value) => onChange({ ...rule, value })}
      />
      <IconButton size="s" label="Remove rule" icon={<X />} removesRow onClick={onRemove} />
    </div>
  );
}

interface FilterRuleValueInputProps {
  rule: FilterRule;
  suggestions: RuleSuggestions;
  /**
   * The value is one string in both forms, whether picked from a menu or typed as a list.
   */
  onChange: (value: string) => void;
}

/**
 * Shows a menu where ruleChoices has options for the rule, otherwise a text box, with chips under
 * it if ruleChips has some.
 */
function FilterRuleValueInput({ rule, suggestions, onChange }: FilterRuleValueInputProps) {
  // Depends on the match as well as the field: a tags rule gets a menu for "equals", but a text
  // box with chips for "anyOf".
  const choices = ruleChoices(rule, suggestions);
  if (choices) {
    return (
      <SelectMenu
        ariaLabel={choices.label}
        value={rule.value}
        placeholder={choices.placeholder}
        options={choices.options}
        onChange={onChange}
        triggerClassName={SELECT_CLASS}
        className="min-w-40 flex-1"
      />
    );
  }
  const { label, placeholder } = FILTER_FIELDS.find(({ key }) => key === rule.field)!;
  const chips = ruleChips(rule, suggestions);
  // Lowercased for comparing only. Parts "REACT" and "vue" become "react" and "vue", so the chip
  // "React" shows as on while the text box keeps what was typed.
  const chosen = splitFilterList(rule.value).map((part) => part.toLowerCase());
  return (
    <>
      <TextInput
        aria-label={`${label} value`}
        value={rule.value}
        placeholder={placeholder}
        onChange={(event) => onChange(event.target.value)}
        className="h-8 min-w-40 flex-1 rounded-[9px]! py-0! text-xs"
      />
      {chips.length > 0 && (
        <span className="order-last flex basis-full flex-wrap gap-1">
          {chips.map((text) => {
            // Compares whole parts: a typed "javascript" does not switch on the chip "Java".
            const isOn = chosen.includes(text.toLowerCase());
            return (
              <button
                key={text}
                type="button"
                aria-pressed={isOn}
                onClick={() => onChange(toggleInFilterList(rule.value, text))}
              >
                <Chip
                  tone={isOn ? "accent" : "plain"}
                  className={isOn ? undefined : "bg-hover! hover:text-text"}
                >
                  {text}
                </Chip>
              </button>
            );
          })}
        </span>
      )}
    </>
  );
}
