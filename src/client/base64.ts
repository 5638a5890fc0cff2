/** A function call takes only so many arguments, so long files are converted piece by piece. */
const SLICE_BYTES = 32_768;

/** Standard Base64 without a data-URL prefix. */
export function bytesToBase64(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += SLICE_BYTES) {
    binary += String.fromCharCode(...bytes.subarray(start, start + SLICE_BYTES));
  }
  return btoa(binary);
}

export async function readFileAsBase64(file: Blob): Promise<string> {
  let bytes: ArrayBuffer;
  try {
    bytes = await file.arrayBuffer();
  } catch (failure) {
    throw failure instanceof Error && failure.message ? failure : new Error("Failed to read file.");
  }
  return bytesToBase64(new Uint8Array(bytes));
}
