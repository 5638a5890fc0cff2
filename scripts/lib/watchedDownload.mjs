/**
 * Loaded before Electron's installer, whose download would wait for ever and says nothing for half a minute: here it may
 * take as long as it likes, but not stand still, and it tells how far it is.
 */
const FIRST_ANSWER_MS = 15_000;
const SILENCE_MS = 60_000;
const MEGABYTE = 1_000_000;

const plainFetch = globalThis.fetch;

function showProgress(received, size) {
  const total = size ? ` of ${Math.round(size / MEGABYTE)}` : "";
  process.stdout.write(`\r${Math.round(received / MEGABYTE)}${total} MB`);
}

globalThis.fetch = async (address, options) => {
  const stalled = new AbortController();
  const giveUpAfter = (ms) =>
    setTimeout(() => stalled.abort(new Error(`nothing came for ${ms / 1000} seconds`)), ms);
  let watch = giveUpAfter(FIRST_ANSWER_MS);
  const response = await plainFetch(address, { ...options, signal: stalled.signal }).catch((error) => {
    clearTimeout(watch);
    // "fetch failed" says nothing; what lies behind it does.
    throw error.cause ?? error;
  });
  const size = Number(response.headers.get("content-length"));
  let received = 0;
  const told = new TransformStream({
    transform(chunk, rest) {
      clearTimeout(watch);
      watch = giveUpAfter(SILENCE_MS);
      received += chunk.length;
      if (process.stdout.isTTY) showProgress(received, size);
      rest.enqueue(chunk);
    },
    flush() {
      clearTimeout(watch);
      if (process.stdout.isTTY) process.stdout.write("\n");
    },
  });
  return response.ok ? new Response(response.body.pipeThrough(told), response) : response;
};
