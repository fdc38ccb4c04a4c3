/** Writes records for a caller, who must be allowed to change each of them. */
import type { StoredCollectionName } from '@contract/collections';
import type { EntityBase, Where } from '@contract/wire';
import type { CredentialStore } from '../accounts/credentials';
import { checkSize, sizeOf } from '../work/size-limits';
import type { Caller, EntityInput, WriteOrigin } from '../backend';
import type { LocalDatabase } from '../database/database';
import { recordIdOfRow } from '../database/history';
import { archiveName, type CollectionName } from '../database/names';
import { forbidden, gone, invalid, notFound } from '../http/errors';
import { missionPaused } from '../features/missions/mission-rights';
import { isObject } from '../query/paths';
import { applyUpdate, Effort } from '../query/update';
import { rightsOf } from '../rights/collection-rights';
import {
  isTagging,
  mayArchive,
  mayChangeInBulk,
  mayClear,
  mayCreate,
  mayDelete,
  mayWrite,
  readTest,
  staysWithMission,
} from '../rights/rights';
import { isSubjectDeleted } from '../rights/subjects';
import { eachOf, inTurns, rest, type Work } from '../work/turns';
import { calculateAnew, datasetOf } from './calculated';
import { areFew, type Change, changeOf, workOut } from './changes';
import { GUARDS } from './collection-guards';
import type { Guard, Rule } from './entry';
import { guarded } from './guards';
import { knownCollection, matches, matching, type Selection } from './matches';
import { refuseNeeded } from './needed-records';
import { newIdCheck } from './new-ids';
import { refuseCircles } from './trees';

/** In milliseconds: many records are changed in parts of this length, between which others are answered. */
const PART_MS = 10;
/** No longer text is the id of a version. */
const LONGEST_ROW_ID = 300;
/** Writing them takes longer than working them out. */
const MOST_IN_PART = 50;

export class Writer {
  constructor(
    private readonly database: LocalDatabase,
    private readonly credentials: CredentialStore,
  ) {}

  /** Creates records, and replaces those whose id exists, so that the same request may come twice. */
  async save(
    caller: Caller,
    collectionName: string,
    inputs: EntityInput[],
    operation = 'create',
    complete = (record: EntityInput): EntityInput => record,
    together?: (records: EntityInput[]) => Record<string, EntityInput[]>,
  ): Promise<EntityBase[]> {
    const { name, base } = writable(collectionName);
    if (await this.areElsewhere(name, base, inputs)) {
      const saved: EntityBase[] = [];
      for (const input of inputs)
        saved.push(...(await this.save(caller, this.placeOf(name, base, input?._id), [input], operation, complete)));
      return saved;
    }
    const collection = this.database.collection(name);
    const checkNewId = newIdCheck(this.database, base);
    const changing = (given: EntityInput): Change => {
      if (!isObject(given)) throw invalid('A record is expected');
      const known = guardOf(name).begun?.(this.database, caller, given);
      if (known) return changeOf(collection.get(known._id), known);
      const _id = given._id ?? guardOf(base).idOf?.(this.database, given);
      const input = _id === undefined ? given : { ...given, _id };
      const before = collection.get(String(_id));
      if (before) return changeOf(before, complete(this.next(caller, base, before, input)));
      // Nobody takes the id of a record that somebody else deleted, since its history would come along.
      const former = typeof _id === 'string' ? collection.latestVersion(_id)?.doc : undefined;
      if (former && !mayWrite(this.database, caller, base, former)) throw forbidden();
      if (!mayCreate(this.database, caller, base, input))
        throw isSubjectDeleted(this.database, caller, base, input) ? gone() : forbidden();
      const record = complete(guarded(this.database, caller, base, input, undefined));
      checkNewId(record);
      return changeOf(undefined, record);
    };
    const write = async (changes: Change[]): Promise<EntityBase[]> => {
      // Somebody has moved one of them into the archive meanwhile, or out of it.
      if (changes.some(({ before }, at) => !before && this.placeOf(name, base, inputs[at]?._id) !== name))
        return this.save(caller, collectionName, inputs, operation, complete, together);
      const records = changes.map(({ after }) => after);
      const saved = await this.store(name, changes, { userId: caller.userId, operation }, together?.(records));
      if (rightsOf(name).areAccounts) await this.openAccounts(changes, saved);
      return saved;
    };
    const each = function* (input: EntityInput): Work<Change> {
      yield;
      return changing(input);
    };
    return workOut(collection, inputs, each, write);
  }

