/** The badges that the client shows; with names inside, those of the parts of a page. */
const BADGES: Record<string, true | readonly string[]> = {
  activity: true,
  _communicate: ['direct', 'team'],
  courses: ['ongoing', 'completed', 'battle'],
  questions: ['wiki', 'collaboration'],
  available: ['requests', 'todos', 'memos', 'polls'],
};

/** How many items wait on a page, or on each of its parts. */
export type InAppBadges = Record<string, number | Record<string, number>>;

/** A user's pending badges as far as the client knows them. */
export function knownBadges(pending: unknown): InAppBadges {
  const known: InAppBadges = {};
  for (const [page, value] of Object.entries(pending ?? {})) {
    const parts = Object.hasOwn(BADGES, page) ? BADGES[page] : undefined;
    if (parts && typeof value === 'number') known[page] = value;
    if (!Array.isArray(parts) || typeof value !== 'object' || !value) continue;
    const counts = Object.entries(value).filter(([part, count]) => parts.includes(part) && typeof count === 'number');
    known[page] = Object.fromEntries(counts) as Record<string, number>;
  }
  return known;
}
