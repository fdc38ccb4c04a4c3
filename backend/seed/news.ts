/** Posts with their comments, polls and events, and with who has seen and liked them. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { Dice } from './dice';
import { type DrawingKind, drawingName } from './drawings/drawing-names';
import { answersOf, eventOf, pollOf } from './news-parts';
import { organisationOf, type Person } from './organisation';
import { ARTICLES } from './texts/articles';
import { type OlderPost, olderPostsOf } from './texts/older-posts';
import { postsOf } from './texts/posts';
import { daysAgo, daysFrom } from './times';

/**
 * Builds the news records of one tenant: a feed record for each post and, where the post calls for
 * them, an event, a poll with its answers, comments and reactions. The seed creates one set of
 * empty lists, and addPost and its helpers push into that set instead of returning records. A
 * post's number comes from its place in the text lists, and its id and dice come from that number,
 * so reordering a list changes both. Articles are built separately and returned as `questions`.
 */
interface Made {
  feeds: EntityBase[];
  feedsComments: EntityBase[];
  activity: EntityBase[];
  calendarEvents: EntityBase[];
  missiondescriptions: EntityBase[];
  missions: EntityBase[];
  missiondatas: EntityBase[];
}

/** The numbers of older posts begin here, so that more can be added to either list. */
const OLDER = 100;
const FILMS = { opening: 'demo-opening.mp4', 'full-shelf': 'demo-full-shelf.webm' };
/** The people who can sign in have read everything that is older than this. */
const READ_DAYS = 10;

export const seed: Seed = (context) => {
  const made: Made = {
    feeds: [],
    feedsComments: [],
    activity: [],
    calendarEvents: [],
    missiondescriptions: [],
    missions: [],
    missiondatas: [],
  };
  const { edition } = context.tenant;
  // The index becomes the post's number, so this list has to stay below 100 entries. Number 100
  // would share its id with the first older post and be treated as old.
  postsOf(edition).forEach((post, number) => addPost(context, made, post, number));
  olderPostsOf(edition).forEach((post, at) => addPost(context, made, post, OLDER + at));
  return { ...made, questions: articlesOf(context) };
};

/**
 * Each article is 20 days older than the one before it, and versions cycle through 1, 2 and 3:
 * article 4 lies 370 + 80 = 450 days back and has version 1 + 4 % 3 = 2.
 */
function articlesOf(context: SeedContext): EntityBase[] {
  const { id, today, tenant } = context;
  const { companyGroupId, officeGroupId, signIns } = organisationOf(context);
  return ARTICLES.map(({ title, text, tags, picture }, number) => {
    const date = daysAgo(today, 370 + 20 * number, 10);
    const photo = picture && `${drawingName(picture[0], colourOf(context), picture[1])}.jpg`;
    return {
      _id: id('article', number),
      title,
      description: text,
      tags,
      isWiki: true,
      version: 1 + (number % 3),
      userLanguage: 'en',
      language: 'all',
      ...(photo && { imageData: fileAddress(tenant._id, photo) }),
      group: [companyGroupId],
      userRef: signIns.office._id,
      date,
      _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: signIns.office._id },
      _ect: date,
    };
  });
}

