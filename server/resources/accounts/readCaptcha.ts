import { GLYPHS } from "./captcha";

/** Reads the picture as a person does, for tests: the drawn points lie near those of the grid. */
export function readCaptcha(svg: string): string {
  const letters = [...svg.matchAll(/transform="[^"]*" d="([^"]*)"/g)].map(([, path]) =>
    path!
      .slice(1)
      .split("M")
      .map((stroke) => stroke.replace(/[\d.-]+/g, (at) => String(Math.abs(Math.round(Number(at) / 4.4)))))
      .map((stroke) => stroke.replaceAll(" ", "").replaceAll("L", " "))
      .join("|"),
  );
  return letters.map((drawn) => Object.keys(GLYPHS).find((letter) => GLYPHS[letter] === drawn)).join("");
}
