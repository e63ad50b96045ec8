import { coloredDrawing, disc, type Shape, thickLine } from '../../shell/icons/shapes';

const LINE = '#333';

/** Draws a mouth. It smiles for a positive bend and frowns for a negative one. */
function mouth(bend: number): readonly Shape[] {
  const points = [-4.8, -3.2, -1.6, 0, 1.6, 3.2, 4.8].flatMap((x) => [12 + x, 16 + bend * (1 - (x / 4.8) ** 2 * 2)]);
  return thickLine(1.4, ...points);
}

const face = (color: string, bend: number, brows: readonly Shape[] = []): string =>
  coloredDrawing(
    200,
    [LINE, disc(12, 12, 11.5)],
    [color, disc(12, 12, 10.7)],
    [LINE, disc(8, 9.4, 1.3), disc(16, 9.4, 1.3), mouth(bend), brows],
  );

const frown = [...thickLine(1.1, 5.6, 5.6, 9.6, 7), ...thickLine(1.1, 18.4, 5.6, 14.4, 7)];

/** Faces of the pain scale, from no pain to the worst. */
export const PAIN_FACES = {
  no_pain: face('#8ed16f', 2.2),
  mild: face('#c5dd5c', 1.1),
  moderate: face('#f6e05e', 0),
  severe: face('#f9b84a', -1),
  very_severe: face('#f28b44', -1.8, frown),
  worst_possible: face('#e8604c', -2.4, frown),
} as const;
