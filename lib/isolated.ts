/**
 * Somebody's own words, for a sentence that tells of them. In Persian or Hebrew they keep their order among themselves, and
 * the English sentence keeps its own, also where it begins with them.
 */
export const isolated = (words = "") =>
  /[\p{scx=Hebrew}\p{scx=Arabic}]/u.test(words) ? `\u2068${words}\u2069` : words;
