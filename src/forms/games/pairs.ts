/** Which tile of the left column belongs to which of the right one, by their places. */

export type Link = readonly [left: number, right: number];
export type Links = readonly Link[];
type Columns = readonly [readonly string[], readonly string[]];

/** The pairs of a stored answer: each once, the left text first; only then the other way round. */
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

/** A new pair takes both tiles from others; what is left at the end belongs together by itself. */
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

/** The last pair came by itself: it goes with any other. */
export function withoutLink(links: Links, left: number, isWhole = false): Link[] {
  const kept = isWhole ? links.slice(0, -1) : links;
  return kept.filter(([one]) => one !== left);
}
