/*
 * Checks chat messages on their way to the screen: markup to HTML, handles to mentions, and long
 * bodies to short previews. One list of people serves the rendering and mention tests, so that a
 * handle made by `mentionHandle` is also tried against everybody else's. The expected HTML is
 * compared as a whole string, so a changed class, attribute or order of attributes fails here as
 * well.
 */
import { expect, test } from "vitest";
import { mentionedClientIds, renderChatMarkdown } from "./markdown";
import { mentionHandle } from "./mentions";
import { pinPreviewText, truncatePreview } from "./previews";

/**
 * The names are chosen to collide or to be unusable. "Ann Lee" joined by a dot would equal the
 * second person's username apart from case, "Bo  Chen" has two spaces, and the last has no
 * username and a letter outside ASCII.
 */
const people = [
  { clientId: "11111111-a", username: "ann.lee+jobs", fullName: "Ann Lee" },
  { clientId: "22222222-b", username: "ann.lee", fullName: "Annie Leeds" },
  { clientId: "33333333-c", username: "bo@example.com", fullName: "Bo  Chen" },
  { clientId: "44444444-d", fullName: "Boél Ek" },
];
const line = (content: string) => `<p class="chat-md-paragraph">${content}</p>`;
/**
 * The address goes in as given, so a row whose address holds special characters must pass it
 * already escaped.
 */
const link = (address: string, text: string) =>
  `<a class="chat-md-link" href="${address}" target="_blank" rel="noopener noreferrer">${text}</a>`;

// Raw tags and quotes must come out escaped, and a `javascript:` address must stay plain text.
// Marks inside a link's address are left alone, while those in its label are rendered. A fence
// without an end runs to the end of the message. Quote and list signs count only in their exact
// form: " > c" and "-d" are ordinary lines. "&#42;" must not turn into a star, so its ampersand is
// escaped too.
test.each([
  ["", ""],
  ["a\n\nb\nc", line("a") + line("b") + line("c")],
  [
    "```js\n*a* <b> @ann.lee\n```\nx",
    `<pre class="chat-md-pre"><code>*a* &lt;b&gt; @ann.lee</code></pre>${line("x")}`,
  ],
  ["```\nopen\n- end", '<pre class="chat-md-pre"><code>open\n- end</code></pre>'],
  ["> a\n>b\n > c", `<blockquote class="chat-md-quote">a<br />b</blockquote>${line(" &gt; c")}`],
  [
    "3. a\n4. b\n- c\n* \n-d",
    `<ol class="chat-md-list"><li>a</li><li>b</li></ol><ul class="chat-md-list"><li>c</li><li></li></ul>${line("-d")}`,
  ],
  ["`**a**` *b* ~c~", line('<code class="chat-md-code"><strong>a</strong></code> <em>b</em> <s>c</s>')],
  ["<img src=x onerror=alert(1)>", line("&lt;img src=x onerror=alert(1)&gt;")],
  ["[x](javascript:alert(1))", line("[x](javascript:alert(1))")],
  ['[x](https://a.b/"onclick="go)', line(link("https://a.b/&quot;onclick=&quot;go", "x"))],
  ["[*x*](https://a.b/~c/~d/*e*/`f`)", line(link("https://a.b/~c/~d/*e*/`f`", "<em>x</em>"))],
  ["https://a.b/~c/~d and **https://e.f**", line("https://a.b/~c/~d and <strong>https://e.f</strong>")],
  ["&#42;", line("&amp;#42;")],
  [
    "@ANN.LEE, @bo.chen. @nobody.",
    line(
      '<span class="chat-mention is-notified">@ANN.LEE</span>, <span class="chat-mention">@bo.chen</span>. @nobody.',
    ),
  ],
])("%j is shown as it should be", (body, markup) => {
  expect(renderChatMarkdown(body, ["22222222-b"], people)).toBe(markup);
});

test("everybody's handle mentions them and nobody else", () => {
  // The first and last are expected to fall back to the part of their id before the dash, and the
  // two spaces in "Bo  Chen" to become a single dot.
  expect(people.map(mentionHandle)).toEqual(["11111111", "ann.lee", "Bo.Chen", "44444444"]);
  for (const person of people) {
    // The handle follows a quote sign directly and must still count. Comparing the whole list also
    // rules out that a second person is matched.
    expect(mentionedClientIds(`>@${mentionHandle(person)} hello`, people)).toEqual([person.clientId]);
  }
});

// "ann.lee" is a valid handle, so it is the surroundings that prevent the mention: a longer name
// or address after it, text or a bracket before it, or an open code fence.
test.each(["@ann.lee+jobs", "me@ann.lee", "@ann.lee@example.com", "(@ann.lee)", "```\n@ann.lee"])(
  "%j mentions nobody",
  (body) => expect(mentionedClientIds(body, people)).toEqual([]),
);

test("previews are cut at their limit, and never inside an emoji", () => {
  // The limit is inclusive: 120 characters pass uncut.
  expect(pinPreviewText({ body: "x".repeat(120) })).toHaveLength(120);
  // One more, and 117 are kept with the ellipsis, 118 in all.
  expect(pinPreviewText({ body: "x".repeat(121) })).toBe(`${"x".repeat(117)}…`);
  expect(pinPreviewText({ body: " " })).toBe("Pinned message");
  // U+2068 and U+2069 isolate the leading mentions, so that their Latin letters do not set the
  // direction of the right-to-left text after them. The later "Ann" has no @ and stays outside.
  expect(pinPreviewText({ body: "@ann @bo سلام Ann" })).toBe("\u2068@ann @bo\u2069 سلام Ann");
  // Trimmed, the text has six UTF-16 units, two of them for the emoji. Filling the limit of four
  // would keep half of it, so the result is one unit shorter.
  expect(truncatePreview(" ab🎉cd ", 4)).toBe("ab…");
});