function addPost(context: SeedContext, made: Made, post: OlderPost, number: number): void {
  const { tenant, id, today } = context;
  const author = authorOf(context, post, number);
  const _id = id('post', number);
  const [days, hour] = post.age;
  // A negative age is a post still to come: -3 puts its date three days after today.
  const isPlanned = days < 0;
  // The last argument keeps posts of the same day and hour apart: recent post 4 gets 14, older
  // post 130 gets 130 % 60 = 10.
  const date = isPlanned ? daysFrom(today, -days, hour) : daysAgo(today, days, hour, number < OLDER ? 10 + number : number % 60);
  // A planned post still needs a creation time in the past, because its own date lies ahead.
  const written = isPlanned ? daysAgo(today, 2, 9) : date;
  const group = groupOf(context, post, author);
  // A pending post has no reading groups. The groups it is meant for are kept in
  // `unvalidatedGroup` on the feed record.
  const _acl = { groups: { r: post.isPending ? [] : group, w: [] }, creator: author._id };
  const about = { _id, author, date, group, _acl, written };
  const picture = ([kind, word]: [DrawingKind, string]) =>
    fileAddress(tenant._id, `${drawingName(kind, colourOf(context), word)}.jpg`);
  const photosSrc = (post.pictures ?? []).map(picture);
  const { link, event, poll } = post;
  // `eventRef` below is derived from the post's id, not read from this record, so eventOf has to
  // derive the same id. The same holds for pollOf and `pollRef`.
  if (event) made.calendarEvents.push(eventOf(context, about, { ...event, text: post.text, photosSrc }));
  if (poll) {
    const form = pollOf(context, about, post.text, poll.answers, poll.isLong, poll.isHidden);
    made.missiondescriptions.push(form);
    const { missions, missiondatas } = answersOf(context, about, form, poll);
    made.missions.push(...missions);
    made.missiondatas.push(...missiondatas);
  }
  // Optional fields are spread in, so a missing one leaves no key. `course`, `article` and
  // `shares` are compared with undefined because 0 is a valid index that a truth test would drop.
  // A short poll has its text in `pollTitle`, hence the empty description. With `days` 2, the end
  // is 48 hours after the start.
  made.feeds.push({
    _id,
    userRef: author._id,
    description: poll && !poll.isLong ? '' : post.text,
    ...(post.isPending ? { group: [], unvalidatedGroup: group } : { group }),
    language: 'all',
    userLanguage: post.english ? 'fr' : 'en',
    enableTranslation: true,
    sticky: post.sticky ?? false,
    validated: !post.isPending,
    postType: isPlanned ? 'schedule' : 'postnow',
    date,
    startDate: date,
    ...(post.days && { showCalendar: true, endDate: new Date(date.getTime() + post.days * 86_400_000) }),
    requireReadReceipts: post.confirm ?? false,
    photosSrc,
    ...(post.film && { videoSrc: fileAddress(tenant._id, FILMS[post.film]) }),
    ...(post.sound && { audioSrc: fileAddress(tenant._id, 'demo-chime.wav') }),
    ...(post.files && { documentsRef: post.files.map((file) => id('document', file)) }),
    ...(post.course !== undefined && { planRef: id('course', post.course) }),
    ...(post.article !== undefined && { questionRef: id('article', post.article) }),
    ...(link && { linkPreviews: [{ title: link[0], url: link[1], originalURL: link[1], image: picture(link[2]) }] }),
    ...(event && { eventRef: id('post-event', _id) }),
    ...(poll && { ...pollFields(post.text, poll), pollRef: id('post-poll', _id) }),
    ...(post.shares !== undefined && { sharedFeedRef: id('post', OLDER + post.shares) }),
    mentions: [],
    tags: post.tags ?? [],
    _acl,
    _ect: written,
  });
  // Nobody has reacted to a post that isn't out yet. A future date would also make the pause
  // between comments negative.
  if (isPlanned || post.isPending) return;
  addComments(context, made, post, number, about);
  addReactions(context, made, post, number, about);
}

/**
 * Tags are stripped for the title, so "<p>Which one?</p>" becomes "Which one?". Answers become
 * keys counted from 1, such as `pollQuestion1`. A long poll gets only the flag, and its text stays
 * in the description.
 */
const pollFields = (text: string, { answers, isHidden, isLong }: NonNullable<OlderPost['poll']>): object =>
  isLong
    ? { pollIsLong: true }
    : {
        pollTitle: text.replace(/<[^>]+>/g, ''),
        pollIsLong: false,
        pollHideResults: isHidden ?? false,
        ...Object.fromEntries(answers.map((answer, at) => [`pollQuestion${at + 1}`, answer])),
      };

const colourOf = ({ tenant }: SeedContext): string => brandOf(tenant.edition).colour.slice(1).toLowerCase();

