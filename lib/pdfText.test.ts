import { expect, test } from "vitest";
import { textOfPdfPages } from "./pdfText";

const line = (...texts: string[]) => texts.map((str, index) => ({ str, hasEOL: index === texts.length - 1 }));

test("words that a font draws in pieces are whole, and pages and lines end where they did", () => {
  const page = [...line("E", "ffi", "cient", " ", "work", "fl", "ows"), { type: "beginMarkedContent" }];
  const rest = { str: "Airflow", hasEOL: false };
  expect(textOfPdfPages([[...page, rest], line("שלום", "עולם")])).toBe(
    "Efficient workflows\nAirflow\nשלום עולם",
  );
});

test("a paragraph that the file marks as one is one line, and gets the dot that a browser only drew", () => {
  const begin = (tag: string, id: string | null) => ({ type: "beginMarkedContentProps", tag, id });
  const end = { type: "endMarkedContent" };
  const text = (str: string, hasEOL = false) => ({ str, hasEOL });
  const ligature = [begin("Span", null), text("ffi"), end];
  const page = [
    ...[begin("OC", null), text("Mercy General", true), text("Nurse", true)],
    ...[begin("Lbl", "mc0"), end],
    ...[begin("LBody", "mc1"), text("Cut o"), ...ligature, text("ce hours by", true)],
    ...[text("30%, told sta"), ...ligature, text("", true), text("early"), end],
    ...[begin("P", "mc2"), text("", true), text("Willow Creek"), end, end],
  ];
  expect(textOfPdfPages([page])).toBe(
    "Mercy General\nNurse\n• Cut office hours by 30%, told staffi early\nWillow Creek",
  );
});

test("Word's rings are letters of another font, and an article is none", () => {
  const printed = (mark: string, fontName: string, str: string) => [
    { str: mark, hasEOL: false, fontName },
    { str: " ", hasEOL: false, fontName },
    { str, hasEOL: true, fontName: "text" },
  ];
  const page = [...printed("o", "signs", "Moved pallets for"), ...printed("o", "text", "Porto de Leixões")];
  expect(textOfPdfPages([page])).toBe("• Moved pallets for\no Porto de Leixões");
});

test("a form's labels are no entries of a list, though they have dots", () => {
  const cell = (str: string, height: number) => ({
    str,
    hasEOL: true,
    height: 11,
    transform: [11, 0, 0, 11, 57, height],
  });
  const gap = { str: " ", hasEOL: false, width: 40 };
  const page = [
    ...[{ ...cell("• Job", 700), hasEOL: false }, gap, cell("Bookkeeper", 700)],
    ...[cell("• Employer", 680), cell("Studio Ferri", 680)],
    ...[cell("• Balance sheets", 660), cell("• VAT", 640)],
  ];
  expect(textOfPdfPages([page])).toBe("Job\nBookkeeper\nEmployer\nStudio Ferri\n• Balance sheets\n• VAT");
});

test("a label in a type of its own has a colon, and what stands in a row of equals a comma", () => {
  const cell = (id: string, str: string, fontName: string) => [
    { type: "beginMarkedContentProps", tag: "P", id },
    ...(id === "mc0" ? [] : [{ str: " ", hasEOL: false, width: 40, height: 11, fontName }]),
    { str, hasEOL: false, height: 11, fontName },
    { type: "endMarkedContent" },
  ];
  const row = (...cells: [string, string][]) => [
    ...cells.flatMap(([str, fontName], index) => cell(`mc${index}`, str, fontName)),
    { str: "", hasEOL: true },
  ];
  const page = [
    ...row(["Duties", "bold"], ["Lifting of 30 loads", "text"]),
    ...row(["Excel", "text"], ["Photoshop", "text"]),
    ...row(["Cook", "bold"], ["2012 – 2015", "text"]),
  ];
  expect(textOfPdfPages([page])).toBe("Duties: Lifting of 30 loads\nExcel, Photoshop\nCook 2012 – 2015");
});

