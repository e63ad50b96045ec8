import { prepareZXingModule } from 'barcode-detector/pure';
import decoder from 'zxing-wasm/reader/zxing_reader.wasm';

/** The browser's decoder comes with the app, so that it works offline too. */
export function prepareDecoder(): void {
  prepareZXingModule({ overrides: { locateFile: () => decoder } });
}
