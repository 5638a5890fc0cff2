/*
 * Builds the tables and paragraphs of a Word document and packs them into a blob. The box, column
 * and experience helpers return docx objects that a layout gathers, and buildDocxBlob takes the
 * whole list at the end. It adds the paragraphs that Word needs between and after tables, and
 * registers the bullet list that bullet paragraphs refer to by name. Lengths are in twips, text
 * sizes in half-points, colours six hex digits without a hash sign.
 */
import {
  BorderStyle,
  Document,
  type ISectionPropertiesOptions,
  type ITableBordersOptions,
  Packer,
  Paragraph,
  ShadingType,
  Table,
  TableCell,
  TableLayoutType,
  TableRow,
  VerticalAlign,
  WidthType,
} from "docx";
import type { ResumeRole } from "../document";
import { experienceMetaLine } from "../documentLines";
import type { DocxStyle } from "../styleOverrides";
import {
  DOCX_BULLETS,
  type DocxBase,
  docxBulletParagraph,
  docxSpacer,
  docxTextParagraph,
  keepsNextBullet,
  scaleSpacing,
} from "./text";

export type DocxBlock = Paragraph | Table;

export interface DocxMargins {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

export function evenMargins(twips: number): DocxMargins {
  return { top: twips, right: twips, bottom: twips, left: twips };
}

/**
 * Half an inch, as 1440 twips make an inch.
 */
export const DEFAULT_DOCX_MARGINS = evenMargins(720);

export function scaleDocxMargins(margins: DocxMargins, { marginScale }: DocxStyle): DocxMargins {
  const scaled = (side: number) => Math.round(side * marginScale);
  return {
    top: scaled(margins.top),
    right: scaled(margins.right),
    bottom: scaled(margins.bottom),
    left: scaled(margins.left),
  };
}

type Borders = Required<
  Pick<ITableBordersOptions, "top" | "bottom" | "left" | "right" | "insideHorizontal" | "insideVertical">
>;

/**
 * insideHorizontal draws the line between a box's title and body rows, insideVertical the one
 * between two columns.
 */
function sameBorders(border: Borders["top"]): Borders {
  return {
    top: border,
    bottom: border,
    left: border,
    right: border,
    insideHorizontal: border,
    insideVertical: border,
  };
}

/**
 * Border sizes count eighths of a point, so the default 8 is a line of 1 pt.
 */
export function docxAllBorders(color: string, size = 8): Borders {
  return sameBorders({ style: BorderStyle.SINGLE, size, color });
}

const noBorders = sameBorders({ style: BorderStyle.NONE, size: 0, color: "auto" });

function bordersOf(color: string | undefined): Borders {
  return color ? docxAllBorders(color) : noBorders;
}

function fillOf(color: string | undefined) {
  return color ? { type: ShadingType.CLEAR, fill: color, color: "auto" } : undefined;
}

/** Neither a cell nor a document may be empty. */
function filled(children: readonly DocxBlock[]): readonly DocxBlock[] {
  return children.length > 0 ? children : [new Paragraph({})];
}

/** In twips. */
const TABLE_GAP = 100;

/** Word joins tables that follow each other directly, and wants a paragraph after the last one. */
function withSpacers(children: readonly DocxBlock[]): readonly DocxBlock[] {
  return children.flatMap((child, index) => {
    const next = children[index + 1];
    // For [table, table, text] a spacer with a gap of 100 goes after the first table only. A table
    // at the very end gets a spacer too, with no gap, since next is undefined and docxSpacer then
    // takes its default of 0.
    const needsSpacer = child instanceof Table && (next === undefined || next instanceof Table);
    return needsSpacer ? [child, docxSpacer(next && TABLE_GAP)] : [child];
  });
}

export interface TitledBoxOptions extends DocxBase {
  padding?: number;
  titleFill?: string;
  titleSize?: number;
  titleColor?: string;
  bodyFill?: string;
  borderColor?: string;
}

/** A box over the full width, with a title row above when there is a title. */
export function docxTitledBox(
  title: string | null,
  children: readonly DocxBlock[],
  options: TitledBoxOptions,
): Table {
  // The title is white by default, so a box without titleFill needs its own titleColor to be
  // readable on a white page.
  const { padding = 160, titleFill, titleSize = 20, titleColor = "FFFFFF", font } = options;
  // cantSplit moves a row that does not fit to the next page as a whole. Title and body share the
  // side padding, so their texts line up.
  const row = (content: readonly DocxBlock[], vertical: number, fill: string | undefined) =>
    new TableRow({
      cantSplit: true,
      children: [
        new TableCell({
          children: filled(content),
          margins: { top: vertical, bottom: vertical, left: padding, right: padding },
          shading: fillOf(fill),
        }),
      ],
    });
  // keepNext holds the title row on the page of the body row. The zero after replaces the default
  // of docxTextParagraph, so the cell margins alone set the room around the title.
  const look = { font, bold: true, size: titleSize, color: titleColor, after: 0, keepNext: true };
  const titleRow = title && row([docxTextParagraph(title.toUpperCase(), look)], 120, titleFill);
  return new Table({
    width: { size: 100, type: WidthType.PERCENTAGE },
    layout: TableLayoutType.FIXED,
    borders: bordersOf(options.borderColor),
    rows: [...(titleRow ? [titleRow] : []), row(children, padding, options.bodyFill)],
  });
}

export interface DocxColumn {
  children: readonly DocxBlock[];
  /** Its share of the table, which fills the page between the margins like the boxes above and below. */
  width: number;
  fill?: string;
}

interface TwoColumnOptions {
  padding?: number;
  borderColor?: string;
  /** Moves the columns to the next page as a whole where they do not fit. */
  keepTogether?: boolean;
}

export function docxTwoColumn(
  left: DocxColumn,
  right: DocxColumn,
  { padding = 160, borderColor, keepTogether }: TwoColumnOptions = {},
): Table {
  // Widths are shares, not lengths: 1 and 3 give 25% and 75%. Their sum must not be zero.
  const percentOf = (width: number) => (100 * width) / (left.width + right.width);
  const cell = ({ children, width, fill }: DocxColumn) =>
    new TableCell({
      children: filled(children),
      width: { size: percentOf(width), type: WidthType.PERCENTAGE },
      verticalAlign: VerticalAlign.TOP,
      margins: { top: padding, bottom: padding, left: padding, right: padding },
      shading: fillOf(fill),
    });
  return new Table({
    width: { size: 100, type: WidthType.PERCENTAGE },
    layout: TableLayoutType.FIXED,
    borders: bordersOf(borderColor),
    rows: [new TableRow({ cantSplit: keepTogether, children: [cell(left), cell(right)] })],
  });
}

export interface ExperienceBlockOptions extends DocxBase {
  /** The dates stand above the title instead of below the company. */
  dateFirst?: boolean;
  metaItalics?: boolean;
  accentColor?: string;
  mutedColor: string;
  textColor: string;
}

export function docxExperienceBlock(
  entry: ResumeRole,
  { dateFirst = false, metaItalics, accentColor, mutedColor, textColor, ...base }: ExperienceBlockOptions,
): Paragraph[] {
  const { dateRange, roleTitle, bullets } = entry;
  const meta = experienceMetaLine(entry);
  // An empty text gives no paragraph. keepNext comes last so that look cannot undo it: the heading
  // lines stay on the page of the first bullet.
  const head = (text: string, look: Parameters<typeof docxTextParagraph>[1]) =>
    text ? [docxTextParagraph(text, { ...base, ...look, keepNext: true })] : [];
  const dates = { bold: true, color: accentColor ?? mutedColor };
  // The company line gets 24 twips below it when the dates follow and 50 when it is the last
  // heading line. The text helpers scale these values themselves, but docxSpacer does not, so the
  // closing gap is scaled here: 80 at 1.25 gives 100.
  return [
    ...(dateFirst ? head(dateRange, { ...dates, size: 17, after: 30 }) : []),
    ...head(roleTitle, { bold: true, color: textColor, size: 24, after: 40 }),
    ...head(meta, {
      italics: metaItalics,
      color: mutedColor,
      size: 18,
      after: !dateFirst && dateRange ? 24 : 50,
    }),
    ...(dateFirst ? [] : head(dateRange, { ...dates, size: 18, after: 45 })),
    ...bullets.map((bullet, index) =>
      docxBulletParagraph(bullet, {
        ...base,
        color: textColor,
        keepNext: keepsNextBullet(bullets, index),
      }),
    ),
    docxSpacer(scaleSpacing(80, base.spacingScale)),
  ];
}

/** US letter, like the PDF. */
export const PAGE_SIZE = { width: 12_240, height: 15_840 };

export interface DocxContent {
  font?: string;
  /** In half-points, for text that has no size of its own. */
  size?: number;
  color?: string;
  /** The writer's own margins when absent. */
  margins?: DocxMargins;
  children: readonly DocxBlock[];
}

export function buildDocxBlob({ font, size, color, margins, children }: DocxContent): Promise<Blob> {
  const page: ISectionPropertiesOptions["page"] = { size: PAGE_SIZE, ...(margins && { margin: margins }) };
  // filled runs before withSpacers, so an empty list becomes one paragraph and a list that ends in
  // a table still gets its closing one. The style defaults apply to runs that set no font, size or
  // colour of their own.
  const document = new Document({
    creator: "",
    lastModifiedBy: "",
    // Or a justified line that ends in a line break is pulled across the page.
    compatibility: { doNotExpandShiftReturn: true },
    numbering: { config: [DOCX_BULLETS] },
    styles: { default: { document: { run: { font, size, color } } } },
    sections: [{ properties: { page }, children: withSpacers(filled(children)) }],
  });
  return Packer.toBlob(document);
}
