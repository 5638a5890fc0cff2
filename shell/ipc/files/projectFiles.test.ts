import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, it } from "vitest";
import { inHome, startApplication } from "../testApplication";

describe("project files", () => {
  const place = (path: string, content = "") => {
    mkdirSync(join(inHome(path), ".."), { recursive: true });
    writeFileSync(inHome(path), content);
  };
  type Tree = Awaited<ReturnType<ReturnType<typeof startApplication>["bridge"]["listProjectTree"]>>["tree"];
  const outline = (tree: Tree): unknown[] =>
    tree.map((node) => (node.kind === "directory" ? [node.name, ...outline(node.children)] : node.name));

  it("lists folders first and leaves out what tools made", async () => {
    for (const path of [
      "p/b.ts",
      "p/a.ts",
      "p/.env",
      "p/.env.example",
      "p/build",
      "p/src/x/y.ts",
      "p/dist/z.js",
    ])
      place(path);
    const { rootPath, tree } = await startApplication().bridge.listProjectTree({
      rootPath: ` ${inHome("p")} `,
    });
    expect(rootPath).toBe(inHome("p"));
    expect(outline(tree)).toEqual([["src", ["x", "y.ts"]], ".env.example", "a.ts", "b.ts", "build"]);
  });

  it("holds depth and number of entries within their limits", async () => {
    place("p/1/2/3/4/5/6/7/8.ts");
    for (let n = 0; n < 60; n += 1) place(`p/f${n}.ts`);
    const { bridge } = startApplication();
    const list = async (limits: object) =>
      outline((await bridge.listProjectTree({ rootPath: inHome("p"), ...limits })).tree);
    expect((await list({}))[0]).toEqual(["1", ["2", ["3", ["4", ["5"]]]]]);
    expect((await list({ maxDepth: 10 }))[0]).toEqual(["1", ["2", ["3", ["4", ["5", ["6", ["7"]]]]]]]);
    expect((await list({ maxEntries: 5 })).length).toBe(46);
  });

  it("reads the beginning of a long file", async () => {
    place("short", "x".repeat(48_000));
    place("long", `${"x".repeat(1023)}é`);
    const { bridge } = startApplication();
    expect(await bridge.readProjectFile({ filePath: inHome("short") })).toMatchObject({ truncated: false });
    expect(await bridge.readProjectFile({ filePath: inHome("long"), maxBytes: 1 })).toEqual({
      path: inHome("long"),
      content: `${"x".repeat(1023)}\uFFFD`,
      truncated: true,
    });
    await expect(bridge.readProjectFile({ filePath: inHome() })).rejects.toThrow("Not a file");
    await expect(bridge.listProjectTree({ rootPath: " " })).rejects.toThrow("Project folder not found");
  });
});
