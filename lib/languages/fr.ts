import { counted, type Language } from "./language";

export const fr: Language = {
  smallWords: `afin, ai, an, année, années, ans, au, aussi, aux, avec, ayant, ce, ces, cette, chez, dans, de, depuis, des, du,
    elle, en, entre, est, et, eu, expérience, expériences, fait, il, ils, je, la, le, les, leur, leurs, lors, ma, mes, mon, ne,
    nos, notre, nous, on, ou, où, par, pas, pendant, qu, que, qui, sa, sans, se, ses, si, sont, un, une, vos, votre, vous, y, à,
    été, être`,
  headings: {
    work: `expérience, expériences, expérience professionnelle, expériences professionnelles, parcours professionnel,
      parcours, emplois, expérience de travail, mes expériences, mon parcours, expériences de travail, expérience pro,
      expériences pro, parcours pro, emplois occupés, historique d'emploi, carrière`,
    profile: "profil, à propos, à propos de moi, résumé",
    skills: `compétences, compétences techniques, compétences clés, savoir-faire, outils, informatique, atouts, mes
      compétences, compétences professionnelles, compétences informatiques, logiciels, outils et logiciels, qualités,
      aptitudes`,
    education: `formation, formations, études, diplômes, éducation, parcours scolaire, scolarité, cursus, formation initiale,
      formation professionnelle, ma formation, parcours académique`,
    certifications: `certifications, certificats, habilitations, permis, diplômes et certifications, permis de conduire, formations
      complémentaires`,
    others: `contact, coordonnées, langues, loisirs, centres d'intérêt, intérêts, références, projets, bénévolat, objectif,
      informations personnelles, état civil, divers, langues parlées, activités, vie associative, distinctions,
      autres, informations complémentaires, qui suis-je, hors, dehors`,
  },
  untilNow: "aujourd['’]hui|présent|ce jour|en cours|actuel(?:lement)?|maintenant",
  spans: { since: "depuis(?: le)?", until: "à|au|jusqu['’](?:à|en|au)" },
  asksWhoYouAre: String.raw`\b(?:parle[zr]?|di(?:te)?s)[- ](?:moi|nous)\b.{0,20}\bde (?:vous|toi)\b|présente[zr]?[- ](?:vous|toi)\b`,
  asksWhyHere: String.raw`^pourquoi\b.{0,60}\b(?:nous|ici|entreprise|poste|postul\p{L}+)\b`,
  asksWhatYouBring:
    "quelle.{0,10} expériences?|(?:vous|t[e']) ?(?:embaucher|engager|recruter|choisir)|(?:points forts|atouts)",
  asksExperienceWith: "expériences?.{0,30} avec(?! (?:ce|cet|cette|ces|notre|nos) )",
  asksYourStudies: String.raw`étudi\p{L}+|études|diplômes?|(?:votre|quelle) formation`,
  asksWhereYouLive: "où (?:habitez|vivez)[- ]vous",
  asksYourJobs: "combien d['’]années|où avez-vous .{0,10}travaillé",
  greets: "bonjour|madame|monsieur|cher|chère",
  blanks: { company: "entreprise|société", jobTitle: "poste", own: "votre|mon", name: "nom" },
  greeting: () => "Madame, Monsieur,",
  opening: (title, company) =>
    `Je vous présente ma candidature${title && ` au poste « ${title} »`}${company && ` chez ${company}`}.`,
  bringing: "Voici ce que j'apporte :",
  closing: "Je vous en parlerais volontiers lors d'un entretien. Merci de votre attention.",
  regards: "Cordialement,",
  workExperience: counted("année d'expérience professionnelle", "années d'expérience professionnelle"),
  skills: "Compétences :",
  targetRole: "Poste visé :",
};
