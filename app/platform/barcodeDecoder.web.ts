import { prepareZXingModule } from 'barcode-detector/pure';
import decoder from 'zxing-wasm/reader/zxing_reader.wasm';

/** Loads the decoder from the app's own files, so that it also works offline. */
export function prepareDecoder(): void {
  prepareZXingModule({ overrides: { locateFile: () => decoder } });
}
