/** The least score at which a preset is good enough. */
export function ThresholdField({ value, onChange }: { value: number; onChange: (value: number) => void }) {
  return (
    <label
      data-tooltip="Minimum ATS score to apply a preset instead of generating"
      className="flex h-9 shrink-0 cursor-text items-center gap-1 whitespace-nowrap rounded-m bg-surface px-3 text-muted text-s ring-accent focus-within:ring-2"
    >
      Preset ATS ≥
      <input
        type="number"
        min={0}
        max={100}
        aria-label="Preset ATS threshold"
        // As a text, or "05" would stay as it was typed.
        value={String(value)}
        onFocus={({ target }) => target.select()}
        onChange={({ target }) => onChange(Number(target.value))}
        className="w-8 bg-transparent text-center font-semibold text-text tabular-nums outline-none [&::-webkit-inner-spin-button]:appearance-none"
      />
      %
    </label>
  );
}
