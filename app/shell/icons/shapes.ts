/** Outlines on a grid of 24 units, as path data of absolute move, line, curve and close commands. */
export type Shape = string;

const CURVE = 0.5523;

export function poly(...points: readonly number[]): Shape {
  const pairs: string[] = [];
  for (let position = 0; position < points.length; position += 2) {
    pairs.push(`${points[position] ?? 0} ${points[position + 1] ?? 0}`);
  }
  return `M${pairs.join('L')}Z`;
}

export function disc(x: number, y: number, r: number): Shape {
  const c = r * CURVE;
  return (
    `M${x - r} ${y}C${x - r} ${y - c} ${x - c} ${y - r} ${x} ${y - r}` +
    `C${x + c} ${y - r} ${x + r} ${y - c} ${x + r} ${y}` +
    `C${x + r} ${y + c} ${x + c} ${y + r} ${x} ${y + r}` +
    `C${x - c} ${y + r} ${x - r} ${y + c} ${x - r} ${y}Z`
  );
}

export function box(x: number, y: number, width: number, height: number): Shape {
  return poly(x, y, x + width, y, x + width, y + height, x, y + height);
}

/** A shape with others cut out of it. */
export function cut(shape: Shape, ...holes: readonly Shape[]): Shape {
  return shape + holes.join('');
}

export function ring(x: number, y: number, r: number, thickness = 1.8): Shape {
  return cut(disc(x, y, r), disc(x, y, r - thickness));
}

export function frame(x: number, y: number, width: number, height: number, thickness = 1.8): Shape {
  return cut(
    box(x, y, width, height),
    box(x + thickness, y + thickness, width - 2 * thickness, height - 2 * thickness),
  );
}

/** A line of the usual thickness through the points. */
export function line(...points: readonly number[]): readonly Shape[] {
  return thickLine(1.8, ...points);
}

export function thickLine(thickness: number, ...points: readonly number[]): readonly Shape[] {
  const half = thickness / 2;
  const shapes: Shape[] = [];
  for (let position = 0; position + 3 < points.length; position += 2) {
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = points.slice(position, position + 4);
    const length = Math.hypot(x2 - x1, y2 - y1);
    const [dx, dy] = [(-(y2 - y1) / length) * half, ((x2 - x1) / length) * half];
    shapes.push(poly(x1 + dx, y1 + dy, x2 + dx, y2 + dy, x2 - dx, y2 - dy, x1 - dx, y1 - dy));
    shapes.push(disc(x1, y1, half), disc(x2, y2, half));
  }
  return shapes;
}

/** An SVG document in one colour; its size says how many units the 24 of the grid stand for. */
export function drawing(
  size: number | readonly [width: number, height: number],
  colour: string,
  ...shapes: readonly (Shape | readonly Shape[])[]
): string {
  return colouredDrawing(size, [colour, ...shapes]);
}

export function colouredDrawing(
  size: number | readonly [width: number, height: number],
  ...layers: readonly (readonly [colour: string, ...shapes: (Shape | readonly Shape[])[]])[]
): string {
  const [width, height] = typeof size === 'number' ? [size, size] : size;
  const unit = Math.max(width, height) / 24;
  // The longer side fills the grid, the drawing stands in the middle of the shorter one.
  const [left, top] = [(width - 24 * unit) / 2, (height - 24 * unit) / 2];
  const scaled = (shape: Shape): string => {
    let isX = false;
    return shape.replace(/-?\d+(?:\.\d+)?(?:e-?\d+)?/g, (number) => {
      isX = !isX;
      return String(Math.round((Number(number) * unit + (isX ? left : top)) * 100) / 100);
    });
  };
  const groups = layers.map(([colour, ...shapes]) => {
    const paths = shapes.flat().map((shape) => `<path fill-rule="evenodd" d="${scaled(shape)}"/>`);
    return `<g fill="${colour}">${paths.join('')}</g>`;
  });
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" preserveAspectRatio="xMidYMid" width="${width}" height="${height}" ` +
    `viewBox="0 0 ${width} ${height}">${groups.join('')}</svg>`
  );
}
