/** Answered by the web server itself, before anybody is known. */
export interface HealthApi {
  /** Any web server may answer here; `server` tells that it is one of ours, unless it is older than this field. */
  "GET /health": { reply: { ok: true; server: "Kestrova" } };
}
