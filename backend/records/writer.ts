/** Writes records for a caller, who must be allowed to change each of them. */
import type { EntityBase, Where } from '@contract/wire';
import type { CredentialStore } from '../accounts/credentials';
import { checkPassword } from '../accounts/password-rules';
import type { Caller, EntityInput } from '../backend';
import type { LocalDatabase } from '../database/database';
import { recordIdOfRow } from '../database/history';
import { archiveName, type CollectionName } from '../database/names';
import { forbidden, invalid, notFound } from '../errors';
import { withTicks } from '../missions/todo-tasks';
import { otherPollAnswers } from '../news/polls';
import { isObject } from '../query/paths';
import { applyUpdate } from '../query/update';
import { knownDirectChat } from '../rights/chats';
import { rightsOf } from '../rights/collection-rights';
import { isTagging, mayChangeInBulk, mayClear, mayCreate, mayDelete, mayWrite, readTest } from '../rights/rights';
import { copiesReplacedBy } from './dashboard-guard';
import { refuseTakenNames } from './dataset-names';
import { refuseCircles } from './trees';
import { checkPlaces, isNameTaken } from '../accounts/user-guard';
import { guarded } from './guards';
import { knownCollection, matches, type Selection } from './matches';
import { refuseNeeded } from './needed-records';
import { checkNewIds } from './new-ids';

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
  ): Promise<EntityBase[]> {
    const { name, base } = writable(collectionName);
    const collection = this.database.collection(name);
    const places = inputs.map((input) => this.placeOf(name, base, input?._id));
    if (places.some((place) => place !== name)) {
      const saved: EntityBase[] = [];
      for (const [at, input] of inputs.entries())
        saved.push(...(await this.save(caller, places[at]!, [input], operation, complete)));
      return saved;
    }
    const records = inputs.map((input) => {
      if (!isObject(input)) throw invalid('A record is expected');
      const known = this.begunElsewhere(caller, name, input);
      if (known) return known;
      const before = collection.get(String(input._id));
      // Nobody takes the id of a record that somebody else deleted, since its history would come along.
      const former = before ?? (typeof input._id === 'string' ? collection.history(input._id)[0]?.doc : undefined);
      if (former && !mayWrite(this.database, caller, base, former)) throw forbidden();
      if (!before && !mayCreate(this.database, caller, base, input)) throw forbidden();
      return complete(guarded(this.database, caller, base, before ? this.replacing(caller, base, before, input) : input, before));
    });
    const created = records.flatMap(({ _id }, at) => (_id === undefined || !collection.get(_id) ? at : []));
    checkNewIds(
      this.database,
      base,
      created.map((at) => records[at]!),
    );
    if (name === 'user') {
      checkAccounts(inputs, records);
      checkPlaces(this.database, caller.tenantId, created.length);
    }
    this.checkTogether(name, records);
    const saved = await collection.put(records, { userId: caller.userId, operation });
    if (name === 'user') await this.openAccounts(created, inputs, saved);
    return saved;
  }

  /** Nobody empties the common work that he could not take away: what he leaves out stays as it was. */
  private replacing(caller: Caller, base: string, before: EntityBase, input: EntityInput): EntityInput {
    const mayEmpty = mayDelete(this.database, caller, base, before) && mayChangeInBulk(caller, base, before);
    return rightsOf(base).write === 'readers' && !mayEmpty ? { ...before, ...input } : input;
  }

  /** A record lies in the collection or in its archive, never in both: it is saved where it lies, whichever of them is named. */
  private placeOf(name: string, base: string, id: unknown): string {
    const other = name === base ? archiveName(base) : base;
    const [here, there] = [name, other].map((place) => this.database.collection(place).get(String(id)));
    return !here && there ? other : name;
  }

  /** What a person has only one of, made on two devices at once. */
  private begunElsewhere(caller: Caller, name: string, input: EntityInput): EntityBase | undefined {
    if (name === 'channel') return knownDirectChat(this.database, caller, input);
    const isNew = name === 'missions' && !this.database.collection(name).get(String(input._id));
    // One that is nobody's yet is for others to answer.
    return isNew && (input['ownerRef'] || input['status']) ? otherPollAnswers(this.database, caller, input)[0] : undefined;
  }

  async patch(caller: Caller, collectionName: string, id: string, changes: Record<string, unknown>): Promise<EntityBase> {
    if (!isObject(changes)) throw invalid('A record of changes is expected');
    const [saved] = await this.patchAll(caller, collectionName, [{ ...changes, _id: id }]);
    return saved as EntityBase;
  }

  /** Changes all of them or none. */
  async patchAll(
    caller: Caller,
    collectionName: string,
    list: (Record<string, unknown> & { _id: string })[],
  ): Promise<EntityBase[]> {
    const { name, base } = writable(collectionName);
    const changed = new Map<string, EntityBase>();
    for (const { _id, ...changes } of list) {
      const who = this.atHome(caller, name, _id);
      const before = changed.get(_id) ?? this.readable(who, collectionName, _id);
      changed.set(_id, this.changed(who, base, before, applyUpdate(before, changes)) as EntityBase);
    }
    this.checkTogether(name, [...changed.values()]);
    const saved = await this.database.collection(name).put([...changed.values()], { userId: caller.userId, operation: 'patch' });
    const replaced = name === 'dashboards' ? copiesReplacedBy(this.database, saved) : [];
    if (replaced.length) await this.database.collection(name).delete(replaced, origin(caller, 'delete'));
    const byId = new Map(saved.map((record) => [record._id, record]));
    return list.flatMap(({ _id }) => byId.get(_id) ?? []);
  }

  /** Changes all records that fit and that the caller may change. */
  async update(caller: Caller, collectionName: string, selection: Selection, update: Record<string, unknown>): Promise<number> {
    const { name, base } = writable(collectionName);
    const { where } = selection;
    const updated = (before: EntityBase): EntityInput => applyUpdate(before, update, where);
    const may = (...who: Parameters<typeof mayWrite>): boolean =>
      (mayWrite(...who) && mayChangeInBulk(caller, base, who[3])) || isTagging(...who, updated(who[3]));
    const records = this.selected(caller, collectionName, selection, may).map((before) =>
      guarded(this.database, caller, base, updated(before), before),
    );
    this.checkTogether(name, records);
    await this.database.collection(name).put(records, origin(caller, 'updateAll', where));
    return records.length;
  }

  /** `isBulk`: whatever fits, not records that were chosen one by one. */
  async delete(caller: Caller, collectionName: string, selection: Selection, isBulk = false): Promise<number> {
    const { name, base } = writable(collectionName);
    const may = (...who: Parameters<typeof mayDelete>): boolean =>
      mayDelete(...who) && (!isBulk || mayClear(caller, base, who[3]));
    const ids = this.selected(caller, collectionName, selection, may).map((record) => record._id);
    refuseNeeded(this.database, name, ids);
    const gone = await this.database.collection(name).delete(ids, origin(caller, 'delete', selection.where));
    return gone.length;
  }

  /** Moves records into the archive of their collection, or out of it. */
  async archive(caller: Caller, collectionName: string, ids: string[], restore = false): Promise<number> {
    const { base } = writable(collectionName);
    const [from, to] = restore ? [archiveName(base), base] : [base, archiveName(base)];
    const selected = this.selected(caller, from, { where: { _id: { inq: ids } } }, mayDelete);
    refuseNeeded(this.database, from, ids);
    if (to === 'user') this.checkReturning(selected);
    this.checkTogether(to, selected);
    const by = origin(caller, restore ? 'unarchive' : 'archive');
    const moved = await this.database.move(
      selected.map((record) => record._id),
      from,
      to,
      by,
    );
    if (selected.length && !moved.length) throw invalid('There is another record with this id');
    return moved.length;
  }

  /** Brings a version from the history back, also of a record that was deleted. */
  async restore(caller: Caller, collectionName: string, rowId: string): Promise<EntityBase> {
    const { name, base } = writable(collectionName);
    const collection = this.database.collection(name);
    const id = recordIdOfRow(rowId);
    const versions = collection.history(id);
    const row = versions.find((version) => version._id === rowId);
    const [latest] = versions;
    if (!row || !latest) throw notFound('There is no such version');
    const before = collection.get(id);
    // An old version may have been open to more people than the last one.
    if (before ? !mayWrite(this.database, caller, base, before) : !mayDelete(this.database, caller, base, latest.doc))
      throw forbidden();
    // Whoever reads the record now may not have read it then.
    if (!readTest(this.database, caller, base)(row.doc)) throw notFound('There is no such version');
    if (this.placeOf(name, base, id) !== name) {
      if (!(await this.archive(caller, base, [id], name === base))) throw forbidden();
      return this.restore(caller, collectionName, rowId);
    }
    if (name === 'user' && !before) this.checkReturning([row.doc]);
    const known = before ?? latest.doc;
    // Whom it was opened to otherwise is no part of what it says.
    const doc = rightsOf(base).follows?.length ? { ...row.doc, _acl: known._acl } : row.doc;
    const record = guarded(this.database, caller, base, doc, known);
    this.checkTogether(name, [record]);
    const [saved] = await collection.put([record], { userId: caller.userId, operation: 'restore' });
    return saved as EntityBase;
  }

  /** Records of one request are not in the database yet when each is looked at. */
  private checkTogether(name: string, records: EntityInput[]): void {
    refuseCircles(this.database, name, records);
    if (name === 'custommodels') refuseTakenNames(this.database, records);
  }

  /** Somebody else may have the name by now. */
  private checkReturning(users: EntityBase[]): void {
    if (users.some((user) => isNameTaken(this.database, user))) throw invalid('USERNAMEEXISTS');
    if (users[0]?._tenantRef) checkPlaces(this.database, users[0]._tenantRef, users.length);
  }

  /** An administrator may give a new user the first password. */
  private async openAccounts(created: number[], inputs: EntityInput[], users: EntityBase[]): Promise<void> {
    for (const at of created) {
      const [password, user] = [inputs[at]?.['password'], users[at]];
      if (typeof password === 'string' && user) await this.credentials.setPassword(user._id, password);
    }
  }

  private changed(caller: Caller, base: string, before: EntityBase, after: EntityBase): EntityInput {
    if (mayWrite(this.database, caller, base, before)) {
      const merged = base === 'missions' ? withTicks(this.database, caller, before, after) : after;
      return guarded(this.database, caller, base, merged, before);
    }
    if (isTagging(this.database, caller, base, before, after)) return guarded(this.database, caller, base, after, before);
    const { sharedList: list } = rightsOf(base);
    if (!list || caller.link) throw forbidden();
    return guarded(this.database, caller, base, { ...before, [list]: after[list] }, before);
  }

  private readable(caller: Caller, collectionName: string, id: string): EntityBase {
    const [record] = matches(this.database, caller, collectionName, { where: { _id: id } });
    if (!record) throw notFound();
    return this.whole(collectionName, record);
  }

  /** What the caller does not see of a record stays in it. */
  private whole(collectionName: string, { _id }: EntityBase): EntityBase {
    const { name } = knownCollection(collectionName);
    return this.database.collection(name).get(_id)!;
  }

  /** Operators keep their own record also while they look after another company. */
  private atHome(caller: Caller, collectionName: string, id: string): Caller {
    const isOwn = caller.isOperator && collectionName === 'user' && id === caller.userId;
    const tenantId = isOwn && this.database.collection('user').get(id)?._tenantRef;
    return tenantId ? { ...caller, tenantId } : caller;
  }

  /** Refuses only when the caller may change none of them. */
  private selected(caller: Caller, collectionName: string, selection: Selection, may = mayWrite): EntityBase[] {
    if (!isObject(selection.where)) throw invalid('"where" says which records are meant; {} means all');
    const found = matches(this.database, caller, collectionName, selection).map((record) => this.whole(collectionName, record));
    const { base } = knownCollection(collectionName);
    const allowed = found.filter((record) => may(this.database, caller, base, record));
    if (found.length && !allowed.length) throw forbidden();
    return allowed;
  }
}

/** Users of one list are not in the database yet when each is looked at. */
function checkAccounts(inputs: EntityInput[], users: EntityInput[]): void {
  for (const { password } of inputs) if (typeof password === 'string') checkPassword(password);
  const names = new Set(users.map((user) => String(user['username']).trim().toLowerCase()));
  if (names.size < users.length) throw invalid('USERNAMEEXISTS');
}

function writable(collectionName: string): CollectionName {
  const parsed = knownCollection(collectionName);
  if (parsed.kind === 'history') throw forbidden('The history is written by the backend alone');
  return parsed;
}

const origin = (caller: Caller, operation: string, where?: Where) => ({
  userId: caller.userId,
  operation,
  ...(where && { where }),
});
