import { createId } from "../../../src/lib/ids";
import { JOURNAL_ENTRY_TYPES, MATERIAL_ROLE_OPTIONS } from "../../../src/lib/projects";
import type { MaterialRole, ProjectMaterial } from "../../../src/lib/records/projects";
import { asText, isFiniteNumber, singleSpaced } from "../../../src/lib/values";
import { passagesOf, wordsOf } from "../../ai/projects/passages";
import type { Data } from "../../data";
import { refuse } from "../../frame/refusals";
import type { MemberCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import { readUpload } from "../chat/attachments";
import { MOST_MATERIAL_CHARS, readFileText } from "./fileText";
import { answer, PROJECT, readTitle, requireProject, shortened } from "./records";
import { projectFileId, type StoredMaterial } from "./tables";

const PREVIEW_CHARS = 400;
const MADE_TITLE_CHARS = 60;
const LATEST_INSTANT = Date.UTC(9999, 0);
const UNREAD_FILE =
  "This file is kept, but no text could be read from it. Edit this entry to say what it holds.";

export function putMaterial(data: Data, material: StoredMaterial): StoredMaterial {
  const { projectId, id, title, content, isUnread } = material;
  const passages = isUnread ? [] : passagesOf(content);
  data.projectPassages.remove(projectId, id);
  data.projectPassages.add(
    projectId,
    passages.map((text) => ({ id, title, text, words: wordsOf(`${title}\n${text}`) })),
  );
  return data.projectMaterials.put(material);
}

export function removeMaterial({ data, files }: Server, { projectId, id }: StoredMaterial): void {
  data.projectPassages.remove(projectId, id);
  data.projectMaterials.remove({ projectId, id });
  files.remove(projectFileId(projectId, id));
}

/** Always with the whole content: the editor saves what it was given. */
function describeMaterial({ projectId, isEdited, isUnread, ...material }: StoredMaterial): ProjectMaterial {
  return { ...material, contentPreview: shortened(material.content.trim(), PREVIEW_CHARS) };
}

function readRole(value: unknown, otherwise: MaterialRole): MaterialRole {
  const role = MATERIAL_ROLE_OPTIONS.find((option) => option.value === (value ?? otherwise));
  if (!role) throw refuse(400, "Choose source, revision or canonical.");
  return role.value;
}

function readContent(value: unknown): string {
  const content = asText(value);
  if (!content.trim()) throw refuse(400, "Write something first.");
  if (content.length > MOST_MATERIAL_CHARS) throw refuse(413, "This text is too long for one entry.");
  return content;
}

const titleFrom = (content: string) =>
  shortened(singleSpaced(content.trim().split("\n", 1)[0]), MADE_TITLE_CHARS);

export function materialRoutes(server: Server): void {
  const { routes, data, files, write, now } = server;
  const MATERIALS = `${PROJECT}/materials` as const;

  const newEntry = (call: MemberCall) => {
    const { occurredAt, materialRole } = call.body;
    return {
      projectId: requireProject(data, call).id,
      id: createId(),
      materialRole: readRole(materialRole, "source"),
      occurredAt:
        isFiniteNumber(occurredAt) && Math.abs(occurredAt) < LATEST_INSTANT ? occurredAt : undefined,
      createdAt: now(),
    };
  };
  const findMaterial = (call: MemberCall) => {
    const projectId = requireProject(data, call).id;
    const material = data.projectMaterials.find({ projectId, id: call.params.materialId });
    if (!material) throw refuse(404, "This entry is no longer there.");
    return material;
  };
  const save = (material: StoredMaterial) =>
    answer({ material: describeMaterial(putMaterial(data, material)) });

  // The newest first: entries of one day have the same time, and the window keeps their order.
  routes.member(`GET ${MATERIALS}`, (call) => {
    const projectId = requireProject(data, call).id;
    return answer({
      materials: data.projectMaterials.list({ projectId }, { descending: true }).map(describeMaterial),
    });
  });

  routes.member(
    `POST ${MATERIALS}`,
    (call) => {
      const entry = newEntry(call);
      const type = JOURNAL_ENTRY_TYPES.find(({ value }) => value === call.body.type)?.value;
      if (!type) throw refuse(400, "Choose one of the kinds of journal entries.");
      const content = readContent(call.body.content);
      return save({ ...entry, type, title: readTitle(call.body.title) || titleFrom(content), content });
    },
    { large: true },
  );

  routes.member(
    `POST ${MATERIALS}/upload`,
    async (call) => {
      const entry = newEntry(call);
      const file = readUpload(call.body);
      const text = await readFileText(file, call.member.clientId);
      const type =
        file.type === "application/pdf" ? "pdf" : file.type.startsWith("image/") ? "image" : "file";
      return write(() => {
        files.put(projectFileId(requireProject(data, call).id, entry.id), file);
        return save({
          ...entry,
          type,
          title: file.name,
          content: text || UNREAD_FILE,
          ...(!text && { isUnread: true }),
        });
      });
    },
    { large: true, waits: true },
  );

  routes.member(
    `PATCH ${MATERIALS}/:materialId`,
    (call) => {
      const material = findMaterial(call);
      const content = readContent(call.body.content ?? material.content);
      const title = readTitle(call.body.title ?? material.title) || titleFrom(content);
      const isRewritten = content !== material.content;
      return save({
        ...material,
        title,
        content,
        materialRole: readRole(call.body.materialRole, material.materialRole),
        ...(isRewritten && { isUnread: undefined }),
        ...((isRewritten || title !== material.title) && { isEdited: true }),
      });
    },
    { large: true },
  );

  routes.member(`DELETE ${MATERIALS}/:materialId`, (call) => {
    const project = requireProject(data, call);
    const material = findMaterial(call);
    removeMaterial(server, material);
    if (material.sourceRef) {
      data.projects.put({ ...project, deletedMaterialIds: [...project.deletedMaterialIds, material.id] });
    }
    return answer();
  });
}
