/**
 * What a model wrote is hostile input. Drawn from here it runs nothing, loads nothing and asks for nothing, and its
 * links lead to the web alone. For pages only: the sanitiser needs a document.
 */
import DOMPurify, { type Config } from "dompurify";
import { Marked } from "marked";
import { escapeHtml } from "../html";

const WEB_ADDRESS = /^https?:\/\//i;

const sanitized = (markup: string, rules: Config) =>
  DOMPurify.sanitize(markup, { ...rules, RETURN_DOM_FRAGMENT: true }) ?? new DocumentFragment();

function linkHtml(address: string, labelHtml: string): string {
  return WEB_ADDRESS.test(address) ? `<a href="${escapeHtml(address)}">${labelHtml}</a>` : labelHtml;
}

const markdown = new Marked({
  gfm: true,
  renderer: {
    html: ({ text, block }) => (block ? `<p>${escapeHtml(text)}</p>` : escapeHtml(text)),
    // A picture is named, not fetched: its address could carry the conversation away.
    image: ({ href, text }) => linkHtml(href, escapeHtml(text || href)),
    link({ href, tokens }) {
      return linkHtml(href, this.parser.parseInline(tokens));
    },
    checkbox: ({ checked }) => (checked ? "☑ " : "☐ "),
  },
});

const MARKDOWN_TAGS =
  "a blockquote br code del em h1 h2 h3 h4 h5 h6 hr li ol p pre strong table tbody td th thead tr ul".split(
    " ",
  );

function markdownHtml(text: string): string {
  try {
    return markdown.parse(text, { async: false });
  } catch {
    // Nested too deeply, for one. It can still be read.
    return `<p>${escapeHtml(text).replaceAll("\n", "<br>")}</p>`;
  }
}

export function safeMarkdown(text: string): DocumentFragment {
  const content = sanitized(markdownHtml(text), {
    ALLOWED_TAGS: MARKDOWN_TAGS,
    ALLOWED_ATTR: ["align", "class", "href", "start"],
    ALLOW_ARIA_ATTR: false,
    ALLOW_DATA_ATTR: false,
  });
  for (const element of content.querySelectorAll("[class]")) {
    // Any other class would be one of the page's own.
    if (!/^language-\S+$/.test(element.className)) element.removeAttribute("class");
  }
  for (const link of content.querySelectorAll("a")) {
    // Where it leads is seen before it is followed.
    if (WEB_ADDRESS.test(link.getAttribute("href") ?? "")) link.title = link.href;
    else link.removeAttribute("href");
  }
  return content;
}

/** An address in a style, but for a place in the drawing itself; a backslash could spell one. */
const REACHES_OUT = /url\((?!\s*["']?#)|image-set\(|src\(|\\/i;

export function safeDrawing(svg: string): DocumentFragment {
  const content = sanitized(svg, {
    USE_PROFILES: { svg: true, svgFilters: true },
    // A style sheet would hold for the whole page, and a class would take up the page's own.
    FORBID_TAGS: ["a", "feimage", "image", "style"],
    FORBID_ATTR: ["class", "href", "xlink:href"],
  });
  for (const element of content.querySelectorAll("*")) {
    for (const { name, value } of [...element.attributes]) {
      if (REACHES_OUT.test(value)) element.removeAttribute(name);
    }
  }
  return content;
}
