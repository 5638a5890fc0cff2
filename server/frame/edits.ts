import type { Unchecked } from "#lib/api/kinds";
import { type Edits, type Lost, mergeEdits } from "#lib/mergeEdits";
import { asList } from "#lib/values";
import { digest } from "./identity";
import { refuse } from "./refusals";

/** One for each field that may be sent. What is no value for it answers what was `known`, or refuses. */
export type Readers<Fields> = {
  [Field in keyof Fields]-?: (sent: unknown, known: Fields[Field]) => Fields[Field];
};

/** The record with what a request says of it. What is left out stays. */
export function withSent<Fields extends object, Thing extends Fields>(
  record: Thing,
  readers: Readers<Fields>,
  sent: Unchecked<Fields>,
): Thing {
  const changed = { ...record };
  for (const field in readers) {
    if (sent[field] !== undefined) changed[field] = readers[field](sent[field], record[field]) as never;
  }
  return changed;
}

/**
 * Lays a change over what is stored now. Where somebody else has changed the same text meanwhile, it is refused with
 * their words, unless the person has seen just these and wants to replace them.
 */
export function settleEdits<Thing>(edits: Edits<Thing>, present: Thing, replace: unknown): Thing {
  const lost: Lost[] = [];
  const settled = mergeEdits(edits, present, lost);
  requireSeen(lost, replace);
  return settled;
}

/** Refuses to replace what the person hasn't seen. */
export function requireSeen(lost: readonly Lost[], replace: unknown): void {
  if (lost.length === 0 || replace === true) return;
  const seen = digest(JSON.stringify(lost));
  if (!asList(replace).includes(seen)) throw refuse("CHANGED_MEANWHILE", { lost, digest: seen });
}
