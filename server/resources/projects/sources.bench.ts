import { samplePosting } from "../../../src/lib/ats/samples";
import { openBenchData } from "../../frame/benchData";
import { putMaterial } from "./materials";
import { findSources } from "./sources";

const WORDS = samplePosting.match(/\p{L}{3,}/gu) ?? [];

/** A server of its own with one project. Most words of the question stand in most of its materials. */
function searchAmong(count: number) {
  const { store, data } = openBenchData();
  for (let index = 0; index < count; index++) {
    const sentence = (start: number) =>
      Array.from(
        { length: 12 },
        (_, place) => WORDS[(index * 31 + start * 13 + place * ((index % 7) + 1)) % WORDS.length],
      ).join(" ");
    const notes = Array.from({ length: 16 }, (_, start) => `Noted: ${sentence(start)}.`).join("\n");
    const content = `The team talked about the release.\n${notes}${index === 3 ? "\nThe allowance is 4,200." : ""}`;
    const materialRole = index < 2 ? "canonical" : "source";
    const entry = { id: `m${index}`, type: "note", title: `Day ${index}`, createdAt: index };
    store.write(() => putMaterial(data, { ...entry, projectId: "project", content, materialRole }));
  }
  return () => {
    const sources = findSources(
      data,
      "project",
      "What did the team say about the allowance and the release?",
    );
    if (!sources.some(({ text }) => text.includes("4,200"))) throw new Error("The passage was not found.");
  };
}

export const baseline = searchAmong(100);
/** Must stay below 3. */
export const passagesAmong1000Materials = searchAmong(1000);
