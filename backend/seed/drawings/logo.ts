/** The logos of the demo tenants: an outline (from Tabler Icons) on the colour of the brand. */
import { backdrop, drawing, hexColour, tint } from './svg';

/**
 * Builds a square logo by placing the white outline of a brand on a background of two tints of the
 * given colour.
 */
const OUTLINES: Record<string, string> = {
  marigold:
    'M3 21l18 0M3 7v1a3 3 0 0 0 6 0v-1m0 1a3 3 0 0 0 6 0v-1m0 1a3 3 0 0 0 6 0v-1h-18l2 -4h14l2 4M5 21l0 -10.15M19 21l0 -10.15M9 21v-4a2 2 0 0 1 2 -2h2a2 2 0 0 1 2 2v4',
  quill:
    'M4 20l10 -10m0 -5v5h5m-9 -1v5h5m-9 -1v5h5m-5 -5l4 -4l4 -4M19 10c.638 -.636 1 -1.515 1 -2.486a3.515 3.515 0 0 0 -3.517 -3.514c-.97 0 -1.847 .367 -2.483 1m-3 13l4 -4l4 -4',
};

/**
 * The outlines use a grid of 24 by 24: 24 × 12 = 288, and 112 on both sides makes 512. An unknown
 * brand gets the marigold outline.
 */
export function logo(colour: string, brand: string): string {
  const main = hexColour(colour);
  return drawing(
    512,
    512,
    `${backdrop(512, 512, tint(main, 0.08), tint(main, -0.08))}<path transform="translate(112 112) scale(12)" d="${OUTLINES[brand] ?? OUTLINES['marigold']}" fill="none" stroke="#fff" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round"/>`,
  );
}
