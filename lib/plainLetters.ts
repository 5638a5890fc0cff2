/** Letters that are no plain one with a mark. */
const OWN_LETTERS: Readonly<Record<string, string>> = {
  ...{ ł: "l", Ł: "L", ø: "o", Ø: "O", đ: "d", Đ: "D", ı: "i" },
  ...{ ß: "ss", æ: "ae", Æ: "AE", œ: "oe", Œ: "OE", þ: "th", Þ: "Th" },
};

/** "Jabłońska" is "Jablonska", as people write her name who have no such keys. */
export const plainLetters = (text: string) =>
  text
    .normalize("NFD")
    .replace(/\p{M}/gu, "")
    .replace(/[^\0-~]/g, (letter) => OWN_LETTERS[letter] ?? letter);

/** For a search: "curacao" finds Curaçao, and "jablonska" Jabłońska. */
export const searchable = (text: string) => plainLetters(text).toLowerCase();
