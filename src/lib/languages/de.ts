import { counted, type Language } from "./language";

export const de: Language = {
  smallWords: `ab, als, am, an, auch, auf, aus, bei, beim, bin, bis, das, dass, dem, den, der, des, diese, dieser, durch, ein, eine,
    einem, einen, einer, eines, er, es, für, gegen, habe, haben, ich, ihr, im, in, ist, mein, meine, mit, nach, nicht, noch, oder,
    ohne, seit, sich, sie, sind, sowie, und, unter, vom, von, vor, waren, was, wie, wir, wird, wo, wurde, zu, zum, zur, zwischen,
    über`,
  headings: {
    work: `berufserfahrung, berufserfahrungen, berufspraxis, beruflicher werdegang, werdegang, berufliche erfahrung, praxiserfahrung,
      beruflicher hintergrund, erfahrung, berufliche stationen`,
    profile: "profil, kurzprofil, über mich, zusammenfassung",
    skills:
      "kenntnisse, fähigkeiten, kompetenzen, edv-kenntnisse, fachkenntnisse, kenntnisse und fähigkeiten",
    education: "ausbildung, bildung, bildungsweg, schulbildung, studium, schule, ausbildung und studium",
    certifications: "zertifikate, weiterbildung, weiterbildungen, fortbildungen, qualifikationen, lizenzen",
    others: `kontakt, sprachen, sprachkenntnisse, interessen, hobbys, referenzen, persönliche daten, persönliches, ehrenamt,
      projekte, publikationen, angaben zur person`,
  },
  untilNow: "heute|jetzt|aktuell|laufend",
  spans: { since: "seit", until: "bis" },
  asksWhoYouAre: String.raw`(?:über|von) sich(?!\p{L})|stellen sie sich (?:(?:uns|mir|bitte|kurz) )*vor\W*$`,
  asksWhyHere: String.raw`^(?:warum|weshalb|wieso)\b.{0,60}\b(?:uns|hier|unternehmen|stelle|beworben|bewerben)\b`,
  asksWhatYouBring: String.raw`(?:welche|was).{0,20}(?:erfahrung\p{L}*|bringen|qualifiziert)|(?:sie|dich) einstellen|stärken`,
  asksExperienceWith: String.raw`erfahrung\p{L}*.{0,30} mit(?! (?:dies|solch|ähnlich|unser)\p{L}* )`,
  asksYourStudies: String.raw`studi\p{L}+|ausbildung|abschluss`,
  greets: String.raw`hallo|guten tag|(?:sehr geehrt|liebe)\p{L}*`,
  blanks: {
    company: "firma|firmenname|unternehmen",
    jobTitle: "stelle|jobtitel|berufsbezeichnung",
    own: "ihr|dein|mein",
    name: "name",
  },
  greeting: () => "Sehr geehrte Damen und Herren,",
  opening: (title, company) =>
    `hiermit bewerbe ich mich${company && ` bei ${company}`}${title && ` als ${title}`}.`,
  bringing: "Das bringe ich mit:",
  closing: "Über eine Einladung zum Gespräch freue ich mich.",
  regards: "Mit freundlichen Grüßen",
  workExperience: counted("Jahr Berufserfahrung", "Jahre Berufserfahrung"),
  skills: "Kenntnisse:",
  targetRole: "Angestrebte Stelle:",
};
