/** Answered by the web server itself, before anybody is known. */
export interface HealthApi {
  /** Any web server may answer here; `server` tells that it is one of ours. */
  "GET /health": { reply: { ok: true; server: "Kestrova" } };
}
