/** Videos that colleagues have filmed live, with the comments that others wrote meanwhile. */
import { BROADCAST_CHANNEL } from '@contract/live';
import type { Seed, SeedContext, SeededMessage } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { type DrawingKind, drawingName } from './drawings/drawing-names';
import { type Person, organisationOf } from './organisation';
import { daysAgo, daysFrom } from './times';

/**
 * A planned broadcast. Its position in FILMED decides its author, date, channel and viewers.
 */
interface Filmed {
  title: string;
  /**
   * Kind of drawing and the word that goes into its file name, for the preview.
   */
  picture: [DrawingKind, string];
  film: string;
  /**
   * The comments in the order in which they were written; each becomes one message in the
   * broadcast's channel.
   */
  said: string[];
}

const [OPENING, SHELF] = ['demo-opening.mp4', 'demo-full-shelf.webm'];
/**
 * The newest comes first: dates go back from here, and UNSEEN counts from the start of the list.
 */
const FILMED: Filmed[] = [
  {
    title: 'Good morning from our new shop',
    picture: ['spotlight', 'morning'],
    film: OPENING,
    said: ['Good morning!', 'It looks great.'],
  },
  {
    title: 'How we fill a shelf in ten minutes',
    picture: ['shelf', 'minutes'],
    film: SHELF,
    said: ['We do it the same way from tomorrow.'],
  },
  {
    title: 'The delivery has arrived',
    picture: ['delivery', 'arrived'],
    film: OPENING,
    said: ['How many parcels?', 'Nine! I counted.'],
  },
  { title: 'The autumn window', picture: ['display', 'autumn'], film: OPENING, said: ['Where is the lamp from?'] },
  { title: 'Questions of the week', picture: ['team', 'questions'], film: SHELF, said: ['Thank you for the answers.'] },
  { title: 'A walk through the stock room', picture: ['shelf', 'walk'], film: SHELF, said: ['Ours is smaller …'] },
];
/** How many of the latest broadcasts the people who can sign in have not seen yet. */
const UNSEEN = 2;
/** Stories of the demo stay longer than real ones, so that there are always some. */
const STORY_DAYS = 365;

/**
 * The record of the broadcast and its comments both take the channel from here. If they differed,
 * the comments would not belong to any broadcast.
 */
const channelOf = ({ id }: SeedContext, number: number): string => BROADCAST_CHANNEL + id('broadcast-channel', number);

function authorOf(context: SeedContext, number: number): Person {
  const { people, signIns } = organisationOf(context);
  const known = new Set(Object.values(signIns));
  // Nobody who can sign in is an author. Steps of three give each broadcast another one; the sixth
  // takes place 15, so at least sixteen such people have to exist.
  return people.filter((person) => ['region', 'store', 'office'].includes(person.job) && !known.has(person))[number * 3]!;
}

/**
 * Two days lie between broadcasts, and the minutes differ: number 0 is from yesterday at 11:00,
 * number 3 from seven days ago at 11:15.
 */
const filmedAt = ({ today }: SeedContext, number: number): Date => daysAgo(today, 1 + number * 2, 11, 5 * number);

export const seed: Seed = (context) => {
  const { id, tenant, today } = context;
  const { people, signIns, companyGroupId } = organisationOf(context);
  // Names of drawings take the colour without the hash sign and in small letters: #7577FF becomes
  // 7577ff.
  const colour = brandOf(tenant.edition).colour.slice(1).toLowerCase();
  // Up to 28 people. Older broadcasts drop more of them from the front: number 5 keeps 18 watchers
  // and 13 in the final count.
  const watchers = people.slice(20, 48).map(({ _id }) => _id);
  const records = FILMED.map(({ title, picture: [kind, word], film }, number) => {
    const author = authorOf(context, number)._id;
    const date = filmedAt(context, number);
    // The people who can sign in are added as watchers only from the third broadcast on.
    const seenBy = number < UNSEEN ? [] : Object.values(signIns).map(({ _id }) => _id);
    const _id = id('broadcast', number);
    const broadcast = {
      _id,
      title,
      userRef: author,
      date,
      group: [companyGroupId],
      channelId: channelOf(context, number),
      tags: [],
      watchersRef: [...watchers.slice(number * 2), ...seenBy],
      finalViewCountList: watchers.slice(number * 3),
      expiryDate: daysFrom(today, STORY_DAYS),
      _acl: { groups: { r: [companyGroupId], w: [] }, creator: author },
      _ect: date,
    };
    // The recording of the broadcast. It points back by broadcastRef, and its title is made of the
    // ids of the broadcast and the author.
    const video = {
      _id: id('live-video', number),
      userRef: author,
      type: 'archived',
      title: `#${_id} #${author}`,
      broadcastRef: _id,
      preview: fileAddress(tenant._id, `${drawingName(kind, colour, word)}.jpg`),
      address: fileAddress(tenant._id, film),
    };
    return { broadcast, video };
  });
  return { broadcasts: records.map(({ broadcast }) => broadcast), livevideos: records.map(({ video }) => video) };
};

/**
 * The comments, apart from the records because they are messages of a channel. Ids, channel and
 * time are worked out again from the same position, so they fit the broadcasts of the seed.
 */
export const messages = (context: SeedContext): SeededMessage[] =>
  FILMED.flatMap(({ said }, number) => {
    const channel = channelOf(context, number);
    const { people } = organisationOf(context);
    return said.map((message, at) => {
      // These places lie within the watchers of the same broadcast: number 2 has watchers from
      // place 24 on, and its comments come from places 34 and 35.
      const { _id, firstName, lastName, imageData } = people[30 + number * 2 + at]!;
      // The first comment comes five seconds after the start and the next one five seconds later,
      // so they keep their order.
      const date_sent = new Date(filmedAt(context, number).getTime() + (at + 1) * 5_000);
      const sender = { _id, firstName, lastName, imageData };
      return {
        channel,
        timetoken: `${date_sent.getTime()}0000`,
        message: { channel, message, sender_id: _id, sender, date_sent },
      };
    });
  });
