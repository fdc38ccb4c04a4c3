/**
 * Counts the records of collections to which every day adds, and goes on counting when one of them changes: what people open daily is counted,
 * and not read. Records that are alike in all that counts are of one kind, and there are far fewer kinds than records.
 */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { frozen } from '../database/collection';
import { HELPERS, RESPONSIBLE } from '../database/named-readers';
import { isObject } from '../query/paths';
import { instantOf } from '../query/values';
import type { Work } from '../work/turns';
import { NumberRows } from './number-rows';

export interface Kind {
  /** What its records have in common. */
  readonly record: EntityBase;
  /** The same number for all kinds with the same readers. */
  readonly circle: number;
  readonly count: number;
}

interface Counting {
  /** The fields in which the records of one kind are alike. */
  fields: readonly string[];
  /** What else they have in common, under names that are no fields. */
  marks?: (record: EntityBase) => Record<string, unknown>;
  /** The fields that decide who reads them, if these are not all. */
  readers?: (record: EntityBase) => unknown[];
  /** The date that counts. */
  date: string;
  /** The field by which they are often asked for. */
  group?: string;
  /** Whoever has made them, where these are too many for kinds of their own. */
  person?: string;
  /** A number that each has of its own. */
  amount?: (record: EntityBase) => unknown;
}

const ACCESS = ['_acl', ...RESPONSIBLE, ...HELPERS];

const COUNTED = {
  missions: {
    fields: [
      ...ACCESS,
      ...['type', 'isFeed', 'title', 'descriptionRef', 'locationRef', 'aisleRef', 'creatorRef'],
      ...['status', 'validated', 'publishOnUsers', 'kanbanColumnId'],
    ],
    marks: ({ _id, status, validated, originalMissionId, republishCount, originalId }) => ({
      isFollowing: originalMissionId ? true : undefined,
      rejectedId: status === 'finished' && validated === false ? _id : undefined,
      repeatedId: republishCount ? originalId : undefined,
    }),
    // Whoever reads the poll of a post reads the answers to it.
    readers: (record) => [...ACCESS.map((field) => record[field]), record['type'] === 'poll' && record['descriptionRef']],
    date: 'finishedDate',
    group: 'descriptionRef',
    amount: ({ score }) => (isObject(score) ? score['value'] : undefined),
  },
  photos: { fields: [...ACCESS, 'locationRef', 'missiondescriptionRef', 'validated', 'flagged'], date: '_ect' },
  waitlistZuvexaVisits: { fields: [...ACCESS, 'locationRef', 'queueRef', 'state', 'callType'], date: '_ect' },
  lessons: { fields: ['planRef', 'descriptionRef', 'status', 'validated'], date: 'finishedDate', person: 'ownerRef' },
  lessondatas: { fields: ['planRef'], date: '_ect', person: 'ownerRef' },
  activity: { fields: ['entityName', 'entityRef', 'parentRef', 'action'], date: '_ect', person: 'userRef' },
} satisfies Record<string, Counting>;
export type CountedName = keyof typeof COUNTED;
export const isCounted = (name: string): name is CountedName => Object.hasOwn(COUNTED, name);

interface Asked {
  /** Only those of one group. */
  group?: string;
  /** Only those with a date that is neither before `from` nor after `until`, and those without a date. */
  from?: number;
  until?: number;
}

/** How many rows are looked through before others get their turn. */
const AT_ONCE = 4096;
/** Stands for all groups. */
const ALL = '';

export class Census {
  private readonly counting: Counting;
  private readonly companies = new Map<string, Company>();
  private readonly values = new Values();

  constructor(
    private readonly database: Database,
    private readonly name: CountedName,
  ) {
    this.counting = COUNTED[name];
    database.onChange(name, ({ before, after }) => {
      const { _id, _tenantRef } = (after ?? before)!;
      this.companies.get(String(_tenantRef))?.set(_id, after);
    });
  }

  /** After records were written of which nobody is told, such as demo data, all are counted anew. */
  forget(): void {
    this.companies.clear();
  }

