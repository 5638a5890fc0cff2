import { counted, type Language } from "./language";

export const es: Language = {
  smallWords: `a, al, aunque, bajo, como, cuando, de, del, desde, donde, durante, el, ella, ellos, en, entre, es, esta, este, esto, fue,
    ha, han, hasta, la, las, le, les, lo, los, mi, mis, muy, más, ni, no, nos, o, para, pero, por, que, se, según, ser, si, sobre,
    su, sus, también, un, una, y, ya, yo`,
  headings: {
    work: `experiencia, experiencia laboral, experiencia profesional, experiencias laborales, historial laboral, trayectoria,
      trayectoria profesional, trayectoria laboral`,
    profile: "perfil, perfil profesional, resumen, resumen profesional, sobre mí, acerca de mí",
    skills: "habilidades, competencias, aptitudes, conocimientos, herramientas, informática",
    education: "formación, formación académica, educación, estudios",
    certifications: "certificados, certificaciones, cursos, licencias, formación complementaria",
    others: `contacto, datos personales, datos de contacto, idiomas, intereses, aficiones, referencias, objetivo, proyectos,
      voluntariado, otros, otros datos`,
  },
  untilNow: "actualidad|actual(?:mente)?|presente|hoy|(?:a )?la fecha",
  spans: { since: "desde", until: "al?|hasta" },
  asksWhoYouAre: String.raw`(?:h[aá]bl|cu[eé]nt)\p{L}+ .{0,20}(?:de|sobre) (?:s[ií]|ti|usted)(?!\p{L})|pres[eé]nt(?:ese|ate)\b`,
  asksWhyHere: String.raw`^\W*por qu[eé] .{0,60}\b(?:aquí|nosotros|empresa|puesto|vacante)(?!\p{L})`,
  asksWhatYouBring: "qué experiencia|contratart?e|puntos fuertes|fortalezas",
  asksYourStudies: String.raw`estudi\p{L}+|carrera`,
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
