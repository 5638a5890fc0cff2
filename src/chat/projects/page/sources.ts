import { readFileAsBase64 } from "../../../client/base64";
import { dataIn, returned } from "../../../client/chat/envelope";
import type { MaterialText } from "../../../lib/api/projects";
import { apiErrorStatus } from "../../../lib/backend/errors";
import type { Edits } from "../../../lib/mergeEdits";
import { JOURNAL_ENTRY_TYPES } from "../../../lib/projects";
import type { MaterialRole } from "../../../lib/records/projects";
import { createStore, derive, onChange, patchStore, together } from "../../../lib/store";
import { localDayKey } from "../../../lib/time/zonedDates";
import { ownEntry } from "../../../lib/values";
import { UNKNOWN_FILE_TYPE } from "../../attachments/files";
import { UNREADABLE_FILE } from "../model/files";
import { dayKeyToInstant, monthOf } from "../model/journal";
import { followKeptTexts } from "./keptTexts";
import type { Navigation } from "./navigation";
import type { ProjectsState } from "./projectsPageState";

interface EditedMaterial extends Edits<MaterialText> {
  projectId: string;
  id: string;
}

export type Sources = ReturnType<typeof createSources>;

export function createSources(state: ProjectsState, { reloadProjects }: Navigation) {
  const { ask, known, place, runProjectAction, loadProjectMaterials } = state;
  const { sendEdit } = state.inputs;
  const todayKey = localDayKey(new Date());
  const sourcesView = createStore<"resources" | "day">("resources");
  const journal = createStore({ dayKey: todayKey, ...monthOf(todayKey) });
  const entry = createStore({
    type: JOURNAL_ENTRY_TYPES[0]!.value,
    materialRole: "source" as MaterialRole,
    title: "",
    content: "",
  });
  /** The name of the file that is on its way, which may take minutes. */
  const uploading = createStore("");
  const edited = createStore<EditedMaterial | null>(null);
  /** Null while nothing is typed, and the stored instructions are shown. */
  const typedInstructions = createStore<Edits<string> | null>(null);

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
  const inProject = (action: (projectId: string) => Promise<void>) =>
    runProjectAction(async () => place.get().projectId && action(place.get().projectId));
  const filing = () => ({
    occurredAt: dayKeyToInstant(journal.get().dayKey),
    materialRole: entry.get().materialRole,
  });
  const instructions = derive(
    [typedInstructions, state.project],
    (typed, project) => typed?.edited ?? project?.instructions ?? "",
  );

  return {
    todayKey,
    sourcesView,
    journal,
    entry,
    uploading,
    edited,
    instructions,
    typeInstructions: (edited: string) =>
      typedInstructions.set((typed) => ({
        base: typed?.base ?? state.project.get()?.instructions ?? "",
        edited,
      })),
    /** Undefined until they are known. */
    materials: derive([known, place], (lists, { projectId }) =>
      ownEntry(lists.materialsByProjectId, projectId),
    ),
    follow: () =>
      together(
        onChange(place, (here, before) => here.projectId !== before.projectId && typedInstructions.set(null)),
        followKeptTexts(place, {
          name: "project-entry",
          empty: { title: "", content: "" },
          written: () => ({ title: entry.get().title, content: entry.get().content }),
          giveBack: (texts) => patchStore(entry, texts),
        }),
      ),

    turnMonth(step: 1 | -1): void {
      const { year, month } = journal.get();
      patchStore(journal, monthOf(`${year}-${month + 1}`, step));
    },
    jumpToToday: () => journal.set({ dayKey: todayKey, ...monthOf(todayKey) }),

    saveInstructions: () =>
      inProject(async (projectId) => {
        const typed = typedInstructions.get();
        if (!typed) return;
        const edits = { instructions: typed.edited, base: { instructions: typed.base } };
        await sendEdit((replace) =>
          ask("PATCH /api/projects/:projectId", { projectId, body: { ...edits, replace } }),
        );
        await reloadProjects();
        const isDone = ({ edited }: Edits<string>) => edited === typed.edited;
        // What is typed by now may be for another project.
        if (place.get().projectId !== projectId) return;
        typedInstructions.set((now) => (now && !isDone(now) ? { ...now, base: typed.edited } : null));
      }),

    saveEntry: () =>
      inProject(async (projectId) => {
        const { type, title, content } = entry.get();
        if (!content.trim()) return;
        const body = { type, title: title.trim() || undefined, content, ...filing() };
        const added = await dataIn(ask("POST /api/projects/:projectId/materials", { projectId, body }));
        returned(added.material, "Add material succeeded but no material was returned.");
        if (entry.get().content === content) patchStore(entry, { title: "", content: "" });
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
        const added = await dataIn(ask(address, { projectId, body }));
        returned(added.material, "Upload succeeded but no material was returned.");
        await loadProjectMaterials(projectId);
        await reloadProjects();
      }).finally(() => uploading.set("")),

    /** With the text as it is now. The list has only its beginning, which must not replace the whole. */
    edit: (materialId: string) =>
      inProject(async (projectId) => {
        const material = await findMaterial(projectId, materialId);
        const { title, content, materialRole } = returned(material, "This entry is no longer there.");
        const text = { title, content: returned(content, "Its text is missing."), materialRole };
        if (place.get().projectId === projectId)
          edited.set({ projectId, id: materialId, base: text, edited: text });
      }),
    change: (fields: Partial<MaterialText>) =>
      edited.set((open) => open && { ...open, edited: { ...open.edited, ...fields } }),
    closeEditor(): void {
      state.showError("");
      edited.set(null);
    },
    saveChanges: () =>
      runProjectAction(async () => {
        const open = edited.get();
        if (!open?.edited.content.trim()) return;
        const { projectId, id: materialId, base } = open;
        const text = { ...open.edited, title: open.edited.title.trim(), base };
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
        edited.set((now) => {
          if (now === open) return null;
          return now?.id === materialId ? { ...now, base: open.edited } : now;
        });
        await loadProjectMaterials(projectId);
      }),

    deleteMaterial: (materialId: string) =>
      inProject(async (projectId) => {
        await ask("DELETE /api/projects/:projectId/materials/:materialId", { projectId, materialId });
        await loadProjectMaterials(projectId);
      }),
  };
}
