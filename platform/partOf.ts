import type { EventEmitter } from "node:events";

/** What one of Electron's classes offers beyond its events; we build a part of it, in the shape that its types fix. */
export type PartOf<Class> = Partial<Omit<Class, keyof EventEmitter>>;
