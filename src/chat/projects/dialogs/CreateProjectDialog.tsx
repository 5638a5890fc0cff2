import { Plus } from "lucide-react";
import { Button, Dialog, Field, isEnter, SelectMenu, TextInput, useAppTimeZone, useStore } from "#kit";
import { PROJECT_MAX_TITLE_CHARS } from "#lib/projects";
import { patchStore } from "#lib/store";
import { ProjectIconGrid } from "../icons";
import { captionGroupLabel, profileOptionLabel } from "../model/labels";
import { NO_CAPTION_GROUP } from "../page/projectActions";
import { useProjectsPage } from "../page/projectsPage";
import { DialogError, PROJECT_DIALOG_LAYER } from "./DialogError";

export function CreateProjectDialog() {
  const page = useProjectsPage();
  const { actions } = page;
  const { isOpen, name, icon, profileId, captionGroupId } = useStore(actions.form);
  const captionGroups = useStore(actions.captionGroups);
  const profiles = useStore(page.inputs.profiles);
  const busy = useStore(page.busy);
  const { timeZone } = useAppTimeZone();
  const isAnchored = captionGroupId !== NO_CAPTION_GROUP;
  const close = () => actions.showCreateDialog(false);
  return (
    <Dialog
      open={isOpen}
      title="Create project"
      zIndexClass={PROJECT_DIALOG_LAYER}
      onClose={close}
      actions={
        <>
          <Button kind="quiet" onClick={close}>
            Cancel
          </Button>
          <Button
            kind="primary"
            icon={<Plus />}
            disabled={busy || !name.trim() || (!isAnchored && !profileId)}
            onClick={actions.create}
          >
            Create project
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <DialogError />
        <Field label="Project name">
          <TextInput
            data-autofocus
            value={name}
            placeholder="Copenhagen Trip"
            maxLength={PROJECT_MAX_TITLE_CHARS}
            onChange={(event) => patchStore(actions.form, { name: event.target.value })}
            // Also while the button is off: the answer says what is missing.
            onKeyDown={(event) => isEnter(event) && !busy && actions.create()}
          />
        </Field>
        <div>
          <p className="mb-1.5 font-[520] text-muted">Icon</p>
          <ProjectIconGrid value={icon} onChange={(icon) => patchStore(actions.form, { icon })} />
        </div>
        <Field
          label="Profile"
          hint={profiles.length === 0 && "There is no profile yet. Create one under Profiles first."}
        >
          <SelectMenu
            ariaLabel="Profile"
            value={profileId}
            disabled={isAnchored}
            options={[
              { value: "", label: "Select a profile…" },
              // One person may have several, which only their short names tell apart.
              ...profiles.map(({ id, name, fullName }) => ({
                value: id,
                label: profileOptionLabel({ id, name, fullName }),
                abbreviation: fullName.trim() && name,
              })),
            ]}
            onChange={(profileId) => patchStore(actions.form, { profileId })}
          />
        </Field>
        <Field label="Hiring path anchor (optional)">
          <SelectMenu
            ariaLabel="Hiring path anchor (optional)"
            value={captionGroupId}
            options={[
              { value: NO_CAPTION_GROUP, label: "No interview anchor" },
              ...captionGroups.map((group) => ({
                value: group.id,
                label: captionGroupLabel(group, timeZone),
                abbreviation: group.profileName,
              })),
            ]}
            onChange={actions.chooseAnchor}
          />
        </Field>
        <p className="text-faint text-xs">
          Projects keep chats and sources together for one profile. Share them with teammates when you are
          ready to collaborate.
        </p>
      </div>
    </Dialog>
  );
}
