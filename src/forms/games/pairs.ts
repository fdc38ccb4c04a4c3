/** Pairs of tiles from two columns, each by the tile's index in its column. */

export type Link = readonly [left: number, right: number];
export type Links = readonly Link[];
type Columns = readonly [readonly string[], readonly string[]];

/**
 * Finds the tiles of a stored answer. Each tile is used once. The left text usually comes first; pairs in the other order
 * are only tried when no tiles are found that way.
 */
export function linksOf([left, right]: Columns, value: unknown): Link[] {
  const pairs = (Array.isArray(value) ? (value as unknown[]) : []).filter(
    (pair): pair is string[] => Array.isArray(pair) && pair.length === 2,
  );
  const links: Link[] = [];
  const free = (tiles: readonly string[], column: 0 | 1, text: string): number =>
    tiles.findIndex((tile, at) => tile === text && !links.some((link) => link[column] === at));
  const swapped = pairs.filter(([first, second]) => {
    const link: Link = [free(left, 0, String(first)), free(right, 1, String(second))];
    if (link.includes(-1)) return true;
    links.push(link);
    return false;
  });
  for (const [first, second] of swapped) {
    const link: Link = [free(left, 0, String(second)), free(right, 1, String(first))];
    if (!link.includes(-1)) links.push(link);
  }
  return links;
}

export const pairsOf = ([left, right]: Columns, links: Links): string[][] | null =>
  links.length ? links.map(([one, other]) => [left[one] as string, right[other] as string]) : null;

/**
 * Adds a pair. Both tiles leave their former partners. When only one tile is left in each column, these become a pair by
 * themselves.
 */
export function withLink(
  links: Links,
  [left, right]: Link,
  [lefts, rights]: readonly [readonly number[], readonly number[]],
): Link[] {
  const others = links.filter(([one, other]) => one !== left && other !== right);
  const linked: Link[] = [...others, [left, right]];
  const freeLeft = lefts.filter((at) => !linked.some((link) => link[0] === at));
  const freeRight = rights.filter((at) => !linked.some((link) => link[1] === at));
  return freeLeft.length === 1 && freeRight.length === 1 && linked.length
    ? [...linked, [freeLeft[0] as number, freeRight[0] as number]]
    : linked;
}

/** Removes a pair. If all tiles were in pairs, the last pair had been made automatically, and is removed, too. */
export function withoutLink(links: Links, left: number, isWhole = false): Link[] {
  const kept = isWhole ? links.slice(0, -1) : links;
  return kept.filter(([one]) => one !== left);
}
