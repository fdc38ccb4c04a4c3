/** Records behind a post: the event that it announces, and the form of its poll with people's answers. */
import type { EntityBase } from '@contract/wire';
import type { FormDefinition } from '@models/form-definition/definition';
import { normalizeFormDefinition, pageStorageForm } from '@models/form-definition/normal-form';
import type { SeedContext } from '../backend';
import { Dice } from './dice';
import { organisationOf, type Person } from './organisation';
import type { OlderPost } from './texts/older-posts';
import { daysFrom } from './times';

/**
 * What the records behind a post take over from it. Their ids are derived from its `_id`, so each
 * post can have one event and one poll. Only the event uses `_acl` as given; the poll and its
 * answers build their own.
 */
interface PostParts {
  _id: string;
  author: Person;
  date: Date;
  group: string[];
  _acl: EntityBase['_acl'];
}

/**
 * The event as planned in the texts, joined with the words and photos of its post.
 */
type PlannedEvent = NonNullable<OlderPost['event']> & { text: string; photosSrc: string[] };

const GUESTS = 24;
/**
 * Strips the tags only; entities such as &amp; stay as they are written.
 */
const plain = (markup: string): string => markup.replace(/<[^>]+>/g, '');

export function eventOf(context: SeedContext, { _id, author, date, group, _acl }: PostParts, event: PlannedEvent): EntityBase {
  const { id, today, tenant } = context;
  const { people } = organisationOf(context);
  // Counted from today, so the event keeps its distance whenever the demo is built.
  const startDate = daysFrom(today, event.inDays, event.hour);
  const dice = new Dice(`${tenant.domain}/guests/${_id}`);
  // The first five people are passed over and the next 24 are invited. Only the few fields that a
  // list of guests shows are copied.
  const guests = people
    .slice(5, 5 + GUESTS)
    .map(({ _id: userId, firstName, lastName, imageData }) => ({ _id: userId, firstName, lastName, imageData }));
  // Each guest is thrown for once and the result is kept. The three lists below read the same
  // throws, so nobody can be in two of them.
  const answers = guests.map(() => dice.roll());
  // The lower bound belongs to the range and the upper does not: 0.6 declines and 0.7 is a maybe.
  // Guests from 0.85 upwards are in no list, as they have not answered.
  const those = (from: number, to: number) => guests.filter((_, at) => answers[at]! >= from && answers[at]! < to);
  // The first sentence becomes the title and the rest the description. The lookbehind splits at
  // the space and leaves the mark in place: 'Summer party. Bring a friend.' gives 'Summer party',
  // without its full stop, and 'Bring a friend.' A question mark stays in the title.
  const [title = '', ...rest] = plain(event.text).split(/(?<=[.?!]) /);
  return {
    _id: id('post-event', _id),
    title: title.replace(/\.$/, ''),
    description: rest.join(' '),
    address: event.address,
    photosSrc: event.photosSrc,
    startDate,
    endDate: new Date(startDate.getTime() + event.hours * 3_600_000),
    eventType: 'public',
    isPublic: true,
    shared: true,
    group,
    totalUserCount: people.length,
    eventInfo: { join: those(0, 0.6), decline: those(0.6, 0.7), maybe: those(0.7, 0.85) },
    creatorRef: author._id,
    _acl,
    _ect: date,
  };
}

/**
 * The form is put together as a definition, normalised, and then has its pages turned into the
 * form in which they are stored.
 */
