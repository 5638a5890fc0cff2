import { pack, unpack } from "./wire";

const recording = new Uint8Array(1_000_000).map((_, index) => index);

/** Two copies: one to send and one that arrives. */
export const baseline = () => recording.slice().slice();

export const megabyteToMainProcess = () => unpack(pack([recording]));
