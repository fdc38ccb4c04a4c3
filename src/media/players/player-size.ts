/** How large a video stands among other things: one of three shapes, by its own. */
interface Room {
  /** In pixels. */
  room: number;
  /** 2 leaves half of the room. */
  baseRatio?: number;
  isWeb?: boolean;
  scaledUpInWidth?: boolean;
}

const pixels = (size: number): string => `${Math.round(size * 100) / 100}px`;

/** `ratio` is 0.75 for upright videos, 1 for square and 1.33 for wide ones. */
export function playerSize(
  ratio: number,
  { room, baseRatio = 1, isWeb, scaledUpInWidth }: Room,
): [width: string, height: string] {
  const side = room / baseRatio;
  if (ratio > 1) return [pixels(room), pixels(room / ratio)];
  if (ratio === 1) return [pixels(side), pixels(side)];
  if (scaledUpInWidth) return [pixels(side / 2), pixels(side / 2 / ratio)];
  return isWeb ? ['100%', pixels(side)] : [pixels(side), pixels(side / ratio)];
}
