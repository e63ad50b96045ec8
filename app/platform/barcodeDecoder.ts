/** Devices decode barcodes themselves. */
export function prepareDecoder(): void {
  return;
}
