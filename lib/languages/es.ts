import { counted, type Language } from "./language";

export const es: Language = {
  smallWords: `a, al, aunque, año, años, bajo, como, con, cuando, de, del, desde, donde, durante, el, ella, ellos, en, entre, es,
    esta, este, esto, experiencia, fue, ha, han, hasta, hecho, la, las, le, les, lo, los, mi, mis, muy, más, ni, no, nos, o, para,
    pero, por, que, se, según, ser, si, sobre, su, sus, también, un, una, y, ya, yo`,
  headings: {
    work: `experiencia, experiencia laboral, experiencia profesional, experiencias laborales, historial laboral,
      trayectoria, trayectoria profesional, trayectoria laboral, experiencias profesionales, experiencia de trabajo,
      vida laboral, historia laboral, trabajos, trabajos anteriores, empleos, empleos anteriores`,
    profile: "perfil, perfil profesional, resumen, resumen profesional, sobre mí, acerca de mí",
    skills: `habilidades, competencias, aptitudes, conocimientos, herramientas, informática, habilidades técnicas, destrezas,
      fortalezas, conocimientos informáticos, conocimientos técnicos, competencias profesionales, habilidades y
      competencias, software`,
    education: `formación, formación académica, educación, estudios, estudios realizados, formación profesional, escolaridad,
      educación formal`,
    certifications: `certificados, certificaciones, cursos, licencias, formación complementaria, carnets, carnet de conducir,
      licencias y permisos`,
    others: `contacto, datos personales, datos de contacto, idiomas, intereses, aficiones, referencias, objetivo, proyectos,
      voluntariado, otros, otros datos, referencias laborales, referencias personales, información adicional, datos de
      interés, otros datos de interés, pasatiempos, objetivo profesional, logros, premios, fuera, tiempo libre`,
  },
  untilNow: "actualidad|actual(?:mente)?|presente|hoy|(?:a )?la fecha",
  spans: { since: "desde", until: "al?|hasta" },
  asksWhoYouAre: String.raw`(?:h[aá]bl|cu[eé]nt)\p{L}+ .{0,20}(?:de|sobre) (?:s[ií]|ti|usted)(?!\p{L})|pres[eé]nt(?:ese|ate)\b`,
  asksWhyHere: String.raw`^\W*por qu[eé] .{0,60}\b(?:aquí|nosotros|empresa|puesto|vacante)(?!\p{L})`,
  asksWhatYouBring:
    "(?:qué|cuál).{0,10} experiencia|(?:contratar|eleg[ií]r)(?:te|l[aeo])|puntos fuertes|fortalezas",
  asksExperienceWith: "experiencia.{0,30} con(?! (?:est[aeo]s?|nuestr[ao]s?) )",
  asksYourStudies: String.raw`estudi\p{L}+|carrera|(?:tu|su|qué) formación`,
  asksWhereYouLive: "dónde vives?",
  asksYourJobs: "cuántos años de|dónde has? trabajado",
  greets: String.raw`hola|(?:estimad|querid)\p{L}*`,
  blanks: { company: "empresa", jobTitle: "puesto", own: "tu|su|mi", name: "nombre" },
  greeting: () => "A quien corresponda:",
  opening: (title, company) =>
    `Les presento mi candidatura${title && ` para el puesto de ${title}`}${company && ` en ${company}`}.`,
  bringing: "Esto es lo que aporto:",
  closing: "Me gustaría hablar de ello con ustedes en una entrevista. Gracias por su tiempo.",
  regards: "Atentamente,",
  workExperience: counted("año de experiencia laboral", "años de experiencia laboral"),
  skills: "Competencias:",
  targetRole: "Puesto deseado:",
};
