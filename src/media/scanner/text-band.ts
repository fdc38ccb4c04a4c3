/** The part of the camera's picture in which texts are read: a band above the middle, high enough for a single line. */
import type { Box } from './camera-frames';

/** How many pixels at the edges of the window are covered by something else. */
export type Margins = readonly [left: number, top: number, right: number, bottom: number];

const WIDTH = 120;
const HEIGHT = 40;
/** The part of the visible width that the band takes on large screens, where the camera's picture is larger, too. */
const SHARE = 0.3;
/** How many pixels the upper edge lies above the middle, where no hand covers the text. */
const RISE = 120;

export function seenPart(shown: Box, [left, top, right, bottom]: Margins, screen: { width: number; height: number }): Box {
  const x = Math.max(shown.left, left);
  const y = Math.max(shown.top, top);
  return {
    left: x,
    top: y,
    width: Math.max(Math.min(shown.left + shown.width, screen.width - right) - x, 0),
    height: Math.max(Math.min(shown.top + shown.height, screen.height - bottom) - y, 0),
  };
}

export function textBand({ left, top, width, height }: Box): Box {
  const scale = Math.max((width * SHARE) / WIDTH, 1);
  const band = { width: WIDTH * scale, height: HEIGHT * scale };
  return {
    ...band,
    left: left + (width - band.width) / 2,
    top: Math.max(top + height / 2 - RISE, top),
  };
}
