/** Joins related records to records, as far as the caller may read them. */
import type { Relation } from '@contract/relations';
import type { EntityBase, Include } from '@contract/wire';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { Caller, Database } from '../backend';
import { archiveName } from '../database/names';
import { type Say, sayIn, sayTo } from '../outbox/dictionary';
import { Budget, countEntries } from '../query/budget';
import { fieldPicker } from '../query/fields';
import { withValue } from '../query/paths';
import { storedAs } from '../rights/places';
import { readTest } from '../rights/rights';
import { businessCard, visiblePart } from '../rights/visible-part';
import { refuseWhenFull } from '../work/heap';
import { relationOf } from './relations';

/** How many records are joined in one step, and for one row: a path may follow what was just joined, and so name a thousand times as many. */
const [JOINED, MOST_JOINED] = [8, 200_000];
/**
 * The values in the lists that are joined to one record: from the first number on they may fill the memory, and nobody needs more than the second.
 */
const [MANY_VALUES, MOST_VALUES] = [100_000, 2_000_000];

export class Joiner {
  private readonly tests = new Map<string, (record: EntityBase) => boolean>();
  private readonly seen = new Map<EntityBase, EntityBase | undefined>();
  private readonly measure = new Budget();
  /** Teams of thousands are joined to one record after the other, so each member is measured once. */
  private readonly sizes = new Map<EntityBase, number>();

  constructor(
    private readonly database: Database,
    private readonly caller: Caller,
  ) {}

  private words?: Say;
  private author?: Say;
  /** For searches: the words that the caller reads in the place of keys. */
  readonly say: Say = (text) => (this.words ??= sayTo(this.database, this.caller))(text);
  /** For filters: what the author of a translated text has written. */
  readonly written: Say = (text) => (this.author ??= sayIn(this.database, this.caller.tenantId))(text);

  /** For conditions: the record to which a relation leads, if there is one. */
  readonly relate = (record: EntityBase, name: string): EntityBase | EntityBase[] | undefined => {
    const relation = relationOf(record, name);
    return relation && this.recordsOf(relation);
  };

  /**
   * Joins the relations in `include`. Unknown ones are left out, and so are those that would make the record too large: it must not close the list
   * in which it stands to everybody else. Where the related record is gone, a copy within the record stays.
   */
  join(record: EntityBase, include: readonly Include[]): EntityBase {
    let [count, values] = [0, 0];
    return include.reduce((joined, item) => {
      const { relation: name, scope } = typeof item === 'string' ? { relation: item, scope: undefined } : item;
      // "plan.coursecategory" follows "plan".
      const relation = relationOf(joined, name);
      if (!relation || count + relation.ids.length > MOST_JOINED) return joined;
      count += relation.ids.length;
      const found = this.recordsOf(relation) ?? this.formOf(joined, name);
      const size = Array.isArray(found) ? found.reduce((sum, one) => sum + this.sizeOf(one), 0) : 0;
      if (!found || values + size > MOST_VALUES) return joined;
      values += size;
      if (values > MANY_VALUES) refuseWhenFull();
      const pick = fieldPicker(scope?.fields);
      return withValue(joined, relation.path, Array.isArray(found) ? found.map(pick) : pick(found));
    }, record);
  }

  /** Whoever reads a mission or request reads its form, too: its groups may have changed while that is under way. */
  private formOf({ descriptionRef }: EntityBase, relation: string): EntityBase | undefined {
    const { database, caller } = this;
    if (relation !== 'description' || caller.link || typeof descriptionRef !== 'string') return undefined;
    const form = storedAs(database, 'missiondescriptions', descriptionRef);
    return form?._tenantRef === caller.tenantId && traitsOf({ type: String(form['type']) }).start ? form : undefined;
  }

  private sizeOf(record: EntityBase): number {
    const size = this.sizes.get(record) ?? this.measure.sizeOf(record);
    this.sizes.set(record, size);
    return size;
  }

  private recordsOf({ collectionName, ids, isList }: Relation): EntityBase | EntityBase[] | undefined {
    const found = countEntries(ids, JOINED).flatMap((id) => this.find(collectionName, id) ?? []);
    return isList ? found : found[0];
  }

  private find(collectionName: string, id: string): EntityBase | undefined {
    for (const place of [collectionName, archiveName(collectionName)]) {
      const record = this.database.collection(place).get(id);
      if (record) return this.shown(collectionName, place, record);
    }
    return undefined;
  }

  /** What the caller sees of the record. Many others may name it. */
  private shown(collectionName: string, place: string, record: EntityBase): EntityBase | undefined {
    if (this.seen.has(record)) return this.seen.get(record);
    const part = this.partOf(collectionName, place, record);
    this.seen.set(record, part);
    refuseWhenFull(this.seen.size);
    return part;
  }

  private partOf(collectionName: string, place: string, record: EntityBase): EntityBase | undefined {
    const part = this.readablePart(collectionName, place, record);
    return part && place === 'user_archive' ? { ...part, hasLeft: true } : part;
  }

  private readablePart(collectionName: string, place: string, record: EntityBase): EntityBase | undefined {
    if (this.mayRead(collectionName, record)) return visiblePart(this.database, this.caller, place)?.(record) ?? record;
    const isColleague = collectionName === 'user' && record._tenantRef === this.caller.tenantId;
    return isColleague ? businessCard(record) : undefined;
  }

  private mayRead(collectionName: string, record: EntityBase): boolean {
    let test = this.tests.get(collectionName);
    if (!test) {
      test = readTest(this.database, this.caller, collectionName);
      this.tests.set(collectionName, test);
    }
    return test(record);
  }
}
