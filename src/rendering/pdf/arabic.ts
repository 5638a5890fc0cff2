/**
 * Arabic letters take the form that their neighbours give them. The PDF library draws signs one by one, so each form is
 * drawn by the code that it has of its own.
 */

/** The forms of a letter, or of lam with an alef: alone, at the end, at the start and in the middle of a word. */
const FORMS = new Map<string, string[]>();
for (const [first, last] of [
  [0xfe80, 0xfefc],
  [0xfb50, 0xfbb1],
  [0xfbd3, 0xfbe9],
  [0xfbfc, 0xfbff],
]) {
  for (let code = first; code! <= last!; code!++) {
    const form = String.fromCharCode(code!);
    const letter = form.normalize("NFKC");
    FORMS.set(letter, [...(FORMS.get(letter) ?? []), form]);
  }
}

/** They lengthen a word, or join its letters without being seen. */
const JOINERS = ["\u0640", "\u200d"];

/**
 * "لا" is drawn as one sign. This one, which nobody sees, stands before it for the lam: programs that turn lines round would
 * read two letters of one sign in the wrong order.
 */
export const UNSEEN_LAM = "\ufeff";

/** The letter that a drawn form stands for. */
export const plainLetter = (form: string) =>
  form === UNSEEN_LAM ? "ل" : (form.normalize("NFKC").at(-1) ?? form);

/** A letter with its vowel signs, which nothing else depends on. */
const LETTERS = /(?:ل\p{Mn}*[اآأإ]|.)\p{Mn}*/gsu;

export function withArabicForms(text: string): string {
  const letters = (text.match(LETTERS) ?? []).map((written) => {
    const letter = written.replace(/\p{Mn}/gu, "");
    const forms = FORMS.get(letter) ?? [];
    const isJoiner = JOINERS.includes(letter);
    const signs = written.match(/\p{Mn}/gu)?.join("") ?? "";
    return {
      written,
      signs,
      forms,
      joinsNext: isJoiner || forms.length > 2,
      joinsLast: isJoiner || forms.length > 1,
    };
  });
  return letters
    .map(({ written, signs, forms, joinsNext, joinsLast }, index) => {
      const isJoinedToLast = joinsLast && letters[index - 1]?.joinsNext;
      const isJoinedToNext = joinsNext && letters[index + 1]?.joinsLast;
      const form = forms[Number(isJoinedToLast ?? false) + 2 * Number(isJoinedToNext ?? false)];
      if (!form) return written;
      return (form.normalize("NFKC").length > 1 ? UNSEEN_LAM : "") + form + signs;
    })
    .join("");
}
