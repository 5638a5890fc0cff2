/** The header holds seconds or a date. */
export function parseRetryAfterMs(header: string | null, now = Date.now()): number | undefined {
  // A missing header and a blank one both become "", which fits neither form and yields undefined.
  const text = header?.trim() ?? "";
  // Fractions are accepted: "1.5" gives 1500.
  if (/^\d+(?:\.\d+)?$/.test(text)) return Math.round(Number(text) * 1000);
  // HTTP dates begin with a weekday. Asking for a letter keeps texts like "-5" from `Date.parse`,
  // which may read them as dates.
  const date = /^[a-z]/i.test(text) ? Date.parse(text) : Number.NaN;
  // A date already past means no wait, not a negative one.
  return Number.isNaN(date) ? undefined : Math.max(0, date - now);
}
