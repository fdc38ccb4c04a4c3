/** Chats of the last three months. */
import type { EntityBase } from '@contract/wire';
import { escapeMarkup } from '@helpers/escape-markup';
import type { Seed, SeedContext, SeededMessage } from '../backend';
import { fileAddress, ownAddress } from '../media/addresses';
import { brandOf } from './brands';
import { Dice } from './dice';
import { drawingName, type DrawingKind } from './drawings/drawing-names';
import { organisationOf, type Person } from './organisation';
import { directTalks, type SaidLine, teamTalks } from './texts/chats';
import { daysAgo } from './times';
import { oncePer } from '../work/once-per';

/**
 * The oldest conversation starts at most this many days ago.
 */
const DAYS = 90;
/** The number of messages in the liveliest chat. */
const LIVELY = 5000;

/**
 * What a chat should look like before any message is written. Its position in the list later gives
 * its id, its dice and its choice of conversations.
 */
interface PlannedChat {
  /**
   * The first twelve do the talking, and the first one counts as the creator, so the order
   * matters.
   */
  people: Person[];
  /** Only teams have a name. */
  name?: string;
  /**
   * Needed for teams, since build reads it for each chat with a name.
   */
  picture?: [DrawingKind, string];
  /** How many of the last messages each of these people has not read. */
  unread?: Map<Person, number>;
  /**
   * The chat lies in the archive of this person alone.
   */
  archivedBy?: Person;
  /**
   * Roughly how many messages are wanted; sayAll counts four to a conversation. Without it a
   * default number of conversations is used.
   */
  messages?: number;
}

/**
 * Chats of two go into one collection and teams into the other, by whether the plan has a name.
 */
export const seed: Seed = (context) => {
  const chats = chatsOf(context);
  return {
    channel: chats.flatMap(({ record, isTeam }) => (isTeam ? [] : record)),
    channels: chats.flatMap(({ record, isTeam }) => (isTeam ? record : [])),
  };
};

export const messages = (context: SeedContext): SeededMessage[] => chatsOf(context).flatMap(({ said }) => said);

/**
 * The records and the messages both come from here. They have to be of the same making, because a
 * record repeats the last message of its chat.
 */
const chatsOf = oncePer((context: SeedContext) => planned(context).map((chat, number) => build(context, chat, number)));

