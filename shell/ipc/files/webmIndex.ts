/**
 * The index of a recording. A recorder can't write one, since it never goes back in its file; without it a player reads
 * gigabytes before it shows the first picture. So it is noted what is written, and room is left in the head.
 *
 * A WebM file is made of elements: a name, a size and the content, which may be elements again.
 */

const NAMES = {
  head: "1a45dfa3",
  segment: "18538067",
  seekHead: "114d9b74",
  seek: "4dbb",
  seekId: "53ab",
  seekPosition: "53ac",
  info: "1549a966",
  timeScale: "2ad7b1",
  duration: "4489",
  tracks: "1654ae6b",
  track: "ae",
  trackNumber: "d7",
  trackType: "83",
  cluster: "1f43b675",
  clusterTime: "e7",
  block: "a3",
  cues: "1c53bb6b",
  cue: "bb",
  cueTime: "b3",
  cuePlace: "b7",
  cueTrack: "f7",
  cueCluster: "f1",
  /** Holds nothing. */
  room: "ec",
} as const;
type Name = keyof typeof NAMES;

const VIDEO = 1;
const MILLISECOND = 1_000_000;

interface Element {
  name: string;
  /** Infinite where the recorder didn't know it. */
  size: number;
  contentAt: number;
}

/** A number says by its leading zeros how long it is. */
const lengthAt = (bytes: Buffer, at: number) => Math.clz32(bytes[at] ?? 0) - 23;

/** Null where its name and size are not whole yet. */
function elementAt(bytes: Buffer, at: number): Element | null {
  const sizeAt = at + lengthAt(bytes, at);
  const contentAt = sizeAt + lengthAt(bytes, sizeAt);
  if (contentAt > bytes.length) return null;
  const length = contentAt - sizeAt;
  let size = bytes[sizeAt]! & (0xff >> length);
  for (let place = sizeAt + 1; place < contentAt; place++) size = 256 * size + bytes[place]!;
  return {
    name: bytes.toString("hex", at, sizeAt),
    size: size >= 2 ** (7 * length) - 1 ? Number.POSITIVE_INFINITY : size,
    contentAt,
  };
}

function childrenOf(bytes: Buffer): Map<string, Buffer[]> {
  const children = new Map<string, Buffer[]>();
  for (let at = 0; at < bytes.length; ) {
    const element = elementAt(bytes, at);
    if (!element) break;
    at = element.contentAt + element.size;
    const content = bytes.subarray(element.contentAt, at);
    children.set(element.name, [...(children.get(element.name) ?? []), content]);
  }
  return children;
}

const numberIn = (bytes: Buffer | undefined) => (bytes?.length ? Number(`0x${bytes.toString("hex")}`) : 0);

function element(name: Name, ...content: Buffer[]): Buffer {
  const all = Buffer.concat(content);
  const size = Buffer.alloc(4);
  size.writeUInt32BE(0x10_00_00_00 + all.length);
  return Buffer.concat([Buffer.from(NAMES[name], "hex"), size, all]);
}

function numberElement(name: Name, value: number): Buffer {
  const content = Buffer.alloc(6);
  content.writeUIntBE(value, 0, content.length);
  return element(name, content);
}

const seekHeadFor = (cuesAt: number) =>
  element(
    "seekHead",
    element("seek", element("seekId", Buffer.from(NAMES.cues, "hex")), numberElement("seekPosition", cuesAt)),
  );

function durationOf(ms: number): Buffer {
  const content = Buffer.alloc(8);
  content.writeDoubleBE(ms);
  return element("duration", content);
}

const roomFor = (later: Buffer) => element("room", Buffer.alloc(later.length - element("room").length));

/** Where a player can begin: a cluster whose first picture is whole. All places are those in the file. */
interface Cue {
  ms: number;
  clusterAt: number;
}

/** What is known of a recording that is being written. */
export interface WebmIndex {
  /** So much longer is the file than what the recorder has given. */
  room: number;
  /** The file's length. */
  length: number;
  segmentAt: number;
  durationAt: number;
  /** The picture's, or the sound's where there is none. */
  track: number;
  cues: readonly Cue[];
  lastMs: number;
  /** New until its first picture. */
  cluster: { at: number; ms: number; isNew: boolean };
  /** The beginning of an element of which the rest is still to come. */
  rest: Buffer;
  /** So much of an element's content is still to come. */
  ahead: number;
  /** Up to here the file holds whole elements. */
  wholeTo: number;
}