  /**
   * The record that a change leads to, whichever way it comes: field by field, as a whole, with many others, or by an older version.
   * `after` is the whole record. The rules compare it with the one before: a field that is missing now has been changed, too.
   */
  private next(caller: Caller, base: string, before: EntityBase, after: EntityInput): EntityInput {
    const { database } = this;
    const changed = (record: EntityInput): EntityInput =>
      guarded(database, caller, base, this.obeying(guardOf(base).settled, caller, base, before, record), before);
    if (mayWrite(database, caller, base, before)) {
      const whole = this.mayEmpty(caller, base, before) ? after : { ...before, ...after };
      return changed(guardOf(base).merged?.(database, caller, before, whole) ?? whole);
    }
    if (isTagging(database, caller, base, before, after)) return changed(after);
    const { sharedList: list } = rightsOf(base);
    // Somebody has worked on a mission without a network while it was paused: this error tells him so.
    if (base === 'missions' && before['pausedStatus']) throw missionPaused();
    if (!list || caller.link || !readTest(database, caller, base)(before)) throw forbidden();
    return changed({ ...before, [list]: after[list] });
  }

  /** Whether the fields that a caller leaves out are removed. In common work they stay, unless he could also delete the record. */
  private mayEmpty(caller: Caller, base: string, before: EntityBase): boolean {
    return (
      rightsOf(base).write !== 'readers' ||
      (mayDelete(this.database, caller, base, before) && mayChangeInBulk(this.database, caller, base, before))
    );
  }

  private obeying(
    rules: readonly Rule[] = [],
    caller: Caller,
    base: string,
    before: EntityBase,
    after: EntityInput,
  ): EntityInput {
    if (!rules.length) return after;
    const record = { ...after };
    for (const rule of rules) rule({ database: this.database, caller, collectionName: base, record, before, input: after });
    return record;
  }

  /** Where a record is saved: in the collection or in its archive, wherever it lies, and whichever of them is named. */
  private placeOf(name: string, base: string, id: unknown): string {
    const other = name === base ? archiveName(base) : base;
    const [here, there] = [name, other].map((place) => this.database.collection(place).get(String(id)));
    return !here && there ? other : name;
  }

  private async areElsewhere(name: string, base: string, records: readonly Partial<EntityBase>[]): Promise<boolean> {
    const isElsewhere = (record?: Partial<EntityBase>): boolean => this.placeOf(name, base, record?._id) !== name;
    return areFew(records) ? records.some(isElsewhere) : (await inTurns(eachOf(records, isElsewhere))).includes(true);
  }

  /** Whether an archived record was not put away, but deleted. */
  private isDeleted(archive: string, id: string): boolean {
    return this.database.collection(archive).latestVersion(id)?.operation.daoMethodName === 'delete';
  }

  async patch(caller: Caller, collectionName: string, id: string, changes: Record<string, unknown>): Promise<EntityBase> {
    if (!isObject(changes)) throw invalid('A record of changes is expected');
    const [saved] = await this.patchAll(caller, collectionName, [{ ...changes, _id: id }]);
    return saved as EntityBase;
  }

  /** Changes all of these records or none, and answers each of them once. Those that somebody has archived meanwhile are changed there. */
  async patchAll(
    caller: Caller,
    collectionName: string,
    list: (Record<string, unknown> & { _id: string })[],
  ): Promise<EntityBase[]> {
    const { name, base } = writable(collectionName);
    if (await this.areElsewhere(name, base, list)) {
      const saved: EntityBase[] = [];
      for (const each of list) {
        const place = this.placeOf(name, base, each._id);
        if (name === base && place !== name && this.isDeleted(place, each._id)) throw notFound();
        saved.push(...(await this.patchAll(caller, place, [each])));
      }
      return saved;
    }
    const changes = new Map<string, Record<string, unknown>[]>();
    for (const { _id, ...change } of list) changes.set(_id, [...(changes.get(_id) ?? []), change]);
    const effort = new Effort();
    return workOut(
      this.database.collection(name),
      [...changes],
      ([_id, own]) => this.changing(caller, collectionName, _id, own, effort),
      (all) => this.store(name, all, { userId: caller.userId, operation: 'patch' }),
      areFew(list),
    );
  }

  private *changing(
    caller: Caller,
    collectionName: string,
    _id: string,
    changes: Record<string, unknown>[],
    effort: Effort,
  ): Work<Change> {
    const { name, base } = writable(collectionName);
    const who = this.atHome(caller, name, _id);
    const before = this.readable(who, collectionName, _id);
    let after = before;
    for (const each of changes) {
      after = applyUpdate(after, each, undefined, effort);
      yield;
    }
    return changeOf(before, this.next(who, base, before, after));
  }

