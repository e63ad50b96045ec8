/**
 * Runs Node in place of a device's engine. Each line of code, and everything that it triggers, completes before the
 * next line.
 */
import { createInterface } from 'node:readline';
import { setImmediate } from 'node:timers/promises';
import vm from 'node:vm';

/** Features that Node has but the devices' engine lacks. */
const LACKING = [
  'Array.prototype.toSorted Array.fromAsync Atomics SharedArrayBuffer WebAssembly Float16Array RegExp.escape',
  'Math.f16round JSON.rawJSON JSON.isRawJSON SuppressedError DisposableStack AsyncDisposableStack',
  'ArrayBuffer.prototype.transfer ArrayBuffer.prototype.transferToFixedLength ArrayBuffer.prototype.resize',
  'Intl.DisplayNames Intl.DurationFormat Intl.ListFormat Intl.Locale Intl.PluralRules Intl.RelativeTimeFormat',
  'Intl.Segmenter Intl.supportedValuesOf Intl.DateTimeFormat.prototype.formatRange',
].flatMap((line) => line.split(' '));

const engine = {
  print: (text: string) => process.stdout.write(`${text}\n`),
  encodeText: (text: string) => [...new TextEncoder().encode(text)],
  decodeText: (bytes: number[]) => new TextDecoder().decode(Uint8Array.from(bytes)),
  atob,
  btoa,
  $262: { evalScript: (source: string) => run(source) },
};
vm.createContext(engine);
function run(source: string): unknown {
  return vm.runInContext(source, engine) as unknown;
}
run(`
  for (const path of ${JSON.stringify(LACKING)}) {
    const names = path.split('.');
    const last = names.pop();
    delete names.reduce((found, name) => found[name], globalThis)[last];
  }
  // Without it React Native brings promises of its own, which wait for themselves here.
  globalThis.HermesInternal = { hasPromise: () => true, enablePromiseRejectionTracker() {}, getRuntimeProperties: () => ({}) };
  // Outside of a context Node has these two itself.
  globalThis.TextEncoder = class { encode(text) { return Uint8Array.from(encodeText(String(text))); } };
  globalThis.TextDecoder = class { decode(bytes) { return decodeText([...bytes]); } };
`);

for await (const line of createInterface({ input: process.stdin })) {
  run(line);
  await setImmediate();
}
