/** Tells whoever listens, in the order in which they came. */
export interface Hub<Message> {
  /** Returns what ends the subscription. */
  subscribe(listener: (message: Message) => void): () => void;
  publish(message: Message): void;
}

export function createHub<Message>(): Hub<Message> {
  const listeners = new Set<(message: Message) => void>();
  return {
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    publish(message) {
      for (const listener of listeners) {
        try {
          listener(message);
        } catch {
          // A listener that fails must not keep the others from hearing of it.
        }
      }
    },
  };
}
