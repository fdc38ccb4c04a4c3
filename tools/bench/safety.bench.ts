/**
 * How long everybody else waits when somebody asks the backend for too much, and what checking the rights costs. All but the
 * first comparison count the processor time of this process, so that other programs on the machine do not matter.
 */
import { stableId } from '../../backend/database/ids';
import { acl, type PersonName, startTestBackend } from '../../backend/testing/test-backend';
import type { EntityBase } from '../../src/contract/wire';
import type { Compare } from './compare';

const MISSIONS = 50_000;
/**
 * The share of the time for reading 50,000 missions as JSON that hardly anybody notices: 50 ms on the machine where reading
 * them took 120 ms.
 */
const BARELY_FELT = 0.42;

const many = <T>(count: number, make: (at: number) => T): T[] => Array.from({ length: count }, (_, at) => make(at));
const nested = (depth: number): object =>
  depth ? { $filter: { input: many(256, (at) => at), as: `v${depth}`, cond: nested(depth - 1) } } : { $eq: [1, 2] };

/** Queries that the backend refuses, some at once and some after a while. */
const TOO_MUCH: Record<string, object[]> = {
  'lists within lists': [{ $project: { x: nested(3) } }],
  'rows that double': many(30, () => ({ $project: { a: '$$ROOT', b: '$$ROOT' } })),
  'a list for each row': [{ $project: { x: nested(2) } }],
  'all rows for each of 150': [
    { $limit: 150 },
    {
      $lookup: {
        from: 'missions',
        as: 'all',
        let: { score: '$score' },
        pipeline: [{ $match: { $expr: { $gt: [{ $add: ['$score', 100] }, '$$score'] } } }],
      },
    },
  ],
};

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const records = missions();
  await backend.fill({ missions: records });
  const json = JSON.stringify(records);
  const parse = () => timeOf(() => void JSON.parse(json));

  const status = async (who: PersonName | null, path: string, body: object): Promise<number> =>
    (await backend.call(who, 'POST', path, body)).status;
  const query = (options: object[]) => ({ params: { collectionName: 'missions', options } });
  const small = () => status('seller', '/api/memos/count', { where: {} });

  const page = { order: ['title ASC'], limit: 20, where: { status: 'booked', score: { gt: 10 } } };
  await compare(
    'A filtered page of 50,000 missions for somebody with few rights, against one for an administrator',
    () => status('seller', '/api/missions/query', page),
    () => status('admin', '/api/missions/query', page),
    { atMost: 1.1, rounds: 41 },
  );

  const long = JSON.stringify({ username: 'x'.repeat(18e6), password: 'x' });
  const refused: Record<string, () => Promise<number>> = {
    'A name of 18 MB': async () =>
      (await backend.call(null, 'POST', '/auth/login', long, { 'content-type': 'application/json' })).status,
    'A pattern over 40,000 letters': () =>
      status('manager', '/api/Messages/mail', { to: 'a@'.repeat(20_000), content: { title: 'x' } }),
    'A query of 2,000 conditions': () =>
      status('seller', '/api/missions/count', { where: { and: many(2000, () => ({ a: 1 })) } }),
    'A mission of others': () => status('seller', '/api/missions', { descriptionRef: 'x', _id: records[1]!._id }),
  };
  for (const [name, ask] of Object.entries(refused)) {
    await compare(
      `${name}: what refusing it takes beyond an empty request, against reading 50,000 missions as JSON`,
      async () => {
        const [whole, empty] = [await timeOf(ask), await timeOf(small)];
        return Math.max(whole - empty, 0);
      },
      parse,
      { atMost: BARELY_FELT },
    );
  }

  for (const [name, options] of Object.entries(TOO_MUCH)) {
    await compare(
      `A query with ${name}: how long others wait until it is cut short, against reading 50,000 missions as JSON`,
      async () => {
        const atRest = await timeOf(small);
        let isOver = false;
        void status('seller', '/api/businesslogic/aggregateQuery', query(options)).then((answer) => {
          isOver = true;
          if (answer !== 400) throw new Error(`It was answered with ${answer}`);
        });
        const waits: number[] = [];
        while (!isOver) waits.push((await timeOf(small)) - atRest);
        // One request in a hundred may meet the garbage collector, so it does not count.
        return waits.sort((a, b) => b - a)[Math.min(Math.ceil(waits.length / 100), waits.length - 1)]!;
      },
      parse,
      { atMost: BARELY_FELT, rounds: 3 },
    );
  }
  await backend.stop();
}

/** Milliseconds of processor time. */
async function timeOf(work: () => unknown): Promise<number> {
  const start = process.cpuUsage();
  await work();
  const { user, system } = process.cpuUsage(start);
  return (user + system) / 1000;
}

function missions(): EntityBase[] {
  return many(MISSIONS, (at) => ({
    _id: stableId('mission', at),
    _tenantRef: 'garden',
    _acl: acl([at % 3 ? 'all' : 'north-1']),
    _ect: new Date(),
    _lmt: new Date(),
    title: `Mission ${(at * 7919) % MISSIONS}`,
    status: ['booked', 'finished', 'archived', 'free'][at % 4],
    locationRef: `store-${at % 60}`,
    score: at % 100,
    tags: ['window', 'spring'],
  }));
}
