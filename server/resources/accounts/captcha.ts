import { randomInt, randomUUID } from "node:crypto";
import { trimmedText } from "#lib/values";
import { refuse } from "../../frame/refusals";

const LENGTH = 5;
const LIFETIME_MS = 10 * 60 * 1000;
/** The form keeps its picture after a mistyped password, so one challenge must bear a few tries. */
const TRIES = 5;
/** More than people ever open at once; the oldest go first. */
const MOST_OPEN = 10_000;

/** Strokes on a grid of 5 by 7; each pair of digits is a point. No character that reads as another. */
export const GLYPHS: Record<string, string> = {
  A: "06 20 46|14 34",
  C: "41 30 10 01 05 16 36 45",
  E: "40 00 06 46|03 33",
  F: "40 00 06|03 33",
  H: "00 06|40 46|03 43",
  K: "00 06|40 03 46",
  L: "00 06 46",
  M: "06 00 23 40 46",
  N: "06 00 46 40",
  P: "06 00 30 41 42 33 03",
  R: "06 00 30 41 42 33 03|23 46",
  T: "00 40|20 26",
  U: "00 05 16 36 45 40",
  W: "00 16 23 36 40",
  X: "00 46|40 06",
  Y: "00 23 40|23 26",
  3: "00 40 23 33 44 45 36 16 05",
  4: "36 30 04 44",
  7: "00 40 16",
  9: "41 32 12 01 10 30 41 26",
};
const CHARACTERS = Object.keys(GLYPHS);

export interface Captchas {
  create(): { captchaId: string; imageSvg: string; expiresAt: number };
  /** Refuses a wrong answer; a right one stands until `spend`. */
  check(answer: { captchaId?: unknown; captchaAnswer?: unknown }): void;
  /** What it guarded has succeeded. */
  spend(answer: { captchaId?: unknown }): void;
}

export function openCaptchas(now: () => number): Captchas {
  const open = new Map<string, { text: string; expiresAt: number; tries: number }>();

  return {
    create() {
      const text = Array.from({ length: LENGTH }, () => CHARACTERS[randomInt(CHARACTERS.length)]).join("");
      const captchaId = randomUUID();
      const expiresAt = now() + LIFETIME_MS;
      open.set(captchaId, { text, expiresAt, tries: 0 });
      if (open.size > MOST_OPEN) open.delete(open.keys().next().value ?? "");
      return { captchaId, imageSvg: drawCaptcha(text), expiresAt };
    },
    check({ captchaId, captchaAnswer }) {
      const challenge = open.get(trimmedText(captchaId));
      if (!challenge || challenge.expiresAt <= now() || challenge.tries >= TRIES) {
        throw refuse(400, "The security check has expired. Refresh it and try again.");
      }
      challenge.tries += 1;
      if (trimmedText(captchaAnswer).toUpperCase() !== challenge.text) {
        throw refuse(400, "The characters do not match the security check. Try again.");
      }
    },
    spend: ({ captchaId }) => void open.delete(trimmedText(captchaId)),
  };
}

const jitter = (reach: number) => randomInt(-100, 101) * (reach / 100);

/** 168 by 52, as the form shows it. */
function drawCaptcha(text: string): string {
  const letters = [...text].map((character, index) => {
    const strokes = GLYPHS[character]!.split("|").map((stroke) => {
      const points = stroke.split(" ").map(([x, y]) => [Number(x) + jitter(0.25), Number(y) + jitter(0.25)]);
      return `M${points.map(([x, y]) => `${(x! * 4.4).toFixed(1)} ${(y! * 4.4).toFixed(1)}`).join("L")}`;
    });
    const place = `translate(${16 + index * 30 + jitter(3)} ${13 + jitter(5)}) rotate(${jitter(14)} 9 13)`;
    return `<path transform="${place}" d="${strokes.join("")}"/>`;
  });
  const scratches = Array.from({ length: 3 }, () => {
    const heights = Array.from({ length: 3 }, () => randomInt(4, 48));
    return `<path opacity=".45" stroke-width="1.2" d="M0 ${heights[0]}Q84 ${heights[1]} 168 ${heights[2]}"/>`;
  });
  return [
    '<svg xmlns="http://www.w3.org/2000/svg" width="168" height="52" viewBox="0 0 168 52">',
    '<rect width="168" height="52" fill="#eef2f7"/>',
    '<g fill="none" stroke="#1e293b" stroke-width="2.6" stroke-linecap="round" stroke-linejoin="round">',
    ...letters,
    ...scratches,
    "</g></svg>",
  ].join("");
}
