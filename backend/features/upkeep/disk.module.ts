/** Makes room for photos, and tells the operator and the administrators in time how long the disk will last. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule } from '../../backend';
import { keepersOf } from '../campaigns/campaign-rights';
import { every } from '../../work/clocks';
import { roomLeft } from '../../work/disk-room';
import { madeFilesIn } from '../../media/made-files';
import { notify } from '../../outbox/notify';
import { instantOf } from '../../query/values';

const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;
/** The room of each day, and in the record `TOLD` for how many days the disk would last when people were last told. */
const DAYS = 'diskDays';
const TOLD = 'told';
/** The pace is that of so many days. */
const MOST_DAYS = 30;
/** People are told when the disk lasts no longer than so many days, and again at each further step. */
const STEPS = [90, 60, 30, 14, 7, 3, 1];

export const diskModule: BackendModule = {
  name: 'disk',
  start(backend) {
    const { dataDir } = backend.settings;
    const look = async (): Promise<void> => {
      // What can be made again takes no room from photos.
      const made = await madeFilesIn(dataDir).tidy();
      await noteRoom(backend, made + (await roomLeft(dataDir)));
    };
    every(backend, 'disk', look);
  },
};

/** Remembers how many bytes are free today, and tells people when the disk will soon be full. */
export async function noteRoom(backend: Backend, room: number, now = new Date()): Promise<void> {
  const stored = backend.database.collection(DAYS);
  const days = stored.all().filter(({ _id }) => _id !== TOLD).sort((one, other) => timeOf(one) - timeOf(other)); // prettier-ignore
  const today = now.toISOString().slice(0, 10);
  if (days.at(-1)?._id !== today) await stored.put([{ _id: today, at: now, room }]);
  const over = days.filter((day) => +now - timeOf(day) > MOST_DAYS * DAY_MS);
  if (over.length) await stored.delete(over.map(({ _id }) => _id));

  const left = daysLeft([...days.slice(over.length), { _id: 'now', at: now, room }]);
  const step = STEPS.filter((most) => left <= most).at(-1);
  const told = Number(stored.get(TOLD)?.['step'] ?? Infinity);
  // The pace changes a little each day: only a larger disk begins anew.
  if (left > 2 * STEPS[0]! && told < Infinity) await stored.delete([TOLD]);
  if (step === undefined || step >= told) return;
  await stored.put([{ _id: TOLD, step }]);
  backend.app.log.warn(`The disk will be full in ${left} days, if as much is added as lately`);
  for (const { _id: tenantId } of backend.database.collection('tenants').all()) {
    const notification = {
      title: '%DISKFILLSUP%',
      body: '%DISKFILLSUPNOTICE%',
      useServerTranslations: true,
      mode: 'all' as const,
    };
    await notify(backend, { tenantId, userIds: keepersOf(backend, tenantId), notification, params: { smart_count: left } });
  }
}

const timeOf = ({ at }: EntityBase): number => instantOf(at) ?? 0;

/** For how many days the room lasts at the pace of these. What was deleted meanwhile is not deleted again. */
function daysLeft(days: EntityBase[]): number {
  const [first, last] = [days[0]!, days.at(-1)!];
  const span = (timeOf(last) - timeOf(first)) / DAY_MS;
  const roomOf = (day: EntityBase | undefined): number => Number(day?.['room']);
  if (roomOf(last) <= 0) return 0;
  // The first hours say little of a month.
  if (span < 1) return Infinity;
  const added = days.slice(1).reduce((sum, day, at) => sum + Math.max(0, roomOf(days[at]) - roomOf(day)), 0);
  return Math.floor(roomOf(last) / (added / span));
}
