/** What an answer is drawn from. */

import { writtenDayKey } from "#lib/time/zonedDates";
import { fittingPassages, passagesOf, rankPassages, type Source, wordsOf } from "../../ai/projects/passages";
import type { Data } from "../../data";
import { inPieces } from "../../frame/pieces";
import type { Passage } from "../../frame/search";
import { PICTURE } from "./materials";
import type { StoredMaterial } from "./projectTables";

const MOST_FOUND = 12;
/** So many of the best passages are read closely. */
const MOST_COMPARED = 500;
/** Shared by all canonical materials, and by all attached files; each of them gets one passage at least. */
const MOST_GIVEN = 12;
/** So many of the newest materials are given to a model, whatever fits the question better. */
const LEAST_NEWEST = 4;

/** Of each whole text its share of passages, those that fit the question first. */
export async function sharesOf(question: string, wholes: readonly Source[]): Promise<Source[]> {
  const share = Math.max(1, Math.floor(MOST_GIVEN / wholes.length));
  const shares = await inPieces(wholes, (whole) => {
    const passages = passagesOf(whole.text);
    const fitting = fittingPassages(
      question,
      passages.map((text) => ({ text })),
    );
    const best = new Set([...fitting.map(({ text }) => text), ...passages]);
    return [...best].slice(0, share).map((text) => ({ ...whole, text }));
  });
  return shares.flat();
}

/**
 * Entries are linked by their title. Of several with one title, such as a daily "Stand-up", a revision
 * supersedes a single source that was there before it: the one of its own day, else the newest.
 */
function isSuperseded(
  { projectMaterials }: Data,
  { projectId, id, materialRole, title }: StoredMaterial,
): boolean {
  if (materialRole !== "source") return false;
  return projectMaterials.list({ projectId, materialRole: "revision", title }).some((revision) => {
    const earlier = projectMaterials
      .list({ projectId, materialRole, title }, { descending: true })
      .filter(({ createdAt }) => createdAt <= revision.createdAt);
    const dayOf = ({ occurredAt }: StoredMaterial) => occurredAt && writtenDayKey(occurredAt, "UTC");
    const revised = earlier.find((material) => dayOf(material) === dayOf(revision)) ?? earlier[0];
    return !revision.isUnread && revised?.id === id;
  });
}

/** The words to look up. In older texts the short ones, such as "days", are filed as they are written. */
const filedAs = (question: string) =>
  [...wordsOf(question)].flatMap((word) => (/^[a-z]{3}$/.test(word) ? [word, `${word}s`] : word));

function sourceOf({ id, title, materialRole, occurredAt, sourceRef, content }: StoredMaterial): Source {
  return { id, title, kind: materialRole, occurredAt, isTimed: Boolean(sourceRef), text: content };
}

/** Whole, for every answer draws on each of them. */
export const canonicalSources = ({ projectMaterials }: Data, projectId: string): Source[] =>
  projectMaterials
    .list({ projectId, materialRole: "canonical" })
    .filter(({ isUnread }) => !isUnread)
    .map(sourceOf);

/** The passages of all other materials that fit the question. */
export function findSources(data: Data, projectId: string, question: string): Source[] {
  const { projectMaterials: materials } = data;
  const canonicalIds = [...materials.held(projectId).values()]
    .filter(({ materialRole }) => materialRole === "canonical")
    .map(({ id }) => id);
  const candidates = data.projectPassages.find(projectId, filedAs(question), MOST_COMPARED, canonicalIds);
  // What is written down again every week takes up the room of one.
  const isFirst = ({ text }: Passage, index: number, all: readonly Passage[]) =>
    all.findIndex((other) => other.text === text) === index;
  const hits = rankPassages(question, candidates)
    .map(({ item }) => item)
    .filter(isFirst)
    .slice(0, 2 * MOST_FOUND);
  const ids = new Set(hits.map(({ id }) => id));
  const materialOf = new Map([...ids].map((id) => [id, materials.find({ projectId, id })]));
  const found = hits.flatMap(({ id, text }): Source[] => {
    const material = materialOf.get(id);
    if (!material || isSuperseded(data, material)) return [];
    return [{ ...sourceOf(material), text }];
  });
  return found.slice(0, MOST_FOUND);
}

/**
 * "What's next this week?" has no word in common with its answer, and many with what was written down in other weeks. So a
 * model is given the newest materials, too: a few at least, and more where those that fit leave room for them.
 */
export async function newestSources(
  data: Data,
  projectId: string,
  question: string,
  found: readonly Source[],
): Promise<Source[]> {
  const newest = data.projectMaterials
    .list({ projectId }, { descending: true, limit: MOST_FOUND })
    .filter((material) => !material.isUnread && !isSuperseded(data, material));
  const shares = await sharesOf(question, newest.map(sourceOf));
  return shares
    .filter(({ text }) => !found.some((source) => source.text === text))
    .slice(0, Math.max(LEAST_NEWEST, MOST_FOUND - found.length));
}

/** The pictures that an answer may draw on: the canonical ones, and those whose title fits the question. */
export function findPictures(
  data: Data,
  projectId: string,
  question: string,
  most: number,
): StoredMaterial[] {
  const asked = wordsOf(question);
  const shared = ({ title }: StoredMaterial) =>
    [...wordsOf(title.replace(/\.\w+$/, ""))].filter((word) => asked.has(word)).length;
  const rank = (picture: StoredMaterial) =>
    picture.materialRole === "canonical" ? Number.POSITIVE_INFINITY : shared(picture);
  return data.projectMaterials
    .list({ projectId, type: PICTURE }, { descending: true })
    .filter((picture) => rank(picture) > 0 && !isSuperseded(data, picture))
    .sort((a, b) => (rank(b) === rank(a) ? 0 : rank(b) - rank(a)))
    .slice(0, most);
}
