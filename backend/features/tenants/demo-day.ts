/**
 * The data of a demo tenant is made around one day, its "today". The tenant remembers this day as `demoDate`, so that the whole demo can be
 * moved to another one.
 */
import type { EntityBase } from '@contract/wire';
import type { WriteOrigin } from '../../backend';
import type { CollectionChange } from '../../database/collection';
import type { LocalDatabase } from '../../database/database';
import type { MovedMessage } from '../../database/message-log';
import { instantOf } from '../../query/values';
import { daysBetween, shiftDate, shiftDates, shiftMessage, timeOf } from './shifted-dates';
import { changeTo, inBits, type Progress, recordsOf, stepsOf, tenantNamed } from './tenant-records';

/** The "today" of a demo; for a tenant without one, the day on which a record was last added. */
export async function demoDayOf(database: LocalDatabase, tenant: EntityBase): Promise<Date> {
  const known = instantOf(tenant['demoDate']);
  if (known !== undefined) return new Date(known);
  let latest = 0;
  for (const records of (await recordsOf(database, tenant._id)).values()) {
    for (const { _ect } of records) latest = Math.max(latest, new Date(_ect ?? 0).getTime());
  }
  return new Date(latest || Date.now());
}

/** Moves all dates or none. Resolves with the number of records. */
export async function moveDemoTo(
  database: LocalDatabase,
  tenantId: string,
  target: Date,
  by: WriteOrigin,
  progress: Progress,
): Promise<number> {
  const [shifting, writing] = stepsOf(progress, 1, 4);
  const demoDay = await demoDayOf(database, tenantNamed(database, tenantId));
  const days = daysBetween(demoDay, target);
  /** Records that people have added since keep their dates: they were made when they were made. */
  const isOfDemo = ({ _ect }: EntityBase) => new Date(_ect ?? 0) <= demoDay;
  const places = [...(days ? await recordsOf(database, tenantId) : [])].flatMap(([name, records]) =>
    records.filter(isOfDemo).map(({ _id }) => ({ name, _id })),
  );
  const changes: CollectionChange[] = [];
  await inBits(places, shifting, ({ name, _id }) => {
    // It may have changed since it was read.
    const record = database.stored(name).get(_id);
    if (record) changes.push(changeTo(database, name, shiftDates(record, days), by));
  });
  const said = days ? [...database.messages.of(tenantId)].filter((entry) => timeOf(entry) <= demoDay) : [];
  // None takes the place of one that is still to be moved.
  if (days > 0) said.reverse();
  const messages = said.map((entry): MovedMessage => {
    const { channel, timetoken, message } = shiftMessage(entry, days);
    return { from: [tenantId, entry.channel, entry.timetoken], to: [tenantId, channel, timetoken], message };
  });
  const tenant = { ...shiftDates(tenantNamed(database, tenantId), days), demoDate: shiftDate(demoDay, days) };
  await database.commit([...changes, changeTo(database, 'tenants', tenant, by)], writing, messages);
  return changes.length;
}
