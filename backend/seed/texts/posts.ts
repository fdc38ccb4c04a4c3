/** Posts that head office, regions and stores write for each other. */
import type { DemoTenant } from '../../backend';
import type { DrawingKind } from '../drawings/drawing-names';
import type { Job } from '../people/roles';

export interface Post {
  /**
   * A role and not a person: the lists use office, region, store and seller. Which member of the
   * demo signs the post is not settled here.
   */
  by: Job;
  /** How many days ago, and at which hour; a planned post has a negative number of days. */
  age: [days: number, hour: number];
  /**
   * Markup, so a literal ampersand or less-than sign has to be escaped: '&lt; 20 €' reads as '< 20
   * €', while a bare sign could be taken for the start of a tag. Comments are written as plain
   * sentences without tags.
   */
  text: string;
  pictures?: [DrawingKind, string][];
  /**
   * Does not exclude pictures: the post about the honey has two pictures and a film.
   */
  film?: 'opening' | 'full-shelf';
  /**
   * Posts by the office leave this out in all lists. The narrower values appear with regions and
   * sellers, and a region does not always set one, so the audience cannot be worked out from the
   * author.
   */
  to?: 'company' | 'region' | 'store';
  /**
   * Independent of the confirmation: the lists have posts with both, and posts with just one of
   * them.
   */
  sticky?: true;
  /** The post is shown in calendars for so many days. */
  days?: number;
  /** Readers have to confirm that they have read it. */
  confirm?: true;
  /**
   * The order carries meaning, since some comments answer the one before: the question about a
   * smaller set has its reply right after it. They have no author and no time of their own.
   */
  comments?: string[];
  tags?: string[];
}

/**
 * Sorted by days but not by hours: the post of 7 o'clock stands before that of 8 o'clock on the
 * same day, so this is not strictly newest first. The ages reach from 0 to 12 days.
 */
const marigold: Post[] = [
  {
    by: 'office',
    age: [0, 7],
    text: `<p><strong>The new window goes up this week.</strong></p><p>The parcels arrive until tomorrow noon. In this order:</p><ul><li>clean the glass, inside &amp; out</li><li>the lilac plinths go to the back</li><li>what's &lt; 20 € stands in front</li></ul><p>The plan is on www.marigold.example/window&nbsp;</p>`,
    pictures: [['display', 'news1']],
    days: 4,
    sticky: true,
    confirm: true,
    comments: [
      'Ours is here already!',
      'Is there a smaller set for the station shops?',
      'Yes, it leaves tomorrow with the second truck.',
    ],
    tags: ['window'],
  },
  {
    by: 'region',
    age: [0, 8],
    text: '<p>Thank you for Saturday: best day of the year for the whole region, and not a single queue longer than five people.</p>',
    pictures: [['team', 'alps']],
    to: 'region',
    comments: ['We ran out of baskets at four.', 'Next time we bring the ones from the cellar.'],
  },
  {
    by: 'store',
    age: [1, 17],
    text: '<p>We moved the honey next to the bread. Six jars before lunch, three more after.</p>',
    pictures: [
      ['shelf', 'honey'],
      ['spotlight', 'jar'],
    ],
    film: 'full-shelf',
    comments: ['Stolen for Annecy, thank you.'],
  },
  {
    by: 'office',
    age: [2, 10],
    text: '<p>From Monday on, returns are possible in every store, whichever one sold the goods. The till asks for the receipt number, nothing else changes.</p>',
    confirm: true,
    tags: ['till'],
  },
  {
    by: 'seller',
    age: [3, 12],
    text: '<p>A customer asked whether the mug comes in yellow. I said I would ask. So: does it?</p>',
    pictures: [['spotlight', 'mug']],
    comments: ['From autumn on!', 'I want one too.'],
    to: 'store',
  },
  {
    by: 'office',
    age: [5, 9],
    text: '<p>Welcome to our 60th store! The doors in Besançon opened at nine, the first customer stood there at half past eight.</p>',
    pictures: [['storefront', 'store59']],
    comments: ['Congratulations from the coast!', 'What a street.'],
  },
  {
    by: 'region',
    age: [8, 15],
    text: '<p>Notes of the regional round are in the documents. In short: less paper, more time on the floor, and somebody finally ordered the ladder.</p>',
    to: 'region',
  },
  {
    by: 'office',
    age: [12, 11],
    text: '<p>The bags now hold twelve kilos. We tried with potatoes.</p>',
    pictures: [['spotlight', 'bag']],
  },
];

/**
 * The pair 'spotlight' and 'jar' stands here for ink and in marigold for honey, so a new drawing
 * for it has to suit both.
 */
const quill: Post[] = [
  {
    by: 'office',
    age: [0, 8],
    text: '<p><strong>The reading table is on its way.</strong></p><p>Twelve titles, chosen by the people who sell them. Put it right behind the door and tell us what goes first.</p>',
    pictures: [['display', 'table']],
    sticky: true,
    confirm: true,
    comments: ['Only twelve?', 'Twelve is plenty. I counted my table.'],
    tags: ['reading table'],
  },
  {
    by: 'store',
    age: [1, 16],
    text: '<p>Twenty-six children at the story hour. We read <em>The Snail Who Won</em> twice.</p>',
    pictures: [['team', 'story']],
    comments: ['Twice is the rule.', 'Can we borrow the snail costume?'],
  },
  {
    by: 'region',
    age: [2, 9],
    text: '<p>New course for everybody who recommends books, which is everybody: ten minutes on asking the second question.</p>',
    pictures: [['spotlight', 'book']],
    to: 'region',
  },
  {
    by: 'office',
    age: [4, 10],
    text: '<p>Vouchers from the old system are valid for one more month. After that, please send people to us and not away.</p>',
    confirm: true,
  },
  {
    by: 'seller',
    age: [5, 13],
    text: '<p>Somebody left a letter in a returned atlas. We found him. He had been looking for it since spring.</p>',
    comments: ['This is why I work here.'],
  },
  {
    by: 'office',
    age: [9, 11],
    text: '<p>The sea green ink is back.</p>',
    pictures: [['spotlight', 'jar']],
    comments: ['At last.'],
  },
];

/**
 * Hands out the constant itself, unlike olderPostsOf, which builds a new array. Copy the result
 * before sorting it or adding to it, or the next call returns the changed list.
 */
export const postsOf = (edition: DemoTenant['edition']): Post[] => (edition === 'tolvarin' ? marigold : quill);
