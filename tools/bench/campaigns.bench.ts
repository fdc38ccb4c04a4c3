/** How long publishing a campaign to many stores takes, and how much it slows others down meanwhile. */
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import type { GenerationProgress } from '../../src/contract/campaigns';
import type { EntityBase } from '../../src/contract/wire';
import type { Compare } from './compare';

const STORES = 10_000;
const BATCH = 500;
const CHANNEL = 'missiongeneratenowait_bench';
const own = { _tenantRef: 'garden', _acl: acl(['all']) };

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const campaign = { _id: 'window', title: 'Window', type: 'mission', ownerRef: 'office', ...own };
  await backend.fill({ locations: stores(), missiondescriptions: [campaign] });
  let finished: (() => void) | undefined;
  // The replacement passes nothing on; it only watches for the end. Progress on another channel is
  // ignored, and the message whose `count` equals its `total` resolves the promise of the
  // publishing under way. `finished` is read at that moment, so one function serves every round.
  backend.realtime.publish = (_tenant, channel, message) => {
    const { count, total } = message as GenerationProgress;
    if (channel === CHANNEL && count === total) finished?.();
  };

  const publish = async (): Promise<void> => {
    // This promise exists before the request goes out, so that a last progress message arriving
    // ahead of the answer still finds its `finished`.
    const ended = new Promise<void>((resolve) => (finished = resolve));
    const params = { missionDescriptionIds: ['window'], missionGenerate: {}, locationQuery: {}, channel: CHANNEL };
    const { body, status } = await backend.call('office', 'POST', '/api/businesslogic/generateMissions', { params });
    // A campaign that reaches fewer stores would look fast, so a different total ends the
    // benchmark.
    if (status !== 200 || body.data.total !== STORES) throw new Error(JSON.stringify(body));
    await ended;
  };
  const write = async (): Promise<void> => {
    const records = backend.database.collection('plainrecords');
    // Twenty batches go in one after another, the last with records 9,500 to 9,999.
    for (let at = 0; at < STORES; at += BATCH)
      await records.put(stores().slice(at, at + BATCH).map(({ _id: _, ...record }) => record)); // prettier-ignore
  };
  await compare('10,000 missions of a campaign, against writing as many plain records', publish, write, { atMost: 3, rounds: 5 });

  const read = async (): Promise<number> => {
    const start = performance.now();
    const { status } = await backend.call('seller', 'POST', '/api/locations/query', {
      where: {},
      order: ['title ASC'],
      limit: 20,
    });
    if (status !== 200) throw new Error(`${status}`);
    return performance.now() - start;
  };
  // The mean time of a read: over 50 reads at rest, or over as many as fit in until `during` has
  // resolved. `isOver` can't change before the first check, so at least one read is measured and
  // the division is never by zero.
  const times = async (during?: Promise<unknown>): Promise<number> => {
    let isOver = false;
    void during?.then(() => (isOver = true));
    const measured: number[] = [];
    while (during ? !isOver : measured.length < 50) {
      measured.push(await read());
      // A short pause between the requests, as people make them.
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
    return measured.reduce((sum, time) => sum + time, 0) / measured.length;
  };
  await compare(
    'A list that is read while they are made, against one at rest',
    () => times(publish()),
    () => times(),
    {
      atMost: 2,
      rounds: 5,
    },
  );
  await backend.stop();
}

/**
 * The second coordinate grows with `at`, so no two stores share a place: store 150 gets 4.84 + 50
 * / 50 = 5.84 and 45.76 + 0.03 = 45.79.
 */
const stores = (): EntityBase[] =>
  Array.from({ length: STORES }, (_, at) => ({
    _id: `store${at}`,
    title: `Store ${at}`,
    address: `${at} Main Street`,
    group: ['north-1'],
    _geoloc: [4.84 + (at % 100) / 50, 45.76 + at / 5000],
    ...own,
  }));
