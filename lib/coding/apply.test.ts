/*
 * Plays replies through the session and checks the scope, slug, path and commit rules that decide
 * where their files end up. Most session tests start from one shared session, `cache`, which holds
 * a single solution with main.py and util.py. That sharing works because applying a reply returns
 * a new session and leaves the old one as it was. The counter `now` goes up with each application,
 * so ids differ although the random part stays the same.
 */
import { expect, test } from "vitest";
import { applyCodingResultToSession, type CodingReply } from "./apply";
import type { CodingScope, CodingSession } from "./codingRecords";
import { fenced } from "./fences";
import { normalizeCodingScope, resolveCodingScope } from "./scope";
import { defaultCommitId, emptyCodingSession, findCodingFile } from "./session";
import { deriveSolutionSlug } from "./slugs";

const file = (path: string, content = "x") => ({ path, language: "", content });

let now = 0;
/**
 * A test names only what matters to it. With the scope "none" and no diff by default, the question
 * and the files decide.
 */
function apply(session: CodingSession, reply: Partial<CodingReply>) {
  const defaults = { codingFiles: [], artifactText: "", question: "", previousActiveFilePath: null };
  return applyCodingResultToSession(
    session,
    { ...defaults, codingSessionScope: "none", followUpDiff: null, ...reply },
    { now: ++now, random: "abcde" },
  );
}

const cache = apply(emptyCodingSession(), {
  question: "Implement an LRU cache with get and put operations",
  codingFiles: [file("main.py", "one"), file("util.py")],
}).session;

test.each([
  ["New Task", {}, "new_solution"],
  ["new", { hasActiveSolutions: true }, "follow_up"],
  ["follow up", {}, "follow_up"],
  ["follow-up", {}, "none"],
  [7, { hasActiveSolutions: true, hasCodingFiles: true }, "follow_up"],
])("the scope %j with %j is %s", (word, flags, scope) => {
  expect(normalizeCodingScope(word, flags)).toBe(scope);
});

// The question behind `cache` has four words that count: implement, cache, with, operations. "Can
// you optimize the cache eviction?" shares one of them, 1/4 = 0.25, while "operation" is not
// "operations" and scores 0. "Next problem" wins even over a file name that is shared.
test.each<[string, CodingScope, string[], CodingScope]>([
  ["Can you optimize the cache eviction?", "new_solution", [], "follow_up"],
  ["Can you optimize the put operation?", "none", [], "none"],
  ["What about thread safety for the cache?", "none", [], "follow_up"],
  ["Let's move on to the next problem with a cache", "none", ["main.py"], "new_solution"],
  ["Reverse a list", "new_solution", ["src/MAIN.py"], "follow_up"],
  ["Reverse a list", "new_solution", ["list.py"], "new_solution"],
  ["Reverse a list", "none", ["list.py"], "follow_up"],
])("%j, called %s, with %j is %s", (question, scope, paths, resolved) => {
  const files = paths.map((path) => file(path));
  expect(resolveCodingScope(scope, cache, question, files, null)).toBe(resolved);
});

test.each([
  ["Write a function to compute Fibonacci numbers", "fibonacci"],
  ["A Java service on Spring Boot", "springboot"],
  ["Do it in C# please", "dotnet"],
  ["Design a rate limiter service", "design-limiter-service"],
  ["Write a loop", "coding-task"],
])("%j is filed as %s", (question, slug) => {
  expect(deriveSolutionSlug(question, "", [])).toBe(slug);
});

test("two blocks of one name are both kept", () => {
  const artifactText = `${fenced("py:main.py", "a")}\n${fenced("py:main.py", "b")}`;
  // Nothing is open yet, so even a follow-up has to open the first solution.
  const { session } = apply(emptyCodingSession(), { artifactText, codingSessionScope: "follow_up" });
  // Sorted here by character code, where "-" comes before ".", because the session's own order
  // depends on the locale.
  expect(session.solutions[0]?.files.map(({ path }) => path).sort()).toEqual([
    "solution1-python/main-2.py",
    "solution1-python/main.py",
  ]);
});

// The folder stands twice before the incoming path and once before the changed one; both must come
// out as main.py within the solution.
test("a follow-up replaces the files that it brings, and adds a commit", () => {
  const change = {
    path: "solution1-python/main.py",
    language: "py",
    unifiedDiff: "+two",
    before: "",
    after: "",
  };
  const applied = apply(cache, {
    codingFiles: [file("solution1-python/solution1-python/main.py", "two")],
    followUpDiff: { commitMessage: "Evict faster", files: [change] },
  });
  const { files, commitHistory } = applied.session.solutions[0]!;
  expect(files).toMatchObject([{ content: "two", language: "python" }, cache.solutions[0]!.files[1]]);
  expect(commitHistory).toMatchObject([
    { index: 0, message: "Initial · solution1-python" },
    { index: 1, message: "Evict faster", files: [{ path: "main.py" }] },
  ]);
  expect(applied.latestFollowUpCommitId).toBe(defaultCommitId(commitHistory));
  expect(cache.solutions[0]?.files[0]?.content).toBe("one");
});

test("a file is found in its own solution, also when an earlier one has its name", () => {
  const { session } = apply(cache, {
    question: "Next problem: two sum",
    codingFiles: [file("main.py", "sum")],
  });
  // A bare name gives the file of the earliest solution, so only a path with its folder reaches
  // the second main.py.
  const found = (path: string | null) => findCodingFile(session, path)?.content;
  expect(
    ["main.py", "SOLUTION2-two-sum\\Main.py", "./solution2-two-sum/main.py", "no.py"].map(found),
  ).toEqual(["one", "sum", "sum", undefined]);

  const change = { path: "main.py", language: "py", unifiedDiff: "+x", before: "", after: "" };
  const { activeFilePath } = apply(session, {
    codingFiles: [file("main.py")],
    previousActiveFilePath: "solution1-python/util.py",
    followUpDiff: { commitMessage: "Fix", files: [change] },
  });
  // util.py belongs to the first solution and the second is active, so the changed file is shown,
  // with its folder.
  expect(activeFilePath).toBe("solution2-two-sum/main.py");
});
