/**
 * The built-in writer writes few sentences of its own, and those in the language of the person's. It knows six; in any
 * other it says nothing but their own words.
 */

const SMALL_WORDS = {
  en: `a about all an and any are as at be been but by can could did do does for from had has have he her his how if in into is
    it its my no not of on or our out over she so some such than that the their them then there these they this those through
    to up us was we were what when where which while who will with would you your`,
  es: `a al ante aunque bajo como con cuando de del desde donde durante el ella ellos en entre era es esta este esto fue ha han
    hasta la las le les lo los me mi mis muy más ni no nos o para pero por que se según ser si sin sobre son su sus también tras
    un una uno y ya yo`,
  fr: `afin ai au aussi aux avec ayant car ce ces cette chez comme comment dans de depuis des du elle en entre est et eu il ils
    je la le les leur leurs lors ma mais mes mon ne nos notre nous on ou où par pas pendant plus pour qu que qui sa sans se ses
    si son sont sous sur ton tout un une vers vos votre vous y à été être`,
  de: `ab als am an auch auf aus bei beim bin bis das dass dem den der des die dies diese dieser durch ein eine einem einen einer
    eines er es für gegen habe haben hat ich ihr im in ist mein meine mit nach nicht noch oder ohne seit sich sie sind sowie
    und unter vom von vor war waren was wie wir wird wo wurde zu zum zur zwischen über`,
  pt: `a ao aos as até com como da das de do dos durante e ela ele em entre era essa esse esta este eu foi há isso já mais mas
    me meu minha na nas no nos não o onde os ou para pela pelas pelo pelos por que quem se sem ser seu seus sob sobre sou sua
    suas também tem um uma às à é`,
  it: `a ad ai al alla alle anche che chi ci come con cui da dai dal dalla degli dei del della delle di dove durante e ed era gli
    ha ho i il in io l la le lo loro ma mi mia mio ne negli nei nel nella nelle no noi non o per più presso quando questa questo
    se si sono su sua sul sulla suo tra un una uno è`,
};

export type Language = keyof typeof SMALL_WORDS;

const ANOTHER = "another";

/** They share many small words with one of the six, which they would be taken for. */
const LOOKALIKES = [
  // Dutch
  `aan bij dat de een en er het ik in is maar met mijn naar niet of om ook op over te tot uit van voor was we wij zijn`,
  // Romanian
  `a al ale am au ca care ce cu de din după este în la mai nu o pe pentru prin sau se și un unei unui`,
].map((words) => [ANOTHER, new Set(words.split(" "))] as const);

const smallWords = Object.entries(SMALL_WORDS).map(
  ([language, words]) => [language as Language, new Set(words.split(/\s+/))] as const,
);

/** Small in one of the six languages, these say something in another, such as "car" and "die". */
const SAY_SOMETHING = new Set(
  `ante bin car chi come comment con dies die dove era hat mais man me mine plus pour sale sin son sous sur ton tout tras uno
  vers war`.split(/\s+/),
);

/** All that say nothing of a text's subject, in whichever of the six languages it is. */
export const EMPTY_SMALL_WORDS: ReadonlySet<string> = new Set(
  smallWords.flatMap(([, words]) => [...words]).filter((word) => !SAY_SOMETHING.has(word)),
);

const LEAST_SHARE = 1 / 8;

/** Polish and Japanese are known by their letters. English has few such words, "sauté" among them. */
const FOREIGN_SHARE = 1 / 5;

/** The one whose small words the text has most of. */
function recognise(text: string): Language | typeof ANOTHER | undefined {
  const words = text.toLowerCase().match(/\p{L}+/gu) ?? [];
  const counted = [...smallWords, ...LOOKALIKES].map(
    ([language, small]) => [language, words.filter((word) => small.has(word)).length] as const,
  );
  const [language, count] = counted.reduce((most, next) => (next[1] > most[1] ? next : most));
  if (count > 0 && count >= words.length * LEAST_SHARE) return language;
  const foreign = words.filter((word) => /[^a-z]/.test(word)).length;
  return foreign > words.length * FOREIGN_SHARE ? ANOTHER : undefined;
}

