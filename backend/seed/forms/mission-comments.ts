/** Comments of head office and stores on finished missions. */
import type { EntityBase } from '@contract/wire';
import type { SeedContext } from '../../backend';
import { organisationOf } from '../organisation';

interface Line {
  /** Written by head office; otherwise by the store. */
  isOffice?: true;
  /** A reply to the comment before. */
  isAnswer?: true;
  text: string;
}

/**
 * The first line of a thread must not be an answer: a reply finds its parent by the position
 * before its own, and before the first there is none.
 */
const THREADS: Line[][] = [
  [
    { isOffice: true, text: 'The colours work well together. May I show this to the other stores?' },
    { isAnswer: true, text: 'Of course! We used the baskets from the cellar.' },
  ],
  [
    { text: 'The delivery came a day late, so the last shelf followed this morning.' },
    { isOffice: true, isAnswer: true, text: 'Thank you for telling us. The warehouse knows.' },
  ],
  [
    { isOffice: true, text: 'Could the sign stand a little further left? It hides the lamp.' },
    { isAnswer: true, text: 'Done. It is brighter now.' },
    { text: 'Two customers asked for it already.' },
  ],
  [{ isOffice: true, text: 'Well done, all of you.' }],
];
/** What follows on the third thread where head office and the store had much to talk about. */
const LONG: Line[] = [
  'Which lamp do you mean, the one at the door?',
  '*The one above the till. It’s new, isn’t it?',
  'Yes, since Tuesday. The old one said "R&D sample" on its foot.',
  '*Please keep that one <3',
  'It’s in the store room, behind the baskets.',
  '*Thank you! Could you send its number?',
  'K-20418, if I read it right.',
  '*That’s it. The bulbs for it: www.example.com/lamps?size=e14&colour=warm',
  'Do we order them ourselves?',
  '*No, they come with Thursday’s delivery.',
  'All right. One question about page 3:',
  'Do we count visitors who only ask for the way?',
  '*Yes, everybody who comes in.',
  'Then it was 64, not 46.',
  '*I’ll correct it here.',
  'Thanks.',
  '*One more thing: the photo of the entrance is a little dark.',
  'It was 8 in the morning.',
  '*Of course. The next one at noon, then?',
  'We’ll do that.',
  '*Wonderful.',
  'See you on Monday!',
].map((text) => (text.startsWith('*') ? { isOffice: true, text: text.slice(1) } : { text }));
/** One mission out of this many has comments; those of "All questions" all have them. */
const EACH = 6;
const IN_DEPTH = 'All questions';
const MINUTE = 60_000;

export function commentsOf(context: SeedContext, missions: readonly EntityBase[]): EntityBase[] {
  const { id, today } = context;
  const { office } = organisationOf(context).signIns;
  // The date is checked here because the code below casts it without looking again. Polls and
  // requests drop out, and `number` counts only the missions that remain, so their order decides
  // which of them get comments.
  const done = missions.filter(({ status, type, finishedDate }) => status === 'finished' && type === 'mission' && finishedDate);
  return done.flatMap((mission, number) => {
    // The division is left unrounded on purpose of the lookup: mission 6 gives index 1 and its
    // thread, but mission 7 gives 1.17, where the array has nothing, so it gets no lines. Rounding
    // would put comments on every mission. Mission 24 starts again with the first thread.
    const lines = mission['title'] === IN_DEPTH ? [...THREADS[2]!, ...LONG] : (THREADS[(number / EACH) % THREADS.length] ?? []);
    const finished = (mission['finishedDate'] as Date).getTime();
    // Dividing by one more than the number of lines keeps the last comment before today. With 25
    // lines and a mission finished 13 hours ago, the pause is 780 / 26 = 30 minutes and the last
    // comment is half an hour old. Older missions keep to 47 minutes.
    const pause = Math.min(47 * MINUTE, (today.getTime() - finished) / (lines.length + 1));
    return lines.map(({ isOffice, isAnswer, text }, at) => {
      const date = new Date(finished + (at + 1) * pause);
      // `parentRef` computes the id of the line before anew, so it must use the same parts as
      // `_id`. Readers are those of the mission itself.
      return {
        _id: id('mission comment', mission._id, at),
        entityType: 'missions',
        entityRef: mission._id,
        text,
        mentions: [],
        date,
        _ect: date,
        userRef: isOffice ? office._id : mission['ownerRef'],
        ...(isAnswer && { parentRef: id('mission comment', mission._id, at - 1) }),
        _acl: { groups: mission._acl?.groups ?? { r: [], w: [] }, creator: null },
      };
    });
  });
}
