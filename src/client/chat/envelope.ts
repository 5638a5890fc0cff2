/** Answers about the chat and the projects come in an envelope, also those with nothing to say. */
export async function dataIn<Data>(
  reply: Promise<{ data?: Data }>,
  failure = "Invalid API response from sync backend.",
): Promise<Partial<Data>> {
  const { data } = await reply;
  if (data == null) throw new Error(failure);
  return data;
}

/** A write that returns no record must not pass for done. */
export function returned<Item>(item: Item | undefined, failure: string): Item {
  if (item == null) throw new Error(failure);
  return item;
}
