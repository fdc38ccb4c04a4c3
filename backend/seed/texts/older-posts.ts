/** Posts of the four months before, and posts that still wait for their day or their release. */
import type { DemoTenant } from '../../backend';
import type { DrawingKind } from '../drawings/drawing-names';
import type { Post } from './posts';

/**
 * A kind of drawing and a word that tells drawings of this kind apart, as in 'shelf' with 'before'
 * and 'shelf' with 'after'. The word alone is not unique: one post uses 'works' with four
 * different kinds. Only the pair names a picture.
 */
type Picture = [DrawingKind, string];

/**
 * Adds to a post what the recent ones do not need. Author, age and text stay the only required
 * fields, and the extras may be combined: one event comes with pictures, another with a document.
 * As it extends Post, code that takes a Post accepts these as well, but it sees the extras only if
 * it asks for this type.
 */
export interface OlderPost extends Post {
  /** For a post in French, its translation. */
  english?: string;
  /**
   * Only a flag: unlike a film, which is chosen by name, a sound cannot be picked here. Two posts
   * set it, and both get along without naming a recording.
   */
  sound?: true;
  /** The numbers of documents, of a course, of an article that the post shows. */
  files?: number[];
  /**
   * A single number, whereas documents come as an array, so a post can show several documents but
   * no more than one course. The number has to exist among the courses; the type checks only that
   * it is a number.
   */
  course?: number;
  article?: number;
  /**
   * The picture is part of the tuple and required, so a link cannot be written without one. The
   * addresses in the lists end in .example, a domain reserved for examples, so they do not lead to
   * a real site.
   */
  link?: [title: string, address: string, picture: Picture];
  /**
   * The votes are one total for the whole poll and say nothing about how they spread: 86 votes
   * stand beside three answers, without a share for each. A hidden poll still has its votes, 47 in
   * the list below, so the number alone does not tell whether readers may see the result. The long
   * poll starts with 0 votes, so code that works out shares must not divide by the total
   * unchecked.
   */
  poll?: { answers: string[]; votes: number; isHidden?: true; isLong?: true };
  /**
   * The days count forward here, while the age of a post counts back. The two similar names differ
   * in meaning: hour is when it starts, hours is how long it lasts. With hour 14 and hours 2, the
   * training runs from 14 to 16 o'clock.
   */
  event?: { inDays: number; hour: number; hours: number; address: string };
  /**
   * Marks a post that waits for its release. This is not the same as a planned post, which has no
   * mark and is known only by its negative days: the three pending posts have ages of 0, 1 and 2
   * days, so their age alone would make them look published.
   */
  isPending?: true;
  /** The number of the post that this one shares. */
  shares?: number;
}

/**
 * The first 37 posts run from the newest, 0 days, to the oldest, 118 days. After them come three
 * pending posts, two planned ones with -3 and -6 days, and two of 10 days that show a course and
 * an article, so the list as a whole is not sorted by age. Shared posts are named by number, 13
 * and 15 here, so putting in, moving or removing an entry can change what such a number means.
 */
