/** Puts entries into an order that looks random, but is the same every time, as it depends on their keys. */
export function mixedBy<Entry>(entries: readonly Entry[], keyOf: (entry: Entry, at: number) => string): Entry[] {
  return entries
    .map((entry, at) => ({ entry, at, weight: weightOf(keyOf(entry, at)) }))
    .sort((one, other) => one.weight - other.weight || one.at - other.at)
    .map(({ entry }) => entry);
}

function weightOf(text: string): number {
  let sum = 2166136261;
  for (let at = 0; at < text.length; at++) sum = Math.imul(sum ^ text.charCodeAt(at), 16777619);
  // Mixes the bits once more: otherwise keys that differ only at their end would stay together.
  return Math.imul(sum ^ (sum >>> 15), 2246822519) >>> 0;
}