const known = (language: ReturnType<typeof recognise>) => (language === ANOTHER ? undefined : language);

export const languageOf = (text: string) => known(recognise(text));

/** That of the person's lines, which nobody translates; where these tell none, that of the posting. */
export const languageToWriteIn = (lines: readonly string[], posting: string) =>
  known(recognise(lines.join("\n")) ?? recognise(posting));

interface OwnSentences {
  /** To whom nobody has named. */
  greeting: string;
  /** Either may be "". */
  opening(title: string, company: string): string;
  /** Before a list of the person's own lines. */
  bringing: string;
  closing: string;
  regards: string;
  workExperience(years: number): string;
  /** Takes the names of tools. */
  worksWith: string;
}

const years = (one: string, many: string) => (count: number) => `${count} ${count === 1 ? one : many}.`;

/** In none of them does a word depend on the gender of the person, the title or the company. */
export const OWN_SENTENCES: Readonly<Record<Language, OwnSentences>> = {
  en: {
    greeting: "Dear Hiring Manager,",
    opening: (title, company) =>
      `I am applying for ${title ? `the ${title} role` : "the open role"}${company && ` at ${company}`}.`,
    bringing: "This is what I bring:",
    closing: "I would be glad to talk with you about it. Thank you for your time.",
    regards: "Sincerely,",
    workExperience: years("year of work experience", "years of work experience"),
    worksWith: "Works with",
  },
  es: {
    greeting: "A quien corresponda:",
    opening: (title, company) =>
      `Les presento mi candidatura${title && ` para el puesto de ${title}`}${company && ` en ${company}`}.`,
    bringing: "Esto es lo que aporto:",
    closing: "Me gustaría hablar de ello con ustedes en una entrevista. Gracias por su tiempo.",
    regards: "Atentamente,",
    workExperience: years("año de experiencia laboral", "años de experiencia laboral"),
    worksWith: "Trabaja con",
  },
  fr: {
    greeting: "Madame, Monsieur,",
    opening: (title, company) =>
      `Je vous présente ma candidature${title && ` au poste « ${title} »`}${company && ` chez ${company}`}.`,
    bringing: "Voici ce que j'apporte :",
    closing: "Je vous en parlerais volontiers lors d'un entretien. Merci de votre attention.",
    regards: "Cordialement,",
    workExperience: years("an d'expérience professionnelle", "ans d'expérience professionnelle"),
    worksWith: "Travaille avec",
  },
  de: {
    greeting: "Sehr geehrte Damen und Herren,",
    opening: (title, company) =>
      `hiermit bewerbe ich mich${company && ` bei ${company}`}${title && ` als ${title}`}.`,
    bringing: "Das bringe ich mit:",
    closing: "Über eine Einladung zum Gespräch freue ich mich.",
    regards: "Mit freundlichen Grüßen",
    workExperience: years("Jahr Berufserfahrung", "Jahre Berufserfahrung"),
    worksWith: "Arbeitet mit",
  },
  pt: {
    greeting: "A quem possa interessar,",
    opening: (title, company) =>
      `Apresento a minha candidatura${title && ` à vaga de ${title}`}${company && ` na empresa ${company}`}.`,
    bringing: "Isto é o que trago:",
    closing: "Gostaria de conversar sobre isso numa entrevista. Agradeço a sua atenção.",
    regards: "Atenciosamente,",
    workExperience: years("ano de experiência profissional", "anos de experiência profissional"),
    worksWith: "Trabalha com",
  },
  it: {
    greeting: "Gentili Signore e Signori,",
    opening: (title, company) =>
      `vi presento la mia candidatura${title && ` per la posizione di ${title}`}${company && ` presso ${company}`}.`,
    bringing: "Ecco che cosa porto con me:",
    closing: "Ne parlerei volentieri in un colloquio. Grazie per la vostra attenzione.",
    regards: "Cordiali saluti,",
    workExperience: years("anno di esperienza lavorativa", "anni di esperienza lavorativa"),
    worksWith: "Lavora con",
  },
};
