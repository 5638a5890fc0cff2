import { Fragment, useEffect, useEffectEvent } from "react";
import { countryByCode } from "#lib/countries/countries";
import { searchable } from "#lib/plainLetters";
import { PROFILE_NAME_TINTED_CLASS, profileAccentStyle, profileBackgroundStyle } from "#lib/profiles/colors";
import { joinedNames, personBeside } from "#lib/profiles/names";
import { applicableProfiles, isProfileCollaborator, ownedProfiles } from "#lib/profiles/shares";
import type { ResumeProfile } from "#lib/records/profiles";
import { classNames } from "../classNames";
import { LAYER } from "../overlays/layers";
import { usePlaceBeside } from "../overlays/usePlaceBeside";
import { PersonBeside } from "../text/PersonBeside";
import { OptionList, OptionRow, OptionSearch, useOptionKeys } from "./optionList";
import { placeOptionPanel } from "./optionPanel";
import { OptionPanel, SelectTrigger } from "./selectParts";
import { useSearchPanel } from "./useSearchPanel";

interface ProfilePickerSelectProps {
  profiles: readonly ResumeProfile[];
  /** Which of them are offered; else those that the person may apply for. */
  resolveSelectableProfiles?: typeof applicableProfiles;
  currentClientId: string;
  syncEnabled: boolean;
  /** False while nobody knows yet whose profiles these are. */
  ownershipReady?: boolean;
  selectedIds: readonly string[];
  /** At most one id. */
  onChange: (ids: string[]) => void;
  allowEmpty?: boolean;
  emptyLabel?: string;
  className?: string;
}

/** With the search field and six profiles. */
const PANEL_HEIGHT = 276;
/** For a label and the person's name beside it. */
const PANEL_WIDTH = 384;

/** What `selectedIds` has to be: the one selectable profile it names, else what stands in for none. */
export function settledProfileIds(
  selectableIds: readonly string[],
  selectedIds: readonly string[],
  allowEmpty: boolean,
): string[] {
  const selected = selectedIds.find((id) => selectableIds.includes(id));
  if (selected !== undefined) return [selected];
  return allowEmpty ? [] : selectableIds.slice(0, 1);
}

export function ProfilePickerSelect({
  profiles,
  resolveSelectableProfiles = applicableProfiles,
  currentClientId,
  syncEnabled,
  ownershipReady = true,
  selectedIds,
  onChange,
  allowEmpty = false,
  emptyLabel = "All profiles",
  className,
}: ProfilePickerSelectProps) {
  const { open, query, search, trigger, goBack, inside, toggle } = useSearchPanel();
  const selectable =
    syncEnabled && ownershipReady ? resolveSelectableProfiles(profiles, currentClientId) : [];
  const settledIds = settledProfileIds(
    selectable.map(({ id }) => id),
    selectedIds,
    allowEmpty,
  );
  const selected = selectable.find(({ id }) => id === settledIds[0]);

  const wantedIds = settledIds.join();
  const givenIds = selectedIds.join();
  const settle = useEffectEvent(() => onChange(settledIds));
  useEffect(() => {
    if (givenIds !== wantedIds) settle();
  }, [givenIds, wantedIds]);

  const wanted = searchable(query.trim());
  const matches = selectable.filter(({ name, fullName }) =>
    [name, fullName].some((text) => searchable(text).includes(wanted)),
  );
  const own = ownedProfiles(matches, currentClientId);
  const shared = matches.filter((profile) => isProfileCollaborator(profile, currentClientId));
  const rows: (ResumeProfile | null)[] = [...(allowEmpty && !wanted ? [null] : []), ...own, ...shared];

  const place = usePlaceBeside(open, trigger, (box, view) =>
    placeOptionPanel(box, view, PANEL_HEIGHT, { minWidth: PANEL_WIDTH }),
  );
  const keys = useOptionKeys(rows.length, (index) => {
    const profile = rows[index];
    goBack();
    onChange(profile ? [profile.id] : []);
  });

  return (
    <div className={classNames("min-w-0", className)} {...inside}>
      <SelectTrigger ref={trigger} open={open} ariaLabel="Profile" onClick={() => toggle(keys)}>
        {selected ? (
          <ProfileLabel profile={selected} />
        ) : (
          <span className="flex-1">{allowEmpty ? emptyLabel : "-"}</span>
        )}
      </SelectTrigger>
      {place && (
        <OptionPanel place={place} className={LAYER.options}>
          <div className="p-1">
            <OptionSearch keys={keys} {...search} placeholder="Filter profiles" />
            <OptionList opensAtSelected id={keys.listId} aria-label="Profiles" className="mt-1 max-h-56">
              {rows.map((profile, index) => (
                <Fragment key={profile?.id ?? ""}>
                  {profile && profile === shared[0] && (
                    <p className="mt-1 border-line border-t px-2.5 pt-2 pb-1 font-[560] text-faint text-xs">
                      Shared with me
                    </p>
                  )}
                  <OptionRow selected={profile === (selected ?? null)} {...keys.rowProps(index)}>
                    {profile ? <ProfileLabel profile={profile} /> : emptyLabel}
                    {profile && shared.includes(profile) && (
                      <span className="rounded-[5px] bg-hover px-1.5 py-0.5 text-[12px] text-muted">
                        Shared
                      </span>
                    )}
                  </OptionRow>
                </Fragment>
              ))}
            </OptionList>
          </div>
        </OptionPanel>
      )}
    </div>
  );
}

/** The profile's flag, or a dot in its colour, its label in that colour, and whose it is. */
function ProfileLabel({ profile }: { profile: ResumeProfile }) {
  const flag = countryByCode(profile.nationalityCode)?.flagSrc;
  const person = personBeside(profile);
  return (
    <span className="flex min-w-0 flex-1 items-center gap-2" data-tooltip={joinedNames(profile.name, person)}>
      {flag ? (
        <img src={flag} alt="" className="size-4 rounded-[3px] object-contain" />
      ) : (
        <span className="size-2.5 shrink-0 rounded-full" style={profileBackgroundStyle(profile.color)} />
      )}
      <span
        className={classNames("truncate font-[550]", PROFILE_NAME_TINTED_CLASS)}
        style={profileAccentStyle(profile.color)}
      >
        {profile.name}
      </span>
      <PersonBeside person={person} />
    </span>
  );
}
