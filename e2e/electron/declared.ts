import { readFileSync } from "node:fs";

/** What Electron's type file says of a member: on which systems there is one; null for all. */
type Systems = readonly string[] | null;

export interface Declared {
  parent: string | undefined;
  members: Map<string, Systems>;
  events: Map<string, Systems>;
}

const both = (one: Systems, other: Systems | undefined): Systems =>
  one && other ? [...one, ...other] : other === undefined ? one : null;

/** The classes and records of the type file, which a program writes in one shape. */
function readDeclarations(): Map<string, Declared> {
  const declarations = new Map<string, Declared>();
  let current: Declared | undefined;
  let systems: Systems = null;
  for (const line of readFileSync("node_modules/electron/electron.d.ts", "utf8").split("\n")) {
    const [, name, parent] = line.match(/^ {2}(?:class|interface) (\w+)(?: extends (\w+))?/) ?? [];
    if (name) {
      current = { parent, members: new Map(), events: new Map() };
      declarations.set(name, current);
    }
    if (line === "    /**") systems = null;
    systems = line.match(/^ {5}\* @platform (.+)/)?.[1].split(",") ?? systems;
    const [, member] = line.match(/^ {4}(?:static |readonly )*(\w+)[?(:<]/) ?? [];
    if (!current || !member) continue;
    current.members.set(member, both(systems, current.members.get(member)));
    const [, event] = line.match(/^ {4}on\(event: '([^']+)'/) ?? [];
    if (event) current.events.set(event, both(systems, current.events.get(event)));
    systems = null;
  }
  return declarations;
}

const declarations = readDeclarations();

/** What is said of it, there or by what it extends; undefined when nothing is. */
export function findDeclared(
  kind: "members" | "events",
  className: string | undefined,
  name: string,
): Systems | undefined {
  for (let found = declarations.get(className ?? ""); found; found = declarations.get(found.parent ?? "")) {
    const systems = found[kind].get(name);
    if (systems !== undefined) return systems;
  }
  return undefined;
}
