/*
 * Checks the feed filters by applying them to sample posts in memory, without a backend. A small
 * evaluator, `shows`, runs the groups of conditions that the filter functions build against a
 * plain post and tells whether it would be listed. The cases fix the current date and vary one
 * trait of a post or an option at a time. The last tests compare readers of different languages,
 * and the lists of posts to confirm and to release.
 */
import type { Filters } from '@models';
import { type FeedFilterOptions, feedFilters, pendingFilters, unreadFilters } from './feed-filters';

const reader = { userId: 'me', language: 'en' };

/**
 * The fields on which the filters set conditions. All are optional, since a missing value is
 * itself a case: a post without `validated` needed no release.
 */
interface Post {
  userRef?: string;
  language?: string;
  validated?: boolean;
  postType?: string;
  startDate?: string;
  sticky?: boolean;
  requireReadReceipts?: boolean;
}

/** The operators as the backend applies them. */
const TESTS: Record<string, (value: unknown, wanted: unknown) => boolean> = {
  eq: (value, wanted) => value === wanted,
  // A missing field passes here, as undefined differs from the wanted value. That is why a post
  // without `sticky` counts as not featured.
  neq: (value, wanted) => value !== wanted,
  inq: (value, wanted) => (wanted as unknown[]).includes(value),
  // Compares as text, which matches the order in time because the dates are written year first
  // with fixed widths: '2030-05-04' comes before '2030-05-05'.
  lte: (value, wanted) => String(value) <= String(wanted),
};
/**
 * A post is shown when at least one group has all its conditions met. An operator that is absent
 * from `TESTS` makes this throw, so a filter with a new one needs an entry there.
 */
const shows = (filters: Filters, post: Post): boolean =>
  filters.some((group) => group.every(({ field, operator, value }) => TESTS[operator._id](post[field as keyof Post], value)));

const NOW = '2030-05-05';
/**
 * By default a post of somebody else, for all languages and already begun at `NOW`, so that each
 * case names only what sets it apart.
 */
const post = (more: Post = {}): Post => ({ userRef: 'ann', language: 'all', startDate: '2030-05-01', ...more });
const scheduled = (startDate: string, userRef = 'ann') => post({ postType: 'schedule', startDate, userRef });

describe('Which posts somebody sees', () => {
  // prettier-ignore
  it.each<[what: string, post: Post, isShown: boolean, options?: FeedFilterOptions]>([
    ['a released one', post({ validated: true }), true],
    ['one that needed no release', post(), true],
    ['one in the own language', post({ language: 'en' }), true],
    ['one in another language', post({ language: 'fr' }), false],
    ['the own one in another language', post({ language: 'fr', userRef: 'me' }), true],
    ['one that waits for a release, in any language', post({ language: 'fr', validated: false }), true],
    ['one that is due', scheduled('2030-05-04'), true],
    ['one whose day is to come', scheduled('2030-05-06'), false],
    ['one that waits for a release before its day', { ...scheduled('2030-05-06'), validated: false }, true],
    ['the own one whose day is to come', scheduled('2030-05-06', 'me'), true],
    ['the own one, where others are wanted', scheduled('2030-05-06', 'me'), false, { ignoreSelf: true }],
    ['a featured one among the others', post({ sticky: true }), false],
    ['a featured one among all', post({ sticky: true }), true, { ignoreType: true }],
    ['one of a chosen author', post(), true, { userId: 'ann' }],
    ['one of another author', post(), false, { userId: 'bob' }],
  ])('%s', (_, item, isShown, options) => {
    // `options` is undefined in most rows, and spreading that adds nothing. The fixed date keeps
    // the result independent of the day on which the tests run.
    expect(shows(feedFilters({ currentDate: NOW, ...options }, reader), item)).toBe(isShown);
  });

  it('Americans read English, and nobody else what is for Americans', () => {
    const american = { ...reader, language: 'us' };
    const seenBy = (who: typeof reader) => ['en', 'us', 'fr'].filter((language) => shows(feedFilters({ currentDate: NOW }, who), post({ language }))); // prettier-ignore
    expect([seenBy(american), seenBy(reader)]).toEqual([['en', 'us'], ['en']]);
  });

  it('lists to read what is out, and to release what waits', () => {
    const asked = { requireReadReceipts: true };
    const unread = unreadFilters({ currentDate: NOW, ignoreType: true }, reader);
    // In order: one to confirm, one that asks for no confirmation, one not yet released, and one
    // planned for the day after `NOW`. Just the first is unread, and just the third waits for a
    // release.
    const posts = [post(asked), post(), post({ ...asked, validated: false }), { ...scheduled('2030-05-06'), ...asked }];
    expect(posts.map((item) => shows(unread, item))).toEqual([true, false, false, false]);
    expect(posts.map((item) => shows(pendingFilters(reader, NOW), item))).toEqual([false, false, true, false]);
  });
});