/** The chats between the people who can sign in, and with their colleagues. */
function planned(context: SeedContext): PlannedChat[] {
  const { signIns, people, stores, managers } = organisationOf(context);
  const { seller, store, region, office, admin } = signIns;
  // People of the store at this position.
  const ofStore = (at: number) => people.filter((person) => person.store === stores[at]);
  // In the order of the stores, so leaders[0] is the manager of the first store.
  const leaders = stores.map(({ _id }) => managers.get(_id)!);
  const offices = people.filter(({ job }) => job === 'office');
  const regions = people.filter(({ job }) => job === 'region');
  const pairs = new Map<string, PlannedChat>();
  // Sorts the two ids, so that a pair counts once, whoever is named first. The first call wins and
  // later ones change nothing, so pairs with unread messages or an archive have to be planned
  // before plain ones. Nobody gets a chat with himself.
  const pair = (one: Person, other: Person, more: Partial<PlannedChat> = {}): void => {
    const key = [one._id, other._id].sort().join('_');
    if (one !== other && !pairs.has(key)) pairs.set(key, { people: [one, other], ...more });
  };
  const colleagues = ofStore(0).filter((person) => person !== seller && person !== store);
  pair(seller, store, { unread: new Map([[seller, 1]]) });
  pair(seller, colleagues[0]!, { unread: new Map([[seller, 2]]) });
  for (const other of [...colleagues.slice(1), ...ofStore(1).slice(0, 4), region]) pair(seller, other);
  // The first three managers leave 5, 4 and 3 unread messages and the rest 0. Even with 0 the chat
  // has a map of unread messages, so it ends today.
  for (const [at, other] of leaders.slice(1, 8).entries()) pair(store, other, { unread: new Map([[store, [5, 4, 3][at] ?? 0]]) });
  for (const other of [region, office, ...colleagues]) pair(store, other);
  // Needs at least ten stores. This manager is not among those paired with the store above, so the
  // chat is new and the archive takes effect.
  pair(store, leaders[9]!, { archivedBy: store });
  for (const other of [office, ...leaders.slice(8, 14), ...regions.slice(1, 3)]) pair(region, other);
  for (const other of [admin, ...offices.slice(1, 6), ...regions.slice(1, 4)]) pair(office, other);
  for (const other of offices.slice(1, 5)) pair(admin, other);

  // People may be named twice, for instance a sign-in who is also a manager; the set keeps the
  // first place of each.
  const team = (
    name: string,
    picture: [DrawingKind, string],
    members: Person[],
    more: Partial<PlannedChat> = {},
  ): PlannedChat => ({
    name,
    picture,
    people: [...new Set(members)],
    ...more,
  });
  // Only the first 45 pairs are kept, so those planned last would be the first to go. Teams
  // follow, and their numbers go on after the pairs.
  return [
    ...[...pairs.values()].slice(0, 45),
    team(stores[0]!.title, ['storefront', 'team'], ofStore(0)),
    team("Men's shoes", ['display', 'summer'], [office, store, seller, region, ...leaders.slice(1, 12), admin], {
      unread: new Map([seller, store].map((person) => [person, 40])),
    }),
    team(regions[0]!.region!, ['team', 'region'], [region, ...leaders.filter((person) => person.region === region.region)]),
    team('Store managers', ['team', 'managers'], [office, region, ...leaders], { messages: LIVELY }),
    team('Merchandising', ['shelf', 'experts'], [office, ...offices.slice(1, 8), ...regions.slice(0, 3)]),
    team('Deliveries', ['delivery', 'pallets'], [offices[2]!, store, ...leaders.slice(1, 20)]),
    team('First-aiders', ['team', 'aid'], [seller, region, ...people.filter((_, at) => at % 17 === 0)]),
    team('Saturday team', ['team', 'saturday'], [store, seller, ...colleagues, ...ofStore(1)]),
    team('Everybody', ['spotlight', 'everybody'], [office, admin, region, store, seller, ...people.slice(0, 245)]),
  ];
}

/**
 * Writes the messages first and then the record, which shows the last of them. The read marks are
 * added to the messages at the end.
 */
function build(context: SeedContext, chat: PlannedChat, number: number) {
  const { tenant, id, today } = context;
  const { people, name, archivedBy } = chat;
  const isTeam = name !== undefined;
  const usersRef = people.map(({ _id }) => _id);
  // For two people the channel is made of both ids in sorted order, so it is the same from either
  // side. Teams have a channel of their own, which does not depend on the members.
  const channel = isTeam ? `group_${id('chat', number)}` : [...usersRef].sort().join('_');
  const lines = sayAll(context, chat, number, channel);
  const last = lines.at(-1)!.message;
  // Two days before the earliest possible message, so no message is older than its chat.
  const _ect = daysAgo(today, DAYS + 2, 9);
  // A text shows its words as the last message; other kinds show their name with a capital, so
  // 'photo' becomes 'Photo'.
  const type = last['type'] as string;
  const record: EntityBase = {
    _id: id('chat', number),
    channel,
    usersRef,
    isFavorite: false,
    ...(isTeam && { name, group: usersRef, background: pictureOf(context, chat.picture!) }),
    ...(archivedBy && { archivesRef: [archivedBy._id] }),
    lastMessage: type === 'text' ? lines.at(-1)!.words : `${type[0]!.toUpperCase()}${type.slice(1)}`,
    lastMessageDate: new Date(last['date_sent'] as string),
    lastMessageExtraParams: { type, ...(type === 'photo' && { mediaSrc: last['payload'] }) },
    lastMessageSenderId: last['sender_id'],
    _acl: { groups: { r: usersRef, w: [] }, creator: usersRef[0]! },
    _ect,
    _lmt: new Date(last['date_sent'] as string),
    _tenantRef: tenant._id,
  };
  const said: SeededMessage[] = lines.map(({ message, timetoken }) => ({ channel, message, timetoken }));
  return { record, isTeam, said: [...said, ...marksOf(chat, channel, lines, today)] };
}

