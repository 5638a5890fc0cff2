import { asList, trimmedText } from "../../values";
import { withErrorText } from "../errors";
import { requestBinary, requestJsonData } from "../request";
import { type CallOptions, toRequest } from "./route";

export interface CompanySuggestion {
  name: string;
  domain: string;
}

export interface CompanySearchReply {
  /** False when the server has no service to ask. */
  enabled: boolean;
  results: CompanySuggestion[];
}

/** One letter would match nearly every company. */
export const COMPANY_SEARCH_MIN_LENGTH = 2;

export async function searchCompanies(
  serverUrl: string,
  query: string,
  { signal }: Pick<CallOptions, "signal"> = {},
): Promise<CompanySearchReply> {
  const q = query.trim();
  if (q.length < COMPANY_SEARCH_MIN_LENGTH) return { enabled: true, results: [] };
  const options = { signal, query: { q, strategy: "typeahead" } };
  const request = toRequest(serverUrl, "GET /api/companies/search", options, {}, []);
  const { enabled, results } = await withErrorText("Company search failed.", () =>
    requestJsonData<CompanySearchReply>(...request),
  );
  return { enabled: enabled !== false, results: asList(results) as CompanySuggestion[] };
}

export async function fetchCompanyLogo(serverUrl: string, domain: string): Promise<Blob> {
  const request = toRequest(serverUrl, "GET /api/companies/logo/:domain", {}, {}, [domain]);
  const { arrayBuffer, response } = await requestBinary(...request);
  const type = trimmedText(response.headers.get("Content-Type")) || "image/png";
  return new Blob([arrayBuffer], { type });
}
