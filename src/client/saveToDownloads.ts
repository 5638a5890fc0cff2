const ADDRESS_LIFE_MS = 60_000;

export function saveToDownloads(file: Blob, fileName: string): void {
  const href = URL.createObjectURL(file);
  Object.assign(document.createElement("a"), { href, download: fileName }).click();
  // The browser reads the address after the click.
  setTimeout(() => URL.revokeObjectURL(href), ADDRESS_LIFE_MS);
}