/** The latest posts are by the people who can sign in, the others by their colleagues. */
function authorOf(context: SeedContext, post: OlderPost, number: number): Person {
  const { people, signIns } = organisationOf(context);
  if (number < OLDER || post.age[0] < 0) return signIns[post.by];
  const colleagues = people.filter((person) => person.job === post.by && person !== signIns[post.by]);
  // Steps of 7 keep neighbours apart: with nine colleagues, post 103 takes 721 % 9 = 1 and post
  // 104 takes 728 % 9 = 8. Without colleagues, as for admin, the remainder is NaN, the lookup
  // finds nothing and the person who signs in is the author.
  return colleagues[(number * 7) % Math.min(colleagues.length, 9)] ?? signIns[post.by];
}

/**
 * A post to a region needs an author with a region, and one to a store an author with a store.
 * Head office people have neither, so their posts must go to the company.
 */
function groupOf(context: SeedContext, { to }: OlderPost, author: Person): string[] {
  const { companyGroupId, officeGroupId, developmentGroupId, regionGroupId } = organisationOf(context);
  // Head office also reads what its regions write.
  if (to === 'region') return [regionGroupId(author.region!), officeGroupId, developmentGroupId];
  return [to === 'store' ? author.store!.groupId : companyGroupId];
}

interface About {
  _id: string;
  author: Person;
  date: Date;
  _acl: EntityBase['_acl'];
}

function addComments(
  context: SeedContext,
  made: Made,
  post: OlderPost,
  number: number,
  { _id, author, date, _acl }: About,
): void {
  const { id, today, tenant } = context;
  const readers = organisationOf(context).people.slice(0, 120);
  const dice = new Dice(`${tenant.domain}/post${number}`);
  const { comments = [] } = post;
  // The comments are spread so that none lies in the future.
  const pause = Math.min(37 * 60_000, (today.getTime() - date.getTime()) / (comments.length + 1));
  // A post 60 minutes old with three comments has a pause of 60 / 4 = 15 minutes, so they come 15,
  // 30 and 45 minutes after it. The third is by the post's author, like a reply.
  comments.forEach((text, at) => {
    const written = new Date(date.getTime() + (at + 1) * pause);
    made.feedsComments.push({
      _id: id('comment', number, at),
      feedRef: _id,
      userRef: at === 2 ? author._id : dice.pick(readers)._id,
      text,
      date: written,
      userLanguage: 'en',
      mentions: [],
      comments: [],
      _acl,
      _ect: written,
    });
  });
}

function addReactions(context: SeedContext, made: Made, post: OlderPost, number: number, { _id, author, date }: About): void {
  const { id, today, tenant } = context;
  const { people, signIns } = organisationOf(context);
  const dice = new Dice(`${tenant.domain}/post${number}/readers`);
  const liked = number < OLDER ? 0.2 : dice.between(0.02, 0.32);
  const isOld = today.getTime() - date.getTime() > READ_DAYS * 86_400_000;
  // People are compared as objects here and with `author` below, which relies on organisationOf
  // returning the same objects on each call.
  const canSignIn = new Set(Object.values(signIns));
  for (const reader of people.slice(0, 120)) {
    // One roll decides all three actions, so whoever likes a post has also viewed it: 0.1 on a
    // recent post gives view and like, 0.3 only view.
    const interest = dice.roll();
    const isQuiet = canSignIn.has(reader) && !isOld;
    // Only posts that ask for confirmation get this, and the author doesn't confirm their own.
    // People who can sign in have confirmed every old one, whatever the roll.
    const hasRead = post.confirm && reader !== author && (canSignIn.has(reader) ? isOld : interest < 0.45);
    const actions = [!isQuiet && interest < 0.6 && 'view', !isQuiet && interest < liked && 'like', hasRead && 'read'];
    for (const action of actions) {
      if (!action) continue;
      made.activity.push({
        _id: id('activity', number, reader.number, action),
        action,
        entityName: 'feeds',
        entityRef: _id,
        userRef: reader._id,
        _acl: { groups: { r: [], w: [] }, creator: reader._id },
        _ect: date,
      });
    }
  }
}