test("an entry's further lines hang from its dot, and no heading that stands there, too", () => {
  const printed = (str: string, left: number, height: number, fontName = "text") => ({
    ...{ str, hasEOL: true, height: 11, fontName, transform: [11, 0, 0, 11, left, height] },
  });
  const page = [
    ...[printed("- Trained four cooks of the", 57, 700), printed("Reno kitchen", 67, 685)],
    ...[printed("Education", 67, 665, "bold"), printed("- Baking", 57, 650), printed("Hobbies", 67, 615)],
  ];
  expect(textOfPdfPages([page])).toBe(
    "- Trained four cooks of the Reno kitchen\nEducation\n- Baking\nHobbies",
  );
  const dot = { ...printed("•", 57, 90), hasEOL: false };
  const trains = [dot, printed("Trains from Hanover", 67, 90), printed("– Hamburg, by day", 67, 75)];
  expect(textOfPdfPages([trains, [printed("and night", 67, 780), dot, printed("Cranes", 67, 765)]])).toBe(
    "•Trains from Hanover – Hamburg, by day and night\n•Cranes",
  );
});

test("dates that a browser printed first stand beside their jobs again", () => {
  const printed = [
    ["2017 – present", 500],
    ["Summers 2010–2012", 460],
    ["Ana Ruiz", 700],
    ["Nurse", 500.6],
    ["Since 2017 in charge of nights", 480],
    ["Cook", 460],
  ] as const;
  const page = printed.map(([str, height]) => ({ str, hasEOL: true, transform: [11, 0, 0, 11, 57, height] }));
  expect(textOfPdfPages([page])).toBe(
    "Ana Ruiz\nNurse 2017 – present\nSince 2017 in charge of nights\nCook Summers 2010–2012",
  );
});

test("words that a browser placed far apart stay apart, though no line ends between them", () => {
  const printed = [
    ["CONTACT", 45, 167],
    ["ENGINEER", 34, 707],
    ["March 2018", 63, 520],
    ["Cook", 42, 521],
  ] as const;
  const page = printed.map(([str, left, height]) => ({
    str,
    hasEOL: false,
    transform: [11, 0, 0, 11, left, height],
  }));
  expect(textOfPdfPages([page])).toBe("CONTACT\nENGINEER\nMarch 2018 Cook");
});

test("a Hebrew line reads the same from a browser, which prints it from the left, and from a word processor", () => {
  const words = ["לימדתי", "40", "ילדים", "בשנת", "2021."];
  const dates = ["2015", " – ", "2018"];
  const printed = (texts: string[], step: number) =>
    line(...texts).map((piece, index) => ({ ...piece, transform: [11, 0, 0, 11, 300 + index * step, 500] }));
  const read = "לימדתי 40 ילדים בשנת 2021.\n2015 – 2018";
  expect(textOfPdfPages([[...printed(words, -40), ...printed(dates, -40)]])).toBe(read);
  // One word is in pieces, and the year's full stop stands to its left.
  const fromLeft = printed([".2021", " ", "שנת", "ב", " ", "ילדים", " ", "40", " ", "לימדתי"], 40);
  expect(textOfPdfPages([[...fromLeft, ...printed(dates.toReversed(), 40)]])).toBe(read);
  const dot = [{ type: "beginMarkedContentProps", tag: "Lbl" }, { type: "endMarkedContent" }];
  expect(textOfPdfPages([[...dot, ...fromLeft.slice(2)]])).toBe("• לימדתי 40 ילדים בשנת");
});

test("a page made of very many short lines keeps nobody waiting", () => {
  const page = (first: string, other: string) =>
    Array.from({ length: 40_000 }, (_, index) => ({
      str: index === 0 ? first : other,
      hasEOL: true,
      transform: [1, 0, 0, 1, index === 0 ? 40 : 50, -3 * index],
    }));
  const linesOf = (first: string, other: string) => textOfPdfPages([page(first, other)]).split("\n").length;
  expect([linesOf("• Cooked", "soup"), linesOf("2018", "2019")]).toEqual([1, 40_000]);
});