  /** Whether the records of the company are counted already. */
  isReady = (tenantId: string): boolean => this.companies.get(tenantId)?.counted.has(ALL) === true;

  /** Whether some read their own records alone, which are not counted apart. */
  get isPersonal(): boolean {
    return this.counting.person !== undefined;
  }

  /** Whether conditions ask for nothing but what counts. */
  knows(where: unknown): boolean {
    const { fields } = this.counting;
    return Object.entries(isObject(where) ? where : {}).every(([key, value]) => {
      if (key === 'and' || key === 'or') return Array.isArray(value) && value.every((part) => this.knows(part));
      const [name = ''] = key.split('.');
      return fields.includes(name) || fields.includes(`${name}Ref`);
    });
  }

  /** The kinds of a company's records. After a start the records are counted first, in which everybody helps who waits for it. */
  *kinds(tenantId: string, group = ALL): Work<Iterable<Kind>> {
    const company = yield* this.counted(tenantId, group);
    return group === ALL ? company.kinds.values() : (company.groups.get(group) ?? []);
  }

  /**
   * Takes what a record has in common with others, its date and its number, for each that the test lets through. The test is asked once for
   * those that are alike.
   */
  *each(
    tenantId: string,
    { group = ALL, from = -Infinity, until = Infinity }: Asked,
    isMeant: (record: EntityBase) => boolean,
    take: (record: EntityBase, moment: number, amount: number) => void,
  ): Work<void> {
    const { rows, list, groups } = yield* this.counted(tenantId, group);
    const { person } = this.counting;
    const own = group === ALL ? undefined : (groups.get(group) ?? new Set());
    const known = new Map<Kind, boolean>();
    for (let row = 0; row < rows.length; row++) {
      if (row % AT_ONCE === 0) yield;
      const moment = rows.moments[row]!;
      if (moment < from || moment > until) continue;
      const kind = list[rows.kinds[row]!];
      if (!kind || own?.has(kind) === false) continue;
      const isOpen = known.get(kind) ?? isMeant(kind.record);
      known.set(kind, isOpen);
      const record = person ? { ...kind.record, [person]: this.values.at(rows.people[row]!) } : kind.record;
      // What is closed to others may be open to whoever has made it.
      if (isOpen || (person && isMeant(record))) take(record, moment, rows.amounts[row]!);
    }
  }

  private *counted(tenantId: string, group: string): Work<Company> {
    const company = this.companies.get(tenantId) ?? new Company(this.counting, this.values, this.rowsFor(tenantId));
    this.companies.set(tenantId, company);
    const { counted, underWay } = company;
    while (!counted.has(ALL) && !counted.has(group)) {
      const work = underWay.get(group) ?? this.count(company, tenantId, group);
      underWay.set(group, work);
      let isDone: boolean | undefined = true;
      try {
        isDone = work.next().done;
      } finally {
        if (isDone) underWay.delete(group);
      }
      if (!isDone) yield;
    }
    return company;
  }

  private rowsFor(tenantId: string): NumberRows {
    return new NumberRows(this.database.collection(this.name).count({}, tenantId));
  }

  private *count(company: Company, tenantId: string, group: string): Work<void> {
    const where = group === ALL ? {} : { [this.counting.group!]: group };
    yield* this.database.collection(this.name).each(where, tenantId, (record) => company.add(record));
    company.counted.add(group);
  }
}

type Numbered = { -readonly [Field in keyof Kind]: Kind[Field] } & { key: string; number: number };

class Company {
  readonly kinds = new Map<string, Numbered>();
  /** The kinds by their numbers, which stand in the rows. 0 stands for records that are gone. */
  readonly list: (Numbered | undefined)[] = [undefined];
  readonly groups = new Map<string, Set<Kind>>();
  /** The groups that are counted, and those that are being counted. */
  readonly counted = new Set<string>();
  readonly underWay = new Map<string, Work<void>>();
  private readonly free: number[] = [];

  constructor(
    private readonly counting: Counting,
    private readonly values: Values,
    readonly rows: NumberRows,
  ) {}

