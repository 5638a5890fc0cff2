import type { PdfFontStyle } from "./writer";

/** A font file as a data URL inside the page's own scripts: it loads wherever the page does. */
type LoadFontFile = () => Promise<{ default: string }>;

/** Open fonts that come with the application. */
const shippedFonts = {
  arimo: {
    normal: () => import("@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/arimo/700Bold/Arimo_700Bold.ttf?inline"),
  },
  caladea: {
    normal: () => import("@expo-google-fonts/caladea/400Regular/Caladea_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/caladea/700Bold/Caladea_700Bold.ttf?inline"),
  },
  carlito: {
    normal: () => import("@expo-google-fonts/carlito/400Regular/Carlito_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/carlito/700Bold/Carlito_700Bold.ttf?inline"),
  },
  gelasio: {
    normal: () => import("@expo-google-fonts/gelasio/400Regular/Gelasio_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/gelasio/700Bold/Gelasio_700Bold.ttf?inline"),
  },
  notoSans: {
    normal: () => import("@expo-google-fonts/noto-sans/400Regular/NotoSans_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/noto-sans/700Bold/NotoSans_700Bold.ttf?inline"),
  },
  tinos: {
    normal: () => import("@expo-google-fonts/tinos/400Regular/Tinos_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/tinos/700Bold/Tinos_700Bold.ttf?inline"),
    italic: () => import("@expo-google-fonts/tinos/400Regular_Italic/Tinos_400Regular_Italic.ttf?inline"),
  },
  notoSansArmenian: {
    normal: () =>
      import("@expo-google-fonts/noto-sans-armenian/400Regular/NotoSansArmenian_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/noto-sans-armenian/700Bold/NotoSansArmenian_700Bold.ttf?inline"),
  },
  notoSansGeorgian: {
    normal: () =>
      import("@expo-google-fonts/noto-sans-georgian/400Regular/NotoSansGeorgian_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/noto-sans-georgian/700Bold/NotoSansGeorgian_700Bold.ttf?inline"),
  },
  /** Korean */
  nanumGothic: {
    normal: () => import("@expo-google-fonts/nanum-gothic/400Regular/NanumGothic_400Regular.ttf?inline"),
    bold: () => import("@expo-google-fonts/nanum-gothic/700Bold/NanumGothic_700Bold.ttf?inline"),
  },
  notoSansArabic: {
    normal: () => import("../../../assets/fonts/NotoSansArabic-Regular.ttf?inline"),
    bold: () => import("../../../assets/fonts/NotoSansArabic-Bold.ttf?inline"),
  },
  /** Chinese and Japanese; it has no bold face. */
  droidSansFallback: {
    normal: () => import("../../../assets/fonts/DroidSansFallback.ttf?inline"),
  },
  /** Signs such as ticks, stars, arrows and telephones, which need no bold face. */
  dejaVuSans: {
    normal: () => import("dejavu-fonts-ttf/ttf/DejaVuSans.ttf?inline"),
  },
} satisfies Record<string, Partial<Record<PdfFontStyle, LoadFontFile>>>;

export type ShippedFontId = keyof typeof shippedFonts;

/** The Base64 text of each face that a font has. */
export type FontFaces = Partial<Record<PdfFontStyle, string>>;

async function loadFaces(id: ShippedFontId): Promise<FontFaces> {
  const faces = Object.entries<LoadFontFile>(shippedFonts[id]).map(async ([style, load]) => {
    const { default: dataUrl } = await load();
    return [style, dataUrl.slice(dataUrl.indexOf(",") + 1)];
  });
  return Object.fromEntries(await Promise.all(faces));
}

const loadedFonts = new Map<ShippedFontId, FontFaces>();

/** Nothing when the files cannot be loaded: a document in a built-in font is better than none. */
export async function readShippedFont(id: ShippedFontId): Promise<FontFaces> {
  const faces = loadedFonts.get(id) ?? (await loadFaces(id).catch(() => null));
  if (faces) loadedFonts.set(id, faces);
  return faces ?? {};
}
