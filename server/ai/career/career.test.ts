import { expect, test } from "vitest";
import { resumeToPlainText } from "#lib/resume/content";
import { type Career, careerOf } from "./career";
import { careerOfText, careerOfTypedText } from "./uploaded";

const workIn = ({ positions }: Career) => positions.flatMap(({ lines }) => lines);

test.each([
  [
    "cut where the page ended",
    `Dana Reed, RN
12 Elm Street, Columbus, OH | 614 555 0199
LICENSES & CERTIFICATIONS
RN License - Ohio
PROFESSIONAL EXPERIENCE
Registered Nurse, Mercy General Hospital
03/2018 - Present
- Provide direct care for 5-6 patients per shift on a 32-bed med/surg/tele
unit
- Cut the number of falls by 30% within a year by moving the rounds to the
Willow Creek Skilled Nursing
June 2014 - Feb 2018
- Med pass, treatments
PERSONAL PROFILE
- Father's Name : Paul Reed`,
    ["Provide direct care for 5-6 patients per shift on a 32-bed med/surg/tele unit", "Med pass, treatments"],
  ],
  [
    "without list marks, of which only sentences surely tell of work",
    `Berufserfahrung
Wagner GmbH
Projektleiter TGA
April 2015 - heute (9 Jahre)
Bremen, Deutschland
Leitung von Projekten bis 8 Mio. € und Führung von sechs Technikern.
Ausbildung
Ich habe in Bremen gelernt und dort auch die Schule besucht.`,
    ["Leitung von Projekten bis 8 Mio. € und Führung von sechs Technikern."],
  ],
  ["in another language, whose headings nobody knows", "ERHVERVSERFARING\n- Nye tage\nHOBBYER\n- Skak", []],
  [
    "with headings that only their type tells, and dots before the titles too",
    `My experience so far
- Forklift Operator, Delta Cold Storage (2018 - today)
- Move 300 pallets a shift
dal 2010 al 2015 Warehouse Associate
Off the clock
- Barbecue judge`,
    ["Move 300 pallets a shift"],
    ["My experience so far", "Off the clock"],
  ],
  [
    "with neither list marks nor full stops",
    `Expérience
Aide-soignante
EHPAD Les Glycines
Depuis mars 2017
Toilettes et repas de quatorze résidents
Tutorat de deux stagiaires
Transmissions à l'équipe
Loisirs
Je chante dans la chorale du quartier`,
    ["Toilettes et repas de quatorze résidents", "Tutorat de deux stagiaires", "Transmissions à l'équipe"],
  ],
  [
    "as a form with labels",
    `Esperienza lavorativa
- Date: 2013 - oggi
- Datore di lavoro: Ristora S.p.A., via Roma, Napoli Centro
- Mansioni: 250 pasti al giorno e diete speciali
- Date: 2005 - 2013
- Datore di lavoro: Trattoria da Ciro, Pozzuoli
- Mansioni: primi piatti e dolci`,
    ["250 pasti al giorno e diete speciali", "primi piatti e dolci"],
  ],
  [
    "as a form whose labels stand in cells of their own",
    `Esperienza lavorativa
Date (da - a)
2008 - 2013
Nome e indirizzo del datore di lavoro
Famiglia Esposito, Napoli
Principali mansioni e
responsabilità
Assistenza notturna a una signora con Alzheimer
Date (da - a)
2005 - 2008
Principali mansioni, Consegne del pane la mattina presto.`,
    ["Assistenza notturna a una signora con Alzheimer", "Consegne del pane la mattina presto."],
  ],
  [
    "as a form that gives the reasons for leaving",
    `Employment
Great Lakes Foods
Packer, 2018 to 2025
Duties: packed frozen meals, trained new hires
Supervisor: Bob Stahl, (419) 555-0188
Reason for leaving: I was let go after an argument with the shift manager
Maumee Linen Service
Laundry worker, 2011 to 2018
Duties: folded sheets for the hospital
Reason for leaving: the work was too hard on my back`,
    ["packed frozen meals, trained new hires", "folded sheets for the hospital"],
  ],
  [
    "of which some was none, beside its dates",
    `Beruflicher Werdegang
seit 03/2024 arbeitssuchend
2019 - 2024 Lagerist, Nordkühl GmbH, Bremen
2018 - 2019 Weltreise
1998 - 2018 Staplerfahrer, Hafen Bremerhaven`,
    ["2019 - 2024 Lagerist, Nordkühl GmbH, Bremen", "1998 - 2018 Staplerfahrer, Hafen Bremerhaven"],
  ],
  [
    "of which some was none, above its dates",
    `Experiencia laboral
Pausa por tratamiento oncológico
2021 - 2024
- Voluntaria en la asociación de pacientes
Administrativa, Cierzo S.A.
2001 - 2021
- Pedidos de 90 proveedores`,
    ["Pedidos de 90 proveedores"],
  ],
  [
    "of which some was none, below its dates",
    `Berufspraxis
2020 - 2024
Elternzeit
- Zwei Kinder
2010 - 2020
Köchin, Ratskeller
- Warme Küche für 80 Gäste`,
    ["Warme Küche für 80 Gäste"],
  ],
  [
    "under a heading that nobody knows",
    `Education
2002 - 2006
High School
Postings
Staff Sergeant, U.S. Army
2006 - 2026
- Trained 300 soldiers
Skills
- Radios`,
    ["Trained 300 soldiers"],
  ],
  [
    "as internships of one month, below the school",
    "Formation\nCollège Jean Zay\nStages\nBoulangerie Morin, décembre 2023\n- Vente du pain\nLoisirs\nJudo",
    ["Vente du pain"],
  ],
  [
    "without list marks, with a short form in one line",
    `Berufserfahrung
01/2018 - heute Elektriker, Stadtwerke Bremen
Wartung der Anlagen in drei Werken
Hausanschlüsse für ca. 400 Kunden
Betreuung der Auszubildenden`,
    [
      "Wartung der Anlagen in drei Werken",
      "Hausanschlüsse für ca. 400 Kunden",
      "Betreuung der Auszubildenden",
    ],
  ],
  [
    "with dates above the titles, and time off between them",
    "Work history\n2020 - 2025\nCashier\nTarget\n2018 - 2020\nUnemployed\n2010 - 2018\nCook\nLarder",
    ["2020 - 2025\nCashier\nTarget\n2010 - 2018\nCook\nLarder"],
  ],
  [
    "with titles and dates alone",
    "Work history\nCashier\nTarget, Reno\n2015 - 2018\nHobbies\nChess",
    ["Cashier\nTarget, Reno\n2015 - 2018"],
  ],
  [
    "with dates that go on below",
    "Work history\nCook, Larder\nMarch 2017\n- today\n- Grill for 80 guests",
    ["Grill for 80 guests"],
  ],
  [
    "in a narrow column, where a sentence may begin above",
    `Berufspraxis
Gestaltung von Feiern mit bis zu 300
Gästen und Reden in ganz freier Form.
Verkauf von Blumen und Kränzen an alle.`,
    ["Verkauf von Blumen und Kränzen an alle."],
    [],
  ],
  [
    "as the window writes it",
    resumeToPlainText({
      experience: [
        { roleTitle: "Cook", companyName: "Larder, Inc.", location: "Reno", bullets: ["Grill"] },
        { roleTitle: "Dishwasher", companyName: "Nonna" },
      ],
    }),
    ["Grill"],
  ],
])("the work told by a resume's text, %s", (_case, text, lines, headings?: string[]) => {
  expect(workIn(careerOfText(text, headings))).toEqual(lines);
});

