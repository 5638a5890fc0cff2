import { fromMarkup } from "./dom";

const PAGE = "M14 2H6a2 2 0 0 0-2 2v16a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2V8zM14 2v6h6";
const LOCK_BODY = "M6 11h12a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2v-6a2 2 0 0 1 2-2z";

/** Each one stroke on a square of 24. */
const OUTLINES = {
  move: "M12 2v20M2 12h20M9 5l3-3 3 3M9 19l3 3 3-3M5 9l-3 3 3 3M19 9l3 3-3 3",
  lamp: "M9 15c0-2.5-3-3.5-3-7a6 6 0 0 1 12 0c0 3.5-3 4.5-3 7M9 18h6M10 22h4",
  code: "M16 6l6 6-6 6M8 6l-6 6 6 6",
  textFile: `${PAGE}M8 13h8M8 17h8`,
  codeFile: `${PAGE}M10 12.5 8 15l2 2.5M14 12.5l2 2.5-2 2.5`,
  lightning: "M13 2 4 14h8l-1 8 9-12h-8z",
  scan: "M3 8V5a2 2 0 0 1 2-2h3M16 3h3a2 2 0 0 1 2 2v3M21 16v3a2 2 0 0 1-2 2h-3M8 21H5a2 2 0 0 1-2-2v-3",
  shield: "M12 2l8 3v7c0 5-3.5 8.5-8 10-4.5-1.5-8-5-8-10V5z",
  minus: "M5 12h14",
  plus: "M5 12h14M12 5v14",
  contrast: "M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20zM12 6a6 6 0 0 1 0 12z",
  keyboard:
    "M4 5h16a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zM6 10h.01M10 10h.01M14 10h.01M18 10h.01M8 15h8",
  lock: `${LOCK_BODY}M8 11V7a4 4 0 0 1 8 0v4`,
  openLock: `${LOCK_BODY}M8 11V7a4 4 0 0 1 7.8-1.2`,
  close: "M18 6 6 18M6 6l12 12",
  monitor: "M4 3h16a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM8 21h8M12 17v4",
  microphone: "M9 5a3 3 0 0 1 6 0v6a3 3 0 0 1-6 0zM5 10v1a7 7 0 0 0 14 0v-1M12 18v4",
  folder: "M4 20a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h5l2 3h9a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2z",
  openFolder: "M4 20a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h5l2 3h7a2 2 0 0 1 2 2v2M4 20l3-9h15l-3 9z",
  chevron: "M9 6l6 6-6 6",
};

export type IconName = keyof typeof OUTLINES;

export const icon = (name: IconName) =>
  fromMarkup(
    `<svg class="icon" data-icon="${name}" viewBox="0 0 24 24" aria-hidden="true"><path d="${OUTLINES[name]}"/></svg>`,
  );
