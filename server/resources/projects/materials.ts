import type { Unchecked } from "#lib/api/kinds";
import type { Filing, MaterialText, ProjectMaterialApi } from "#lib/api/projects";
import { createId } from "#lib/ids";
import { JOURNAL_ENTRY_TYPES, MATERIAL_ROLE_OPTIONS } from "#lib/projects";
import type { MaterialRole, ProjectMaterial } from "#lib/records/projects";
import { asRecord, asText, isFiniteNumber, singleSpaced } from "#lib/values";
import { passagesOf, wordsOf } from "../../ai/projects/passages";
import type { Data } from "../../data";
import { type Readers, settleEdits, withSent } from "../../frame/edits";
import { eachOf } from "../../frame/entries";
import { refuse } from "../../frame/refusals";
import type { AccountCall } from "../../frame/routes";
import type { Server } from "../../frame/server";
import { readUpload } from "../chat/attachments";
import { MOST_MATERIAL_CHARS, readFileText } from "./fileText";
import {
  announceProject,
  answer,
  MADE_TITLE_CHARS,
  type ProjectCall,
  readTitle,
  requireProject,
  shortened,
} from "./projectRecords";
import { lightMaterial, projectFileId, type StoredMaterial } from "./projectTables";

type Changing = ProjectCall & Pick<AccountCall, "session">;

const LATEST_INSTANT = Date.UTC(9999, 0);
/** The type of an uploaded picture. */
export const PICTURE = "image";
const UNREAD_PICTURE =
  "An AI model sees this picture when its title fits the question, and always when it is canonical. Edit this entry to say what it shows.";
const UNREAD_FILE = "No text could be read from this file. Edit this entry to say what it holds.";
const SLOW_FILE = "This file takes too long to read. Edit this entry to say what it holds.";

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

export function removeMaterial(
  { data, files }: Server,
  { projectId, id }: Pick<StoredMaterial, "projectId" | "id">,
): void {
  data.projectPassages.remove(projectId, id);
  data.projectMaterials.remove({ projectId, id });
  files.remove(projectFileId(projectId, id));
}

function describeMaterial(material: StoredMaterial): ProjectMaterial {
  return { ...lightMaterial(material), content: material.content };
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

const textReaders: Readers<MaterialText> = { title: readTitle, content: readContent, materialRole: readRole };

const titleFrom = (content: string) =>
  shortened(singleSpaced(content.trim().split("\n", 1)[0]!), MADE_TITLE_CHARS);

export function materialRoutes(server: Server): void {
  const { routes, data, files, write, now } = server;

  const newEntry = (call: ProjectCall & { body: Unchecked<Filing> }) => {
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
  const findMaterial = (call: ProjectCall & { params: { materialId: string } }) => {
    const projectId = requireProject(data, call).id;
    const material = data.projectMaterials.find({ projectId, id: call.params.materialId });
    if (!material) throw refuse(404, "This entry is no longer there.");
    return material;
  };
  const tellOthers = (call: Changing) => announceProject(server, requireProject(data, call), call);
  const save = (call: Changing, material: StoredMaterial) => {
    const saved = putMaterial(data, material);
    tellOthers(call);
    return answer({ material: describeMaterial(saved) });
  };

  routes.member<ProjectMaterialApi>(
    {
      // The newest first: entries of one day have the same time, and the window keeps their order.
      "GET /api/projects/:projectId/materials": (call) => {
        const projectId = requireProject(data, call).id;
        const isShort = call.query.content === "none";
        return answer({
          materials: isShort
            ? [...data.projectMaterials.held(projectId).values()].reverse()
            : eachOf(data.projectMaterials.each({ projectId }, { descending: true }), describeMaterial),
        });
      },

      "GET /api/projects/:projectId/materials/:materialId": (call) =>
        answer({ material: describeMaterial(findMaterial(call)) }),

      "POST /api/projects/:projectId/materials": (call) => {
        const entry = newEntry(call);
        const type = JOURNAL_ENTRY_TYPES.find(({ value }) => value === call.body.type)?.value;
        if (!type) throw refuse(400, "Choose one of the kinds of journal entries.");
        const content = readContent(call.body.content);
        return save(call, {
          ...entry,
          type,
          title: readTitle(call.body.title) || titleFrom(content),
          content,
        });
      },

      "POST /api/projects/:projectId/materials/upload": async (call) => {
        const entry = newEntry(call);
        const file = readUpload(call.body);
        const { text, isSlow } = await readFileText(file, call);
        const type =
          file.type === "application/pdf" ? "pdf" : file.type.startsWith("image/") ? PICTURE : "file";
        return write(() => {
          files.put(projectFileId(requireProject(data, call).id, entry.id), file);
          return save(call, {
            ...entry,
            type,
            title: file.name,
            content: text || (type === PICTURE ? UNREAD_PICTURE : isSlow ? SLOW_FILE : UNREAD_FILE),
            ...(!text && { isUnread: true }),
          });
        });
      },

      "PATCH /api/projects/:projectId/materials/:materialId": (call) => {
        const material = findMaterial(call);
        const { base, replace, ...sent } = call.body;
        const seen = withSent<MaterialText, StoredMaterial>(material, textReaders, asRecord(base));
        const edited = withSent<MaterialText, StoredMaterial>(seen, textReaders, sent);
        const changed = settleEdits({ base: seen, edited }, material, replace);
        const isRewritten = changed.content !== material.content;
        return save(call, {
          ...changed,
          title: changed.title || titleFrom(changed.content),
          ...(isRewritten && { isUnread: undefined, isEdited: true }),
          ...(changed.title !== material.title && { isRetitled: true }),
        });
      },

      "DELETE /api/projects/:projectId/materials/:materialId": (call) => {
        const project = requireProject(data, call);
        const material = findMaterial(call);
        removeMaterial(server, material);
        tellOthers(call);
        if (material.sourceRef) {
          data.projects.put({
            ...project,
            deletedMaterialIds: [...project.deletedMaterialIds, material.id],
          });
        }
        return answer({});
      },
    },
    {
      "GET /api/projects/:projectId/materials": { inTurn: true },
      "POST /api/projects/:projectId/materials": { large: true },
      "POST /api/projects/:projectId/materials/upload": { large: true, waits: true },
      "PATCH /api/projects/:projectId/materials/:materialId": { large: true },
    },
  );
}