  /** Counts a record that was read. Whatever was heard of it before is newer. */
  add(record: EntityBase): void {
    const { length } = this.rows;
    const row = this.rows.rowOf(record._id);
    if (row === length) this.fill(row, record);
  }

  /** Counts a record as it is now; without one, it is gone. */
  set(id: string, record: EntityBase | undefined): void {
    this.fill(this.rows.rowOf(id), record);
  }

  private fill(row: number, record: EntityBase | undefined): void {
    const { rows, counting } = this;
    const former = this.list[rows.kinds[row]!];
    const kind = record && this.kindOf(record);
    if (kind) kind.count++;
    if (former && --former.count === 0) this.forget(former);
    rows.kinds[row] = kind?.number ?? 0;
    rows.moments[row] = instantOf(record?.[counting.date]) ?? NaN;
    const amount = record && counting.amount?.(record);
    rows.amounts[row] = typeof amount === 'number' ? amount : NaN;
    if (counting.person) rows.people[row] = this.values.numberOf(record?.[counting.person]);
  }

  private kindOf(given: EntityBase): Numbered {
    const { fields, marks, readers, group } = this.counting;
    const entries = [...fields.map((field) => [field, given[field]] as const), ...Object.entries(marks?.(given) ?? {})];
    const numbers = entries.map(([, value]) => this.values.numberOf(value));
    const key = numbers.join();
    const known = this.kinds.get(key);
    if (known) return known;
    const present = entries.flatMap(([field], at) => (numbers[at] ? [[field, this.values.at(numbers[at])]] : []));
    const record = Object.fromEntries([['_tenantRef', given._tenantRef], ...present]) as EntityBase;
    const circle = this.values.numberOf(readers ? readers(record) : key);
    const kind = { record, circle, count: 0, key, number: this.free.pop() ?? this.list.length };
    this.kinds.set(key, kind);
    this.list[kind.number] = kind;
    if (group) this.groups.set(String(record[group]), (this.groups.get(String(record[group])) ?? new Set()).add(kind));
    return kind;
  }

  private forget(kind: Numbered): void {
    this.kinds.delete(kind.key);
    this.list[kind.number] = undefined;
    this.free.push(kind.number);
    this.groups.get(String(kind.record[this.counting.group ?? '']))?.delete(kind);
  }
}

/** Gives each value a number, and keeps one copy of it, however many records hold the same. */
class Values {
  private readonly numbers = new Map<string | undefined, number>([[undefined, 0]]);
  private readonly list: unknown[] = [undefined];

  numberOf(value: unknown): number {
    const text = JSON.stringify(value) as string | undefined;
    const known = this.numbers.get(text);
    if (known !== undefined) return known;
    this.numbers.set(text, this.list.length);
    // A text that was read from the disk may hold on to the whole record, which a copy does not.
    return this.list.push(frozen(JSON.parse(text!))) - 1;
  }

  at = (number: number): unknown => this.list[number];
}

/** Those of the kinds that somebody may read. The test is asked once for all that have the same readers. */
export function* readable(kinds: Iterable<Kind>, mayRead: (record: EntityBase) => boolean): Work<Kind[]> {
  const known = new Map<number, boolean>();
  const found: Kind[] = [];
  for (const kind of kinds) {
    const isOpen = known.get(kind.circle) ?? mayRead(kind.record);
    known.set(kind.circle, isOpen);
    if (isOpen) found.push(kind);
    yield;
  }
  return found;
}

/** Counts the records of all companies, so that after a start nobody waits for that. */
export function* countAhead(database: Database, isClosed: () => boolean): Work<void> {
  for (const name of Object.keys(COUNTED) as CountedName[]) {
    for (const { _id } of database.collection('tenants').all()) {
      const work = censusOf(database, name).kinds(_id);
      while (!isClosed() && !work.next().done) yield;
    }
  }
}

const known = new WeakMap<Database, Map<CountedName, Census>>();

export function censusOf(database: Database, name: CountedName): Census {
  const ofDatabase = known.get(database) ?? new Map<CountedName, Census>();
  known.set(database, ofDatabase);
  const census = ofDatabase.get(name) ?? new Census(database, name);
  ofDatabase.set(name, census);
  return census;
}
