import { describe, expect, test } from "vitest";
import { editorStatusLabel, type FileTreeNode, solutionFileTree } from "./codeFiles";
import { formatCopilotAnswerHtml, parseAnswerBlocks } from "./copilotAnswerStructure";
import { extractMermaidSource, findDiagramSource, splitMarkdownMermaidParts } from "./diagrams";
import { changedLines, DIFF_LINE_PREFIXES, type DiffLine, diffLines, parseUnifiedDiff } from "./diffLines";
import { detectSolutionEnvironment } from "./solutionEnvironment";

describe("an answer's structure", () => {
  const paragraphs = (...texts: string[]) => texts.map((text) => ({ type: "paragraph", text }));

  test.each([
    [" \r\n ", []],
    ["One\r\nTwo", paragraphs("One", "Two")],
    ["- a\n• b", [{ type: "bullets", items: ["a", "b"] }]],
    ["3. a\n7) b", [{ type: "numbered", items: ["a", "b"] }]],
    ["1. a\n* b", [{ type: "bullets", items: ["a", "b"] }]],
    ["- 1. a\n- 2. b", [{ type: "bullets", items: ["a", "b"] }]],
    ["1. - a\n2. - b", [{ type: "numbered", items: ["- a", "- b"] }]],
    ["- a\ntext\n- b", paragraphs("a", "text", "b")],
    ["- a\n  \n- b", paragraphs("a", "b")],
    ["100. a\n1.5 b\n-c\n** d", paragraphs("100. a", "1.5 b", "-c", "** d")],
  ])("%j", (text, blocks) => expect(parseAnswerBlocks(text)).toEqual(blocks));

  test("as markup it is escaped, and only a first paragraph leads", () => {
    expect(formatCopilotAnswerHtml("<b>")).toBe(
      '<p class="answer-struct-p answer-struct-lead">&lt;b&gt;</p>',
    );
    const html = formatCopilotAnswerHtml("- <i>\n- b\nAfter");
    expect(html).toMatch(/^<div class="answer-structured"><ul .*&lt;i&gt;/);
    expect(html).not.toContain("lead");
  });
});

describe("diff lines", () => {
  const shown = (lines: DiffLine[]) => lines.map(({ type, text }) => DIFF_LINE_PREFIXES[type] + text);

  test("a unified diff's headers are no changes", () => {
    const diff = "--- a\n+++ b\n@@ -1 +1 @@\n-old\n+new\n same\n\t\nbare";
    expect(shown(parseUnifiedDiff(diff))).toEqual([
      "--- a",
      "+++ b",
      "@@ -1 +1 @@",
      "- old",
      "+ new",
      "  same",
      "  bare",
    ]);
    expect(parseUnifiedDiff(diff, "context")[1].type).toBe("context");
  });

  test.each([
    ["a\nb", "c\nb", ["- a", "+ c", "  b"], ["- a", "+ c"]],
    ["a", "a\na", ["  a", "+ a"], ["+ a"]],
    ["a\nb\nc", "a\nc", ["  a", "- b", "  c"], ["- b", "+ c", "- c"]],
  ])("%j to %j", (before, after, whole, changed) => {
    expect(shown(diffLines(before, after))).toEqual(whole);
    expect(shown(changedLines(before, after))).toEqual(changed);
  });
});

test("diagrams are found in fences that are closed", () => {
  const fenced = "```Mermaid\ngraph TD\n```";
  expect(extractMermaidSource(`\uFEFF${fenced}`)).toBe("graph TD");
  expect(findDiagramSource(`Look:\n${fenced}`)).toBe("graph TD");
  expect(findDiagramSource("A graph of friends")).toBe("");
  const parts = splitMarkdownMermaidParts(`# A\n${fenced}\n\n${fenced}\n\`\`\`mermaid\ngraph LR`);
  expect(parts.map(({ kind }) => kind)).toEqual(["markdown", "diagram", "diagram", "markdown"]);
});

test.each([
  ["two-sum", ["a.go"], "python"],
  ["coding-task", ["a.py"], "generic"],
  ["cache", ["a.py", "b.py", "main.go", "go.mod"], "go"],
  ["cache", ["a.md", "b.py"], "system-design"],
  ["cache", ["a.py", "b.md"], "python"],
  ["cache", ["a.js", "x.SLN"], "dotnet"],
  ["constructor", ["Package.json", "constructor"], "generic"],
])("the solution %s with %j is %s", (slug, paths, environment) => {
  const files = paths.map((path) => ({ path }));
  expect(detectSolutionEnvironment({ slug, folderName: "solution1", files })).toBe(environment);
});

test("a solution's tree has its directories first, and loses no file", () => {
  const files = ["s/b.py", "s/src", "s/src/z.py", "s/src/lib/a.py"].map((path) => ({ path, language: "py" }));
  const paths = (nodes: FileTreeNode[]): string[] =>
    nodes.flatMap((node) => [node.path, ...paths(node.children)]);
  expect(paths(solutionFileTree("s", files))).toEqual([
    "src",
    "src/lib",
    "src/lib/a.py",
    "src/z.py",
    "b.py",
    "src",
  ]);
  expect(editorStatusLabel(files[3])).toBe("Python · lib/a.py");
});
