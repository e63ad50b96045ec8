/** No-op, because devices have a built-in barcode decoder. */
export function prepareDecoder(): void {
  return;
}
