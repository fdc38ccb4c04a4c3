/** Calculates the size of a video among other content. It gets the one of three shapes that fits it best. */
interface Room {
  /** The available width, in pixels. */
  room: number;
  /** The available width is divided by this: 2 means half of it. */
  baseRatio?: number;
  isWeb?: boolean;
  scaledUpInWidth?: boolean;
}

const pixels = (size: number): string => `${Math.round(size * 100) / 100}px`;

/** `ratio` is 0.75 for videos in portrait format, 1 for square ones and 1.33 for wide ones. */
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
