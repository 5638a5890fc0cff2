import {
  Briefcase,
  Calendar,
  Code,
  File,
  Globe,
  Layers,
  Link,
  type LucideIcon,
  Percent,
  Send,
  Target,
  TrendingUp,
  Users,
} from "lucide-react";
import { useEffect, useState } from "react";
import { wantsLessMotion } from "#kit";
import { formatKpiValue, kpiNumericValue } from "../data/metricFormat";
import { drillRequestForMetric } from "../detail/drill";
import { detailThemeForWidget } from "../detail/tones";
import { WidgetHeading, WidgetShell } from "./WidgetShell";
import { canDrill, type WidgetProps } from "./widgetInputs";

const COUNT_UP_MS = 720;

const kpiIconMap: Record<string, LucideIcon> = {
  briefcase: Briefcase,
  send: Send,
  file: File,
  calendar: Calendar,
  target: Target,
  globe: Globe,
  users: Users,
  trending: TrendingUp,
  link: Link,
  percent: Percent,
  layers: Layers,
  code: Code,
};

const CARD_CLASS = "flex h-full select-none flex-col justify-between rounded-l px-4 pt-3 pb-2.5 text-left";

export function KpiCard({ widget, inputs }: WidgetProps) {
  const { id, title, description, metricKey, icon = "" } = widget;
  const Icon = kpiIconMap[icon] ?? Briefcase;
  const { accentSoft, headerTone } = detailThemeForWidget(id);
  const drillEnabled = canDrill({ widget, inputs });
  const open = () => inputs.onDetailOpen(drillRequestForMetric(id, metricKey));

  const content = (
    <>
      <span className="flex w-full items-start gap-3">
        <WidgetHeading title={title} description={description} />
        <span
          style={{ background: accentSoft, ...headerTone }}
          className="grid @max-[220px]:hidden size-8 shrink-0 place-items-center rounded-m"
        >
          <Icon />
        </span>
      </span>
      <AnimatedKpiValue
        key={inputs.animationKey}
        target={kpiNumericValue(inputs.dashboard, metricKey)}
        metricKey={metricKey}
      />
    </>
  );

  return (
    <WidgetShell title={title} loading={inputs.loading} drillEnabled={drillEnabled}>
      {drillEnabled ? (
        <button
          type="button"
          data-tooltip="Double-click for row details"
          onDoubleClick={open}
          // Enter and Space click without a pointer.
          onClick={({ detail }) => detail === 0 && open()}
          className={`${CARD_CLASS} cursor-pointer -outline-offset-2`}
        >
          {content}
        </button>
      ) : (
        <div className={CARD_CLASS}>{content}</div>
      )}
    </WidgetShell>
  );
}

function AnimatedKpiValue({ target, metricKey }: { target: number | null; metricKey: string }) {
  const [progress, setProgress] = useState(() => (wantsLessMotion() ? 1 : 0));

  useEffect(() => {
    if (!target || wantsLessMotion()) return;
    let start: number | undefined;
    let frame = requestAnimationFrame(function step(now) {
      start ??= now;
      const share = Math.min(1, (now - start) / COUNT_UP_MS);
      setProgress(1 - (1 - share) ** 3);
      if (share < 1) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [target]);

  const shown = target && (Number.isInteger(target) ? Math.round(target * progress) : target * progress);
  return (
    <span
      aria-busy={!!target && progress < 1}
      className="analytics-entrance origin-left font-[650] text-xl tabular-nums leading-8 tracking-[-0.02em]"
    >
      {formatKpiValue(shown, metricKey)}
    </span>
  );
}
