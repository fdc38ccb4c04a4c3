/** Distances on the globe; positions are [longitude, latitude]. */
export type Position = [longitude: number, latitude: number];

const EARTH_RADIUS = 6_378_137;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

export function metresBetween([fromLongitude, fromLatitude]: Position, [toLongitude, toLatitude]: Position): number {
  const half =
    Math.sin(radians(toLatitude - fromLatitude) / 2) ** 2 +
    Math.cos(radians(fromLatitude)) * Math.cos(radians(toLatitude)) * Math.sin(radians(toLongitude - fromLongitude) / 2) ** 2;
  return 2 * EARTH_RADIUS * Math.asin(Math.min(1, Math.sqrt(half)));
}

/** The position in a value: a plain pair of numbers, or a point with `coordinates`. */
export function positionOf(value: unknown): Position | undefined {
  const pair: unknown = Array.isArray(value) ? value : (value as { coordinates?: unknown } | null | undefined)?.coordinates;
  return Array.isArray(pair) && typeof pair[0] === 'number' && typeof pair[1] === 'number' ? [pair[0], pair[1]] : undefined;
}