const everywhere: OlderPost[] = [
  {
    by: 'office',
    age: [0, 6],
    text: 'What stands in front of the window this week?',
    poll: { answers: ['The pink lamp', 'The basket', 'The plant'], votes: 86 },
    tags: ['window'],
    comments: ['The lamp, without a question.', 'Ours has been sold already.'],
  },
  {
    by: 'region',
    age: [1, 11],
    text: '<p>We open again after three weeks of works. Come and see the new floor, there is coffee.</p>',
    pictures: [
      ['storefront', 'works'],
      ['team', 'works'],
      ['display', 'works'],
      ['shelf', 'works'],
    ],
    event: { inDays: 9, hour: 9, hours: 3, address: 'Grande Rue 40, Besançon' },
    tags: ['opening'],
    comments: ['We bring the cake.', 'Is there a place to park?', 'Behind the house, from eight on.'],
  },
  {
    by: 'store',
    age: [2, 15],
    text: '<p>Two minutes on how we fill the shelf in the morning. Watch the hands, not the face.</p>',
    film: 'full-shelf',
    tags: ['shelf'],
    comments: ['The trick with the second box!'],
  },
  {
    by: 'office',
    age: [3, 9],
    text: '<p>The handbook has a new chapter on damaged goods. The price list is of this week.</p>',
    files: [0, 5, 6],
    tags: ['documents'],
  },
  {
    by: 'seller',
    age: [3, 16],
    text: "<p>Une cliente est revenue uniquement pour dire merci. Elle a acheté trois cadeaux, et elle n'en cherchait aucun.</p>",
    english: '<p>A customer came back only to say thank you. She bought three presents, and was looking for none.</p>',
    comments: ['Bravo !', 'That is why we do it.'],
  },
  {
    by: 'office',
    age: [4, 8],
    text: '<p>How light changes what people pick up: a short read for whoever builds windows.</p>',
    link: ['Light in the window', 'https://light-and-window.example/read', ['spotlight', 'light']],
    tags: ['window'],
  },
  {
    by: 'region',
    age: [4, 18],
    text: '<p>The sound at the door, as somebody asked. Turn it down after eight.</p>',
    sound: true,
    to: 'region',
  },
  {
    by: 'store',
    age: [5, 17],
    text: '<p>Before, during, after. It took an evening and one ladder.</p>',
    pictures: [
      ['shelf', 'before'],
      ['delivery', 'during'],
      ['shelf', 'after'],
    ],
    tags: ['shelf'],
    comments: ['The ladder is the hero here.', 'May I borrow the idea?', 'Please do!'],
  },
  {
    by: 'office',
    age: [6, 10],
    text: '<p>Which evening suits you best for the round of all stores?</p>',
    poll: { answers: ['Tuesday', 'Wednesday', 'Thursday', 'None, please'], votes: 64 },
  },
  {
    by: 'region',
    age: [7, 9],
    text: '<p>We walk through the town and look at the windows of others. Good shoes, open eyes.</p>',
    event: { inDays: 4, hour: 18, hours: 2, address: 'Place Bellecour, Lyon' },
    to: 'region',
    comments: ['I am in.'],
  },
  {
    by: 'store',
    age: [9, 14],
    text: '<p>Our door has its own season.</p>',
    pictures: [
      ['storefront', 'spring'],
      ['storefront', 'summer'],
      ['storefront', 'autumn'],
      ['storefront', 'winter'],
      ['storefront', 'night'],
      ['storefront', 'rain'],
    ],
    tags: ['window'],
    comments: ['Autumn, always autumn.'],
  },
  {
    by: 'office',
    age: [11, 10],
    text: '<p><strong>Deliveries come to the back door from Monday on.</strong></p><p>The drivers have the new keys. Whoever has no back door calls us.</p>',
    pictures: [['delivery', 'back']],
    sticky: true,
    confirm: true,
    tags: ['delivery'],
    comments: ['What about Saturdays?', 'Saturdays, too.'],
  },
  {
    by: 'region',
    age: [13, 8],
    text: '<p>Thank you for the numbers. They are good, and they came in time.</p>',
    to: 'region',
  },
  {
    by: 'office',
    age: [14, 11],
    text: '<p>The opening in four minutes, for all who could not be there.</p>',
    film: 'opening',
    tags: ['opening'],
    comments: ['I can see myself!', 'The mayor cuts the ribbon twice.'],
  },
  {
    by: 'store',
    age: [16, 12],
    text: '<p>Le petit banc devant le magasin est occupé du matin au soir. On en met un deuxième ?</p>',
    english: '<p>The little bench in front of the store is taken from morning to evening. Shall we add a second one?</p>',
    pictures: [['storefront', 'bench']],
    comments: ['Oui !'],
  },
  {
    by: 'office',
    age: [18, 9],
    text: '<p>New rules for gift cards: they are valid for two years, and the till says how much is left.</p>',
    files: [6],
    confirm: true,
    tags: ['till'],
  },
  {
    by: 'seller',
    age: [19, 17],
    text: '<p>Found: one glove, red, left hand.</p>',
    pictures: [['spotlight', 'glove']],
    to: 'store',
    comments: ['Mine!'],
  },
  {
    by: 'office',
    age: [22, 15],
    text: '<p>How do you like the new bags? You read the result when we have read it.</p>',
    poll: { answers: ['Very much', 'A little', 'Not at all'], votes: 47, isHidden: true },
  },
  {
    by: 'region',
    age: [24, 10],
    text: '<p>A page about queues that is shorter than most queues.</p>',
    link: ['Nobody likes to wait', 'https://waiting-well.example/queues', ['team', 'queue']],
  },
  {
    by: 'store',
    age: [27, 16],
    text: '<p>We painted the stock room. Nobody will ever see it, and everybody is happier.</p>',
    pictures: [
      ['display', 'stockroom'],
      ['display', 'brush'],
    ],
    comments: ['I want to see it.'],
  },
  {
    by: 'office',
    age: [30, 11],
    text: '<p>Training for everybody who closes the till. Two hours, and you go home with a certificate.</p>',
    event: { inDays: 15, hour: 14, hours: 2, address: 'Head office, second floor' },
    files: [2],
    comments: ['Is there a second date?'],
  },
  {
    by: 'region',
    age: [34, 9],
    text: '<p>Ne laissez plus les cartons devant la sortie de secours. La visite de mardi a été très claire.</p>',
    english: '<p>No more boxes in front of the emergency exit, please. Tuesday’s visit was very clear.</p>',
    confirm: true,
    tags: ['safety'],
  },
  {
    by: 'office',
    age: [38, 10],
    text: '<p>How is it to work with us? Ten questions, and nobody reads your name.</p>',
    poll: { answers: ['Good', 'It could be better'], votes: 0, isLong: true },
  },
  {
    by: 'store',
    age: [41, 13],
    text: '<p>Twelve people, one table, no chair left.</p>',
    pictures: [['team', 'table']],
    comments: ['Next time with us!'],
  },
  {
    by: 'office',
    age: [45, 9],
    text: '<p>The summer plan, as a table and to be printed.</p>',
    files: [3, 4],
    sticky: true,
    tags: ['documents'],
  },
  {
    by: 'seller',
    age: [48, 18],
    text: '<p>How our door sounds from the inside, at six in the evening.</p>',
    sound: true,
    comments: ['I know this sound.'],
  },
  {
    by: 'region',
    age: [52, 12],
    text: '<p>For whoever missed it.</p>',
    shares: 13,
    to: 'region',
  },
  {
    by: 'store',
    age: [55, 10],
    text: '<p>Small corner, large effect.</p>',
    pictures: [
      ['shelf', 'corner'],
      ['spotlight', 'corner'],
    ],
    tags: ['shelf'],
  },
  {
    by: 'office',
    age: [60, 8],
    text: '<p>Visits to all stores are over. Thank you for 60 coffees.</p>',
    comments: ['Ours was the best one.', 'No, ours!'],
  },
  {
    by: 'region',
    age: [66, 11],
    text: '<p>La nouvelle enseigne est arrivée, et elle est droite.</p>',
    english: '<p>The new sign has arrived, and it is straight.</p>',
    pictures: [['storefront', 'sign']],
  },
  {
    by: 'office',
    age: [72, 10],
    text: '<p>Where things stand in a shop that sells well, and why.</p>',
    link: ['The way through a shop', 'https://way-through-a-shop.example/plan', ['display', 'way']],
    tags: ['shelf'],
  },
  {
    by: 'store',
    age: [79, 15],
    text: '<p>Twenty minutes in ninety seconds.</p>',
    film: 'full-shelf',
    comments: ['More of this, please.'],
  },
  {
    by: 'office',
    age: [86, 9],
    text: '<p>This is still true.</p>',
    shares: 15,
  },
  {
    by: 'region',
    age: [93, 14],
    text: '<p>The ladder has arrived. There is a list for it.</p>',
    pictures: [
      ['delivery', 'ladder'],
      ['team', 'ladder'],
    ],
    to: 'region',
  },
  {
    by: 'store',
    age: [101, 12],
    text: '<p>Opening day, as we saw it.</p>',
    film: 'opening',
    tags: ['opening'],
  },
  {
    by: 'office',
    age: [110, 9],
    text: '<p>Keys, alarms, names: who to call when the door does not want to.</p>',
    files: [1],
    confirm: true,
    tags: ['safety'],
  },
  {
    by: 'store',
    age: [118, 16],
    text: '<p>First day with the new shelf. It stands.</p>',
    pictures: [
      ['shelf', 'new'],
      ['team', 'new'],
    ],
  },
  // Posts that wait
  {
    by: 'store',
    age: [0, 9],
    text: '<p>A table for those who forgot the present. Somebody always does.</p>',
    pictures: [['display', 'present']],
    isPending: true,
  },
  { by: 'seller', age: [1, 12], text: '<p>May we open the second door on Saturdays?</p>', isPending: true },
  {
    by: 'store',
    age: [2, 18],
    text: '<p>Our window at night.</p>',
    pictures: [['storefront', 'late']],
    isPending: true,
  },
  { by: 'office', age: [-3, 8], text: '<p>The new prices are valid from today on.</p>', tags: ['till'] },
  {
    by: 'region',
    age: [-6, 9],
    text: '<p>Today we count. Thank you for the early start!</p>',
    pictures: [['delivery', 'count']],
    to: 'region',
  },
  {
    by: 'office',
    age: [10, 9],
    text: '<p>Twenty minutes for whoever builds the next window.</p>',
    course: 2,
  },
  {
    by: 'region',
    age: [10, 15],
    text: '<p>Asked three times this week, so here it is again.</p>',
    article: 2,
  },
];

