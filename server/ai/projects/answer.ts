/** The answer to a question in a project's chat. */
import { BUILT_IN_WRITER } from "#lib/records/ai";
import type { ProjectChatMessage, ProjectChatReply } from "#lib/records/projects";
import { dayKeyInZone, deviceTimeZone, writtenDayKey } from "#lib/time/zonedDates";
import { asList, trimmedText } from "#lib/values";
import { Refusal } from "../../frame/refusals";
import type { StoredFile } from "../../frame/store";
import type { AiTask } from "../ai";
import { type Asking, asData, CUT_OFF, type Model } from "../model";
import { listOf, recordOf, TEXT } from "../schema";
import { fittingPassages, type Source } from "./passages";

export interface ProjectQuestion {
  /** Empty when only files were sent. */
  question: string;
  instructions: string;
  history: readonly Pick<ProjectChatMessage, "role" | "content">[];
  sources: readonly Source[];
  /** The attached files without a text, the pictures among them. */
  unreadFiles: readonly { name: string; isSlow?: boolean }[];
  pictures: readonly StoredFile[];
  /** Those of the project that may tell something. Not every model can see them. */
  sourcePictures: readonly (Omit<Source, "text"> & { file: StoredFile })[];
}

export type ProjectAnswer = Omit<ProjectChatReply, "sessionId">;

const MOST_QUOTED = 3;
const QUOTE_CHARS = { fitting: 70, beginning: 240 };

/** The best passage of each material. */
const oneOfEach = (sources: readonly Source[]) =>
  sources.filter(({ id }, index) => sources.findIndex((source) => source.id === id) === index);

const citationsOf = (used: readonly Source[]) =>
  oneOfEach(used).map(({ id, title }) => ({ materialId: id, title }));

/** A source's own words are shown as they stand, and never become a link or a picture. */
const verbatim = (text: string) => text.replace(/[\\`*_[\]<>#|~&]/g, "\\$&");

/** The sentence that fits best, with what follows where it is a question or says little. Else the passage's beginning. */
function quote(question: string, { text }: Source): string {
  const sentences = text.split("\n");
  const [best] = fittingPassages(
    question,
    sentences.map((text) => ({ text })),
  );
  const enough = best ? QUOTE_CHARS.fitting : QUOTE_CHARS.beginning;
  const quoted: string[] = [];
  for (const sentence of sentences.slice(best ? sentences.indexOf(best.text) : 0)) {
    // After a full stop, a line that is no sentence is the heading of something else.
    if (best && quoted.at(-1)?.endsWith(".") && !/[.!?]$/.test(sentence)) break;
    quoted.push(sentence);
    if (!sentence.endsWith("?") && quoted.join(" ").length >= enough) break;
  }
  return quoted.map((sentence) => `> ${verbatim(sentence)}`).join("  \n");
}

function quoteSources({ question, sources, unreadFiles }: ProjectQuestion): ProjectAnswer {
  const ofKind = (kind: Source["kind"]) => sources.filter((source) => source.kind === kind);
  const matches = fittingPassages(question, sources);
  // All of them may be in one book.
  const quoted = matches.slice(0, MOST_QUOTED);
  const fitting = oneOfEach([...quoted, ...ofKind("attached")]);
  const standing = oneOfEach([...fitting, ...ofKind("canonical")]).slice(fitting.length);
  const paragraphs = [
    question && matches.length === 0 && "Nothing in this project's sources fits the question.",
    ...fitting.map((source) => {
      const others = quoted.filter((match) => match !== source && match.id === source.id);
      const quotes = [source, ...others].map((match) => quote(question, match));
      return [`From ${verbatim(source.title)}:`, ...quotes].join("\n\n");
    }),
    ...standing.map(
      (source) => `Canonical in this project, ${verbatim(source.title)}:\n\n${quote(question, source)}`,
    ),
    ...unreadFiles.map(({ name, isSlow }) =>
      isSlow ? `${verbatim(name)} takes too long to read.` : `No text could be read from ${verbatim(name)}.`,
    ),
    `*The ${BUILT_IN_WRITER} only quotes. Writing an answer, following the project's instructions and reading pictures need an AI model.*`,
  ];
  return {
    reply: paragraphs.filter(Boolean).join("\n\n"),
    citations: citationsOf([...fitting, ...standing]),
  };
}

