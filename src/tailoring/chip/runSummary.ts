/*
 * Turns the figures kept with a generated resume into a text of several lines. The run's fields
 * are read as unknown values: numbers that are not finite become 0, and parts without content
 * become falsy and are filtered out before joining. Without a run, one line with the cost is all
 * that remains.
 */
import { formatElapsedMs, formatMilliUsd } from "#client/resume/runFigures";
import type { ApplicationResult } from "#lib/records/applications";
import { asList, asRecord, firstText, isFiniteNumber, isRecord, trimmedText } from "#lib/values";

const MOST_STAGES = 6;

const figure = (value: unknown) => (isFiniteNumber(value) ? value : 0);
const count = (value: unknown) => Math.round(figure(value));
const dotted = (...parts: unknown[]) => parts.filter(Boolean).join(" · ");

/** Who wrote a resume, how long it took and what it cost, line by line. */
export function generationSummaryTitle({
  generationPerformance: run,
  costMilliUsd,
}: ApplicationResult): string {
  // The run's own cost goes first. Filtering by isFiniteNumber rather than truth keeps a cost of 0
  // from giving way to the other figure.
  const [knownCost] = [run?.costMilliUsd, costMilliUsd].filter(isFiniteNumber);
  const cost = formatMilliUsd(knownCost);
  if (!run) return dotted("Generated resume", cost);

  const { input, output, cached } = asRecord(run.tokenUsage);
  const [draft, polish] = [asRecord(run.models).draft, asRecord(run.models).polish].map(trimmedText);
  // The limit applies after the filter, so stages that did not run or took no time use up none of
  // the six places.
  const stages = asList(run.stages)
    .map(asRecord)
    .filter(({ status, ms }) => status === "run" && figure(ms) > 0)
    .slice(0, MOST_STAGES)
    .map(({ id, ms, inputTokens, outputTokens }) => {
      const tokens = count(inputTokens) + count(outputTokens);
      return dotted(`${trimmedText(id)}: ${formatElapsedMs(figure(ms))}`, tokens > 0 && `${tokens} tok`);
    });
  return [
    dotted(
      firstText(run.providerLabel, run.provider, "LLM"),
      `total ${formatElapsedMs(figure(run.totalMs))}`,
    ),
    cost && `Cost ${cost}`,
    isRecord(run.tokenUsage) &&
      dotted(`${count(input)} in`, `${count(output)} out`, count(cached) > 0 && `${count(cached)} cached`),
    draft && `Draft model: ${draft}`,
    polish && polish !== draft && `Polish model: ${polish}`,
    ...stages,
  ]
    .filter(Boolean)
    .join("\n");
}