/** The first chunks with room in their head; null where that is not whole yet, or not the one that is known here. */
export function beginWebm(chunk: Buffer): { bytes: Buffer; index: WebmIndex } | null {
  const head = elementAt(chunk, 0);
  const segment = head?.name === NAMES.head ? elementAt(chunk, head.contentAt + head.size) : null;
  const info = segment?.name === NAMES.segment ? elementAt(chunk, segment.contentAt) : null;
  const infoEnd = info?.name === NAMES.info ? info.contentAt + info.size : 0;
  const tracks = infoEnd ? elementAt(chunk, infoEnd) : null;
  const tracksEnd = tracks?.name === NAMES.tracks ? tracks.contentAt + tracks.size : 0;
  if (!segment || !info || !tracks || !tracksEnd || tracksEnd > chunk.length) return null;

  const facts = chunk.subarray(info.contentAt, infoEnd);
  const given = childrenOf(facts);
  if (numberIn(given.get(NAMES.timeScale)?.[0]) !== MILLISECOND || given.has(NAMES.duration)) return null;
  const known =
    childrenOf(chunk.subarray(tracks.contentAt, tracksEnd)).get(NAMES.track)?.map(childrenOf) ?? [];
  const track = known.find((fields) => numberIn(fields.get(NAMES.trackType)?.[0]) === VIDEO) ?? known[0];
  if (!track) return null;

  const beginning = Buffer.concat([
    chunk.subarray(0, segment.contentAt),
    roomFor(seekHeadFor(0)),
    element("info", facts, roomFor(durationOf(0))),
  ]);
  const toTracksEnd = Buffer.concat([beginning, chunk.subarray(infoEnd, tracksEnd)]);
  const index: WebmIndex = {
    room: beginning.length - infoEnd,
    length: toTracksEnd.length,
    segmentAt: segment.contentAt,
    durationAt: beginning.length - durationOf(0).length,
    track: numberIn(track.get(NAMES.trackNumber)?.[0]),
    cues: [],
    lastMs: 0,
    cluster: { at: 0, ms: 0, isNew: false },
    rest: Buffer.alloc(0),
    ahead: 0,
    wholeTo: toTracksEnd.length,
  };
  const rest = chunk.subarray(tracksEnd);
  return { bytes: Buffer.concat([toTracksEnd, rest]), index: followWebm(index, rest) };
}

/** The index at the beginning of a file that `beginWebm` has made. */
export function reopenWebm(bytes: Buffer): WebmIndex | null {
  const [first, last] = [roomFor(seekHeadFor(0)), roomFor(durationOf(0))];
  const segmentAt = bytes.indexOf(first);
  const info = segmentAt > 0 ? elementAt(bytes, segmentAt + first.length) : null;
  if (!info) return null;
  const infoEnd = info.contentAt + info.size;
  const facts = bytes.subarray(info.contentAt, infoEnd - last.length);
  const given = Buffer.concat([
    bytes.subarray(0, segmentAt),
    element("info", facts),
    bytes.subarray(infoEnd),
  ]);
  return beginWebm(given)?.index ?? null;
}

/** Of an element's content, no more than this is looked at. */
const LOOKED_AT = 8;

/** The index after a further chunk. These end anywhere, and what marks a cluster also occurs within a picture by chance. */
export function followWebm(index: WebmIndex, chunk: Buffer): WebmIndex {
  const bytes = Buffer.concat([index.rest, chunk]);
  const beganAt = index.length - index.rest.length;
  const cues = [...index.cues];
  let { cluster, lastMs, wholeTo } = index;
  let at = index.ahead;
  while (at < bytes.length) {
    const found = elementAt(bytes, at);
    if (!found || found.contentAt + Math.min(found.size, LOOKED_AT) > bytes.length) break;
    const { name, size, contentAt } = found;
    wholeTo = beganAt + at;
    if (name === NAMES.cluster) {
      cluster = { at: beganAt + at, ms: 0, isNew: true };
      at = contentAt;
      continue;
    }
    if (name === NAMES.clusterTime) {
      cluster = { ...cluster, ms: numberIn(bytes.subarray(contentAt, contentAt + size)) };
    } else if (name === NAMES.block) {
      lastMs = cluster.ms + bytes.readInt16BE(contentAt + 1);
      const isOfTrack = (bytes[contentAt]! & 0x7f) === index.track;
      const isWhole = (bytes[contentAt + 3]! & 0x80) > 0;
      if (cluster.isNew && isOfTrack && isWhole) cues.push({ ms: lastMs, clusterAt: cluster.at });
      if (isOfTrack) cluster = { ...cluster, isNew: false };
    }
    at = contentAt + size;
  }
  return {
    ...index,
    length: index.length + chunk.length,
    cues,
    lastMs,
    cluster,
    rest: bytes.subarray(Math.min(at, bytes.length)),
    ahead: Math.max(0, at - bytes.length),
    wholeTo: at > bytes.length ? wholeTo : beganAt + at,
  };
}

/** What is still to be written when the recording has ended: first its index at the end, then what stands in the room. */
export function finishWebm({ length, segmentAt, durationAt, track, cues, lastMs }: WebmIndex) {
  const points = cues.map(({ ms, clusterAt }) =>
    element(
      "cue",
      numberElement("cueTime", ms),
      element(
        "cuePlace",
        numberElement("cueTrack", track),
        numberElement("cueCluster", clusterAt - segmentAt),
      ),
    ),
  );
  return [
    { at: length, bytes: element("cues", ...points) },
    { at: segmentAt, bytes: seekHeadFor(length - segmentAt) },
    { at: durationAt, bytes: durationOf(lastMs) },
  ];
}