/**
 * These four posts have the same authors and ages as the first four of quill: store after 6 days,
 * office after 20, region after 29 and seller after 57. Both editions thus fill the same places in
 * time with texts of their own. None has a translation, and one added here would not be found, as
 * englishOf searches only the common list.
 */
const marigold: OlderPost[] = [
  {
    by: 'store',
    age: [6, 16],
    text: '<p>The basil stands next to the tomatoes now. It smells like a holiday.</p>',
    pictures: [['shelf', 'basil']],
    tags: ['shelf'],
  },
  {
    by: 'office',
    age: [20, 10],
    text: '<p><strong>The lamp of the year is pink.</strong></p>',
    pictures: [['spotlight', 'lamp']],
    sticky: true,
    comments: ['Finally.'],
  },
  {
    by: 'region',
    age: [29, 9],
    text: '<p>Cheese on Fridays: half of you have tried it, the other half should.</p>',
    to: 'region',
  },
  {
    by: 'seller',
    age: [57, 11],
    text: '<p>The candle that smells of rain is sold out. Again.</p>',
    pictures: [['spotlight', 'rain']],
  },
];

/**
 * Two posts more than marigold has, of 64 and 98 days, so the editions differ in length. Code that
 * relies on a fixed number of older posts would be right for one edition only.
 */
