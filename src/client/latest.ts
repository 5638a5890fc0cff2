/** Of requests for the same thing only the newest counts. */
export interface Latest {
  /** Ends the one before. Its answer counts until this signal is aborted, which also ends a request that is given it. */
  begin(): AbortSignal;
  end(): void;
}

export function latest(): Latest {
  let current = new AbortController();
  return {
    begin() {
      current.abort();
      current = new AbortController();
      return current.signal;
    },
    end: () => current.abort(),
  };
}
