import { expect, test } from "vitest";
import { isTimeOff, isUntold } from "./untold";

test.each([
  [
    "en",
    ["Career break to raise my family", "Raising three children", "2012 - 2014 Sick leave"],
    [
      "Reason for leaving: better pay",
      "Made redundant when it closed",
      "Starting pay $14.00",
      "I cared for my mother.",
    ],
    [
      "Maternity leave cover, Hays",
      "Sick pay for 300 staff",
      "Discharged 30 patients a week",
      "Wages for 22 staff",
      "Store Manager: Argos, Derby",
      "Single and three phase wiring",
      "Took residents out for walks",
      "I have autistic pupils, and my mother tongue is Dari",
      "Jobseeker's Allowance Adviser",
    ],
  ],
  [
    "de",
    ["seit 03/2024 arbeitssuchend", "Elternzeit, zwei Kinder", "2016 - 2017 Krankheit und Reha"],
    [
      "Kündigungsgrund: Insolvenz",
      "Aufgegeben wegen Mehlstauballergie",
      "Verheiratet und Vater von zwei Kindern",
    ],
    ["Elternzeit-Vertretung, Stadt Ulm", "Gehaltsabrechnung: 300 Leute", "Entlassung aus der Klinik geplant"],
  ],
  [
    "fr",
    ["2024 à ce jour Recherche d'emploi", "Congé parental (deux enfants)"],
    ["Motif du départ : fin de contrat", "Arrêt de travail de 18 mois à la suite d'un burn-out"],
    ["Congés et arrêts maladie de 200 agents", "Aide familiale, ADMR", "Responsable boutique : 6 vendeuses"],
  ],
  [
    "es",
    ["2023 - hoy En paro", "2006 - 2008 Baja por depresión", "Excedencia por cuidado de hijos"],
    ["Motivo de salida: cierre", "Recuperada y con el alta médica desde mayo"],
    [
      "Preparo el alta médica",
      "ERTE de 140 trabajadores",
      "Cierre de la tienda y caja",
      "Cuidado de menores",
    ],
  ],
  [
    "it",
    ["Disoccupato", "2010 - 2012 Congedo di maternità"],
    ["Motivo cessazione: riduzione del personale", "Licenziata per motivi di salute"],
    ["Pratiche di maternità e malattia", "Responsabile magazzino: Barilla, Parma"],
  ],
  [
    "pt",
    ["Desde 2023 desempregado", "2011 - 2013 Licença de maternidade"],
    ["Motivo da saída: conflito com o chefe", "Afastado em 2011 por depressão"],
    ["Folha de salários e licenças", "Chefe de cozinha: ementas e compras", "Fechamento da loja"],
  ],
])(
  "%s: no employer is told of time off, or why a job ended, but of work with such things",
  (_language, timeOff, untold, work) => {
    const isTold = (line: string) => !isTimeOff(line) && !isUntold(line);
    expect(timeOff.filter((title) => !isTimeOff(title))).toEqual([]);
    expect(untold.filter((line) => !isUntold(line))).toEqual([]);
    expect(work.filter(isTold)).toEqual(work);
  },
);
