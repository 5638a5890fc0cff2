import { sendAcrossBreaks } from "#client/backend/retry";
import { readFileAsBase64 } from "#client/base64";
import { dataIn, returned } from "#client/chat/envelope";
import { type Draft, openDraft } from "#client/drafts";
import type { MaterialText } from "#lib/api/projects";
import { apiErrorStatus } from "#lib/backend/errors";
import { createId } from "#lib/ids";
import { JOURNAL_ENTRY_TYPES } from "#lib/projects";
import type { MaterialRole } from "#lib/records/projects";
import { createStore, derive, patchStore } from "#lib/store";
import { localDayKey } from "#lib/time/zonedDates";
import { isSame, ownEntry } from "#lib/values";
import { UNKNOWN_FILE_TYPE } from "../../attachments/files";
import { UNREADABLE_FILE } from "../model/files";
import { dayKeyToInstant, monthOf } from "../model/journal";
import type { Navigation } from "./navigation";
import type { ProjectsState } from "./projectsPageState";

interface EditedMaterial {
  projectId: string;
  id: string;
  draft: Draft<MaterialText>;
}

export type Sources = ReturnType<typeof createSources>;

export function createSources(state: ProjectsState, { reloadProjects }: Navigation) {
  const { ask, known, place, runProjectAction, loadProjectMaterials } = state;
  const { sendEdit } = state.inputs;
  const todayKey = localDayKey(new Date());
  const sourcesView = createStore<"resources" | "day">("resources");
  const journal = createStore({ dayKey: todayKey, ...monthOf(todayKey) });
  const entry = state.draftHere("project-entry", () => ({ title: "", content: "" }));
  /** The one that is being saved. Its fields are off: whoever typed on would store what is there a second time. */
  const sentEntry = createStore<object | null>(null);
  /** They stay for the next entry. */
  const entryKind = createStore({
    type: JOURNAL_ENTRY_TYPES[0]!.value,
    materialRole: "source" as MaterialRole,
  });
  /** The name of the file that is on its way, which may take minutes. */
  const uploading = createStore("");
  const edited = createStore<EditedMaterial | null>(null);
  const instructions = state.draftHere("project-instructions", (project) => ({
    instructions: project?.instructions ?? "",
  }));

  async function findMaterial(projectId: string, materialId: string) {
    try {
      const address = "GET /api/projects/:projectId/materials/:materialId";
      return (await dataIn(ask(address, { projectId, materialId }))).material;
    } catch (error) {
      if (apiErrorStatus(error) !== 404) throw error;
      // Not every server answers for one alone.
      const { materials } = await dataIn(ask("GET /api/projects/:projectId/materials", { projectId }));
      return materials?.find(({ id }) => id === materialId);
    }
  }

  /** For the project that is selected when it begins. */
  const inProject = (action: (projectId: string) => Promise<void>, failure?: string) =>
    runProjectAction(async () => place.get().projectId && action(place.get().projectId), failure);
  const filing = () => ({
    occurredAt: dayKeyToInstant(journal.get().dayKey),
    materialRole: entryKind.get().materialRole,
  });

  return {
    todayKey,
    sourcesView,
    journal,
    entry,
    sentEntry,
    entryKind,
    uploading,
    edited,
    instructions,
    /** Undefined until they are known. */
    materials: derive([known, place], (lists, { projectId }) =>
      ownEntry(lists.materialsByProjectId, projectId),
    ),

    turnMonth(step: 1 | -1): void {
      const { year, month } = journal.get();
      patchStore(journal, monthOf(`${year}-${month + 1}`, step));
    },
    jumpToToday: () => journal.set({ dayKey: todayKey, ...monthOf(todayKey) }),

    saveInstructions: () =>
      inProject(async (projectId) => {
        const draft = instructions.get();
        const [edited, base] = [draft.get(), draft.base()];
        if (isSame(edited, base)) return;
        await sendEdit((replace) =>
          ask("PATCH /api/projects/:projectId", { projectId, body: { ...edited, base, replace } }),
        );
        draft.end(edited);
        await reloadProjects();
      }),

    saveEntry: () =>
      inProject(async (projectId) => {
        const draft = entry.get();
        const written = draft.get();
        const { title, content } = written;
        if (!content.trim()) return;
        const { type } = entryKind.get();
        const body = { type, title: title.trim() || undefined, content, ...filing() };
        // Its kind and its day are chosen beside the draft. Another choice is another entry.
        const chosen = [type, body.materialRole, journal.get().dayKey];
        const add = async (id: string) => {
          const sent = { projectId, body, requestKey: [id, ...chosen].join(" ") };
          const { material } = await dataIn(ask("POST /api/projects/:projectId/materials", sent));
          return returned(material, "Add material succeeded but no material was returned.");
        };
        sentEntry.set(draft);
        try {
          const newId = createId();
          const sentId = draft.sentAs(newId);
          const added = await add(sentId);
          // The answer may be about what was sent before a quit. Who has removed that since wants an entry all the same.
          if (sentId !== newId && !(await findMaterial(projectId, added.id))) await add(newId);
          if (draft.get() === written) draft.end();
        } finally {
          sentEntry.set(null);
        }
        await loadProjectMaterials(projectId);
        await reloadProjects();
      }),

    uploadFile: (file: File) =>
      inProject(async (projectId) => {
        const upload = { fileName: file.name, mimeType: file.type || UNKNOWN_FILE_TYPE, ...filing() };
        uploading.set(file.name);
        const dataBase64 = await readFileAsBase64(file).catch(() =>
          Promise.reject(new Error(UNREADABLE_FILE)),
        );
        const body = { ...upload, dataBase64 };
        const address = "POST /api/projects/:projectId/materials/upload";
        const added = await sendAcrossBreaks(() => dataIn(ask(address, { projectId, body })), {
          hasFile: true,
        });
        returned(added.material, "Upload succeeded but no material was returned.");
        await loadProjectMaterials(projectId);
        await reloadProjects();
      }, `“${file.name}” was not uploaded.`).finally(() => uploading.set("")),

    /** With the text as it is now. The list has only its beginning, which must not replace the whole. */
    edit: (materialId: string) =>
      inProject(async (projectId) => {
        const material = await findMaterial(projectId, materialId);
        const { title, content, materialRole } = returned(material, "This entry is no longer there.");
        const text = { title, content: returned(content, "Its text is missing."), materialRole };
        if (place.get().projectId === projectId)
          edited.set({ projectId, id: materialId, draft: openDraft(`project-source ${materialId}`, text) });
      }),
    /** The draft stays, and is there when the entry is edited again. */
    closeEditor(): void {
      state.showError("");
      edited.set(null);
    },
    saveChanges: () =>
      runProjectAction(async () => {
        const open = edited.get();
        if (!open?.draft.get().content.trim()) return;
        const { projectId, id: materialId, draft } = open;
        const written = draft.get();
        const text = { ...written, title: written.title.trim(), base: draft.base() };
        const saved = await sendEdit((replace) =>
          dataIn(
            ask("PATCH /api/projects/:projectId/materials/:materialId", {
              projectId,
              materialId,
              body: { ...text, replace },
            }),
          ),
        );
        returned(saved.material, "Update material succeeded but no material was returned.");
        // Whoever has typed on meanwhile keeps the editor, and whoever opened another entry too.
        const isDone = draft.get() === written;
        draft.end(written);
        edited.set((now) => (now === open && isDone ? null : now));
        await loadProjectMaterials(projectId);
      }),

    deleteMaterial: (materialId: string) =>
      inProject(async (projectId) => {
        await ask("DELETE /api/projects/:projectId/materials/:materialId", { projectId, materialId });
        await loadProjectMaterials(projectId);
      }),
  };
}
