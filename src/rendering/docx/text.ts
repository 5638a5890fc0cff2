import {
  AlignmentType,
  BuilderElement,
  ExternalHyperlink,
  type IParagraphOptions,
  type IRunOptions,
  LevelFormat,
  Paragraph,
  type ParagraphChild,
  Tab,
  TabStopType,
  TextRun,
  UnderlineType,
} from "docx";
import {
  directedStretches,
  hasRightToLeft,
  ITEM_SEPARATOR,
  LEFT_TO_RIGHT_MARK,
  runsRightToLeft,
  withNamesWhole,
} from "../direction";
import { type ContactItem, type ExtraSectionBlock, linkTarget } from "../documentLines";
import { DEFAULT_CLASSIC_THEME } from "../presets";

// Sizes are in half-points, spacing and widths in twips (1/20 pt), colours six hex digits without "#".

export interface DocxRunOptions {
  bold?: boolean;
  italics?: boolean;
  size?: number;
  color?: string;
  font?: string;
}

export type DocxAlignment = "left" | "center" | "right" | "both";

/** What a layout gives all its paragraphs. */
export interface DocxBase {
  font?: string;
  fontScale?: number;
  spacingScale?: number;
}

export function scaleHalfPoints(size: number, scale = 1): number {
  return Math.max(1, Math.round(size * scale));
}

export function scaleSpacing(twips: number, scale = 1): number {
  return Math.max(0, Math.round(twips * scale));
}

const madeRuns = new WeakMap<ParagraphChild, { text: string; options: DocxRunOptions }>();

/** So that a Hebrew city does not turn the phone number beside it round. */
function withItemsApart(text: string): string {
  if (!hasRightToLeft(text) || !ITEM_SEPARATOR.test(text)) return text;
  return LEFT_TO_RIGHT_MARK + text.split(ITEM_SEPARATOR).join(LEFT_TO_RIGHT_MARK);
}

/** Line breaks and tabs inside the text become those of the document. */
function textRun(text: string, options: IRunOptions): TextRun {
  const children = text
    .split(/([\n\t])/)
    .map((piece) =>
      piece === "\n" ? new BuilderElement({ name: "w:br" }) : piece === "\t" ? new Tab() : piece,
    );
  return new TextRun({ ...options, children });
}

export function docxRun(given: string, options: DocxRunOptions = {}): TextRun {
  const text = withItemsApart(withNamesWhole(given));
  const run = textRun(text, options);
  madeRuns.set(run, { text, options });
  return run;
}

/** The format allows a run only one direction. Behind Arabic and a tab "2019 - 2021" would read "2021 - 2019". */
function directedRuns(child: ParagraphChild): ParagraphChild[] {
  const made = madeRuns.get(child);
  if (!made) return [child];
  if (!hasRightToLeft(made.text)) {
    return [
      made.text.startsWith("\t")
        ? textRun(`\t${LEFT_TO_RIGHT_MARK}${made.text.slice(1)}`, made.options)
        : child,
    ];
  }
  return directedStretches(made.text).map(({ text, isRightToLeft }) =>
    textRun(text, { ...made.options, rightToLeft: isRightToLeft || undefined }),
  );
}

/** Before such a word, as an address is one, a justified line would be torn apart. */
const LONG_WORD = /\S{35}/;

/** A paragraph that runs in the direction of its text. */
export function directedParagraph(options: IParagraphOptions): Paragraph {
  const text = options.children?.map((child) => madeRuns.get(child)?.text ?? "").join("") ?? "";
  const isTorn =
    LONG_WORD.test(text) || options.children?.some((child) => child instanceof ExternalHyperlink);
  const alignment = options.alignment === "both" && isTorn ? "left" : options.alignment;
  const children = hasRightToLeft(text) ? options.children?.flatMap(directedRuns) : options.children;
  return new Paragraph({
    ...options,
    alignment,
    children,
    bidirectional: runsRightToLeft(text) || undefined,
  });
}

/** Some readers refuse a whole file for one malformed address, so such a text stays plain. */
export function docxLinkRun(text: string, url: string, options: DocxRunOptions = {}): ParagraphChild {
  const link = linkTarget(url);
  if (!link) return docxRun(text, options);
  const run = new TextRun({ ...options, text, underline: { type: UnderlineType.SINGLE } });
  return new ExternalHyperlink({ link, children: [run] });
}

