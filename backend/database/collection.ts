/** The records of one collection, in memory for reading and on disk for good. */
import type { EntityBase, Where } from '@contract/wire';
import type { Change, Collection, EntityInput, HistoryRow, WriteOrigin } from '../backend';
import { COLLECTION_NAMES } from '@contract/collections';
import { invalid } from '../errors';
import { wantedIds, wantedValues, whereTest } from '../query/where';
import { historyRow } from './history';
import { newId } from './ids';
import { Lookup } from './lookup';
import { parseCollectionName } from './names';
import type { Storage } from './storage';

const MAX_ID_LENGTH = 200;
/** References by which large collections are asked so often that looking at every record would be a waste. */
const LOOKUP_FIELDS = ['missionRef', 'locationRef', 'descriptionRef', 'ownerRef', 'userRef', 'planRef', 'entityId'];

export class StoredCollection implements Collection {
  private readonly records = new Map<string, EntityBase>();
  private readonly lookup = new Lookup(this.records);

  /** The backend's own collections (credentials, outbox) keep none. */
  private readonly keepsHistory: boolean;

  constructor(
    readonly name: string,
    private readonly storage: Storage,
    private readonly notify: (changes: Change[]) => void,
  ) {
    this.keepsHistory = COLLECTION_NAMES.includes(parseCollectionName(name).base);
  }

  get size(): number {
    return this.records.size;
  }

  get(id: string): EntityBase | undefined {
    return this.records.get(id);
  }

  all(tenantId?: string): EntityBase[] {
    return tenantId === undefined ? [...this.records.values()] : this.lookup.find('_tenantRef', [tenantId]);
  }

  find(where: Where, tenantId?: string): EntityBase[] {
    const test = whereTest(where);
    return this.candidates(where, tenantId).filter(test);
  }

  /** As few records as the conditions let it get away with; all that fit are among them. */
  candidates(where: Where | null | undefined, tenantId?: string): EntityBase[] {
    const inTenant = (record: EntityBase) => tenantId === undefined || record._tenantRef === tenantId;
    const ids = wantedIds(where);
    if (ids) return [...new Set(ids)].flatMap((id) => this.records.get(id) ?? []).filter(inTenant);
    for (const field of LOOKUP_FIELDS) {
      const values = wantedValues(where, field);
      if (values) return this.lookup.find(field, values).filter(inTenant);
    }
    return this.all(tenantId);
  }

  async put(inputs: EntityInput[], by: WriteOrigin = {}): Promise<EntityBase[]> {
    const changes = inputs.map((input) => {
      const before = input._id === undefined ? undefined : this.records.get(input._id);
      const now = new Date();
      const _id = input._id ?? newId();
      if (typeof _id !== 'string' || !_id || _id.length > MAX_ID_LENGTH) throw invalid('This is no id');
      return { before, after: { ...input, _id, _ect: before?._ect ?? input._ect ?? now, _lmt: now } as EntityBase, by };
    });
    await this.write(changes);
    return changes.map(({ after }) => after);
  }

  async delete(ids: string[], by: WriteOrigin = {}): Promise<EntityBase[]> {
    const gone = [...new Set(ids)].flatMap((id) => this.records.get(id) ?? []);
    await this.write(gone.map((before) => ({ before, by })));
    return gone;
  }

  history(id?: string): HistoryRow[] {
    return this.storage.historyOf(this.name, id);
  }

  /** Takes records as they are, their dates included, and leaves no history. */
  load(records: EntityBase[]): void {
    for (const record of records) this.remember({ after: record, by: {} });
  }

  /** Readers see the new state at once; if the disk refuses it, they get the old one back. */
  private async write(changes: Change[]): Promise<void> {
    if (!changes.length) return;
    for (const change of changes) this.remember(change);
    try {
      await this.storage.write(
        changes.map(({ before, after, by }) => ({
          collection: this.name,
          id: (after ?? before)?._id ?? '',
          ...(after && { record: after }),
          ...(this.keepsHistory && { history: historyRow(before, after, by) }),
        })),
      );
    } catch (error) {
      for (const { before, after, by } of [...changes].reverse()) {
        this.remember({ ...(after && { before: after }), ...(before && { after: before }), by });
      }
      throw error;
    }
    this.notify(changes);
  }

  private remember({ before, after }: Change): void {
    if (after) this.records.set(after._id, Object.freeze(after));
    else if (before) this.records.delete(before._id);
    this.lookup.update(before, after);
  }
}
