import { expect, it } from "vitest";
import { singleSpaced } from "../../lib/values";
import { renderResumePdf } from "../index";
import { readPdf } from "../testing/readDocuments";
import { resultOf } from "../testing/resumes";

it.each([
  ["Latin, Greek and Cyrillic", "Łódź, Αθήνα, Київ"],
  ["Hebrew", "שלום עולם"],
  ["Arabic", "مرحبا بالعالم"],
  ["Armenian", "Արամ Խաչատրյան"],
  ["Georgian", "გიორგი ბერიძე"],
  ["Korean", "안녕하세요"],
  ["Chinese and Japanese", "您好 こんにちは"],
  ["signs", "✓ ✔ ✗ ★ ☆ ► ➤ ■ ● ☐ ☎ ✉ ♥ ⚡ ≤ ∞"],
  ["emoji that have a plain form", "☎️ 555 ✔️", "☎ 555 ✔"],
  [
    "emoji, which are left out",
    "Ana 🚀, engineer 👩🏽‍💻 in Porto 🇵🇹 (🥇 2020) ✅Java ✅Go",
    "Ana, engineer in Porto (2020) Java Go",
  ],
  ["emoji as labels", "📍 Porto | 📞: 555 | 🌐 | 📧 ana@example.com | 🔗", "Porto | 555 | ana@example.com"],
  [
    "emoji as bullets",
    "✅ Halved costs\n📉 -30% waste\n\uf0b7 Trained 12",
    "Halved costs -30% waste Trained 12",
  ],
])("prints %s", async (_kind, written, printed = written) => {
  const file = await renderResumePdf(resultOf({ summary: [written] }), "", "aurora");
  const { texts } = await readPdf(file);
  const found = texts.map(({ text }) => text.normalize("NFKC")).join(" ");
  expect(singleSpaced(found)).toContain(printed);
  // Only the fonts that these letters need are inside, and of them little more than the letters.
  expect(file.size).toBeLessThan(50_000);
});
