/** The badges that the client shows. A list names the parts of a page, each of which has its own number. */
const BADGES: Record<string, true | readonly string[]> = {
  activity: true,
  _communicate: ['direct', 'team'],
  courses: ['ongoing', 'completed', 'battle'],
  questions: ['wiki', 'collaboration'],
  available: ['requests', 'todos', 'memos', 'polls'],
};

/** The number of new items for each page, or for each part of a page. */
export type InAppBadges = Record<string, number | Record<string, number>>;

/** The badges of a user that this client shows. */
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
