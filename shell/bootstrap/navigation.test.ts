/*
 * Checks which navigations stay in the window, go to the browser or are refused, for the built
 * page and the development server.
 */
import { expect, it } from "vitest";
import { ruleForNavigation } from "./navigation";

const page = "file:///opt/kestrova/dist/page/index.html";
const devPage = "http://127.0.0.1:5173/";

// A blob of the development page shares its origin, so it passes the browser rule and is refused
// as a local document.
it.each([
  [page, page, "proceed"],
  [page, `${page}?reload=1#jobs`, "proceed"],
  [page, "https://example.com/job", "browser"],
  [page, "file:///home/maya/Downloads/posting.html", "refuse"],
  [page, "local-media://file/%2Fhome%2Fmaya%2Fposting.html", "refuse"],
  [page, "blob:null/5f0c", "refuse"],
  [devPage, "blob:http://127.0.0.1:5173/5f0c", "refuse"],
  [devPage, "http://127.0.0.1:5173/index.html", "proceed"],
  [devPage, "http://127.0.0.1:9000/", "browser"],
  [devPage, page, "refuse"],
  ["", "https://example.com/", "proceed"],
])("from %s to %s: %s", (current, target, rule) => {
  expect(ruleForNavigation(current, target)).toBe(rule);
});
