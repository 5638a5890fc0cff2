import { expect, test } from "vitest";
import { languageOf, languageToWriteIn } from "./language";

test.each([
  ["en", "Med pass, treatments, admissions and discharges, called physicians and families."],
  ["de", "Leitung von Projekten im Bereich HLS mit Auftragsvolumen bis 8 Mio. €."],
  ["es", "Atención al cliente y apoyo en la apertura de tres tiendas."],
  ["fr", "Réduction des coûts de 12 % grâce à une nouvelle organisation du dépôt."],
  ["pt", "Atendimento ao público e organização do estoque da loja."],
  ["it", "Gestione della cucina e formazione di quattro apprendisti."],
  [undefined, "前職ではReactとKubernetesを使いました。"],
  [undefined, "Prowadzenie magazynu, przyjmowanie dostaw, szkolenie pracowników."],
  [undefined, "Verantwoordelijk voor de planning en begeleiding van de leerlingen."],
  [undefined, "Responsabil de gestionarea stocurilor și de relația cu clienții."],
  [undefined, "Nye tage, vinduer og døre. Står for to lærlinge."],
  [undefined, "Kundservice och kassa, ansvarig för elavdelningen."],
  [undefined, "Prijava i odjava gostiju, rezervacije, blagajna."],
  [undefined, "Nag-aalaga ng dalawang bata, nagluluto at naglilinis."],
  [undefined, ""],
])("the language of a resume's line: %s", async (language, text) => {
  expect(await languageOf(text)).toBe(language);
});

test("lines that tell no language are taken for the posting's, and those in another language are not", async () => {
  const posting = "You drive a forklift and receive the deliveries of our warehouse.";
  expect(await languageToWriteIn(["Forklift, picking, packing", "Grill & sauté"], posting)).toBe("en");
  expect(
    await languageToWriteIn(["Obsługa wózka widłowego", "Szkolenie pracowników"], posting),
  ).toBeUndefined();
});