  /** Changes all records that fit and that the caller may change. */
  async update(caller: Caller, collectionName: string, selection: Selection, update: Record<string, unknown>): Promise<number> {
    const { name, base } = writable(collectionName);
    const { where } = selection;
    const updated = (before: EntityBase): EntityInput => applyUpdate(before, update, where);
    const may = (...who: Parameters<typeof mayWrite>): boolean =>
      (mayWrite(...who) && mayChangeInBulk(...who)) || isTagging(...who, updated(who[3]));
    // Whoever changes many rows of a dataset at once has seen none of them, and so has worked out nothing in them.
    const calculated = (row: EntityInput): EntityInput => {
      const dataset = base === 'custommodelinstances' ? datasetOf(this.database, row) : undefined;
      return dataset ? calculateAnew(this.database, dataset, row) : row;
    };
    const selected = await this.selected(caller, collectionName, selection, may);
    checkSize('update', selected.length * sizeOf(update));
    const collection = this.database.collection(name);
    const by = origin(caller, 'updateAll', where);
    let count = 0;
    let changes: Change[] = [];
    let start = performance.now();
    for (const [at, found] of selected.entries()) {
      // The records are written in parts, between which others may have changed some.
      const before = collection.get(found._id);
      if (before && (before === found || may(this.database, caller, base, before)))
        changes.push(changeOf(before, calculated(this.next(caller, base, before, updated(before)))));
      const isFull = changes.length === MOST_IN_PART || performance.now() - start >= PART_MS;
      if (!isFull && at < selected.length - 1) continue;
      count += (await this.store(name, changes, by)).length;
      await rest();
      [changes, start] = [[], performance.now()];
    }
    return count;
  }

  /** Checks the records together, and then writes them. */
  private async store(
    name: string,
    changes: readonly Change[],
    by: WriteOrigin,
    others?: Record<string, EntityInput[]>,
  ): Promise<EntityBase[]> {
    const collection = this.database.collection(name);
    const records = changes.map(({ after }) => after);
    this.checkTogether(name, records);
    if (others) await this.database.putTogether({ [name]: records, ...others }, by);
    const saved = others ? records.flatMap(({ _id }) => collection.get(_id!) ?? []) : await collection.put(records, by);
    const replaced = guardOf(name).replaced?.(this.database, saved) ?? [];
    if (replaced.length) await collection.delete(replaced, { userId: by.userId, operation: 'delete' });
    return saved;
  }

  /** `isBulk`: deletes whatever fits the conditions, rather than records that were chosen one by one. */
  async delete(caller: Caller, collectionName: string, selection: Selection, isBulk = false): Promise<number> {
    const { name, base } = writable(collectionName);
    const selected = await this.selected(caller, collectionName, selection, takeAway(isBulk));
    const ids = selected.map(({ _id }) => _id);
    refuseNeeded(this.database, caller, name, ids);
    const by = origin(caller, 'delete', selection.where);
    const kept = selected.flatMap((record) => (isNamedOn(this.database, name, record) ? record._id : []));
    const moved = await this.database.move(kept, name, archiveName(base), by);
    const gone = await this.database.collection(name).delete(ids, by);
    return moved.length + gone.length;
  }

  /** Moves records into the archive of their collection, or out of it. */
  async archive(caller: Caller, collectionName: string, wanted: string[], restore = false): Promise<number> {
    const { base } = writable(collectionName);
    const [from, to] = restore ? [archiveName(base), base] : [base, archiveName(base)];
    const may = restore ? mayArchive : takeAway(wanted.length > 1, mayArchive);
    const selected = await this.selected(caller, from, { where: { _id: { inq: wanted } } }, may);
    const ids = selected.map(({ _id }) => _id);
    refuseNeeded(this.database, caller, from, ids);
    const records = restore ? selected.map((record) => this.returned(caller, base, record, record)) : selected;
    this.checkTogether(to, records);
    const by = origin(caller, restore ? 'unarchive' : 'archive');
    const byId = new Map(records.map((record) => [record._id, record]));
    const moved = await this.database.move(ids, from, to, by, (record) => (restore && byId.get(record._id)) || record);
    if (selected.length && !moved.length) throw invalid('There is another record with this id');
    return moved.length;
  }

  /** Brings back a version from the history, even of a record that was deleted. */
  async restore(caller: Caller, collectionName: string, rowId: string): Promise<EntityBase> {
    const { name, base } = writable(collectionName);
    const collection = this.database.collection(name);
    const id = recordIdOfRow(rowId);
    const [[latest], [row]] = [collection.history(id), collection.history(id, '', rowId.slice(0, LONGEST_ROW_ID))];
    if (!latest || row?._id !== rowId) throw notFound('There is no such version');
    const before = collection.get(id);
    // The rights come from the record as it is now, or as it was last: an old version may have been open to more people.
    if (before ? !mayWrite(this.database, caller, base, before) : !mayDelete(this.database, caller, base, latest.doc))
      throw forbidden();
    // The caller may read the record now, but perhaps not the version that he wants to restore.
    if (!readTest(this.database, caller, base)(row.doc)) throw notFound('There is no such version');
    if (this.placeOf(name, base, id) !== name) {
      if (!(await this.archive(caller, base, [id], name === base))) throw forbidden();
      return this.restore(caller, collectionName, rowId);
    }
    const known = before ?? latest.doc;
    // Readers who were added in other ways are no part of the version: the record keeps those of today.
    const doc = rightsOf(base).follows?.length ? { ...row.doc, _acl: known._acl } : row.doc;
    const record = this.next(caller, base, known, doc);
    // Whatever comes back is as old as it was, also in lists that begin with the newest.
    const after = before ? record : this.returned(caller, base, known, { ...record, _ect: known._ect });
    const [saved] = await this.store(name, [changeOf(before, after)], {
      userId: caller.userId,
      operation: 'restore',
    });
    return saved as EntityBase;
  }