/**
 * A message together with what only this module needs: the record takes the words from here, and
 * they are left out of the stored messages.
 */
interface Line {
  /**
   * The text before markup is escaped; the message itself holds the escaped one. Empty when
   * nothing was said.
   */
  words: string;
  message: Record<string, unknown>;
  /**
   * A string of digits of equal length, so comparing the strings compares the times.
   */
  timetoken: string;
}

/** Writes conversations one after the other, over the whole time; in lively chats several a day. */
function sayAll(
  context: SeedContext,
  { people, name, unread, messages: wanted }: PlannedChat,
  number: number,
  channel: string,
): Line[] {
  const { tenant, today, id } = context;
  const dice = new Dice(`${tenant.domain}/chat${number}`);
  const talks = name ? teamTalks : directTalks;
  // Number of conversations: 5000 wanted messages give 1250, other teams have 14, and chats of two
  // have 7 to 13.
  const count = wanted ? Math.ceil(wanted / 4) : name ? 14 : 7 + Math.floor(dice.roll() * 7);
  // Chats with unread messages end today.
  const pause = unread ? 0 : number % 7;
  const lines: Line[] = [];
  let time = 0;
  for (let at = 0; at < count; at++) {
    // Each chat starts five conversations further on, and begins again at the end of the list.
    const talk = talks[(at + number * 5) % talks.length]!;
    // Six places for the speakers of a conversation, filled in turn from the first twelve people.
    // Two people alternate, and the shift by conversation lets others begin.
    const speakers = Array.from({ length: 6 }, (_, place) => people[(place + at + number) % Math.min(people.length, 12)]!);
    // Spreads the conversations from the oldest to the pause. With 14 of them and no pause, the
    // first is 13 / 14 of 90, so 84 days ago, and the last is today.
    const days = pause + Math.round(((count - 1 - at) / count) * (DAYS - pause));
    // Starts at least a minute after the message before, even if the drawn time of day is earlier.
    time = Math.max(time + 60_000, daysAgo(today, days, 8 + Math.floor(dice.roll() * 9), Math.floor(dice.roll() * 60)).getTime());
    // The latest start for this conversation, one second before that of the next, so that
    // conversations of today don't run into the future.
    const latest = today.getTime() - (count - at) * 1000;
    for (const said of talk) {
      // Answers follow after 20 to 170 seconds. Where the limit cuts this off, the number of lines
      // so far adds a millisecond each, so that the order stays strict.
      time = Math.min(time + 20_000 + Math.floor(dice.roll() * 150_000), latest + lines.length);
      const author = speakers[said.by]!;
      const before = lines.at(-1);
      const timetoken = `${time}${String(lines.length % 1000).padStart(3, '0')}0`;
      // The receiver is the first member who is not the author, so a chat needs two people. A
      // reply quotes the line just before it; the first line of a chat has none to quote.
      const message = {
        channel,
        sender_id: author._id,
        receiver_id: people.find((person) => person !== author)!._id,
        isGroup: Boolean(name),
        groupName: name ?? null,
        sender_photo: author.imageData,
        date_sent: new Date(time).toISOString(),
        ...contentOf(context, said),
        ...(said.isReply && before && { replyMessage: quoted(context, before) }),
      };
      lines.push({
        words: said.text ?? '',
        message: { ...message, options: { ...message.options, queueId: id('said', number, lines.length) } },
        timetoken,
      });
    }
  }
  const said = lines.sort((one, other) => (one.timetoken < other.timetoken ? -1 : 1));
  // Goes through the people with unread messages one by one, each on what the former has left.
  return [...(unread ?? [])].reduce((left, [person, missing]) => withoutAnswers(left, person, missing), said);
}