test.each([
  [
    "Maria Lopez\nWaitress at Denny's 01/2018 - 12/2021\ngood with people\ncan carry 4 plates\nmaria@example.com",
    ["Waitress at Denny's 01/2018 - 12/2021", "good with people", "can carry 4 plates"],
  ],
  [
    "Plombier, 15 ans de métier. Je forme les nouveaux.\ninstallation de chaudières gaz et pompes à chaleur\ndépannage chez les particuliers",
    [
      "Plombier, 15 ans de métier.",
      "Je forme les nouveaux.",
      "installation de chaudières gaz et pompes à chaleur",
      "dépannage chez les particuliers",
    ],
  ],
  [
    "Maria\nLisboa\nempregada de andares no Hotel Sol desde 2012\n14 quartos por dia",
    ["empregada de andares no Hotel Sol desde 2012", "14 quartos por dia"],
  ],
  ["BRICKLAYER\nBIG SITES\nOWN TOOLS", ["BRICKLAYER", "BIG SITES", "OWN TOOLS"]],
  ["Name: Kofi Mensah\nAge: 41\nJob: crane operator\nPhone: 07700 900111", ["Job: crane operator"]],
  ["寿司職人として10年働いています。", ["寿司職人として10年働いています。"]],
  ["Mette Holm\nErfaring\nSnedker, 2015 - 2019\nHobbyer\nSkak og lange ture", []],
])("a few typed lines tell of work, as long as none may be a heading: %s", (text, lines) => {
  expect(workIn(careerOfTypedText(text))).toEqual(lines);
});

test("a skill keeps its level, and a degree the end that stands on the next line", () => {
  const text = `Skills
Excel, Word
Auslan, basic
Education
2012 Técnico superior en interpretación de la lengua de
signos`;
  const { skills, education } = careerOfText(text);
  expect(skills).toEqual(["Excel", "Word", "Auslan, basic"]);
  expect(education).toEqual(["2012 Técnico superior en interpretación de la lengua de signos"]);
});

test("what somebody does unpaid counts as long as there is no job", () => {
  const resume = { volunteer: [{ organization: "Food Bank", detail: "Ran the Instagram account." }] };
  const job = { companyName: "Acme" };
  const companies = (more: object) =>
    careerOf({ ...resume, ...more }).positions.map(({ company }) => company);
  expect(companies({})).toEqual(["Food Bank"]);
  expect(companies({ experience: [job] })).toEqual(["Acme"]);
});