  /** Checks a record that comes back. `before` is the record as it was when it was deleted or archived. */
  private returned(caller: Caller, base: string, before: EntityBase, record: EntityInput): EntityInput {
    return this.obeying(guardOf(base).returned, caller, base, before, record);
  }

  /** Checks the records of one request together, since none of them is stored yet. */
  private checkTogether(name: string, records: EntityInput[]): void {
    const collection = this.database.collection(name);
    const added = records.filter(({ _id }) => _id === undefined || !collection.get(_id));
    refuseCircles(this.database, name, records);
    guardOf(name).together?.({ database: this.database, records, added });
  }

  /** An administrator may give new users their first password. */
  private async openAccounts(changes: readonly Change[], saved: EntityBase[]): Promise<void> {
    for (const [at, { before, after }] of changes.entries()) {
      const { password } = after as { password?: unknown };
      if (typeof password === 'string' && !before) await this.credentials.setPassword(saved[at]!._id, password);
    }
  }

  private readable(caller: Caller, collectionName: string, id: string): EntityBase {
    const [record] = matches(this.database, caller, collectionName, { where: { _id: id } });
    if (!record) throw notFound();
    return this.whole(collectionName, record);
  }

  /** The whole stored record, with the parts that the caller does not see. */
  private whole(collectionName: string, { _id }: EntityBase): EntityBase {
    const { name } = knownCollection(collectionName);
    return this.database.collection(name).get(_id)!;
  }

  /** The caller in his own company: operators keep their own record even while they look after another one. */
  private atHome(caller: Caller, collectionName: string, id: string): Caller {
    const isOwn = caller.isOperator && collectionName === 'user' && id === caller.userId;
    const tenantId = isOwn && this.database.collection('user').get(id)?._tenantRef;
    return tenantId ? { ...caller, tenantId } : caller;
  }

  /** The fitting records that the caller may change. Refused only when he may change none of them. */
  private async selected(caller: Caller, collectionName: string, selection: Selection, may = mayWrite): Promise<EntityBase[]> {
    if (!isObject(selection.where)) throw invalid('"where" says which records are meant; {} means all');
    const { name, base } = knownCollection(collectionName);
    const collection = this.database.collection(name);
    const found = await inTurns(matching(this.database, caller, collectionName, selection));
    const allowed = await inTurns(
      eachOf(found, ({ _id }) => {
        const record = collection.get(_id);
        return record && may(this.database, caller, base, record) ? record : undefined;
      }),
    );
    if (found.length && !allowed.some(Boolean)) throw forbidden();
    return allowed.filter((record) => record !== undefined);
  }
}

/** Whether a record may be deleted or archived. `isBulk`: together with others. */
const takeAway =
  (isBulk: boolean, may = mayDelete) =>
  (...who: Parameters<typeof mayDelete>): boolean => {
    const [database, , base, record] = who;
    return may(...who) && !staysWithMission(database, base, record) && (!isBulk || mayClear(...who));
  };

/**
 * Whether others go on naming a record: years of work do so, and missions that are under way need their form. Whoever deletes such a record puts
 * it into the archive.
 */
function isNamedOn(database: LocalDatabase, name: string, { _id, _tenantRef, ...record }: EntityBase): boolean {
  if (name !== 'missiondescriptions' || record['type'] === 'kanban') return ['locations', 'products'].includes(name);
  return database.collection('missions').latest({ descriptionRef: _id }, _tenantRef, 1).length > 0;
}

const guardOf = (name: string): Guard => GUARDS[name as StoredCollectionName] ?? {};

function writable(collectionName: string): CollectionName {
  const parsed = knownCollection(collectionName);
  if (parsed.kind === 'history') throw forbidden('The history is written by the backend alone');
  return parsed;
}

/** In bytes: these conditions are stored in the history of each record. */
const LONGEST_WHERE = 10_000;

const origin = (caller: Caller, operation: string, where?: Where) => ({
  userId: caller.userId,
  operation,
  ...(where && sizeOf(where, LONGEST_WHERE) <= LONGEST_WHERE && { where }),
});
