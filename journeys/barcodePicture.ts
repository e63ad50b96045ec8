import bwipjs from 'bwip-js/node';

const WIDTH = 640;
const HEIGHT = 480;
const BAR = 3;
const WHITE = 235;
const BLACK = 16;

/** Creates a video with a single frame that shows a Code 128 barcode. A browser can play it in place of a camera. */
export function barcodePicture(text: string): Buffer {
  const [code] = bwipjs.raw({ bcid: 'code128', text }) as unknown as readonly { sbs: readonly number[] }[];
  const bars = (code?.sbs ?? []).flatMap((modules, index) =>
    Array.from({ length: modules * BAR }, () => (index % 2 === 0 ? BLACK : WHITE)),
  );
  const line = Buffer.alloc(WIDTH, WHITE);
  line.set(bars, Math.floor((WIDTH - bars.length) / 2));
  const empty = Buffer.alloc(WIDTH, WHITE);
  const lines = Array.from({ length: HEIGHT }, (_, y) => (y > 120 && y < 360 ? line : empty));
  const colors = Buffer.alloc((WIDTH * HEIGHT) / 2, 128);
  const header = `YUV4MPEG2 W${String(WIDTH)} H${String(HEIGHT)} F10:1 Ip A1:1 C420jpeg\nFRAME\n`;
  return Buffer.concat([Buffer.from(header), ...lines, colors]);
}