/** A web address in a text, without the marks that end a sentence or the bracket that closes behind it. */
const webAddress = /(https?:\/\/(?:[^\s()]|\([^\s()]*\))*(?:[^\s().,;:!?'"]|\([^\s()]*\)))/i;

/** The text with each web address in it as a link to itself. */
export function docxLinkedRuns(
  text: string,
  linkColor = DEFAULT_CLASSIC_THEME.linkHex,
  font = DEFAULT_CLASSIC_THEME.docxFont,
): ParagraphChild[] {
  return text
    .split(webAddress)
    .filter(Boolean)
    .map((piece) =>
      /^https?:\/\//i.test(piece)
        ? docxLinkRun(piece, piece, { font, color: linkColor })
        : docxRun(piece, { font }),
    );
}

interface ContactLook extends DocxRunOptions {
  linkColor?: string;
}

function docxContactRun({ text, href }: ContactItem, { linkColor, ...look }: ContactLook): ParagraphChild {
  return href ? docxLinkRun(text, href, { ...look, color: linkColor ?? look.color }) : docxRun(text, look);
}

/** All contact entries on one line. */
export function docxContactRuns(
  items: readonly ContactItem[],
  { separatorColor, ...look }: ContactLook & { separatorColor?: string },
): ParagraphChild[] {
  const { linkColor, ...plain } = look;
  const mark = items.some(({ text }) => hasRightToLeft(text)) ? LEFT_TO_RIGHT_MARK : "";
  return items.flatMap((item, index) => {
    const run = docxContactRun(item, look);
    const before = index === 0 ? mark : `${mark} | ${mark}`;
    return before ? [docxRun(before, { ...plain, color: separatorColor ?? plain.color }), run] : [run];
  });
}

interface TextParagraphOptions extends DocxBase, DocxRunOptions {
  alignment?: DocxAlignment;
  before?: number;
  after?: number;
  /** Keeps the paragraph on one page with the next. */
  keepNext?: boolean;
}

function docxParagraph(children: readonly ParagraphChild[], options: TextParagraphOptions): Paragraph {
  const { alignment, before, after, keepNext, spacingScale } = options;
  return directedParagraph({
    children,
    alignment,
    keepNext,
    spacing: {
      before: before === undefined ? undefined : scaleSpacing(before, spacingScale),
      after: after === undefined ? undefined : scaleSpacing(after, spacingScale),
    },
  });
}

function scaledLook({ font, bold, italics, color, size, fontScale }: TextParagraphOptions): DocxRunOptions {
  return { font, bold, italics, color, size: size && scaleHalfPoints(size, fontScale) };
}

export function docxTextParagraph(text: string, options: TextParagraphOptions): Paragraph {
  const look = scaledLook({ size: 20, ...options });
  return docxParagraph([docxRun(text, look)], { after: 70, ...options });
}

export function docxSectionHeading(text: string, options: TextParagraphOptions): Paragraph {
  return docxTextParagraph(text.toUpperCase(), {
    before: 180,
    after: 80,
    bold: true,
    keepNext: true,
    ...options,
  });
}

/** An empty line one point high: what it sets apart is the room after it. */
export function docxSpacer(after = 0): Paragraph {
  return directedParagraph({ run: { size: 2 }, spacing: { after } });
}

/** The one kind of list: a small bullet close to its text. */
export const DOCX_BULLETS = {
  reference: "bullets",
  levels: [
    {
      level: 0,
      format: LevelFormat.BULLET,
      text: "•",
      alignment: AlignmentType.LEFT,
      style: { paragraph: { indent: { left: 300, hanging: 180 } } },
    },
  ],
};

export const docxBullet = { numbering: { reference: DOCX_BULLETS.reference, level: 0 } };

/** Whether a bullet stays with the next: the last one never stands alone on a page. */
export function keepsNextBullet(bullets: readonly string[], index: number): boolean {
  return index === bullets.length - 2;
}

export function docxBulletParagraph(text: string, options: TextParagraphOptions): Paragraph {
  const { spacingScale, after = 40, keepNext } = options;
  return directedParagraph({
    children: [docxRun(text, scaledLook({ size: 18, ...options }))],
    ...docxBullet,
    keepNext,
    spacing: { after: scaleSpacing(after, spacingScale) },
  });
}

export function docxContactParagraphs(
  items: readonly ContactItem[],
  options: TextParagraphOptions & { linkColor?: string },
): Paragraph[] {
  const look = { ...scaledLook(options), linkColor: options.linkColor };
  return items.map((item) => docxParagraph([docxContactRun(item, look)], { after: 60, ...options }));
}

/** A line whose part behind the tab character ends at the given place. */
export function docxRightTabParagraph(
  children: readonly ParagraphChild[],
  spacing: { before?: number; after: number },
  position: number,
): Paragraph {
  return directedParagraph({
    children,
    keepNext: true,
    spacing,
    tabStops: [{ type: TabStopType.RIGHT, position }],
  });
}

export interface ExtraRowColors {
  font?: string;
  after?: number;
  titleColor?: string;
  metaColor?: string;
  detailColor?: string;
  alignment?: DocxAlignment;
}

export function docxExtraRows(
  { rows }: ExtraSectionBlock,
  {
    font = "Calibri",
    after = 35,
    alignment = "both",
    titleColor,
    metaColor,
    detailColor,
  }: ExtraRowColors = {},
): Paragraph[] {
  return rows.flatMap(({ title, meta, detail }) => {
    const parts: [text: string, options: DocxRunOptions][] = [
      [title, { bold: true, color: titleColor }],
      [meta, { color: metaColor }],
      [detail, { color: detailColor }],
    ];
    const shown = parts.filter(([text]) => text);
    return shown.map(([text, options], index) =>
      directedParagraph({
        children: [docxRun(text, { ...options, font })],
        alignment,
        keepNext: index < shown.length - 1,
        spacing: { after: index < shown.length - 1 ? 20 : after },
      }),
    );
  });
}
