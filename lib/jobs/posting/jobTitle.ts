import { asPattern, singleSpaced } from "../../values";

/** "Job title: Nurse", "Job Application for Nurse", "Nurse - job post" */
const LABEL =
  /^(?:(?:job|position|role)?\s*title|job|position|role|vacancy|(?:now )?hiring|stelle|puesto|poste|vaga)\s*:\s*|^job application for\s+| - job post$/gi;

const GENDER = String.raw`(?:[dfhmvwx]|div\w*\.?|gn|all genders|alle geschlechter)`;
/** "(m/w/d)", "(all genders)", "H/F" */
const GENDERS = new RegExp(
  String.raw`\(${GENDER}(?:\s*[/|:*,]\s*${GENDER})*\)|(?:, ?)?(?<![\p{L}\p{N}/])(?:f/[hm]|[hw]/[fm]|m/[fw])(?:/[dx])?(?![\p{L}\p{N}/])`,
  "giu",
);

/** " - $5,000 Sign-On Bonus!" */
const PAY = / ?[-–—,(][^-–—,(]*[$€£].*$/;

/** What stands above a part of a posting, or on the page around it. */
const HEADING =
  /^(?:(?:about|über uns|à propos|sobre|acerca|chi siamo|descri(?:ption|ptif|pción|ção|zione)|skip to|back to|apply)(?!\p{L}).*|(?:(?:full|the|job|role|position|company|key|main) )*(?:description|overview|summary|details|information|introduction|responsibilities|duties|requirements|qualifications|benefits|job|role|position)|stellen(?:beschreibung|anzeige)|aufgaben)$/iu;

/** No title speaks to somebody, or has a verb. */
const SENTENCE = [
  /(?<!\p{L})(?:we|our|you|your|wir|unser\p{L}*|ihre?|deine?|bist|nous|notre|vous|votre|vos|buscamos|somos|nuestr\p{L}*|procuramos|noss[ao]s?|cerchiamo|siamo|nostr\p{L})(?!\p{L})/iu,
  / (?:is|are|seeks|ist|sind|sucht|est|recherche une?|busca|cerca una?) /,
  /[!?](?: |$)|(?: \S+){4}\.$/,
];

/** As one would name the role in a letter; "" for what names none. The job itself keeps its title. */
export function plainJobTitle(title: string, companyName: string): string {
  const company = singleSpaced(companyName);
  const parts = singleSpaced(title).replace(LABEL, "").split(" | ");
  const role = parts.find((part) => part.toLowerCase() !== company.toLowerCase()) ?? "";
  const plain = singleSpaced(withoutCompany(role.replace(GENDERS, " ").replace(PAY, ""), company))
    .replace(" )", ")")
    .replace(/^[-–—,:/ ]+/, "")
    .replace(/(?<![-–—,:/ ])[-–—,:/ ]+$/, "");
  return HEADING.test(plain) || SENTENCE.some((sign) => sign.test(plain)) ? "" : plain;
}

function withoutCompany(title: string, company: string): string {
  if (!company) return title;
  const name = asPattern(company);
  const before = new RegExp(`^${name} ?[-–—:] `, "iu");
  const behind = new RegExp(`(?: (?:at|@|bei|chez|presso)| ?[-–—,]) ${name}(?![\\p{L}\\p{N}])`, "iu");
  return title.replace(before, "").replace(behind, "");
}
