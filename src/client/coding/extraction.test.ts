import { describe, expect, test } from "vitest";
import { extractMermaidSource } from "#lib/answers/diagrams";
import { fenced } from "#lib/coding/fences";
import { extractCodeOrDesignText, extractCodingResult, parseFollowUpDiff } from "./extraction";

const filesOf = (reply: Parameters<typeof extractCodingResult>[0]) => extractCodingResult(reply).codingFiles;

describe("the files of a reply", () => {
  test("a list is read under either set of names, once for each path, and no further than 48", () => {
    const coding_files = [
      null,
      { path: "src/App.ts", content: " first " },
      { path: "src/app.ts", content: "second" },
      { path: "blank.py", content: " ", code: "ignored" },
      { file: ".//lib\\a.rs", code: "fn a() {}", lang: " Rust " },
    ];
    expect(filesOf({ coding_files })).toEqual([
      { path: "/lib/a.rs", language: "Rust", content: "fn a() {}" },
      { path: "src/App.ts", language: "typescript", content: "first" },
    ]);
    const many = Array.from({ length: 60 }, (_, index) => ({ path: `${index}.go`, content: "x" }));
    expect(filesOf({ coding_files: many })).toHaveLength(48);
  });

  const list = JSON.stringify({ coding_files: [{ path: "a.py", content: "x" }] });
  test.each([
    [fenced("python:src/main.py", "x"), "src/main.py", "python"],
    [fenced("file:./a.go", "x"), "a.go", "text"],
    [fenced('ts path="x/y.ts"', "x"), "x/y.ts", "ts"],
    [fenced("python", "x = 1\n# file: main.py"), "main.py", "python"],
    [fenced("json", list), "a.py", "python"],
    [`${fenced("json", "{}")}\n${fenced("json", list)}`, "a.py", "python"],
    [list, "a.py", "python"],
  ])("%j names %s", (coding_artifact, path, language) => {
    expect(filesOf({ coding_artifact })).toMatchObject([{ path, language }]);
  });

  test.each([fenced("python", "x"), fenced("c:notes", "x"), fenced("go:a.go", " "), "{ no json"])(
    "%j names none",
    (coding_artifact) => {
      expect(extractCodingResult({ coding_artifact })).toEqual({
        codingFiles: [],
        artifactText: coding_artifact,
      });
    },
  );

  test("the listed file beats the texts' of the same path", () => {
    const files = filesOf({
      coding_artifact: fenced("py:Main.py", "artifact"),
      reply_message: fenced("py:main.py", "spoken"),
      coding_files: [{ path: "MAIN.py", content: "listed" }],
    });
    expect(files.map(({ content }) => content)).toEqual(["listed"]);
  });

  test("a design becomes its diagrams and a document", () => {
    const [a, b] = [fenced("mermaid", "graph A"), fenced("mermaid", "graph B")];
    const prose = "Writes go through a queue, and reads come from a cache.";
    expect(
      filesOf({ reply_message: `${a}\n${prose}\n${b}` }).map(({ path, content }) => [path, content]),
    ).toEqual([
      ["diagram-1.mmd", "graph A"],
      ["diagram-2.mmd", "graph B"],
      ["design.md", `${prose}\n\n${a}\n\n${b}`],
    ]);
    expect(filesOf({ reply_message: `Like so:\n${a}` }).at(-1)?.content).toBe(`# Architecture\n\n${a}`);
    expect(filesOf({ reply_message: `${a}\n${b}` })).toHaveLength(2);
    expect(filesOf({ reply_message: prose })).toEqual([]);
    expect([a, "graph A"].map(extractMermaidSource)).toEqual(["graph A", "graph A"]);
  });

  test("of an answer, only blocks and documents count as code or design", () => {
    const block = fenced("js", "1");
    expect([`Say ${block} here`, "# Plan\nsteps", "Plain words."].map(extractCodeOrDesignText)).toEqual([
      block,
      "# Plan\nsteps",
      "",
    ]);
  });
});

describe("changes", () => {
  test("a follow-up needs a message or a usable file", () => {
    expect(parseFollowUpDiff({ files: [{ path: "a.py" }] })).toBeNull();
    expect(parseFollowUpDiff({ message: " Tidy " })).toEqual({ commitMessage: "Tidy", files: [] });
    expect(parseFollowUpDiff({ files: [{ path: "./src\\a.py", patch: "+x" }] })).toEqual({
      commitMessage: "Follow-up",
      files: [{ path: "src/a.py", language: "py", unifiedDiff: "+x", before: "", after: "" }],
    });
  });
});
