import { classNames } from "#kit";

/** Lights in the accent's own hue and its neighbours. */
const orb = (hueShift: number, strength: number) =>
  `radial-gradient(closest-side, oklch(0.62 0.12 calc(var(--accent-hue) + ${hueShift}) / ${strength}), transparent)`;

const ORBS = [
  { className: "-top-80 -left-60 h-160 w-200", background: orb(70, 0.16) },
  { className: "-right-80 top-1/4 h-150 w-170", background: orb(-50, 0.09) },
  { className: "-bottom-100 left-1/2 h-170 w-320 -translate-x-1/2", background: orb(0, 0.2) },
];

const GRID =
  "linear-gradient(var(--line) 1px, transparent 1px), linear-gradient(90deg, var(--line) 1px, transparent 1px)";

/** Behind the sign-in page and its title bar: soft light, a faint grid that fades out, and a slow shimmer. */
export function AuthBackdrop() {
  return (
    <div aria-hidden className="pointer-events-none fixed inset-0 overflow-hidden">
      {ORBS.map(({ className, background }) => (
        <span key={className} className={classNames("absolute", className)} style={{ background }} />
      ))}
      <span
        className="absolute inset-0 bg-[size:56px_56px] opacity-45 [mask:radial-gradient(60rem_34rem_at_50%_100%,#000,transparent)]"
        style={{ backgroundImage: GRID }}
      />
      <span
        className="absolute top-1/2 left-1/2 h-190 w-260 -translate-1/2 animate-shimmer"
        style={{ background: orb(0, 0.13) }}
      />
    </div>
  );
}
