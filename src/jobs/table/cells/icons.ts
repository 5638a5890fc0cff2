import { createLucideIcon } from "lucide-react";

/** An icon that stands in every row. It looks as ever, but one path takes the place of up to eight. */
function rowIcon(name: string, line: string) {
  return createLucideIcon({ name, size: 24, node: [["path", { d: line, key: name }]] });
}

export const CircleDashedLine = rowIcon(
  "circle-dashed",
  "M10.1 2.182a10 10 0 0 1 3.8 0M17.609 3.721a10 10 0 0 1 2.69 2.7M21.818 10.1a10 10 0 0 1 0 3.8M20.279 17.609a10 10 0 0 1-2.7 2.69M13.9 21.818a10 10 0 0 1-3.8 0M6.391 20.279a10 10 0 0 1-2.69-2.7M2.182 13.9a10 10 0 0 1 0-3.8M3.721 6.391a10 10 0 0 1 2.7-2.69",
);

export const TrashLine = rowIcon(
  "trash",
  "M10 11v6M14 11v6M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M3 6h18M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2",
);

export const UsersLine = rowIcon(
  "users",
  "M16 21v-2a4 4 0 0 0-4-4H6a4 4 0 0 0-4 4v2M16 3.128a4 4 0 0 1 0 7.744M22 21v-2a4 4 0 0 0-3-3.87M5 7a4 4 0 1 0 8 0a4 4 0 1 0-8 0",
);

export const MaximizeLine = rowIcon("maximize-2", "M15 3h6v6M21 3l-7 7M3 21l7-7M9 21H3v-6");
