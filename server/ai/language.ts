/** In which language the built-in writer writes: that of the person's lines, which nobody translates. */
import { isLanguageCode, type LanguageCode } from "#lib/languages/languages";

/** Loaded when first needed: its tables take half a second. */
let detector: Promise<typeof import("eld/extrasmall")> | undefined;

/** Of whichever language it is; undefined where that isn't certain. */
async function recognise(text: string): Promise<string | undefined> {
  detector ??= import("eld/extrasmall");
  const { eld } = await detector;
  const found = eld.detect(text);
  return found.isReliable() ? found.language : undefined;
}

const known = (code = ""): LanguageCode | undefined => (isLanguageCode(code) ? code : undefined);
export const languageOf = async (text: string) => known(await recognise(text));

/** "Excel, SAP" and "AutoCAD" are no language. */
const LEAST_WORDS = 5;

/** Undefined where the writer has no sentences in it. Where the lines tell none, that of the posting. */
export async function languageToWriteIn(
  lines: readonly string[],
  posting: string,
): Promise<LanguageCode | undefined> {
  const own = lines.join("\n");
  const isEnough = (own.match(/\p{L}{2,}/gu)?.length ?? 0) >= LEAST_WORDS;
  return known((isEnough ? await recognise(own) : undefined) ?? (await recognise(posting)));
}
