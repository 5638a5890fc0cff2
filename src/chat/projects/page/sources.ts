import {
  addProjectMaterial,
  deleteProjectMaterial,
  updateProject,
  updateProjectMaterial,
  uploadProjectMaterial,
} from "../../../lib/backend/requests/projects";
import { readFileAsBase64 } from "../../../lib/base64";
import { JOURNAL_ENTRY_TYPES } from "../../../lib/projects";
import type { MaterialRole, ProjectMaterial } from "../../../lib/records/projects";
import { createStore, derive, onChange, patchStore } from "../../../lib/store";
import { ownEntry } from "../../../lib/values";
import { UNKNOWN_FILE_TYPE } from "../../attachments/files";
import { UNREADABLE_FILE } from "../model/files";
import { dayKeyToInstant, journalDayKey, monthOf } from "../model/journal";
import type { Navigation } from "./navigation";
import type { ProjectsState } from "./state";

interface EditedMaterial {
  projectId: string;
  id: string;
  title: string;
  content: string;
  materialRole: MaterialRole;
}

export type Sources = ReturnType<typeof createSources>;

export function createSources(state: ProjectsState, { reloadProjects }: Navigation) {
  const { target, known, place, runProjectAction, loadProjectMaterials } = state;
  const todayKey = journalDayKey(new Date());
  const sourcesView = createStore<"resources" | "day">("resources");
  const journal = createStore({ dayKey: todayKey, ...monthOf(todayKey) });
  const entry = createStore({
    type: JOURNAL_ENTRY_TYPES[0].value,
    materialRole: "source" as MaterialRole,
    title: "",
    content: "",
  });
  const edited = createStore<EditedMaterial | null>(null);
  /** Null while nothing is typed, and the stored instructions are shown. */
  const typedInstructions = createStore<string | null>(null);

  /** For the project that is selected when it begins. */
  const inProject = (action: (projectId: string) => Promise<void>) =>
    runProjectAction(async () => place.get().projectId && action(place.get().projectId));
  const filing = () => ({
    occurredAt: dayKeyToInstant(journal.get().dayKey),
    materialRole: entry.get().materialRole,
  });
  const instructions = derive(
    [typedInstructions, state.project],
    (typed, project) => typed ?? project?.instructions ?? "",
  );

  return {
    todayKey,
    sourcesView,
    journal,
    entry,
    edited,
    instructions,
    typeInstructions: (text: string) => typedInstructions.set(text),
    /** Undefined until they are known. */
    materials: derive([known, place], (lists, { projectId }) =>
      ownEntry(lists.materialsByProjectId, projectId),
    ),
    follow: () =>
      onChange(place, (here, before) => here.projectId !== before.projectId && typedInstructions.set(null)),

    turnMonth(step: 1 | -1): void {
      const { year, month } = journal.get();
      patchStore(journal, monthOf(`${year}-${month + 1}`, step));
    },
    jumpToToday: () => journal.set({ dayKey: todayKey, ...monthOf(todayKey) }),

    saveInstructions: () =>
      inProject(async (projectId) => {
        const saved = instructions.get();
        await updateProject(...target, projectId, { instructions: saved });
        await reloadProjects();
        typedInstructions.set((typed) => (typed === saved ? null : typed));
      }),

    saveEntry: () =>
      inProject(async (projectId) => {
        const { type, title, content } = entry.get();
        if (!content.trim()) return;
        await addProjectMaterial(...target, projectId, { type, title: title.trim(), content, ...filing() });
        if (entry.get().content === content) patchStore(entry, { title: "", content: "" });
        await loadProjectMaterials(projectId);
        await reloadProjects();
      }),

    uploadFile: (file: File) =>
      inProject(async (projectId) => {
        const upload = { fileName: file.name, mimeType: file.type || UNKNOWN_FILE_TYPE, ...filing() };
        const dataBase64 = await readFileAsBase64(file).catch(() =>
          Promise.reject(new Error(UNREADABLE_FILE)),
        );
        await uploadProjectMaterial(...target, projectId, { ...upload, dataBase64 });
        await loadProjectMaterials(projectId);
        await reloadProjects();
      }),

    edit({ id, title, content, contentPreview, materialRole }: ProjectMaterial): void {
      state.showError("");
      const { projectId } = place.get();
      edited.set({
        projectId,
        id,
        title,
        content: content ?? contentPreview,
        materialRole: materialRole || "source",
      });
    },
    closeEditor(): void {
      state.showError("");
      edited.set(null);
    },
    saveChanges: () =>
      runProjectAction(async () => {
        const material = edited.get();
        if (!material?.content.trim()) return;
        const { projectId, id, title, ...changes } = material;
        await updateProjectMaterial(...target, projectId, id, { ...changes, title: title.trim() });
        edited.set(null);
        await loadProjectMaterials(projectId);
      }),

    deleteMaterial: (materialId: string) =>
      inProject(async (projectId) => {
        await deleteProjectMaterial(...target, projectId, materialId);
        await loadProjectMaterials(projectId);
      }),
  };
}
