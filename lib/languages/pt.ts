import { counted, type Language } from "./language";

export const pt: Language = {
  smallWords: `a, ano, anos, ao, aos, as, até, com, como, da, das, de, do, dos, durante, e, ela, ele, em, entre, era, essa, esse,
    esta, este, eu, experiência, experiências, feito, foi, há, isso, já, mas, me, meu, minha, na, nas, no, nos, não, o, onde, os,
    ou, para, pela, pelas, pelo, pelos, por, que, quem, se, sem, ser, seu, seus, sob, sobre, sou, sua, suas, também, tem, um, uma,
    às, à, é`,
  headings: {
    work: `experiência, experiências, experiência profissional, experiências profissionais, histórico profissional,
      percurso profissional, trajetória profissional, experiência de trabalho, experiências de trabalho, experiência
      laboral, histórico de trabalho, trabalhos, trabalhos anteriores, empregos, empregos anteriores, trajetória,
      minha trajetória, carreira`,
    profile: "perfil, perfil profissional, resumo, resumo profissional, sobre mim",
    skills: `habilidades, competências, aptidões, conhecimentos, ferramentas, informática, competências técnicas,
      competências profissionais, habilidades técnicas, conhecimentos técnicos, habilidades e competências, pontos
      fortes, software`,
    education: `formação, formação acadêmica, formação académica, educação, escolaridade, estudos, formação e educação, formação
      escolar, formação profissional, habilitações literárias, habilitações`,
    certifications: `certificações, certificados, cursos, licenças, cursos complementares, carta de condução, cursos e certificados,
      formação complementar`,
    others: `contato, contacto, dados pessoais, informações pessoais, idiomas, línguas, interesses, referências, objetivo,
      projetos, voluntariado, outros, passatempos, informações adicionais, outras informações, objetivo profissional,
      prémios, prêmios, hobbies, fora, tempos livres`,
  },
  duties:
    "(?:principais )?(?:atividades|actividades|funções|tarefas|atribuições|responsabilidades|realizações)(?: (?:principais|exercidas|desenvolvidas|e responsabilidades))?",
  untold: {
    timeOff: [
      "desempregad[oa]|desemprego",
      "(?:à |em )?(?:procura|busca) de (?:um )?(?:novo )?(?:emprego|trabalho|recolocação)",
      "sem (?:emprego|trabalho)",
      "licença(?:[- ](?:de )?(?:maternidade|paternidade|parental|médica|saúde|sem vencimento))?",
      "baixa médica|afastad[oa]|afastamento|doença|convalescença|do lar|don[oa] de casa",
      "ano sabático|(?:pausa|interrupção) (?:na carreira|profissional|familiar|para|por)",
      "(?:cuidados?|cuidando|cuidar) (?:com |de |d[ao]s? )?(?:meus?|minhas?|filhos|familiar(?:es)?)",
    ].join("|"),
    lines: [
      "^(?:casad[oa]|solteir[oa]|divorciad[oa]|viúv[oa])|^nascid[oa] (?:em|a)|^(?:pai|mãe) de",
      String.raw`^(?:motivos? [^:]{3,40}|(?:supervisora?|chefe|gestora?|superior)(?: (?:diret|imediat|hierárquic)\p{L}+)?|(?:referências?|salário|remuneração|pretensão)(?: \p{L}+)?) ?:`,
      "(?:fui|sido) (?:demitid[oa]|despedid[oa]|dispensad[oa]|mandad[oa] embora)",
      String.raw`^(?:demitid[oa]|despedid[oa]|dispensad[oa]|demissão|saí|desligad[oa])(?: \p{L}+)? (?:por|porque|após|devido|depois)`,
      "^(?:fim|término) d[eo] contrato|^contrato não renovado",
      "^(?:fechamento|encerramento|falência) da (?:empresa|fábrica)",
      "^(?:a )?empresa (?:fechou|faliu)",
      "(?:meus?|minhas?) (?:marido|mulher|espos[oa]|mãe|pai|filh[oa]s?|av[óôo]s?|irmã(?:o|os|s)?)|meus pais",
      "^afastad[oa] (?:por|em|de|durante)|^baixa (?:de .{1,20} )?(?:médica|por)",
      String.raw`^despedimento(?: \p{L}+)?(?=[^\p{L}]*$| (?:por|em) )`,
      String.raw`(?:minha|meu) (?:\p{L}+ )?(?:doença|saúde|depressão|câncer|cancro|cirurgia|recuperação)`,
    ].join("|"),
  },
  untilNow: "atual(?:mente)?|hoje|presente|momento",
  spans: { since: "desde", until: "a|até" },
  asksWhoYouAre: String.raw`\b(?:fale|conte).{0,25} (?:de|sobre) (?:si|você|ti)(?!\p{L})|\bapresente-se\b`,
  asksWhyHere: String.raw`^por ?qu[eê] .{0,60}\b(?:aqui|conosco|connosco|nós|empresa|vaga|cargo)(?!\p{L})`,
  asksWhatYouBring:
    "(?:qual|que).{0,10} experiência|(?:contratá|escolhê)-l[oa]|(?:contratar|escolher) você|(?:te|o|a) (?:contratar|escolher)|pontos fortes",
  asksExperienceWith: "experiência.{0,30} com(?! (?:es[st][ae]s?|noss[ao]s?|[ao]s? noss[ao]s?) )",
  asksYourStudies: String.raw`estud\p{L}+|formação|curso|escolaridade|habilitações`,
  asksWhereYouLive: "onde (?:você )?(?:mora|vive)s?",
  asksYourJobs: "quantos anos de|onde .{0,10}trabalhou",
  greets: String.raw`olá|car[oa]|prezad\p{L}*`,
  blanks: { company: "empresa", jobTitle: "vaga|cargo", own: "seu|meu", name: "nome" },
  greeting: () => "A quem possa interessar,",
  opening: (title, company) =>
    `Apresento a minha candidatura${title && ` à vaga de ${title}`}${company && ` na empresa ${company}`}.`,
  bringing: "Isto é o que trago:",
  closing: "Gostaria de conversar sobre isso numa entrevista. Agradeço a sua atenção.",
  regards: "Atenciosamente,",
  workExperience: counted("ano de experiência profissional", "anos de experiência profissional"),
  skills: "Competências:",
  targetRole: "Cargo pretendido:",
};
