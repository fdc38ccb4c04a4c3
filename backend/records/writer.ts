/** Writes records for a caller, who must be allowed to change each of them. */
import type { EntityBase, Where } from '@contract/wire';
import type { CredentialStore } from '../accounts/credentials';
import type { Caller, EntityInput } from '../backend';
import type { LocalDatabase } from '../database/database';
import { recordIdOfRow } from '../database/history';
import { archiveName, type CollectionName } from '../database/names';
import { forbidden, invalid, notFound } from '../errors';
import { isObject } from '../query/paths';
import { applyUpdate } from '../query/update';
import { sharedListOf } from '../rights/collection-rights';
import { mayCreate, mayDelete, mayWrite } from '../rights/rights';
import { guarded } from './guards';
import { knownCollection, matches, type Selection } from './matches';
import { withOwnEntries } from './shared-lists';

export class Writer {
  constructor(
    private readonly database: LocalDatabase,
    private readonly credentials: CredentialStore,
  ) {}

  /** Creates records, and replaces those whose id exists, so that the same request may come twice. */
  async save(caller: Caller, collectionName: string, inputs: EntityInput[], operation = 'create'): Promise<EntityBase[]> {
    const { name, base } = writable(collectionName);
    const records = inputs.map((input) => {
      if (!isObject(input)) throw invalid('A record is expected');
      const before = typeof input._id === 'string' ? this.database.collection(name).get(input._id) : undefined;
      if (before ? !mayWrite(this.database, caller, base, before) : !mayCreate(caller, base)) throw forbidden();
      return guarded(this.database, caller, base, input, before);
    });
    const collection = this.database.collection(name);
    const isNew = records.every(({ _id }) => _id === undefined || !collection.get(_id));
    const saved = await collection.put(records, { userId: caller.userId, operation });
    if (name === 'user' && isNew) await this.openAccounts(inputs, saved);
    return saved;
  }

  async patch(
    caller: Caller,
    collectionName: string,
    id: string,
    { _id, ...changes }: Record<string, unknown>,
  ): Promise<EntityBase> {
    const { name, base } = writable(collectionName);
    const before = this.readable(caller, collectionName, id);
    const record = this.changed(caller, base, before, applyUpdate(before, changes));
    const [saved] = await this.database.collection(name).put([record], { userId: caller.userId, operation: 'patch' });
    return saved as EntityBase;
  }

  /** Changes all records that fit and that the caller may change. */
  async update(caller: Caller, collectionName: string, selection: Selection, update: Record<string, unknown>): Promise<number> {
    const { name, base } = writable(collectionName);
    const { where } = selection;
    const records = this.selected(caller, collectionName, selection).map((before) =>
      guarded(this.database, caller, base, applyUpdate(before, update, where), before),
    );
    await this.database.collection(name).put(records, origin(caller, 'updateAll', where));
    return records.length;
  }

  async delete(caller: Caller, collectionName: string, selection: Selection): Promise<number> {
    const { name } = writable(collectionName);
    const ids = this.selected(caller, collectionName, selection, mayDelete).map((record) => record._id);
    const gone = await this.database.collection(name).delete(ids, origin(caller, 'delete', selection.where));
    return gone.length;
  }

  /** Moves records into the archive of their collection, or out of it. */
  async archive(caller: Caller, collectionName: string, ids: string[], restore = false): Promise<number> {
    const { base } = writable(collectionName);
    const [from, to] = restore ? [archiveName(base), base] : [base, archiveName(base)];
    const selected = this.selected(caller, from, { where: { _id: { inq: ids } } }, mayDelete);
    const by = origin(caller, restore ? 'unarchive' : 'archive');
    const moved = await this.database.move(
      selected.map((record) => record._id),
      from,
      to,
      by,
    );
    return moved.length;
  }

  /** Brings a version from the history back, also of a record that was deleted. */
  async restore(caller: Caller, collectionName: string, rowId: string): Promise<EntityBase> {
    const { name, base } = writable(collectionName);
    const collection = this.database.collection(name);
    const id = recordIdOfRow(rowId);
    const row = collection.history(id).find((version) => version._id === rowId);
    const before = collection.get(id);
    if (!row) throw notFound('There is no such version');
    if (!mayWrite(this.database, caller, base, before ?? row.doc)) throw forbidden();
    const record = guarded(this.database, caller, base, row.doc, before ?? row.doc);
    const [saved] = await collection.put([record], { userId: caller.userId, operation: 'restore' });
    return saved as EntityBase;
  }

  /** An administrator may give a new user the first password. */
  private async openAccounts(inputs: EntityInput[], users: EntityBase[]): Promise<void> {
    for (const [at, { password }] of inputs.entries()) {
      if (typeof password === 'string' && users[at]) await this.credentials.setPassword(users[at]._id, password);
    }
  }

  private changed(caller: Caller, base: string, before: EntityBase, after: EntityBase): EntityInput {
    if (mayWrite(this.database, caller, base, before)) return guarded(this.database, caller, base, after, before);
    const list = sharedListOf(base);
    if (!list || caller.link) throw forbidden();
    return withOwnEntries(before, after, list, caller.userId);
  }

  private readable(caller: Caller, collectionName: string, id: string): EntityBase {
    const [record] = matches(this.database, caller, collectionName, { where: { _id: id } });
    if (!record) throw notFound();
    return record;
  }

  /** Refuses only when the caller may change none of them. */
  private selected(caller: Caller, collectionName: string, selection: Selection, may = mayWrite): EntityBase[] {
    if (!isObject(selection.where)) throw invalid('"where" says which records are meant; {} means all');
    const found = matches(this.database, caller, collectionName, selection);
    const { base } = knownCollection(collectionName);
    const allowed = found.filter((record) => may(this.database, caller, base, record));
    if (found.length && !allowed.length) throw forbidden();
    return allowed;
  }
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
