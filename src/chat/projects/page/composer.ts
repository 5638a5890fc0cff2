import { apiErrorMessage } from "../../../lib/backend/errors";
import { createId } from "../../../lib/ids";
import { PROJECT_ATTACHMENT_MAX_BYTES, PROJECT_CHAT_MAX_ATTACHMENTS } from "../../../lib/projects";
import { createStore, patchStore, together } from "../../../lib/store";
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
import { followKeptTexts } from "./keptTexts";
import type { ProjectsState } from "./projectsPageState";

export interface Draft {
  text: string;
  attachments: readonly PendingProjectAttachment[];
}

const EMPTY_DRAFT: Draft = { text: "", attachments: [] };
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

export function createComposer({ place, showError }: ProjectsState) {
  const draft = createStore(EMPTY_DRAFT);
  const field: { current: HTMLTextAreaElement | null } = { current: null };

  const changeAttachments = (change: (attachments: Draft["attachments"]) => Draft["attachments"]) =>
    patchStore(draft, { attachments: change(draft.get().attachments) });

  async function read(file: File, id: string): Promise<void> {
    const update = (fields: Partial<PendingProjectAttachment>) =>
      changeAttachments((all) => all.map((one) => (one.id === id ? { ...one, ...fields } : one)));
    try {
      const reading = readFileAsBase64WithProgress(file, (progress) => update({ progress }));
      const [dataBase64] = await Promise.all([reading, waitMs(SHORTEST_READ_MS)]);
      update({ dataBase64, status: "ready", progress: 100 });
    } catch (error) {
      update({ status: "error", progress: 0, error: apiErrorMessage(error, UNREADABLE_FILE) });
    }
  }

  async function attachProjectFiles(offered: readonly File[]): Promise<void> {
    const files = offered.slice(
      0,
      Math.max(0, PROJECT_CHAT_MAX_ATTACHMENTS - draft.get().attachments.length),
    );
    const tooLarge = files.find(({ size }) => size > PROJECT_ATTACHMENT_MAX_BYTES);
    if (tooLarge)
      throw new Error(`${tooLarge.name} exceeds the ${PROJECT_ATTACHMENT_MAX_BYTES / 1024 ** 2} MB limit.`);
    const added = files.map(pendingOf);
    changeAttachments((all) => [...all, ...added]);
    // The tiles are on the screen before the reading starts.
    await waitMs(0);
    await Promise.all(files.map((file, index) => read(file, added[index]!.id)));
  }

  function empty(): void {
    revokeAttachmentPreviews(draft.get().attachments);
    draft.set(EMPTY_DRAFT);
  }

  return {
    draft,
    field,
    empty,
    follow: () =>
      together(
        followKeptTexts(place, {
          name: "project-chat",
          empty: { text: "" },
          written: () => ({ text: draft.get().text }),
          giveBack: (texts) => patchStore(draft, texts),
        }),
        empty,
      ),
    write(text: string): void {
      patchStore(draft, { text });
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
      revokeAttachmentPreviews(draft.get().attachments.slice(position, position + 1));
      changeAttachments((all) => all.toSpliced(position, 1));
    },
    /** Whoever takes the draft releases its previews, or gives it back. */
    take(): Draft {
      const taken = draft.get();
      draft.set(EMPTY_DRAFT);
      return taken;
    },
    /** Before what was written since. */
    putBack: (taken: Draft) =>
      draft.set(({ text, attachments }) => ({
        text: [taken.text, text].filter(Boolean).join("\n\n"),
        attachments: [...taken.attachments, ...attachments],
      })),
  };
}
