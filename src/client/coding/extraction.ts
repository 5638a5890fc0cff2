import type { CodingFile, CodingResult, FileChange, FollowUpDiff } from "#lib/coding/codingRecords";
import {
  extractFencedCodeFiles,
  fenced,
  firstGivenText,
  formatFilesAsFences,
  normalizeCodingFiles,
} from "#lib/coding/fences";
import { extensionOf, mergeFilesByPath, normalizeCodePath } from "#lib/coding/paths";
import { asList, asText, isRecord, trimmedText } from "#lib/values";

const MERMAID_OPENER = /```mermaid/i;
const MERMAID_BLOCKS = /```mermaid\s*\n([\s\S]*?)```/gi;
const DESIGN_WORDS = /\b(system\s+design|architecture\s+diagram|high[\s-]?level\s+design)\b/i;
/** Up to here the words around a diagram are its caption, and no document. */
const CAPTION_MAX_CHARS = 40;

const isDesignAnswer = (text: string) => MERMAID_OPENER.test(text) || DESIGN_WORDS.test(text);

function designDocument(text: string, diagrams: readonly string[]): string {
  const prose = text.replace(MERMAID_BLOCKS, "").trim();
  const blocks = diagrams.map((diagram) => fenced("mermaid", diagram));
  if (prose.length > CAPTION_MAX_CHARS) {
    return MERMAID_OPENER.test(prose) ? prose : [prose, ...blocks].join("\n\n");
  }
  if (blocks.length === 1) return `# Architecture\n\n${blocks[0]}`;
  return blocks.length === 0 ? text : "";
}

function splitDesignAnswerIntoFiles(text: string): CodingFile[] {
  if (!isDesignAnswer(text)) return [];
  const diagrams = [...text.matchAll(MERMAID_BLOCKS)].map(([, body]) => trimmedText(body)).filter(Boolean);
  const files = diagrams.map((content, index) => ({
    path: diagrams.length === 1 ? "diagram.mmd" : `diagram-${index + 1}.mmd`,
    language: "mermaid",
    content,
  }));
  const content = designDocument(text, diagrams);
  return content ? [...files, { path: "design.md", language: "markdown", content }] : files;
}

function mergeExtractedFiles(lists: readonly unknown[]): CodingFile[] {
  return mergeFilesByPath(lists.flatMap(normalizeCodingFiles), (path) =>
    normalizeCodePath(path).toLowerCase(),
  );
}

/** The files of a reply, in whichever shape they came. Of one path, the listed file beats the one in a text. */
export function extractCodingResult(reply: {
  coding_files?: unknown;
  coding_artifact?: unknown;
  reply_message?: unknown;
}): CodingResult {
  const artifact = trimmedText(reply.coding_artifact);
  const texts = [artifact, trimmedText(reply.reply_message)].filter(Boolean);
  const named = mergeExtractedFiles([...texts.map(extractFencedCodeFiles), reply.coding_files]);
  const codingFiles = named.length > 0 ? named : splitDesignAnswerIntoFiles(texts.join("\n\n"));
  return { codingFiles, artifactText: artifact || formatFilesAsFences(codingFiles) };
}

/** Whether there is a file with a name, or a diagram. Bullets, and the words "system design", are also spoken. */
export function holdsNamedCode(reply: { coding_files?: unknown; reply_message?: unknown }): boolean {
  const text = trimmedText(reply.reply_message);
  return (
    normalizeCodingFiles(reply.coding_files).length > 0 ||
    extractFencedCodeFiles(text).length > 0 ||
    MERMAID_OPENER.test(text)
  );
}

/** The fenced blocks of an answer, or all of it when it is laid out as a document. Plain speech gives "". */
export function extractCodeOrDesignText(answer: string): string {
  const text = answer.trim();
  const blocks = text.match(/```[\s\S]*?```/g);
  if (blocks) return blocks.join("\n\n");
  return /^(?:#{1,6}\s|\*\*|-\s)/m.test(text) || MERMAID_OPENER.test(text) ? text : "";
}

function readFileChange(entry: Record<string, unknown>): FileChange[] {
  const path = trimmedText(entry.path)
    .replace(/^\.?\//, "")
    .replaceAll("\\", "/");
  const unifiedDiff = firstGivenText(entry.unified_diff, entry.patch) ?? "";
  const before = asText(entry.before);
  const after = asText(entry.after);
  if (!path || (!unifiedDiff.trim() && !before && !after)) return [];
  const language = firstGivenText(entry.language)?.trim() ?? extensionOf(path);
  return [{ path, language, unifiedDiff, before, after }];
}

export function parseFollowUpDiff(value: unknown): FollowUpDiff | null {
  if (!isRecord(value)) return null;
  const message = firstGivenText(value.commit_message, value.message)?.trim();
  const files = asList(value.files).filter(isRecord).flatMap(readFileChange);
  return message || files.length > 0 ? { commitMessage: message || "Follow-up", files } : null;
}
