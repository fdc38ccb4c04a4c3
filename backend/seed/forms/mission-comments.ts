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
/** One mission out of this many has comments; those of "All questions" all have them. */
const EACH = 6;
const IN_DEPTH = 'All questions';
const MINUTE = 60_000;

export function commentsOf(context: SeedContext, missions: readonly EntityBase[]): EntityBase[] {
  const { id } = context;
  const { office } = organisationOf(context).signIns;
  const done = missions.filter(({ status, type, finishedDate }) => status === 'finished' && type === 'mission' && finishedDate);
  return done.flatMap((mission, number) => {
    const thread = mission['title'] === IN_DEPTH ? 2 : number / EACH;
    const lines = THREADS[thread % THREADS.length] ?? [];
    const finished = (mission['finishedDate'] as Date).getTime();
    return lines.map(({ isOffice, isAnswer, text }, at) => {
      const date = new Date(finished + (at + 1) * 47 * MINUTE);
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
