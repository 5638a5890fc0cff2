import { Bot, UserRound, X } from "lucide-react";
import { useId, useState } from "react";
import { getProfileAutoFillSettings, type ProfileAutoFillSettings } from "#client/jobs/fillSettings";
import {
  Button,
  Chip,
  Clipped,
  EmptyState,
  Field,
  IconButton,
  ModalDialog,
  ProfileChipAvatar,
  Switch,
  TextInput,
  useStore,
} from "#kit";
import { EMPTY_COLUMN_FILTERS } from "#lib/jobs/list/filterRules";
import { labelWithPerson } from "#lib/profiles/names";
import { isProfileOwner } from "#lib/profiles/shares";
import type { ResumeProfile } from "#lib/records/profiles";
import { useJobs } from "../context";
import { FilterExpressionEditor } from "../rules/FilterExpressionEditor";
import { ThresholdField } from "./ThresholdField";

/** There is nothing to save: every edit is in force at once. */
export function ProfileAutoFillDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const titleId = useId();
  const profiles = useStore(useJobs().profiles, (state) => state.profiles);
  const [shownId, setShownId] = useState("");
  const shown = profiles.find(({ id }) => id === shownId) ?? profiles.at(0);
  return (
    <ModalDialog
      open={open}
      onClose={onClose}
      ariaLabelledBy={titleId}
      className="w-[min(52rem,calc(100vw-48px))]"
    >
      <div className="flex h-176 max-h-[calc(100vh-var(--title-bar)-48px)] flex-col">
        <header className="flex items-start gap-3.5 px-6 pt-5 pb-4">
          <span className="grid size-10 shrink-0 place-items-center rounded-m bg-accent-soft text-accent-strong">
            <Bot aria-hidden className="size-5" />
          </span>
          <div className="min-w-0 flex-1">
            <h2 id={titleId} className="font-semibold font-title text-[18px] leading-tight">
              Auto on new jobs
            </h2>
            <p className="mt-1 text-muted">
              When a teammate submits a job, matching profiles can auto-fill chips using your preset ATS
              threshold.
            </p>
          </div>
          <IconButton
            label="Close auto-fill settings"
            icon={<X />}
            size="s"
            onClick={onClose}
            className="-mr-2"
          />
        </header>
        {shown ? (
          <div className="flex min-h-0 flex-1 flex-col gap-5 overflow-y-auto px-6 pt-1 pb-6">
            <div className="flex flex-wrap gap-1.5">
              {profiles.map((profile) => (
                <ProfileChoice
                  key={profile.id}
                  profile={profile}
                  isShown={profile === shown}
                  onShow={setShownId}
                />
              ))}
            </div>
            <ProfileSettings key={shown.id} profile={shown} />
          </div>
        ) : (
          <EmptyState icon={<UserRound />} title="Create a profile first: its chips are the ones to fill." />
        )}
      </div>
    </ModalDialog>
  );
}

function ProfileChoice(props: { profile: ResumeProfile; isShown: boolean; onShow: (id: string) => void }) {
  const { profile, isShown, onShow } = props;
  const { autoFill, workspace } = useJobs();
  const { clientId, serverUrl } = useStore(workspace);
  const isEnabled = useStore(autoFill, (store) => getProfileAutoFillSettings(store, profile.id).enabled);
  return (
    <Button kind={isShown ? "selected" : "plain"} aria-pressed={isShown} onClick={() => onShow(profile.id)}>
      <span className="flex items-center gap-2">
        <ProfileChipAvatar profile={profile} serverUrl={serverUrl} form="compact" />
        <Clipped className="max-w-64">{labelWithPerson(profile)}</Clipped>
        {!isProfileOwner(profile, clientId) && <Chip>Shared</Chip>}
        {isEnabled && <span role="img" aria-label="Enabled" className="size-2 rounded-full bg-success" />}
      </span>
    </Button>
  );
}

function ProfileSettings({ profile }: { profile: ResumeProfile }) {
  const { autoFill, rows, workspace } = useJobs();
  const settings = getProfileAutoFillSettings(useStore(autoFill), profile.id);
  const { availableTags, availableTechStack } = useStore(rows);
  const orgMembers = useStore(workspace, (state) => state.orgMembers);
  const change = (patch: Partial<ProfileAutoFillSettings>) =>
    autoFill.changeProfileAutoFill(profile.id, patch);
  return (
    <>
      <div className="flex items-center gap-4 rounded-m bg-surface px-4 py-3">
        <div className="min-w-0 flex-1">
          <Clipped className="font-semibold">{labelWithPerson(profile)}</Clipped>
          <p className="text-muted text-s">
            Only runs when a brand-new job arrives — not for jobs already in the table.
          </p>
        </div>
        <Switch
          aria-label={`Auto-fill for ${labelWithPerson(profile)}`}
          checked={settings.enabled}
          onCheckedChange={(enabled) => change({ enabled })}
        />
      </div>
      <div className="flex flex-wrap items-end gap-3">
        <Field label="Search" className="min-w-56 flex-1">
          <TextInput
            value={settings.searchQuery}
            placeholder="Optional text filter on title, company, description…"
            onChange={({ target }) => change({ searchQuery: target.value })}
          />
        </Field>
        <ThresholdField
          value={settings.presetAtsThreshold}
          onChange={(presetAtsThreshold) => change({ presetAtsThreshold })}
        />
      </div>
      <section>
        <h3 className="font-semibold">Match rules</h3>
        <p className="mb-3 text-muted text-s">
          Add Include rules to require matches, or Exclude (NOT) to block jobs with certain tech, tags,
          segments, etc.
        </p>
        <FilterExpressionEditor
          expression={settings.filterExpression}
          // Stored quick filters were made into rules when they were read, and must not outlive them.
          onChange={(filterExpression) => change({ filterExpression, columnFilters: EMPTY_COLUMN_FILTERS })}
          suggestions={{ tags: availableTags, techStack: availableTechStack, orgMembers }}
        />
      </section>
    </>
  );
}
