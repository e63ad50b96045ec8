import { crc32, deflateSync } from 'node:zlib';

type Color = readonly [red: number, green: number, blue: number];

function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name), data]);
  const frame = Buffer.alloc(body.length + 8);
  frame.writeUInt32BE(data.length);
  body.copy(frame, 4);
  frame.writeUInt32BE(crc32(body), body.length + 4);
  return frame;
}

/**
 * Draws a square PNG and returns it as Base64. `colorAt` returns the color of a pixel, with x and y between -1 and 1.
 */
function draw(size: number, colorAt: (x: number, y: number) => Color): string {
  const header = Buffer.from([0, 0, 0, size, 0, 0, 0, size, 8, 2, 0, 0, 0]);
  const place = (dot: number): number => (2 * dot + 1) / size - 1;
  const lines = Array.from({ length: size }, (_line, y) => [
    0,
    ...Array.from({ length: size }, (_dot, x) => colorAt(place(x), place(y))).flat(),
  ]);
  const image = deflateSync(Buffer.from(lines.flat()));
  const signature = Buffer.from('89504e470d0a1a0a', 'hex');
  const chunks = [chunk('IHDR', header), chunk('IDAT', image), chunk('IEND', Buffer.alloc(0))];
  return Buffer.concat([signature, ...chunks]).toString('base64');
}

const WALLS: readonly Color[] = [
  [190, 214, 230],
  [214, 226, 196],
  [238, 220, 190],
  [222, 206, 228],
];
const CLOTHES: readonly Color[] = [
  [64, 92, 140],
  [140, 70, 78],
  [70, 116, 92],
  [112, 92, 140],
  [160, 120, 60],
];
const SKIN: readonly Color[] = [
  [238, 204, 178],
  [206, 160, 124],
  [140, 98, 70],
];
const HAIR: Color = [206, 206, 210];

const pick = (colors: readonly Color[], number: number): Color => colors[number % colors.length] ?? HAIR;
const isInside = (x: number, y: number, middle: number, width: number, height: number): boolean =>
  (x / width) ** 2 + ((y - middle) / height) ** 2 < 1;

/** Draws a head with shoulders. `number` selects the colors. */
export function portrait(number: number, size: number): string {
  return draw(size, (x, y) => {
    if (isInside(x, y, -0.12, 0.34, 0.44)) return pick(SKIN, number);
    if (isInside(x, y, -0.22, 0.44, 0.5)) return HAIR;
    return isInside(x, y, 1.05, 0.8, 0.62) ? pick(CLOTHES, number) : pick(WALLS, number);
  });
}

/** Draws a pill on a white background: round for even numbers, oblong for odd ones. */
export function tablet(number: number): string {
  const width = number % 2 === 0 ? 0.6 : 0.85;
  return draw(48, (x, y) => {
    if (!isInside(x, y, 0, width, 0.5)) return [255, 255, 255];
    return Math.abs(x) < 0.04 ? [120, 120, 120] : pick([...WALLS, ...SKIN], number);
  });
}
