import type { FastifyReply } from "fastify";
import { escapeHtml } from "#lib/html";

/** A small page for the system's browser, for the few things that cannot happen in the window. */
export function sendPage(reply: FastifyReply, text: string, form = ""): FastifyReply {
  return reply
    .type("text/html; charset=utf-8")
    .header("Content-Security-Policy", "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'")
    .header("Referrer-Policy", "no-referrer")
    .send(`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light dark">
<title>Kestrova</title>
<style>
  body { font: 16px/1.5 system-ui, sans-serif; max-width: 26rem; margin: 20vh auto; padding: 0 1.5rem }
  form { display: grid; gap: 1rem }
  label { display: grid; gap: .25rem }
  input, button { font: inherit; padding: .5rem .75rem }
</style>
<h1>Kestrova</h1>
<p>${escapeHtml(text)}</p>
${form}
</html>`);
}
