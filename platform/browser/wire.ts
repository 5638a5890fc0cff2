/**
 * Values on their way between a page and the main process, as one run of bytes: the length of a JSON text, the text,
 * then all buffers one after another. Buffers travel as they are; what JSON has no word for is written as `{ $: kind }`.
 */

const encoder = new TextEncoder();
const decoder = new TextDecoder();

/**
 * Keyed by constructor name, which `pack` writes as the kind and `unpack` looks up again; a view
 * type must stand here to keep its type.
 */
const viewTypes = {
  Uint8Array,
  Int8Array,
  Uint8ClampedArray,
  Uint16Array,
  Int16Array,
  Uint32Array,
  Int32Array,
  Float32Array,
  Float64Array,
  DataView,
};

type Tagged = { $: string; value?: unknown; at?: number; size?: number };

export function pack(value: unknown): Uint8Array<ArrayBuffer> {
  const buffers: Uint8Array[] = [];
  let size = 0;

  // Offsets count from the first buffer, since the text's length is not known until all is
  // written: buffers of 3 and 4 bytes get `at` 0 and 3.
  function buffer(kind: string, bytes: Uint8Array): Tagged {
    buffers.push(bytes);
    size += bytes.byteLength;
    return { $: kind, at: size - bytes.byteLength, size: bytes.byteLength };
  }

  function write(item: unknown): unknown {
    switch (typeof item) {
      case "string":
      case "boolean":
        return item;
      case "number":
        // JSON would turn NaN and the infinities into null.
        return Number.isFinite(item) ? item : { $: "number", value: String(item) };
      case "undefined":
        return { $: "undefined" };
      case "bigint":
        return { $: "bigint", value: String(item) };
      case "function":
      case "symbol":
        throw new Error("An object could not be cloned.");
    }
    if (item === null) return null;
    if (Array.isArray(item)) return item.map(write);
    if (item instanceof ArrayBuffer) return buffer("ArrayBuffer", new Uint8Array(item));
    if (ArrayBuffer.isView(item)) {
      // A Node Buffer, whose name is not in the table, goes as a Uint8Array.
      const kind = item.constructor.name in viewTypes ? item.constructor.name : "Uint8Array";
      return buffer(kind, new Uint8Array(item.buffer, item.byteOffset, item.byteLength));
    }
    if (item instanceof Date) return { $: "date", value: item.getTime() };
    // Just the message crosses; the class and the stack do not.
    if (item instanceof Error) return { $: "error", value: item.message };
    if (item instanceof Map) return { $: "map", value: [...item].map(write) };
    if (item instanceof Set) return { $: "set", value: [...item].map(write) };
    const record = Object.fromEntries(
      Object.entries(item as object).map(([key, entry]) => [key, write(entry)]),
    );
    // A record with a `$` of its own is wrapped, or `read` would take it for a tag.
    return "$" in record ? { $: "record", value: record } : record;
  }

  // `write` fills `buffers` and `size`, so it must run before the space is reserved. For "a" the
  // text takes 3 bytes and the whole 7.
  const text = encoder.encode(JSON.stringify(write(value)));
  const packed = new Uint8Array(4 + text.byteLength + size);
  new DataView(packed.buffer).setUint32(0, text.byteLength);
  packed.set(text, 4);
  let at = 4 + text.byteLength;
  for (const bytes of buffers) {
    packed.set(bytes, at);
    at += bytes.byteLength;
  }
  return packed;
}

export function unpack(packed: Uint8Array): unknown {
  // The message may itself lie inside a larger buffer, hence the byte offset. A text of 3 bytes
  // puts the buffers' start at 7.
  const start = 4 + new DataView(packed.buffer, packed.byteOffset).getUint32(0);

  function readTagged({ $: kind, value, at = 0, size = 0 }: Tagged): unknown {
    switch (kind) {
      case "undefined":
        return undefined;
      case "number":
        return Number(value);
      case "bigint":
        return BigInt(value as string);
      case "date":
        return new Date(value as number);
      case "error":
        return new Error(value as string);
      case "map":
        return new Map((value as unknown[]).map(read) as [unknown, unknown][]);
      case "set":
        return new Set((value as unknown[]).map(read));
      case "record":
        // Goes past the check for `$`, which here is an ordinary key; the entries are still read
        // one by one.
        return readRecord(value as object);
    }
    // A copy of their own: `slice` of a Node buffer would share the whole message's memory.
    const bytes = new Uint8Array(size);
    // The copy begins at offset 0 of its buffer, so a Float32Array can be laid over it wherever
    // the bytes stood in the message.
    bytes.set(packed.subarray(start + at, start + at + size));
    if (kind === "ArrayBuffer") return bytes.buffer;
    const View = viewTypes[kind as keyof typeof viewTypes] as new (buffer: ArrayBuffer) => ArrayBufferView;
    return new View(bytes.buffer);
  }

  function readRecord(record: object): object {
    return Object.fromEntries(Object.entries(record).map(([key, entry]) => [key, read(entry)]));
  }

  function read(item: unknown): unknown {
    if (typeof item !== "object" || item === null) return item;
    if (Array.isArray(item)) return item.map(read);
    return "$" in item ? readTagged(item as Tagged) : readRecord(item);
  }

  return read(JSON.parse(decoder.decode(packed.subarray(4, start))));
}
