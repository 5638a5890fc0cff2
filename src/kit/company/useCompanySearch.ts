import { useEffect, useState } from "react";
import { callServer } from "#client/backend/callServer";
import type { CompanySuggestion } from "#lib/api/companies";

/** One letter would match nearly every company. */
export const COMPANY_SEARCH_MIN_LENGTH = 2;

/** After the last letter typed. */
export const TYPING_PAUSE_MS = 250;

interface CompanySearch {
  searching: boolean;
  /** False once the server said that it has no suggestions to give. */
  enabled: boolean;
  suggestions: readonly CompanySuggestion[];
}

const NOTHING_FOUND: Pick<CompanySearch, "searching" | "suggestions"> = { searching: false, suggestions: [] };

/** Suggestions for what is being typed; an empty query asks for none. */
export function useCompanySearch(serverUrl: string, query: string): CompanySearch {
  const [search, setSearch] = useState<CompanySearch>({ ...NOTHING_FOUND, enabled: true });

  useEffect(() => {
    const update = (fields: Partial<CompanySearch>) => setSearch((state) => ({ ...state, ...fields }));
    const q = query.trim();
    if (!serverUrl || q.length < COMPANY_SEARCH_MIN_LENGTH) {
      update(NOTHING_FOUND);
      return;
    }
    const overtaken = new AbortController();
    const { signal } = overtaken;
    const timer = setTimeout(async () => {
      update({ searching: true });
      // Without suggestions the name is simply typed out, so a failure is not worth a notice.
      const asked = { signal, query: { q, strategy: "typeahead" as const } };
      const reply = await callServer({ serverUrl }, "GET /api/companies/search", asked).catch(() => null);
      if (signal.aborted) return;
      const { enabled = true, results = [] } = reply ?? {};
      update({ searching: false, suggestions: results, ...(reply && { enabled }) });
    }, TYPING_PAUSE_MS);
    return () => {
      clearTimeout(timer);
      overtaken.abort();
    };
  }, [serverUrl, query]);

  return search;
}
