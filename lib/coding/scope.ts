/*
 * Decides whether a reply belongs to the problem at hand or opens a new one. The reply's own word
 * is first brought to one of three scopes, then weighed against the question, the questions that
 * opened the solutions, and the file names. The rules run in a fixed order and the first that
 * applies settles it, so moving one changes the outcome. Nothing is stored between calls.
 */
import { asList, trimmedText } from "../values";
import type { CodingFile, CodingScope, CodingSession, CodingSolution, FollowUpDiff } from "./codingRecords";
import { fileBaseName } from "./paths";
import { activeCodingSolution } from "./session";

interface ScopeFlags {
  hasCodingFiles?: boolean;
  hasFollowUpDiff?: boolean;
  hasActiveSolutions?: boolean;
}

/**
 * Compared after lower-casing and turning spaces into underscores, so new entries must be written
 * that way. A hyphen is not converted: "follow-up" matches nothing here.
 */
const NEW_WORDS = ["new_solution", "new_problem", "new_task"];
const FOLLOW_UP_WORDS = ["follow_up", "followup", "follow_up_solution", "continue", "continue_solution"];

/** What the reply itself says: a new problem, or more on the last one. */
export function normalizeCodingScope(value: unknown, flags: ScopeFlags = {}): CodingScope {
  const word = trimmedText(value).toLowerCase().replace(/\s+/g, "_");
  if (NEW_WORDS.includes(word)) return "new_solution";
  if (FOLLOW_UP_WORDS.includes(word)) return "follow_up";
  // A bare "new" is too vague to leave an active solution for.
  if (word === "new") return flags.hasActiveSolutions ? "follow_up" : "new_solution";
  // An unknown or missing word leaves it to the flags: a diff is enough, files only while a
  // solution is active.
  return flags.hasFollowUpDiff || (flags.hasActiveSolutions && flags.hasCodingFiles) ? "follow_up" : "none";
}

export function replyHasCodingContent(reply: {
  coding_session_scope: unknown;
  coding_files: unknown;
  coding_artifact: unknown;
}): boolean {
  // Asked without flags, so an unknown word counts as "none" and the files or the artifact must
  // speak for the reply.
  return (
    normalizeCodingScope(reply.coding_session_scope) !== "none" ||
    asList(reply.coding_files).length > 0 ||
    trimmedText(reply.coding_artifact) !== ""
  );
}

const FOLLOW_UP_PATTERN =
  /\b(follow[\s-]?up|optimize|improve|refactor|fix|debug|update|change|modify|edge\s+case|make\s+it|time\s+complexity|space\s+complexity|big\s*o|instead\s+of|rather\s+than|unit\s+test|test\s+case|add\s+(a\s+)?test|walk\s+me\s+through\s+your|explain\s+your)\b/i;
const CONTINUATION_PATTERN = /\b(can\s+you|could\s+you|what\s+about|also|now|go\s+deeper)\b/i;
const NEW_PROBLEM_PATTERN =
  /\b((next|another|new|different)\s+problem|switch\s+to|let'?s\s+do\s+another|(second|third|new)\s+question|move\s+on\s+to|(another|different|new)\s+task)\b/i;

/** How alike two questions must be to concern one problem, by what else speaks for it. */
const LIKENESS = { withFollowUpWords: 0.08, withContinuation: 0.3, ofActive: 0.12, ofAny: 0.2 };

function significantWords(text: string): Set<string> {
  // Only runs of four or more Latin letters or digits count, so "LRU" and "get" drop out. A text
  // in another script has no such words; `match` then gives null, which makes an empty set.
  return new Set(text.toLowerCase().match(/[a-z0-9]{4,}/g));
}

function questionSimilarity(a: string, b: string): number {
  const left = significantWords(a);
  const right = significantWords(b);
  // Two texts without such words would otherwise divide 0 by 0.
  if (left.size === 0 || right.size === 0) return 0;
  // Measured against the longer question: five words against four with one in common make 1/5 =
  // 0.2.
  return [...left].filter((word) => right.has(word)).length / Math.max(left.size, right.size);
}

function isFollowUpQuestion(question: string, anchor: string): boolean {
  const similarity = questionSimilarity(question, anchor);
  // With follow-up words, one shared word is enough up to twelve words (1/12 is about 0.083) but
  // not at thirteen. An empty anchor has nothing to compare, so the words alone decide.
  if (FOLLOW_UP_PATTERN.test(question)) return !anchor.trim() || similarity >= LIKENESS.withFollowUpWords;
  return CONTINUATION_PATTERN.test(question) && similarity >= LIKENESS.withContinuation;
}

/**
 * Folders and case do not matter: src/MAIN.py meets solution1-python/main.py.
 */
function sharesFileName(solution: CodingSolution, files: readonly CodingFile[]): boolean {
  const nameOf = (file: CodingFile) => fileBaseName(file.path).toLowerCase();
  const names = new Set(solution.files.map(nameOf));
  return files.some((file) => names.has(nameOf(file)));
}

/** A model's word on the scope is weighed against the question and the files: it often calls a change a new problem. */
export function resolveCodingScope(
  scope: CodingScope,
  session: CodingSession,
  question: string,
  files: readonly CodingFile[],
  followUpDiff: FollowUpDiff | null,
): CodingScope {
  // There is nothing to continue yet, so files open a solution whatever the reply calls itself.
  if (session.solutions.length === 0) return files.length > 0 ? "new_solution" : scope;
  // Stronger than the wording of the question: a diff continues the solution even where the
  // question speaks of a next problem.
  if (followUpDiff || scope === "follow_up") return "follow_up";
  const active = activeCodingSolution(session);
  if (!active) return scope;
  // Has to come before the file names, since a new problem often brings another main.py.
  if (NEW_PROBLEM_PATTERN.test(question)) return "new_solution";

  const likeness = (solution: CodingSolution) => questionSimilarity(question, solution.questionAnchor);
  // One sign is enough. A reply that claims a new solution is also compared with every earlier
  // question, at the stricter 0.2; any other reply continues as soon as it brings a file.
  const continues =
    isFollowUpQuestion(question, active.questionAnchor) ||
    sharesFileName(active, files) ||
    likeness(active) >= LIKENESS.ofActive ||
    (scope === "new_solution"
      ? session.solutions.some((solution) => likeness(solution) >= LIKENESS.ofAny)
      : files.length > 0);
  return continues ? "follow_up" : scope;
}
