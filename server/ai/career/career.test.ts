import { expect, test } from "vitest";
import { resumeToPlainText } from "../../../src/lib/resume/content";
import { careerOf } from "./career";
import { careerOfText } from "./careerOfText";

test.each([
  [
    "of an uploaded resume, cut where the page ended",
    `Dana Reed, RN
12 Elm Street, Columbus, OH | 614 555 0199
LICENSES & CERTIFICATIONS
RN License - Ohio
PROFESSIONAL EXPERIENCE
Registered Nurse, Mercy General Hospital
03/2018 - Present
- Provide direct care for 5-6 patients per shift on a 32-bed med/surg/tele
unit
- Cut falls by
30% in a year
Willow Creek Skilled Nursing June 2014 - Feb 2018
- Med pass, treatments
EDUCATION
ADN, Columbus State, 2014`,
    [
      [
        "Registered Nurse, Mercy General Hospital",
        "Provide direct care for 5-6 patients per shift on a 32-bed med/surg/tele unit",
        "Cut falls by 30% in a year",
      ],
      ["Willow Creek Skilled Nursing", "Med pass, treatments"],
    ],
  ],
  [
    "without list marks, with employer, role, dates and town on a line each",
    `Erfahrung im Team, seit 2010
Berufserfahrung
Wagner GmbH
Projektleiter TGA
April 2015 - heute (9 Jahre)
Bremen, Deutschland
Leitung von Projekten bis 8 Mio. €
Maurer AG
Planer
2010 - 2015
Planung nach HOAI`,
    [
      ["Wagner GmbH, Projektleiter TGA, Bremen, Deutschland", "Leitung von Projekten bis 8 Mio. €"],
      ["Maurer AG, Planer", "Planung nach HOAI"],
    ],
  ],
  [
    "of a summer, whose dates the file holds before everything else",
    `Summers 2010–2012
Ana Ruiz
Calm in emergencies, at home with early discharge.
Employment History
Cúram Nursing Home
- Personal care for 24 residents`,
    [["Cúram Nursing Home", "Personal care for 24 residents"]],
  ],
  [
    "of an actress, by season, whose employers have small words in their names",
    `Inês Pinhal
Experiência profissional
Atriz residente set 2021 - presente
Teatro do Bolhão, Porto
Fez 14 papéis em nove produções.
Verões 2014-2018 Animadora, Câmara de Espinho
Organizou leituras na praia.
Temporada 2018/19 Atriz, Teatro Nacional
Substituiu a protagonista.`,
    [
      ["Atriz residente, Teatro do Bolhão, Porto", "Fez 14 papéis em nove produções."],
      ["Animadora, Câmara de Espinho", "Organizou leituras na praia."],
      ["Atriz, Teatro Nacional", "Substituiu a protagonista."],
    ],
  ],
  [
    "of a resume without dates, as the window writes it",
    resumeToPlainText({
      experience: [
        { roleTitle: "Cook, Banquets", companyName: "Larder, Inc.", location: "Reno", bullets: ["Grill"] },
        { roleTitle: "Dishwasher", companyName: "Nonna" },
      ],
    }),
    [["Larder, Inc.", "Grill"], ["Nonna"]],
  ],
])("the roles %s", (_case, text, roles) => {
  const { positions } = careerOfText(text);
  expect(positions.map(({ heading, lines }) => [heading, ...lines])).toEqual(roles);
});

test("what somebody does unpaid counts as long as there is no job", () => {
  const resume = { volunteer: [{ organization: "Food Bank", detail: "Ran the Instagram account." }] };
  const job = { companyName: "Acme" };
  const headings = (more: object) => careerOf({ ...resume, ...more }).positions.map(({ heading }) => heading);
  expect(headings({})).toEqual(["Food Bank"]);
  expect(headings({ experience: [job] })).toEqual(["Acme"]);
});