export function pollOf(
  { id }: SeedContext,
  { _id, author, date, group }: PostParts,
  text: string,
  answers: string[],
  isLong = false,
  isHidden = false,
): EntityBase {
  const title = plain(text);
  // The name is part of the id, so it must be unique within the poll. All questions offer the same
  // answers.
  const question = (name: string, words: string) => ({
    _id: id('poll-field', _id, name),
    name,
    title: words,
    type: 'selectbuttons',
    values: answers,
    required: true,
  });
  // A long poll asks the ten questions of LONG, named question0 to question9, and uses the text of
  // the post as its title only. A short one asks that text itself, under the name 'answer'.
  const items = isLong ? LONG.map((words, at) => question(`question${at}`, words)) : [question('answer', title)];
  const form = normalizeFormDefinition({
    _id: id('post-poll', _id),
    title,
    type: 'poll',
    isFeed: true,
    pollHideResults: isHidden,
    skipValidation: true,
    withoutValidation: true,
    active: true,
    recurring: false,
    group,
    slides: [{ _id: id('poll-page', _id), title: '', items }],
    language: 'all',
    baseLanguage: 'en',
    languages: [],
    creatorRef: author._id,
    ownerRef: author._id,
    _acl: { groups: { r: group, w: [] }, creator: author._id },
    _ect: date,
  } as FormDefinition);
  // Only the pages are converted, and this has to come last, since normalizeFormDefinition works
  // on the plain slides.
  return { ...form, slides: pageStorageForm(form.slides ?? []) } as EntityBase;
}

/**
 * The position of a question gives its name, so new ones belong at the end.
 */
const LONG = [
  ...['The people you work with?', 'The hours?', 'The tools?', 'What you learn?', 'What you earn?'],
  ...['How you are told things?', 'How you are asked?', 'The breaks?', 'The way to work?', 'All in all?'],
];

/** Answers to a poll. Head office and the first store are among those who have answered, and the first choices are the most popular. */
export function answersOf(
  context: SeedContext,
  { _id, author, date, group }: PostParts,
  form: EntityBase,
  { answers, votes, isHidden }: NonNullable<OlderPost['poll']>,
): Record<'missions' | 'missiondatas', EntityBase[]> {
  const { id, today, tenant } = context;
  const { people, signIns } = organisationOf(context);
  const dice = new Dice(`${tenant.domain}/votes/${_id}`);
  // Everyone with a sign-in is taken out, so that the two who are put in front next don't vote
  // twice. The other sign-ins have no vote at all.
  const others = people.filter((person) => !Object.values(signIns).includes(person));
  // The seller and the office come first, so they remain among the voters even when `votes` is 2.
  // A number above that of the people is cut to those there are.
  const voters = [signIns.seller, signIns.office, ...others].slice(0, votes);
  const missions: EntityBase[] = [];
  const missiondatas: EntityBase[] = [];
  for (const voter of voters) {
    // Between six minutes and 40 hours after the post, but no later than today: a draw of 25 hours
    // for a post of 10 hours ago becomes the present moment.
    const answered = new Date(Math.min(date.getTime() + dice.between(0.1, 40) * 3_600_000, today.getTime()));
    const missionRef = id('vote', _id, voter.number);
    // With hidden results only the voter and the author may read a vote. The set drops the double
    // entry when the author votes himself.
    const _acl = { groups: { r: isHidden ? [...new Set([voter._id, author._id])] : group, w: [] }, creator: voter._id };
    // The product of two throws leans towards zero, and so towards the first answers. With four
    // answers, 0.5 * 0.5 * 4 = 1 picks the second, and the last needs a product of at least 0.75.
    const value = answers[Math.floor(dice.roll() * dice.roll() * answers.length)];
    // A vote is a finished mission plus the data with the answer. Both carry the same date and
    // rights, and the second points to the first by missionRef.
    missions.push({
      _id: missionRef,
      title: form['title'],
      type: 'poll',
      isFeed: true,
      skipValidation: true,
      status: 'finished',
      progress: { value: 100 },
      validated: true,
      finishedDate: answered,
      descriptionRef: form._id,
      ownerRef: voter._id,
      language: 'all',
      _acl,
      _ect: answered,
    });
    missiondatas.push({
      _id: id('vote-answer', _id, voter.number),
      missionRef,
      missiondescriptionRef: form._id,
      userRef: voter._id,
      status: 'finished',
      date: answered,
      answer: { value, fieldType: 'selectbuttons' },
      _acl,
      _ect: answered,
    });
  }
  return { missions, missiondatas };
}