/** Leaves out the answers of somebody who has not read the last messages. */
function withoutAnswers(lines: Line[], person: Person, missing: number): Line[] {
  const isOwn = ({ message }: Line): boolean => message['sender_id'] === person._id;
  // The oldest line that this person has not read: with 2 missing, the second to last by others.
  // With 0 missing, or fewer lines by others than that, nothing is left out.
  const first = missing && lines.filter((line) => !isOwn(line)).at(-missing)!;
  return first ? lines.filter((line) => !isOwn(line) || line.timetoken < first.timetoken) : lines;
}

function pictureOf({ tenant }: SeedContext, [kind, word]: [string, string]): string {
  const colour = brandOf(tenant.edition).colour.slice(1).toLowerCase();
  return fileAddress(tenant._id, `${drawingName(kind as DrawingKind, colour, word)}.jpg`);
}

/**
 * The part of a message that depends on its kind. Only texts have words here; the other kinds have
 * a payload instead.
 */
function contentOf(context: SeedContext, { text = '', medium }: SaidLine) {
  const file = (name: string) => fileAddress(context.tenant._id, name);
  const [kind, what] = medium ?? [];
  const options: Record<string, unknown> = {};
  if (!kind || what === undefined) return { type: 'text', message: escapeMarkup(text), payload: null, options };
  if (kind === 'sound')
    return { type: 'audio', message: null, payload: file('demo-chime.wav'), options: { duration: Number(what) } };
  if (kind === 'film') return { type: 'video', message: null, payload: file('demo-full-shelf.webm'), options };
  // Animated pictures travel as photos, so the client needs no further kind.
  if (kind === 'gif')
    return {
      type: 'photo',
      message: null,
      payload: ownAddress(`external/gif/${what}-gif-400.gif`),
      options: { dimensionData: { width: 400, height: 400 } },
    };
  if (kind === 'photo') {
    // The medium names the drawing and its word, parted by a space, as in 'shelf experts'.
    const [drawing = '', word = ''] = what.split(' ');
    return {
      type: 'photo',
      message: null,
      payload: pictureOf(context, [drawing, word]),
      options: { dimensionData: { width: 4, height: 3 } },
    };
  }
  // Any other kind becomes this one document, whatever the line says about it.
  const payload = {
    _filename: 'Shelf guide.pdf',
    mimeType: 'application/pdf',
    size: 24_365,
    _downloadURL: file('demo-shelf-guide.pdf'),
  };
  return { type: 'document', message: null, payload, options };
}

/**
 * Copies the quoted line with its author, so the reply can show it without looking it up. The
 * timetoken tells which message is meant.
 */
function quoted(context: SeedContext, { message, timetoken }: Line) {
  const author = organisationOf(context).people.find(({ _id }) => _id === message['sender_id'])!;
  const { _id, firstName, lastName, imageData } = author;
  return {
    channel: message['channel'],
    timetoken,
    content: message['message'],
    payload: message['payload'],
    type: message['type'],
    author: { _id, firstName, lastName, imageData },
  };
}

/** How far each of the people has read. */
function marksOf({ people, unread }: PlannedChat, channel: string, lines: Line[], today: Date): SeededMessage[] {
  // Only the first sixty members get a mark; in larger teams the others have none.
  return people.slice(0, 60).map((person, place) => {
    const missing = unread?.get(person) ?? 0;
    const byOthers = lines.filter(({ message }) => message['sender_id'] !== person._id);
    const name = `lastread_${channel}_${person._id}`;
    // The mark is the timetoken of the last line that was read. With 2 missing it is the third to
    // last by others, so exactly two of theirs come after it. This needs more lines by others than
    // are missing. Without missing ones it is the newest line.
    const upTo = missing ? byOthers.at(-missing - 1)!.timetoken : lines.at(-1)!.timetoken;
    return { channel: name, message: { channel: name, message: upTo }, timetoken: `${today.getTime() - 1000 + place}0000` };
  });
}
