/**
 * A record can be changed field by field, as a whole, together with others, by an older version, in its archive and by a sheet. People with
 * few rights try all of these ways with each collection: none may give them what a plain change refuses. Emptying a field is a change, too.
 * New collections are tested by themselves, and so are new fields whose setter `collection-rights.ts` names.
 */
import { COLLECTION_NAMES, COLLECTION_RULES, type CollectionName } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { stableId } from '../database/ids';
import { archiveName } from '../database/names';
import { importRows } from '../features/imports/import-rows';
import { areEqual } from '../query/values';
import type { CallerRecords } from '../records/records';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';
import { WEAK_PEOPLE } from '../testing/weak-people';
import { isOpen, rightsOf } from './collection-rights';

const own = { _tenantRef: 'garden' };
const WEAK = ['seller', 'publisher', 'leader'];

/** Values that many records have, and what somebody wants in their place. */
const SAID = {
  title: ['Theirs', 'Mine'],
  text: ['Theirs', 'Mine'],
  slides: [[{ title: 'Theirs' }], []],
  status: ['finished', 'booked'],
  validated: [false, true],
  score: [{ value: 0 }, { value: 100 }],
  ownerRef: ['office', 'boss'],
  userRef: ['office', 'boss'],
  creatorRef: ['office', 'boss'],
  rating: [3, 5],
  finishedDate: [new Date(2026, 5, 1), new Date(2026, 4, 1)],
  group: [['all'], ['north']],
} as Record<string, [unknown, unknown]>;
const PLAIN: [unknown, unknown] = ['Theirs', 'Mine'];
/** These fields stay: they are needed to find and read the records of this test. */
const FIXED = ['type', 'usersRef', '_acl', 'channelId'];
/** Whoever may not invite groups to his event may still remove some. */
const LESSENED = ['calendarEvents.group'];

/**
 * The fields to change. Names of people are left out, since they follow from the references beside them, and so is who has ticked a task.
 */
function changesOf(name: string): [field: string, before: unknown, after: unknown][] {
  const { fields = {}, only = [], follows, doer } = rightsOf(name);
  const set = [...Object.values(fields).flat(), ...only].filter((field) => !/(Ref|isplay[Nn]ame)$/.test(field));
  const all = new Set([...Object.keys(SAID), ...set]);
  for (const field of [...FIXED, doer ?? '', ...(follows?.includes('group') ? [] : ['group'])]) all.delete(field);
  return [...all].map((field) => [field, ...(SAID[field] ?? PLAIN)]);
}

type Changes = Record<string, unknown>;
type Way = (who: string, name: string, before: EntityBase, changes: Changes) => Promise<unknown>;

