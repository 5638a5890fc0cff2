import { expect, onTestFinished, test } from "vitest";
import { signUp, startTestServer } from "../../testing";
import { startTestService } from "../../testService";

/** A logo service that knows one company, and counts how often it is asked. */
async function startLogoService() {
  const asked: string[] = [];
  const { url: baseUrl, stop } = await startTestService((request, response) => {
    asked.push(request.url ?? "");
    if (!request.url?.startsWith("/tide.test?")) response.statusCode = 404;
    response.end(Buffer.from("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x10\0\0\0\x10 a wave", "latin1"));
  });
  onTestFinished(stop);
  return { asked, baseUrl };
}

test("companies of the workspace are suggested first, and their logos are asked for once", async () => {
  const { asked, baseUrl } = await startLogoService();
  const { url } = await startTestServer({ logoService: { baseUrl, token: "pk" } });
  const ann = await signUp(url, "Ann Lee");
  await ann.ask("POST /api/jobs", { job: { companyName: "Spoonful", companyDomain: "spoonful.test" } });

  const search = async (q: string) => (await ann.ask(`GET /api/companies/search?q=${q}`)).results;
  expect(await search("spo")).toEqual([
    { name: "Spoonful", domain: "spoonful.test" },
    { name: "Spotify", domain: "spotify.com" },
  ]);
  expect(await search("")).toEqual([]);

  for (let time = 0; time < 2; time++) {
    const logo = await ann.call("GET /api/companies/logo/tide.test");
    expect([logo.status, logo.headers.get("Content-Type")]).toEqual([200, "image/png"]);
  }
  expect((await ann.call("GET /api/companies/logo/nobody.test")).status).toBe(404);
  expect((await ann.call("GET /api/companies/logo/127.0.0.1")).status).toBe(404);
  expect(asked.map((address) => address.split("?")[0])).toEqual(["/tide.test", "/nobody.test"]);
});