const quill: OlderPost[] = [
  {
    by: 'store',
    age: [6, 16],
    text: '<p>Poems sell when one can read the first line without bending down.</p>',
    pictures: [['shelf', 'poems']],
    tags: ['shelf'],
  },
  {
    by: 'office',
    age: [20, 10],
    text: '<p><strong>The notebook of the year has squares.</strong></p>',
    pictures: [['spotlight', 'squares']],
    sticky: true,
    comments: ['Finally.'],
  },
  { by: 'region', age: [29, 9], text: '<p>Who reads aloud on Friday? The children have asked.</p>', to: 'region' },
  { by: 'seller', age: [57, 11], text: '<p>Somebody bought all seven volumes. In the rain. On foot.</p>' },
  {
    by: 'store',
    age: [64, 13],
    text: '<p>The atlas stands open. The coffee does not stand beside it any more.</p>',
    pictures: [['display', 'atlas']],
  },
  {
    by: 'office',
    age: [98, 10],
    text: '<p>Signed copies leave on Thursday. One box for each store.</p>',
    pictures: [['delivery', 'signed']],
  },
];

/**
 * The common posts come first, so their positions, 0 to 43, are the same in both editions; with
 * the edition's own posts in front, they would shift. The total is 48 for 'tolvarin' and 50 for
 * any other edition. The posts of the edition follow at the end, whatever their age, so a caller
 * that needs them by time has to sort. Each call builds a new array, which may be sorted freely,
 * but the post objects in it are shared between calls.
 */
export const olderPostsOf = (edition: DemoTenant['edition']): OlderPost[] => [
  ...everywhere,
  ...(edition === 'tolvarin' ? marigold : quill),
];

/** What the stand-in for machine translation makes of a post. */
export const englishOf = (text: string): string | undefined => everywhere.find((post) => post.text === text)?.english;
