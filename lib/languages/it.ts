import { counted, type Language } from "./language";

export const it: Language = {
  smallWords: `a, ad, ai, al, alla, alle, anche, anni, anno, che, ci, con, cui, da, dai, dal, dalla, degli, dei, del, della,
    delle, di, dove, durante, e, ed, era, esperienza, esperienze, fatto, gli, ha, ho, i, il, in, io, l, la, le, lo, loro, ma, mi,
    mia, mio, ne, negli, nei, nel, nella, nelle, no, noi, non, o, per, più, presso, quando, questa, questo, se, si, sono, su, sua,
    sul, sulla, suo, tra, un, una, è`,
  headings: {
    work: `esperienza, esperienze, esperienza lavorativa, esperienze lavorative, esperienza professionale, esperienze
      professionali, percorso professionale, esperienze di lavoro, esperienza di lavoro, carriera, lavoro, lavori
      svolti, percorso lavorativo, storia lavorativa, impieghi`,
    profile: "profilo, profilo professionale, presentazione, su di me, chi sono, riepilogo",
    skills: `competenze, competenze tecniche, competenze digitali, capacità, conoscenze, abilità, strumenti, competenze
      professionali, competenze informatiche, competenze personali, punti di forza, conoscenze informatiche, software,
      attitudini`,
    education: `istruzione, istruzione e formazione, formazione, studi, titoli di studio, formazione scolastica, formazione
      professionale, percorso di studi, percorso formativo, diploma, scuola`,
    certifications:
      "certificazioni, certificati, corsi, abilitazioni, patenti, patente, patente di guida, patentini, attestati",
    others: `contatti, dati personali, informazioni personali, lingue, interessi, referenze, obiettivo, progetti,
      volontariato, altro, hobby, tempo libero, ulteriori informazioni, dati anagrafici, lingue straniere, competenze
      linguistiche, obiettivo professionale, passioni, autorizzazione, fuori`,
  },
  ends: String.raw`(?:autorizzo|acconsento|presto il consenso)\b.{0,30}\btrattamento`,
  duties:
    "(?:principali )?(?:mansioni|compiti|attività|responsabilità|risultati)(?: (?:principali|svolte|e(?: responsabilità)?))?",
  untold: {
    timeOff: [
      "disoccupat[oa]|disoccupazione",
      "(?:in |alla )?(?:cerca|ricerca) di (?:un )?(?:nuov[oa] )?(?:lavoro|occupazione|impiego)",
      "inoccupat[oa]|senza (?:lavoro|occupazione)|cassa integrazione|(?:in )?mobilità|congedo",
      "aspettativa|maternità|paternità|malattia|convalescenza|infortunio|casaling[oa]",
      "anno sabbatico|pausa (?:lavorativa|professionale|familiare|di carriera|per)",
      "(?:cura|assistenza|accudimento) (?:de(?:i|lla|l) )?(?:mi[oae]i?|figli|familiari|genitor[ei])",
    ].join("|"),
    lines: [
      "^(?:sposat[oa]|coniugat[oa]|celibe|nubile|divorziat[oa]|vedov[oa])|^nat[oa] (?:il|a|nel)",
      "^(?:padre|madre) di",
      String.raw`^(?:motiv[oi] [^:]{3,40}|(?:responsabile|superiore|supervisore)(?: dirett[oa])?|(?:referenz[ae]|stipendio|retribuzione)(?: \p{L}+)?) ?:`,
      "(?:sono|ero) stat[oa] licenziat[oa]",
      String.raw`^(?:licenziat[oa]|licenziamento|dimission[ei]|dimess[oa]|lasciato)(?: \p{L}+)? (?:per|dopo|a causa|a seguito)`,
      "^(?:fine|scadenza|mancato rinnovo) (?:del )?(?:contratto|rapporto)",
      "^contratto non rinnovato",
      "^(?:chiusura|fallimento) dell[a'’] ?(?:azienda|ditta|negozio|fabbrica|società)",
      "(?:mi[oae]i?|miei) (?:marito|moglie|madre|padre|genitori|figli[aeo]?|nonn[oaie]|fratell[oi]|sorell[ae])",
      String.raw`^(?:in )?malattia (?:per|da|di \d)`,
      String.raw`(?:mia|mio) (?:\p{L}+ )?(?:malattia|salute|depressione|operazione|infortunio)`,
    ].join("|"),
  },
  untilNow: "attuale|attualmente|oggi|in corso|presente",
  spans: { since: "dal", until: "a[dl]?" },
  asksWhoYouAre: String.raw`\b(?:parl|raccont)\p{L}+ .{0,20}di (?:sé|lei|te)(?!\p{L})|\b(?:si presenti|presentati)\b`,
  asksWhyHere: String.raw`^perch[eé] .{0,60}\b(?:noi|qui|azienda|posizione|candidat\p{L}+)(?!\p{L})`,
  asksWhatYouBring:
    "(?:che|quale?).{0,10} esperienza|(?:assumer|sceglier)(?:la|ti|e (?:lei|te))|punti di forza",
  asksExperienceWith: "esperienza.{0,30} con(?! (?:quest[aeio]|(?:il|la|i|le) nostr[aeio]) )",
  asksYourStudies: String.raw`studi\p{L}*|laurea\p{L}*|(?:sua|tua|che) formazione`,
  asksWhereYouLive: "dove (?:abita|abiti|vive|vivi)",
  asksYourJobs: "quanti anni di|dove hai? .{0,10}lavorato",
  greets: String.raw`car[oa]|(?:gentil|egregi)\p{L}*`,
  blanks: { company: "azienda", jobTitle: "posizione", own: "tuo|mio", name: "nome" },
  greeting: () => "Gentili Signore e Signori,",
  opening: (title, company) =>
    `vi presento la mia candidatura${title && ` per la posizione di ${title}`}${company && ` presso ${company}`}.`,
  bringing: "Ecco che cosa porto con me:",
  closing: "Ne parlerei volentieri in un colloquio. Grazie per la vostra attenzione.",
  regards: "Cordiali saluti,",
  workExperience: counted("anno di esperienza lavorativa", "anni di esperienza lavorativa"),
  skills: "Competenze:",
  targetRole: "Posizione desiderata:",
};
