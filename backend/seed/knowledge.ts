/** Questions with their answers, articles of the wiki, and votes for both. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { Dice } from './dice';
import { type DrawingKind, drawingName } from './drawings/drawing-names';
import { learnersOf } from './learning';
import { type Person, organisationOf } from './organisation';
import { QUESTIONS as LEARNING } from './texts/learning';
import { ARTICLES, FIRST_ARTICLE, QUESTIONS } from './texts/questions';
import { daysAgo } from './times';

/** The numbers of later questions begin here, so that more can be added before. */
const LATER = 100;
/**
 * Votes and answers come from the first 110 people of the organisation only, which caps the number
 * of vote records for one entry.
 */
const READERS = 110;

/**
 * Questions and articles are both brought into this shape, so that addEntry can turn either into
 * records. What differs between them sits in `record`, which is copied into the stored question as
 * it is.
 */
interface Entry {
  number: number;
  asker: Person;
  date: Date;
  /** How many readers have voted for it. */
  liked: number;
  record: Partial<EntityBase>;
  /**
   * For an article these are its comments, stored as answers in the same way.
   */
  answers: readonly string[];
  /**
   * Index into `answers` of the verified one. Undefined leaves the entry and its answers
   * unverified.
   */
  right?: number;
  /**
   * Narrows the entry to the region of its asker: the group that may read it, the voters and those
   * who answer.
   */
  to?: 'region';
  picture?: [DrawingKind, string];
}

export const seed: Seed = (context) => {
  const { id, tenant, today } = context;
  const learners = learnersOf(context);
  const { people, signIns } = organisationOf(context);
  const office = people.filter(({ job }) => job === 'office');
  const made: Record<'questions' | 'questionsAnswers' | 'activity', EntityBase[]> = {
    questions: [],
    questionsAnswers: [],
    activity: [],
  };
  // One sequence of throws serves the questions first and the articles after them. A text added in
  // the middle, or a draw moved, changes the askers and likes of what follows.
  const dice = new Dice(`${tenant.domain}/questions`);
  const asked = [...LEARNING, ...QUESTIONS].map((text, at): Entry => {
    const { title, description, age, answers, to, isFrench, tags = [], picture } = text;
    const isEarly = at < LEARNING.length;
    // An early question with two or more answers counts its first as the right one unless the text
    // names another. `??` keeps an explicit 0. Later questions are verified only if their text
    // says so.
    const right = text.right ?? (isEarly && answers.length > 1 ? 0 : undefined);
    // The texts of LEARNING keep their position as number, and the first of QUESTIONS gets 100 +
    // 0. LEARNING must stay below a hundred texts, or two entries would share a number and so an
    // id.
    return {
      number: isEarly ? at : LATER + at - LEARNING.length,
      asker: dice.pick(learners),
      answers,
      right,
      to,
      picture,
      date: daysAgo(today, age, 11 - (at % 3), 13 * (at % 4)),
      liked: dice.between(0, 0.4),
      record: { title, description, tags, isWiki: false, userLanguage: isFrench ? 'fr' : 'en' },
    };
  });
  // The first article belongs to the office sign-in, since `at` is 0 there; the others get a
  // random author from the office. Their numbers share the id space of the questions, so
  // FIRST_ARTICLE has to lie beyond the last question.
  const written = ARTICLES.map(({ title, text, age, tags, version = 1, comments = [], file, picture }, at): Entry => ({
    number: FIRST_ARTICLE + at,
    asker: at ? dice.pick(office) : signIns.office,
    answers: comments,
    picture,
    date: daysAgo(today, age, 10),
    liked: dice.between(0, 0.3),
    record: {
      title,
      description: `<p>${text}</p>`,
      tags,
      version,
      isWiki: true,
      userLanguage: 'en',
      ...(file !== undefined && { documentRef: id('document', file) }),
    },
  }));
  for (const entry of [...asked, ...written]) addEntry(context, made, entry);
  return made;
};

const colourOf = (edition: Parameters<typeof brandOf>[0]): string => brandOf(edition).colour.slice(1).toLowerCase();

/**
 * The dice are seeded with the number of the entry, so the votes and answers of one entry don't
 * shift when another is added or removed.
 */
function addEntry(context: SeedContext, made: Record<string, EntityBase[]>, entry: Entry): void {
  const { id, today, tenant } = context;
  const { number, asker, date, liked, record, answers, right, to, picture } = entry;
  const { companyGroupId, regionGroupId, people } = organisationOf(context);
  const dice = new Dice(`${tenant.domain}/question${number}`);
  const _id = id('question', number);
  // An entry for a region needs an asker who has one; the assertion does not check it.
  const group = to ? regionGroupId(asker.region!) : companyGroupId;
  const groups = { r: [group], w: [] };
  // The cut to 110 comes before the filter, so a regional entry has fewer possible readers than
  // one for the whole company.
  const readers = people.slice(0, READERS).filter(({ region }) => !to || region === asker.region);
  // One throw per reader, with `liked` as the chance: 0.2 among 110 readers gives about 22 votes.
  // The same list yields likesCount and the vote records, which keeps the two equal.
  const likers = readers.filter(() => dice.roll() < liked);
  const judge = organisationOf(context).signIns.region;
  made['questions']!.push({
    ...(picture && {
      imageData: fileAddress(tenant._id, `${drawingName(picture[0], colourOf(tenant.edition), picture[1])}.jpg`),
    }),
    _id,
    ...record,
    date,
    userRef: asker._id,
    group: [group],
    language: 'all',
    enableTranslation: true,
    isVerified: right !== undefined,
    ...(right !== undefined && { verifiedByRef: judge._id }),
    likesCount: likers.length,
    _acl: { groups, creator: asker._id },
    _ect: date,
  });
  for (const { _id: userRef, number: reader } of likers) {
    made['activity']!.push({
      _id: id('vote', number, reader),
      action: 'like',
      entityName: 'questions',
      entityRef: _id,
      userRef,
      _acl: { groups: { r: [], w: [] }, creator: userRef },
      _ect: date,
    });
  }
  // The answers are spread so that none lies in the future.
  const pause = Math.min(53 * 60_000, (today.getTime() - date.getTime()) / (answers.length + 1));
  // With three answers to a question asked two hours ago, the pause is 120 / 4 = 30 minutes, so
  // they come after 30, 60 and 90 minutes. For an old question the pause is 53 minutes.
  answers.forEach((text, at) => {
    // The asker is left out by comparing objects, not ids, so this counts on organisationOf giving
    // out the same person objects on each call.
    const { _id: userRef } = dice.pick(readers.filter((reader) => reader !== asker));
    const answered = new Date(date.getTime() + (at + 1) * pause);
    made['questionsAnswers']!.push({
      _id: id('answer', number, at),
      questionRef: _id,
      text,
      userRef,
      date: answered,
      userLanguage: 'en',
      mentions: [],
      comments: [],
      group: [group],
      isVerified: at === right,
      ...(at === right && { verifiedByRef: judge._id }),
      _acl: { groups, creator: userRef },
      _ect: answered,
    });
  });
}
