/** What is held in memory of the records of one collection, in groups by the first field of their key. */
export interface Memory<T, Held> {
  /** By the other fields of the key, joined with "::". */
  of(group: string): ReadonlyMap<string, Held>;
  put(record: T): void;
  remove(keys: T[]): void;
  /** The write is over. One that failed has left wrong traces: what it touched is read again. */
  settle(isWritten: boolean): void;
}

export function openMemory<T, Held>(
  [groupField, ...fields]: (keyof T)[],
  hold: (record: T) => Held,
  read: (group: string) => T[],
): Memory<T, Held> {
  const groups = new Map<unknown, Map<string, Held>>();
  const touched = new Set<unknown>();
  const idOf = (record: T) => fields.map((field) => record[field]).join("::");
  /** Those nobody has asked for are read when somebody does. */
  const groupToChange = (record: T) => {
    touched.add(record[groupField]);
    return groups.get(record[groupField]);
  };
  return {
    of(name) {
      const group =
        groups.get(name) ?? new Map(read(name).map((record) => [idOf(record), hold(record)] as const));
      groups.set(name, group);
      return group;
    },
    put: (record) => void groupToChange(record)?.set(idOf(record), hold(record)),
    remove(keys) {
      for (const key of keys) groupToChange(key)?.delete(idOf(key));
    },
    settle(isWritten) {
      if (!isWritten) for (const group of touched) groups.delete(group);
      touched.clear();
    },
  };
}
