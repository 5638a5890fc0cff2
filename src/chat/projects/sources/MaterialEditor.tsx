import { Button, Dialog, Field, SelectMenu, TextArea, TextInput, useStore } from "../../../kit";
import { MATERIAL_ROLE_OPTIONS, PROJECT_MAX_TITLE_CHARS } from "../../../lib/projects";
import type { MaterialRole } from "../../../lib/records/projects";
import { DialogError } from "../dialogs/DialogError";
import { useProjectsPage } from "../page/projectsPage";

export function MaterialEditor() {
  const page = useProjectsPage();
  const { sources } = page;
  const edited = useStore(sources.edited, (open) => open?.edited);
  const busy = useStore(page.busy);
  if (!edited) return null;
  const { change } = sources;
  return (
    <Dialog
      open
      keepsOnPress
      title="Edit entry"
      className="w-180"
      onClose={sources.closeEditor}
      onSubmit={sources.saveChanges}
      actions={
        <>
          <Button kind="quiet" onClick={sources.closeEditor}>
            Cancel
          </Button>
          <Button kind="primary" type="submit" disabled={busy}>
            Save changes
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <DialogError />
        <div className="flex flex-wrap gap-3">
          <Field label="Title" className="flex-1 basis-60">
            <TextInput
              data-autofocus
              value={edited.title}
              maxLength={PROJECT_MAX_TITLE_CHARS}
              onChange={(event) => change({ title: event.target.value })}
            />
          </Field>
          <Field label="Role" className="w-58">
            <SelectMenu
              ariaLabel="Role"
              value={edited.materialRole}
              options={MATERIAL_ROLE_OPTIONS}
              onChange={(role) => change({ materialRole: role as MaterialRole })}
            />
          </Field>
        </div>
        <Field label="Content">
          <TextArea
            rows={10}
            value={edited.content}
            onChange={(event) => change({ content: event.target.value })}
            className="max-h-[50vh]"
          />
        </Field>
      </div>
    </Dialog>
  );
}
