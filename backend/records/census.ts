/**
 * Counts the records of collections to which every day adds, and goes on counting when one of them changes: what people open daily is counted,
 * and not read. Records that are alike in all that counts are of one kind, and there are far fewer kinds than records.
 */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { HELPERS, RESPONSIBLE } from '../database/named-readers';
import { isObject } from '../query/paths';
import type { Work } from '../work/turns';
import { asBackend } from '../work/usage';
import { CompanyCensus, type Counting, type Kind, type Part, Values } from './company-census';
import { NumberRows } from './number-rows';
import { oncePer } from '../work/once-per';

const ACCESS = ['_acl', ...RESPONSIBLE, ...HELPERS];

const COUNTED = {
  missions: {
    fields: [
      ...ACCESS,
      ...['type', 'isFeed', 'title', 'descriptionRef', 'locationRef', 'locationTypeRef', 'aisleRef', 'creatorRef'],
      ...['status', 'validated', 'isUncounted', 'publishOnUsers', 'kanbanColumnId'],
    ],
    marks: ({ originalMissionId }) => ({ isFollowing: originalMissionId ? true : undefined }),
    // Whoever reads the poll of a post reads the answers to it.
    readers: (record) => [...ACCESS.map((field) => record[field]), record['type'] === 'poll' && record['descriptionRef']],
    date: 'finishedDate',
    group: 'descriptionRef',
    amount: 'score.value',
  },
  photos: { fields: [...ACCESS, 'locationRef', 'missiondescriptionRef', 'validated', 'flagged'], date: '_ect' },
  waitlistZuvexaVisits: { fields: [...ACCESS, 'locationRef', 'queueRef', 'state', 'callType', 'tags'], date: '_ect' },
  lessons: { fields: ['planRef', 'descriptionRef', 'status', 'validated'], date: 'finishedDate', person: 'ownerRef' },
  lessondatas: { fields: ['planRef'], date: '_ect', person: 'ownerRef' },
  courses: {
    fields: ['planRef', 'type'],
    date: 'assignmentDate',
    person: 'ownerRef',
    amount: 'earnedPoints',
  },
  custommodelinstances: { fields: [...ACCESS, 'custommodelRef'], date: '_ect' },
  pointtransactions: { fields: ['status'], date: '_ect', person: 'userRef', amount: 'amount' },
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
/** Increase this when the functions here count records otherwise, or save something else. */
const FORM = 1;
/** So many changes are worth a new snapshot: as many records are read at a start in a moment. */
const MANY = 3000;

export class Census {
  private readonly counting: Counting;
  private readonly form: string;
  private companies = new Map<string, CompanyCensus>();
  private isLoaded = false;
  /** What is being counted. */
  private readonly underWay = new Map<string, Work<void>>();
  private readonly values = new Values();
  /** How many records were counted since the last snapshot. */
  private changes = 0;

  constructor(
    private readonly database: Database,
    private readonly name: CountedName,
  ) {
    this.counting = COUNTED[name];
    this.form = JSON.stringify([FORM, this.counting], (_, value: unknown) =>
      typeof value === 'function' ? String(value) : value,
    );
    database.onChange(name, ({ before, after }) => {
      const { _id, _tenantRef } = (after ?? before)!;
      this.companies.get(String(_tenantRef))?.set(_id, after);
      this.changes++;
    });
  }

  /** After records were written of which nobody is told, such as demo data, all are counted anew. */
  forget(): void {
    this.companies = new Map();
    this.isLoaded = false;
    this.underWay.clear();
  }

  /** Whether the records of the company are counted already. */
  *isReady(tenantId: string): Work<boolean> {
    yield* this.loaded();
    return this.companies.get(tenantId)?.counted.has(ALL) === true;
  }

  /** Whether some read their own records alone, which are not counted apart. */
  get isPersonal(): boolean {
    return this.counting.person !== undefined;
  }

  /** The date and the number that are known of each record. */
  get date(): string {
    return this.counting.date;
  }
  get amount(): string | undefined {
    return this.counting.amount;
  }

  /** Whether all that stands at these paths is known of each record. */
  holds(paths: readonly string[]): boolean {
    const fields = [this.date, ...this.counting.fields];
    return !this.isPersonal && paths.every((path) => path === this.amount || fields.includes(path.split('.')[0]!));
  }

  /** Whether conditions ask for nothing but what counts, and for `others`. */
  knows(where: unknown, others: readonly string[] = []): boolean {
    const fields = [...this.counting.fields, ...others];
    return Object.entries(isObject(where) ? where : {}).every(([key, value]) => {
      if (key === 'and' || key === 'or') return Array.isArray(value) && value.every((part) => this.knows(part, others));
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
   * Calls `take` for each record that passes the test, with what it has in common with others, its date and its number. The test runs once
   * for those that are alike.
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

  /** Keeps what is counted for the next start, once that is worth it. */
  async save(atLeast = MANY): Promise<void> {
    if (!this.isLoaded || this.changes < atLeast) return;
    await this.database.snapshots.save(this.name, this.form, () => this.parts());
  }

  private *parts(): Generator<Part, undefined> {
    this.changes = 0;
    const told = new Set<number>();
    for (const company of this.companies.values()) if (company.counted.has(ALL)) yield* company.parts(told);
    return undefined;
  }

  private *counted(tenantId: string, group: string): Work<CompanyCensus> {
    yield* this.loaded();
    const company = this.companyIn(this.companies, tenantId);
    const isDone = () => company.counted.has(ALL) || company.counted.has(group);
    yield* this.together([tenantId, group].join(), isDone, () => this.count(company, tenantId, group));
    return company;
  }

  private loaded(): Work<void> {
    return this.together('saved', () => this.isLoaded, () => this.load()); // prettier-ignore
  }

  /** Everybody helps with this work who waits for it. */
  private *together(name: string, isDone: () => boolean, begin: () => Work<void>): Work<void> {
    while (!isDone()) {
      const work = this.underWay.get(name) ?? begin();
      this.underWay.set(name, work);
      let isOver: boolean | undefined = true;
      try {
        // Whoever helps is not to blame when the memory is full, and others go on from here.
        isOver = asBackend(() => work.next()).done;
      } finally {
        if (isOver) this.underWay.delete(name);
      }
      if (!isOver) yield;
    }
  }

  /** After a start: takes what was counted before it, and each record that was written since. */
  private *load(): Work<void> {
    const { snapshots } = this.database;
    const companies = new Map<string, CompanyCensus>();
    const numbers = new Map([[0, 0]]);
    for (const part of snapshots.parts(this.name, this.form) as Iterable<Part>) {
      for (const [number, text] of part.values) numbers.set(number, this.values.numberOfText(text));
      this.companyIn(companies, part.tenantId).restore(part, (number) => numbers.get(number)!);
      yield;
    }
    for (const company of companies.values()) company.tidy();
    // From now on, changes are counted here as well.
    this.companies = companies;
    for (const { tenantId, id, record } of companies.size ? snapshots.writtenSince(this.name) : []) {
      companies.get(tenantId)?.set(id, record);
      this.changes++;
      yield;
    }
    for (const { counted } of companies.values()) counted.add(ALL);
    this.isLoaded = true;
  }

  private companyIn(companies: Map<string, CompanyCensus>, tenantId: string): CompanyCensus {
    const known = companies.get(tenantId);
    if (known) return known;
    const rows = new NumberRows(this.database.collection(this.name).count({}, tenantId));
    const company = new CompanyCensus(tenantId, this.counting, this.values, rows);
    companies.set(tenantId, company);
    return company;
  }

  private *count(company: CompanyCensus, tenantId: string, group: string): Work<void> {
    const where = group === ALL ? {} : { [this.counting.group!]: group };
    yield* this.database.collection(this.name).each(where, tenantId, (record) => {
      company.add(record);
      this.changes++;
    });
    company.counted.add(group);
  }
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

const censuses = oncePer(
  (database: Database) => new Map((Object.keys(COUNTED) as CountedName[]).map((name) => [name, new Census(database, name)])),
);
export const allCounts = (database: Database): Iterable<Census> => censuses(database).values();
export const censusOf = (database: Database, name: CountedName): Census => censuses(database).get(name)!;

/** Counts the records of all companies. */
export function* countAhead(database: Database, isClosed: () => boolean): Work<void> {
  for (const census of allCounts(database)) {
    for (const { _id } of database.collection('tenants').all()) {
      const work = census.kinds(_id);
      while (!isClosed() && !work.next().done) yield;
    }
  }
}
