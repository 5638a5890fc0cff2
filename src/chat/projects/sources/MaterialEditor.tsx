/*
 * Edits a material's title, role and content in a dialog that is open as long as sources.edited
 * holds something. Each change goes straight into the draft store, so the fields hold no state of
 * their own, and saving needs no values passed from here. Saving runs through the dialog's submit,
 * while closing and cancelling differ in what becomes of the draft.
 */
import type { Draft } from "#client/drafts";
import { Button, Dialog, Field, SelectMenu, TextArea, TextInput, useStore } from "#kit";
import type { MaterialText } from "#lib/api/projects";
import { MATERIAL_ROLE_OPTIONS, PROJECT_MAX_TITLE_CHARS } from "#lib/projects";
import type { MaterialRole } from "#lib/records/projects";
import { patchStore } from "#lib/store";
import { DialogError } from "../dialogs/DialogError";
import { useProjectsPage } from "../page/projectsPage";

export function MaterialEditor() {
  const edited = useStore(useProjectsPage().sources.edited);
  // The dialog is a component of its own because its hooks need a draft to subscribe to, and hooks
  // can't be called conditionally. With nothing being edited, it isn't mounted at all.
  return edited && <EditorDialog draft={edited.draft} />;
}

function EditorDialog({ draft }: { draft: Draft<MaterialText> }) {
  const page = useProjectsPage();
  const { sources } = page;
  const { title, content, materialRole } = useStore(draft);
  // Holds back saving only: the fields, Cancel and closing still work while the page is busy.
  const busy = useStore(page.busy);

  // Runs for Cancel alone. The dialog's onClose goes directly to closeEditor and doesn't end the
  // draft, so the two ways out must not be merged without deciding what happens to typed text.
  function discard(): void {
    draft.end();
    sources.closeEditor();
  }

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
          <Button kind="quiet" onClick={discard}>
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
              value={title}
              maxLength={PROJECT_MAX_TITLE_CHARS}
              onChange={(event) => patchStore(draft, { title: event.target.value })}
            />
          </Field>
          <Field label="Role" className="w-58">
            <SelectMenu
              ariaLabel="Role"
              value={materialRole}
              options={MATERIAL_ROLE_OPTIONS}
              onChange={(role) => patchStore(draft, { materialRole: role as MaterialRole })}
            />
          </Field>
        </div>
        <Field label="Content">
          <TextArea
            rows={10}
            value={content}
            onChange={(event) => patchStore(draft, { content: event.target.value })}
            className="max-h-[50vh]"
          />
        </Field>
      </div>
    </Dialog>
  );
}
