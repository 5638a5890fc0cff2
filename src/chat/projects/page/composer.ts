import { apiErrorMessage } from "#lib/backend/errors";
import { createId } from "#lib/ids";
import { PROJECT_ATTACHMENT_MAX_BYTES, PROJECT_CHAT_MAX_ATTACHMENTS } from "#lib/projects";
import { createStore, patchStore } from "#lib/store";
import { createPreviewUrl } from "../../attachments/files";
import {
  FIRST_PROGRESS,
  guessAttachmentMimeType,
  inlinePreviewKind,
  type PendingProjectAttachment,
  readFileAsBase64WithProgress,
  revokeAttachmentPreviews,
  SHORTEST_READ_MS,
  UNREADABLE_FILE,
} from "../model/files";
import type { ProjectsState } from "./projectsPageState";

const waitMs = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

function pendingOf(file: File): PendingProjectAttachment {
  const named = { fileName: file.name, mimeType: guessAttachmentMimeType(file) };
  const kind = inlinePreviewKind(named);
  const previewUrl = kind && createPreviewUrl(file, kind);
  return {
    ...named,
    id: createId(),
    dataBase64: "",
    size: file.size,
    previewUrl,
    status: "loading",
    progress: FIRST_PROGRESS,
  };
}

export type Composer = ReturnType<typeof createComposer>;

export function createComposer({ draftHere, showError }: ProjectsState) {
  const draft = draftHere("project-chat", () => ({ text: "" }));
  const attachments = createStore<readonly PendingProjectAttachment[]>([]);
  const field: { current: HTMLTextAreaElement | null } = { current: null };

  async function read(file: File, id: string): Promise<void> {
    const update = (fields: Partial<PendingProjectAttachment>) =>
      attachments.set((all) => all.map((one) => (one.id === id ? { ...one, ...fields } : one)));
    try {
      const reading = readFileAsBase64WithProgress(file, (progress) => update({ progress }));
      const [dataBase64] = await Promise.all([reading, waitMs(SHORTEST_READ_MS)]);
      update({ dataBase64, status: "ready", progress: 100 });
    } catch (error) {
      update({ status: "error", progress: 0, error: apiErrorMessage(error, UNREADABLE_FILE) });
    }
  }

  async function attachProjectFiles(offered: readonly File[]): Promise<void> {
    const files = offered.slice(0, Math.max(0, PROJECT_CHAT_MAX_ATTACHMENTS - attachments.get().length));
    const tooLarge = files.find(({ size }) => size > PROJECT_ATTACHMENT_MAX_BYTES);
    if (tooLarge)
      throw new Error(`${tooLarge.name} exceeds the ${PROJECT_ATTACHMENT_MAX_BYTES / 1024 ** 2} MB limit.`);
    const added = files.map(pendingOf);
    attachments.set((all) => [...all, ...added]);
    // The tiles are on the screen before the reading starts.
    await waitMs(0);
    await Promise.all(files.map((file, index) => read(file, added[index]!.id)));
  }

  return {
    draft,
    attachments,
    field,
    write(text: string): void {
      patchStore(draft.get(), { text });
      // Or it would go on speaking of a file that was refused long ago.
      showError("");
    },
    focusSoon: () => void requestAnimationFrame(() => field.current?.focus()),
    attach(files: readonly File[]): Promise<void> {
      showError("");
      return attachProjectFiles(files).catch((error) =>
        showError(apiErrorMessage(error, "Could not attach file.")),
      );
    },
    removeAttachment(position: number): void {
      revokeAttachmentPreviews(attachments.get().slice(position, position + 1));
      attachments.set((all) => all.toSpliced(position, 1));
    },
    /** Files have no draft: they go when another project is selected, and with the page. */
    dropFiles(): void {
      revokeAttachmentPreviews(attachments.get());
      attachments.set([]);
    },
    /** Whoever takes the files releases their previews, or gives them back. */
    takeFiles(): readonly PendingProjectAttachment[] {
      const taken = attachments.get();
      attachments.set([]);
      return taken;
    },
    putBackFiles: (taken: readonly PendingProjectAttachment[]) =>
      attachments.set((all) => [...taken, ...all]),
  };
}
