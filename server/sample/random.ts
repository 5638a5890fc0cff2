/** Chance that comes out the same every time. */
export interface Dice {
  /** From 0 up to, not including, 1. */
  roll(): number;
  between(low: number, high: number): number;
  pick<T>(list: readonly T[]): T;
  /** Some of the list, in its order. */
  some<T>(list: readonly T[], count: number): T[];
  chance(share: number): boolean;
}

export function diceOf(seed: number): Dice {
  let state = seed;
  const roll = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const between = (low: number, high: number) => low + Math.floor(roll() * (high - low + 1));
  return {
    roll,
    between,
    pick: (list) => list[between(0, list.length - 1)]!,
    some(list, count) {
      const left = new Set(list);
      while (left.size > count) left.delete([...left][between(0, left.size - 1)]!);
      return list.filter((entry) => left.has(entry));
    },
    chance: (share) => roll() < share,
  };
}
