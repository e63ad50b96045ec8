import { expect, it } from 'vitest';

import { evaluateFormula } from './formula';

it.each<[string, string | undefined]>([
  ['return barcode_Value_sample.substring(2, 9);', '1234567'],
  ['if (barCodeType == "1D") { return singleBarcode.slice(0, -4) } else { return "no" }', 'RX1234567'],
  ['var parts = singleBarcode.split("-"); return parts[1] + parts[0].charAt(0);', '001R'],
  [
    "let code = barcode_Value_sample; if (code.length > 20 || !code.startsWith('RX')) return 'x'; return code.replace('RX', '')",
    '1234567-001',
  ],
  ['return parseInt(barcode_Value_sample.substr(2, 3)) + 1', '124'],
  ['return barcode_Value_sample.indexOf("-") >= 0 ? "has" : "lacks"; // a note', 'has'],
  ['', 'RX1234567-001'],
  ['return ""', 'RX1234567-001'],
  ['return fetch("http://x")', undefined],
  ['return barcode_Value_sample.constructor("return 1")()', undefined],
  ['return barcode_Value_sample.', undefined],
  ['while (true) {}', undefined],
  [`var code = singleBarcode; ${'code += code; '.repeat(20)} return code.length`, undefined],
  [`var code = singleBarcode; ${'code = code.concat(code); '.repeat(20)} return code.length`, undefined],
])('%s', (formula, expected) => {
  expect(evaluateFormula(formula, 'RX1234567-001', '1D')).toBe(expected);
});
