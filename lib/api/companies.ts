import type { FileReply } from "./kinds";

export interface CompanySuggestion {
  name: string;
  domain: string;
}

export interface CompanyApi {
  /** `enabled` is false where the server has no service to ask. */
  "GET /api/companies/search": {
    query: { q: string; strategy?: "typeahead" };
    reply: { enabled?: boolean; results: CompanySuggestion[] };
  };
}

/** For whoever is signed in, in whatever group. */
export interface CompanyLogoApi {
  "GET /api/companies/logo/:domain": { reply: FileReply };
}