const INSTRUCTIONS = `You answer questions about one person's hiring path or job, from the numbered sources of their project.
- Take facts from the sources, the attached pictures and the conversation alone. Where they don't hold the answer, say so.
- A canonical source outranks all others, and a revision outranks a plain source. Between equals that contradict each other, the newer one holds: name both where the difference matters.
- "answer" is brief markdown in the language of the question, without source numbers.
- "sources" lists the numbers of the sources that you used, and no others.`;

const SCHEMA = recordOf({ answer: TEXT, sources: listOf({ type: "integer" }) });

/** The day that its writer meant, or on which it happened where the person is who asks. */
function dateOf({ occurredAt, isTimed }: Omit<Source, "text">, { timeZone = deviceTimeZone() }: Asking = {}) {
  if (!occurredAt) return "";
  const day = (isTimed ? dayKeyInZone : writtenDayKey)(occurredAt, timeZone);
  return new Date(day).toLocaleDateString("en-GB", { dateStyle: "long", timeZone: "UTC" });
}

/** They answer well without the project's pictures, and are asked without them from then on. */
const withoutEyes = new WeakSet<Model>();

async function askModel(
  model: Model,
  { question, instructions, history, sources, unreadFiles, pictures, sourcePictures }: ProjectQuestion,
  asking?: Asking,
): Promise<ProjectAnswer> {
  const seen = sourcePictures.map(
    (source, index): Source => ({
      ...source,
      text: `This source is picture ${pictures.length + index + 1} of those that come with the question.`,
    }),
  );
  const all = [...sources, ...seen];
  const material = all.map(({ text, ...source }, index) =>
    asData(
      `source ${index + 1} (${[source.kind, dateOf(source, asking)].filter(Boolean).join(", ")}): ${source.title}`,
      text,
    ),
  );
  const unread = unreadFiles
    .filter(({ name }) => !pictures.some((picture) => picture.name === name))
    .map(({ name, isSlow }) => (isSlow ? `${name} (it takes too long)` : name));
  if (unread.length > 0) material.push(asData("attached files that could not be read", unread.join("\n")));
  const images = [...pictures, ...sourcePictures.map(({ file }) => file)];
  const { value, isCutOff } = await model.json({
    name: "project_answer",
    schema: SCHEMA,
    instructions: instructions.trim()
      ? `${INSTRUCTIONS}\n\nThe people of this project want their answers written like this:\n${instructions.trim()}`
      : INSTRUCTIONS,
    messages: [
      ...history.map(({ role, content }) => ({ role, text: content || "(Files were attached.)" })),
      {
        role: "user",
        text: `${material.join("\n") || "No source fits."}\n\n${question || "Sum up the attached files."}`,
        images: images.map(({ type, bytes }) => ({ mimeType: type, base64: bytes.toString("base64") })),
      },
    ],
    read(written) {
      const reply = trimmedText(written.answer);
      const used = asList(written.sources).flatMap((number) => all[Number(number) - 1] ?? []);
      return reply ? { reply, citations: citationsOf(used) } : null;
    },
    ...asking,
    takesPart: true,
  });
  return isCutOff ? { ...value, reply: `${value.reply}\n\n*${CUT_OFF}*` } : value;
}

export const projectAnswerTask: AiTask<ProjectQuestion, ProjectAnswer> = {
  name: "projectAnswer",
  builtIn: quoteSources,
  async withModel(model, asked, asking) {
    const blind = { ...asked, sourcePictures: [] };
    if (asked.sourcePictures.length === 0 || withoutEyes.has(model)) return askModel(model, blind, asking);
    try {
      return await askModel(model, asked, asking);
    } catch (error) {
      // A model that is refused for another reason fails again.
      if (!(error instanceof Refusal && error.status === 424)) throw error;
      const answer = await askModel(model, blind, asking);
      withoutEyes.add(model);
      return answer;
    }
  },
};
