/*
 * Turns a widget id into the colours and table class of its detail view. The id leads to an accent
 * name, the name to a base colour and a hue, and from these the borders, backgrounds, stripes and
 * text tones are mixed.
 */
import { mix, tintedText } from "#client/jobs/colors";
import { analyticsWidgetRegistry, type WidgetAccent } from "../board/widgetCatalog";

/**
 * The colour feeds the mixes; the hue goes only into the table's class name, so renaming one also
 * needs the matching style rule.
 */
const DETAIL_ACCENT_TONES: Record<WidgetAccent, [color: string, hue: string]> = {
  primary: ["#818cf8", "indigo"],
  success: ["#34d399", "emerald"],
  info: ["#38bdf8", "sky"],
  warning: ["#fbbf24", "amber"],
};

/** Of the charts; the cards bring their own. */
const DETAIL_WIDGET_ACCENTS: Record<string, WidgetAccent> = {
  "apply-timing-by-hour": "info",
  "interview-funnel": "success",
  "interview-passed-rounds": "warning",
  "platform-breakdown": "primary",
  "ats-distribution": "warning",
  "applications-by-weekday": "info",
  "applications-by-tech-stack": "primary",
  "applications-by-profile": "success",
  "jobs-by-location": "info",
};

export type DetailTone = ReturnType<typeof detailToneStyles>;

function detailToneStyles(accent: string, hue: string) {
  return {
    accent,
    accentSoft: mix(accent, 14, "transparent"),
    accentStrong: tintedText(accent, 72),
    headerTone: { color: tintedText(accent, 72) },
    navActiveBorder: mix(accent, 40, "var(--edge)"),
    navActiveBackground: mix(accent, 14, "transparent"),
    tabActiveBorder: mix(accent, 42, "var(--edge)"),
    tabActiveBackground: mix(accent, 16, "transparent"),
    rowStripe: mix(accent, 5, "var(--surface)"),
    tableClassName: `analytics-detail-table--${hue}`,
  };
}

/**
 * An accent in the registry wins over the chart list above, and an id known to neither gets
 * "primary".
 */
export function detailThemeForWidget(widgetId: string): DetailTone {
  const accent =
    analyticsWidgetRegistry.get(widgetId)?.accent ?? DETAIL_WIDGET_ACCENTS[widgetId] ?? "primary";
  return detailToneStyles(...DETAIL_ACCENT_TONES[accent]);
}