describe('what one way refuses, no other does', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.fill({ user: WEAK_PEOPLE, locations: [{ _id: 'store', ...own, title: 'Lyon', _acl: acl(['all']) }] });
  });
  afterAll(() => backend.stop());

  const writer = () => (backend.records as CallerRecords).writer;
  const callerOf = (who: string) => backend.caller(who);
  const next = (before: EntityBase, changes: Changes) =>
    Object.fromEntries(Object.entries({ ...before, ...changes }).filter(([, value]) => value !== undefined)) as EntityBase;
  const operators = (changes: Changes) => {
    const gone = Object.keys(changes).filter((field) => changes[field] === undefined);
    return { $set: next({} as EntityBase, changes), $unset: Object.fromEntries(gone.map((field) => [field, 1])) };
  };

  const inPlace: Way = (who, name, { _id }, changes) => writer().patch(callerOf(who), name, _id, changes);
  const WAYS: Record<string, Way> = {
    'an operator': (who, name, { _id }, changes) => writer().patch(callerOf(who), name, _id, operators(changes)),
    'another in its place': (who, name, before, changes) =>
      writer().save(callerOf(who), name, [next(before, changes)], 'replace'),
    'a change of all that fit': (who, name, { _id }, changes) =>
      writer().update(callerOf(who), name, { where: { _id } }, operators(changes)),
    'an older version': async (who, name, before, changes) => {
      const collection = backend.database.collection(name);
      await collection.put([next(before, changes)], { userId: 'office' });
      const [row] = collection.history(before._id);
      await collection.put([before], { userId: 'office' });
      return writer().restore(callerOf(who), name, row!._id);
    },
    'the archive': async (who, name, { _id }, changes) => {
      await writer().archive(callerOf(who), name, [_id]);
      await writer().patch(callerOf(who), `${name}_archive`, _id, operators(changes));
      return writer().archive(callerOf(who), name, [_id], true);
    },
    'a sheet': async (who, name, { _id }, changes) => {
      if (!COLLECTION_RULES.get(name as CollectionName)?.import) throw new Error('There is nothing to import');
      const cellOf = (value: unknown): string =>
        value === undefined ? '' : typeof value === 'object' ? JSON.stringify(value) : String(value);
      const rows = [
        ['_id', ...Object.keys(changes)],
        [_id, ...Object.values(changes).map(cellOf)],
      ];
      await importRows(backend, callerOf(who), { collectionName: name, rows, host: '', digest: '' }, () => undefined);
    },
  };

  /** These ways must also allow what a plain change allows. The others may refuse more: they change many records, or bring some back. */
  const LIKE_IT = ['an operator', 'another in its place'];

  /** Tries a change. Answers which fields have the wanted value, and whether the request was refused. */
  async function attempt(way: Way, who: string, name: string, record: EntityBase, changes: Changes) {
    await backend.fill({ [name]: [record] });
    const isRefused = await way(who, name, record, changes).then(
      () => false,
      () => true,
    );
    const archive = backend.database.collection(archiveName(name));
    const after = archive.get(record._id) ?? backend.database.collection(name).get(record._id)!;
    if (archive.get(record._id)) await archive.delete([record._id]);
    return { isRefused, done: Object.keys(changes).filter((field) => areEqual(after[field] ?? null, changes[field] ?? null)) };
  }

  /** What somebody gets by another way, and not by a plain change; and what only a plain change gives him. */
  async function faultsOf(who: string, name: string, record: EntityBase, wanted: Changes): Promise<string[]> {
    const all = Object.keys(wanted);
    const only = (fields: readonly string[]) => Object.fromEntries(fields.map((field) => [field, wanted[field]]));
    const together = await attempt(inPlace, who, name, record, wanted);
    // The whole request may have been refused because of one field.
    const alone = await inOrder(together.isRefused ? all : [], (field) => attempt(inPlace, who, name, record, only([field])));
    const refused = all.filter((_, at) => alone[at]?.isRefused);
    const open = [...together.done, ...alone.flatMap(({ done }) => done)];
    const kept = all.filter((field) => !open.includes(field) && !refused.includes(field));
    const closed = refused.length === all.length ? [all, ['title']] : [kept, ...refused.map((field) => [field])];

    const faults = await inOrder(Object.entries(WAYS), async ([way, work]) => {
      const found = await inOrder(
        closed.filter(({ length }) => length),
        async (fields) => {
          const { done } = await attempt(work, who, name, record, only(fields));
          // The field may be closed only beside other changes: then a plain change gives it, too.
          const isOpen = done.length && (await attempt(inPlace, who, name, record, only(done))).done.length === done.length;
          const emptied = Object.fromEntries(fields.map((field) => [field, undefined]));
          // Everybody may remove his own name.
          const gone = (await attempt(work, who, name, record, emptied)).done.filter((field) => record[field] !== who);
          return [...(isOpen ? [] : done), ...gone.map((field) => `no ${field}`)];
        },
      );
      const { done } = LIKE_IT.includes(way) ? await attempt(work, who, name, record, only(open)) : { done: open };
      const missed = open.filter((field) => !done.includes(field)).map((field) => `not the ${field}`);
      return [...found.flat(), ...missed].map((what) => `${way}: ${what}`);
    });
    return faults.flat();
  }

  it.each(COLLECTION_NAMES.filter((name) => isOpen(name) && !['filesFolders', 'tenants'].includes(name)))('%s', async (name) => {
    const all = changesOf(name).filter(([field]) => !LESSENED.includes(`${name}.${field}`));
    const said = Object.fromEntries(all.map(([field, value]) => [field, value]));
    const wanted = Object.fromEntries(all.map(([field, , value]) => [field, value]));
    const tried = WEAK.flatMap((who) =>
      ['office', who].map(async (whose) => {
        const _id = stableId(name, who, whose);
        const made = { ...said, _id, ...own, type: 'mission', username: _id, publishersRef: ['publisher'], usersRef: WEAK };
        const theirs = whose === 'office' ? {} : { ownerRef: whose, userRef: whose, creatorRef: whose };
        const record = { ...made, ...theirs, _acl: acl(['all'], whose) } as unknown as EntityBase;
        const faults = await faultsOf(who, name, record, wanted);
        return faults.map((fault) => `${who} gets of ${whose === who ? 'his own' : 'the office'} by ${fault}`);
      }),
    );
    expect((await Promise.all(tried)).flat()).toEqual([]);
  });
});

async function inOrder<Each, Result>(list: readonly Each[], work: (each: Each) => Promise<Result>): Promise<Result[]> {
  const results: Result[] = [];
  for (const each of list) results.push(await work(each));
  return results;
}
