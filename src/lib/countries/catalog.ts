export interface Country {
  /** ISO 3166-1 alpha-2, upper case; "" for "Not set". */
  code: string;
  /** ISO 3166-1 alpha-3. */
  abbreviation: string;
  label: string;
  /** Relative to the window's page; "" for "Not set". */
  flagSrc: string;
}

const rows: [code: string, abbreviation: string, label: string][] = [
  ["US", "USA", "United States"],
  ["CA", "CAN", "Canada"],
  ["GB", "GBR", "United Kingdom"],
  ["AU", "AUS", "Australia"],
  ["NZ", "NZL", "New Zealand"],
  ["SG", "SGP", "Singapore"],
  ["IN", "IND", "India"],
  ["MY", "MYS", "Malaysia"],
  ["PH", "PHL", "Philippines"],
  ["ID", "IDN", "Indonesia"],
  ["VN", "VNM", "Vietnam"],
  ["TH", "THA", "Thailand"],
  ["BN", "BRN", "Brunei"],
  ["KH", "KHM", "Cambodia"],
  ["LA", "LAO", "Laos"],
  ["MM", "MMR", "Myanmar"],
  ["TL", "TLS", "Timor-Leste"],
  ["JP", "JPN", "Japan"],
  ["KR", "KOR", "South Korea"],
  ["CN", "CHN", "China"],
  ["HK", "HKG", "Hong Kong"],
  ["TW", "TWN", "Taiwan"],
  ["MX", "MEX", "Mexico"],
  ["BR", "BRA", "Brazil"],
  ["AR", "ARG", "Argentina"],
  ["CL", "CHL", "Chile"],
  ["CO", "COL", "Colombia"],
  ["PE", "PER", "Peru"],
  ["UY", "URY", "Uruguay"],
  ["PY", "PRY", "Paraguay"],
  ["BO", "BOL", "Bolivia"],
  ["EC", "ECU", "Ecuador"],
  ["VE", "VEN", "Venezuela"],
  ["CR", "CRI", "Costa Rica"],
  ["PA", "PAN", "Panama"],
  ["DO", "DOM", "Dominican Republic"],
  ["GT", "GTM", "Guatemala"],
  ["SV", "SLV", "El Salvador"],
  ["HN", "HND", "Honduras"],
  ["NI", "NIC", "Nicaragua"],
  ["CU", "CUB", "Cuba"],
  ["DE", "DEU", "Germany"],
  ["FR", "FRA", "France"],
  ["NL", "NLD", "Netherlands"],
  ["ES", "ESP", "Spain"],
  ["IT", "ITA", "Italy"],
  ["AE", "ARE", "United Arab Emirates"],
  ["SA", "SAU", "Saudi Arabia"],
  ["QA", "QAT", "Qatar"],
];

/** Every country that can be chosen, in the order in which they are offered. */
export const countryCatalog: readonly Country[] = [
  { code: "", abbreviation: "--", label: "Not set", flagSrc: "" },
  ...rows.map(([code, abbreviation, label]) => ({
    code,
    abbreviation,
    label,
    flagSrc: `./flags/${code.toLowerCase()}.svg`,
  })),
];
