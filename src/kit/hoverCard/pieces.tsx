import type { ReactNode } from "react";
import { classNames } from "../classNames";

export interface HoverSection {
  heading?: string;
  lines: readonly string[];
}

export interface HoverCardContent {
  title: string;
  subtitle?: string;
  sections?: readonly HoverSection[];
}

export function HoverCardPanel({
  children,
  width = 264,
  className,
}: {
  children: ReactNode;
  width?: number;
  className?: string;
}) {
  return (
    <div
      role="tooltip"
      style={{ width }}
      className={classNames(
        "animate-appear rounded-[12px] border border-edge bg-raised p-3 text-left text-xs shadow-float",
        className,
      )}
    >
      {children}
    </div>
  );
}

export function HoverCardHeader({
  title,
  badge,
  badgeColor,
}: {
  title: string;
  badge?: string;
  badgeColor?: string;
}) {
  return (
    <div className="flex items-baseline justify-between gap-3">
      <span className="font-semibold">{title}</span>
      {badge && (
        <span className="font-bold tabular-nums" style={{ color: badgeColor }}>
          {badge}
        </span>
      )}
    </div>
  );
}

export function HoverCardSubtitle({ text }: { text: string }) {
  return <p className="mt-0.5 text-[11px] text-muted">{text}</p>;
}

const DIVIDED = "mt-2 border-line border-t pt-2";

export function HoverCardBullets({ items }: { items: readonly string[] }) {
  if (items.length === 0) return null;
  return (
    <ul className={classNames("flex flex-col gap-1 text-[11px] text-muted", DIVIDED)}>
      {items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two people may have the same name
        <li key={index} className="flex gap-1">
          <span aria-hidden>•</span>
          <span className="min-w-0">{item}</span>
        </li>
      ))}
    </ul>
  );
}

export function HoverCardSections({ sections }: { sections: readonly HoverSection[] }) {
  const filled = sections.filter(({ lines }) => lines.length > 0);
  if (filled.length === 0) return null;
  return (
    <div className={classNames("flex flex-col gap-2", DIVIDED)}>
      {filled.map(({ heading, lines }) => (
        <section key={heading ?? lines[0]}>
          {heading && (
            <h4 className="font-[560] text-[11px] text-faint uppercase tracking-wide">{heading}</h4>
          )}
          {lines.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two people may have the same name
            <p key={index} className="break-words text-muted">
              {line}
            </p>
          ))}
        </section>
      ))}
    </div>
  );
}

export function renderHoverCardContent({ title, subtitle, sections = [] }: HoverCardContent): ReactNode {
  return (
    <>
      <HoverCardHeader title={title} />
      {subtitle && <HoverCardSubtitle text={subtitle} />}
      <HoverCardSections sections={sections} />
    </>
  );
}
