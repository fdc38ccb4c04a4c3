/** Fills a tenant with copies of another one's records, people, sign-ins and files. Whatever else it holds stays as it is. */
import type { EntityBase } from '@contract/wire';
import type { Backend, WriteOrigin } from '../../backend';
import { copyRecorded } from '../calls/recordings.module';
import type { LocalDatabase } from '../../database/database';
import type { LogEntry, MovedMessage } from '../../database/message-log';
import { parseCollectionName } from '../../database/names';
import { invalid } from '../../http/errors';
import type { FileStore } from '../../media/file-store';
import { withoutFields } from '../../query/fields';
import { CopiedNames } from './copied-names';
import { demoDayOf } from './demo-day';
import { daysBetween, shiftDate, shiftDates, shiftMessage } from './shifted-dates';
import { changeTo, inBits, otherPlaceOf, type Progress, recordsOf, stepsOf, tenantNamed } from './tenant-records';

/** Records with which people sign in to the original only. */
const NOT_COPIED = ['publicAPITokens', 'samlResponse', 'userPasswordChange'];
/** Fields for a person's devices, which belong to the original. */
const DEVICES = ['oneSignalId', 'oneSignalAppIds', 'pushToken'];
/** Ids that the outside service has given to the original. With them the copy would change the original, so it has to be taught anew. */
const LEARNED: Partial<Record<string, string[]>> = { arexperience: ['tcId', 'wtoUrl'], armodel: ['targetId', 'rating'] };
/** The source's name, and the settings by which people get into it. */
const OWN_TO_TENANT = ['_id', '_ect', '_lmt', 'name', 'title', 'isBlocked', 'protected', 'ssoOnly'];

const isOfPeople = (name: string) => name === 'user' || name === 'user_archive';
interface Stores extends Pick<Backend, 'settings'> {
  database: LocalDatabase;
  files: FileStore;
}

export interface Copying {
  from: string;
  to: string;
  /** Dates are moved so that the source's `startingDate` becomes the copy's `targetDate`. */
  startingDate?: Date | undefined;
  targetDate?: Date | undefined;
}

/** Copies a tenant, as a whole or not at all. Resolves with the number of records. */
export async function copyTenant(
  { settings, database, files }: Stores,
  { from, to, startingDate, targetDate }: Copying,
  by: WriteOrigin,
  progress: Progress,
): Promise<number> {
  const source = tenantNamed(database, from);
  const records = await recordsOf(database, from);
  for (const name of NOT_COPIED) records.delete(name);
  // Copied, too, although no client asks for these records themselves: a broadcast is nothing without its film.
  records.set('livevideos', database.collection('livevideos').find({ type: 'archived' }, from));
  const recordings = database.collection('recordings').find({ isComplete: true }, from);
  records.set('recordings', recordings);
  const names = namesFor(database, source, tenantNamed(database, to), [...records.values()].flat());
  const demoDay = startingDate ?? (await demoDayOf(database, source));
  const days = startingDate || targetDate ? daysBetween(demoDay, targetDate ?? new Date()) : 0;

  const [copyingFiles, copying, writing] = stepsOf(progress, 2, 1, 4);
  await files.copyAll(from, to, copyingFiles);
  for (const { _id } of recordings) await copyRecorded({ settings }, _id, names.idOf(_id));
  const originals = [...records].flatMap(([name, list]) => list.map((record) => ({ name, record })));
  const copies: Copy[] = [];
  await inBits(originals, copying, ({ name, record }) => {
    const copied = names.translate(shiftDates(withoutFields(record, LEARNED[parseCollectionName(name).base] ?? []), days));
    const copy = { ...(copied as EntityBase), _id: names.idOf(record._id), _tenantRef: to };
    if (parseCollectionName(name).base === 'locations') keepQueueLink(copy, database.collection(name).get(copy._id));
    copies.push({ name, record, copy: isOfPeople(name) ? withoutDevices(copy, names) : copy });
  });

  const changes = copies.flatMap(({ name, copy }) => {
    const before = database.collection(name).get(copy._id);
    if (before && before._tenantRef !== to) throw invalid(`Another tenant has a record called "${copy._id}"`);
    const other = database.stored(otherPlaceOf(name));
    const moved = other.get(copy._id);
    return [changeTo(database, name, copy, by), ...(moved ? [{ collection: other, before: moved, by }] : [])];
  });
  const messages = [...database.messages.of(from)].map((entry): MovedMessage => {
    const { channel, timetoken, message } = names.translate(shiftMessage(entry, days)) as LogEntry;
    return { to: [to, channel, timetoken], message };
  });
  const tenant = { ...settingsOf(source, tenantNamed(database, to), names, days), demoDate: shiftDate(demoDay, days) };
  const all = [...changes, ...signInsOf(database, copies), changeTo(database, 'tenants', tenant, by)];
  await database.commit(all, writing, messages);
  return copies.length;
}

/** The settings of the source, except for those that the target has already. */
function settingsOf(source: EntityBase, target: EntityBase, names: CopiedNames, days: number): EntityBase {
  const settings = names.translate(shiftDates(withoutFields(source, OWN_TO_TENANT), days)) as object;
  // Secured files stay secured.
  return { ...settings, ...target, securedDoc: target['securedDoc'] === true || source['securedDoc'] === true };
}

interface Copy {
  name: string;
  record: EntityBase;
  copy: EntityBase;
}

/** The original's link would lead into its own queue. A copy that is made again keeps its link, which may hang in windows already. */
function keepQueueLink(store: EntityBase, before: EntityBase | undefined): void {
  delete store['waitlistUrl'];
  if (before?.['waitlistUrl']) store['waitlistUrl'] = before['waitlistUrl'];
}

const withoutDevices = (user: EntityBase, names: CopiedNames): EntityBase => ({
  ...withoutFields(user, DEVICES),
  _id: user._id,
  email: names.usernameOf(user['email']),
});

function namesFor(database: LocalDatabase, source: EntityBase, target: EntityBase, records: EntityBase[]): CopiedNames {
  const names = new CopiedNames(source, target);
  for (const record of records) names.add(record);
  const copies = new Set(records.map(({ _id }) => names.idOf(_id)));
  const users = (['user', 'user_archive'] as const).flatMap((name): EntityBase[] => database.collection(name).all());
  const namesOf = (user: EntityBase) => [user['username'], user['email']].filter((name) => typeof name === 'string');
  const taken = new Set(users.flatMap((user) => (copies.has(user._id) ? [] : namesOf(user).map((name) => name.toLowerCase()))));
  const own = users.filter((user) => user._tenantRef === source._id).flatMap(namesOf);
  for (const name of new Set(own)) names.addUsername(name, (wanted) => taken.has(wanted.toLowerCase()));
  return names;
}

/** People sign in to the copy with the password that they have in the source; whoever has changed it in the copy keeps the new one. */
function signInsOf(database: LocalDatabase, copies: Copy[]) {
  const credentials = database.collection('credentials');
  return copies.flatMap(({ name, record, copy }) => {
    const hash = isOfPeople(name) ? credentials.get(record._id)?.['hash'] : undefined;
    const isNew = hash !== undefined && !credentials.get(copy._id);
    return isNew ? changeTo(database, 'credentials', { _id: copy._id, hash, generation: 0 }, {}) : [];
  });
}
