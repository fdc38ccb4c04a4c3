/**
 * A file that people have filled in, or corrected. Each row is compared with what the list would export for it, so a sheet that comes back
 * unchanged changes nothing.
 */
import type { SheetRow } from '@contract/sheet-rows';
import type { EntityBase, ImportRowError } from '@contract/wire';
import { isMediaField } from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import { titleOfRecord } from '@helpers/text';
import type { Wording } from '@models/form-definition/answer-text';
import type { Backend, Caller, EntityInput } from '../../backend';
import { grows } from '../../database/indexes';
import { CLOCK, cellOf, isCutOff, sheetWords, zoneNamed } from '../exports/cells';
import { withHostWithin, withoutHost } from '../../media/addresses';
import { relationOf } from '../../records/relations';
import { rightsOf } from '../../rights/collection-rights';
import { BadCell, type Column, kindOf, listOf, noting, valueOf, type Writing, yearFirst } from './import-columns';
import { DAY_FIRST, DECIMAL_COMMA, DECIMAL_DOT, MONTH_FIRST } from './import-columns';
import { readAnswer } from './read-answer';
import { isMadeOf, isRounded } from './spoiled';

/** Its time zone is that of whoever sends the sheet. */
export interface SheetFile extends Writing {
  rows: readonly SheetRow[];
  /** The host under which the caller reached the backend: it stands in the addresses of files. */
  host: string;
}

interface SheetSource extends SheetFile {
  collectionName: string;
  /** The form whose questions say how answers are read. */
  form?: EntityBase;
  columns?: readonly Column[];
  /** Further columns that the sheet may have. */
  added?: readonly Column[];
  /** Whether cells for files may hold addresses. */
  takesFiles?: boolean;
  /** Whether other columns are taken, too, when records have such a field. */
  takesMore?: boolean;
  /** The record that a row names; null when the row becomes a new one all the same. */
  find(id: string): EntityBase | null | undefined;
  /** The record as an export of the list shows it. */
  rowOf?(record: EntityBase): EntityBase;
  /** Columns for reading only. In the row of a new record, nobody has changed them. */
  told?: readonly string[];
}

/** Fields that a sheet never sets, whatever it says of them. */
const NEVER = ['_tenantRef', '_tenant', '_acl', 'creatorRef', 'creator', '_ect', '_lmt', 'ownerRef', 'role', 'aclRole', 'users'];

const ID = /^[0-9a-f]{24}$/;

/** The collection whose ids a field holds: that of "catalogRef" is the one of catalogues. */
const collectionIn = (field: string): string | undefined =>
  ['group', 'groups', 'managerGroups'].includes(field)
    ? 'groups'
    : field.endsWith('Ref')
      ? relationOf({ _id: '', [field]: '' }, field.slice(0, -3))?.collectionName
      : undefined;

/** The text of a cell; programs for sheets break lines in their own ways. */
const asCell = (value: unknown): string =>
  String(value ?? '')
    .replace(/\r\n?/g, '\n')
    .trim();
/** A text without what programs change as people type: capitals, curved apostrophes, and spaces where no line may break. */
export const plain = (text: unknown): string => asCell(text).toLowerCase().replaceAll('’', "'").replace(/\s/g, ' ');

/** Groups as people choose them. Those of roles and courses come and go with these. */
export const OF_PEOPLE = { isRole: { neq: true }, type: { nin: ['plan'] } };

/** So many records tell what stands in a field, and what others of years of work are called: nobody waits for all of those. */
const MOST_EXAMPLES = 2000;

/** Reads the rows of one file. */
export class Sheet {
  /** Missing columns without which nothing can be read. */
  readonly missing: string[];
  readonly hasColumns: boolean;
  readonly hasIds: boolean;
  /** Columns that a new record cannot do without and the sheet does not have. */
  private readonly untold: string[];
  /** Columns in which somebody has changed something that cannot be imported. */
  private readonly ignored = new Set<string>();
  private readonly columns: readonly (Column | undefined)[];
  private readonly words = new Map<string | undefined, Wording>();
  private readonly kinds = new Map<string, string | undefined>();
  private readonly names = new Map<string, Map<string, EntityBase[]>>();
  private readonly writings = new Map<string, Writing>();
  private readonly heads: SheetRow;
  private examples?: EntityBase[];

  constructor(
    private readonly backend: Backend,
    private readonly caller: Caller,
    private readonly source: SheetSource,
  ) {
    const { columns = [], added = [], takesMore, rows, told = [] } = source;
    const known = [...columns, ...added];
    this.heads = rows[0] ?? [];
    // Two columns with the same name are two fields.
    const left = new Set(known.filter(({ field }) => !NEVER.includes(field)));
    // A question "Date" stands beside the "date" of the answers, and may even be called the same.
    const isTold = (head: string, at: number): boolean =>
      told.includes(head) && (this.heads.includes(head, at + 1) || !known.some(({ name }) => name === head));
    this.columns = this.heads.map((head, at) => {
      if (!head || head === CLOCK || isTold(head, at)) return undefined;
      const isCalled = (...names: string[]): boolean => names.some((name) => plain(name) === plain(head));
      // An exported sheet has a column for the field itself, and may call another one as people call this field.
      const isFree = ({ field, question }: Column): boolean => !!question || !this.heads.includes(field);
      const column =
        [...left].find((each) => isCalled(each.field) || (isCalled(each.name) && isFree(each))) ??
        [...left].find((each) => isCalled(...(each.titles ?? [])) && isFree(each));
      if (column) left.delete(column);
      const isTaken = takesMore && (this.kindIn(head) !== undefined || collectionIn(head) !== undefined);
      return column ?? (isTaken && !NEVER.includes(head) ? { name: head, field: head, type: '' } : undefined);
    });
    this.untold = known.flatMap((column) =>
      column.required && !this.columns.includes(column) ? (column.titles?.[0] ?? column.name) : [],
    );
    this.hasColumns = this.columns.some(Boolean);
    this.hasIds = this.headOf('_id') !== undefined;
    this.missing = this.hasIds ? [] : this.untold;
  }

  /** The title of the column with this field. */
  headOf(field: string): string | undefined {
    return this.heads[this.columns.findIndex((column) => column?.field === field)];
  }

  /** The ids that its rows name. */
  ids(): string[] {
    return this.source.rows.slice(1).flatMap((row) => this.idIn(row) || []);
  }

  private idIn(row: SheetRow): string | undefined {
    return row[this.columns.findIndex((column) => column?.field === '_id')]?.trim();
  }

  /**
   * The fields that a record gets from its row; for one that exists, only what was changed. What is wrong in the row joins `mistakes`.
   * `recognised` is the id of the record that a row without one means: it may say less than is stored.
   */
  read(row: SheetRow, mistakes: BadCell[], recognised?: string): { known?: EntityBase; record: EntityInput } {
    const { heads, source } = this;
    const id = recognised ?? this.idIn(row);
    const found = id ? source.find(id) : null;
    if (found === undefined) throw new BadCell('IMPORTUNKNOWN', '_id', id);
    const known = found ?? undefined;
    if (!known) mistakes.push(...this.untold.map((name) => new BadCell('IMPORTMISSING', name)));
    const timeZone = zoneNamed(row[heads.indexOf(CLOCK)]) ?? source.timeZone;
    const before = known && withHostWithin(source.rowOf?.(known) ?? known, source.host);
    const record: EntityInput = {};
    for (const [at, head] of heads.entries()) {
      const column = this.columns[at];
      if (!head || head === CLOCK || column?.field === '_id') continue;
      const text = asCell(row[at]);
      if (recognised && !text) continue;
      const said = before && cellOf(before, column ?? { name: head, field: head }, this.wordsIn(timeZone));
      const stored = asCell(withoutHost(String(said ?? ''), source.host) as string);
      if ([text, yearFirst(text)].includes(stored) || ((source.isText || recognised) && isMadeOf(text, stored))) {
        if (!known && column?.required) mistakes.push(new BadCell('IMPORTMISSING', head));
        continue;
      }
      // Calculated answers follow the other cells, also in a sheet that was exported earlier.
      if (!known && source.told?.includes(head)) continue;
      if (!column || column.question?.type === FormFieldType.formula) this.ignored.add(head);
      else if (isCutOff(said)) mistakes.push(new BadCell('IMPORTNOTCHANGEABLE', head, text));
      else
        // What is refused is there all the same: nobody is told that it is missing.
        record[column.field] = noting(mistakes, () => {
          const value = this.valueOf(text, { ...column, name: head }, before?.[column.field], timeZone);
          if (source.isText && isRounded(text) && typeof value !== 'number') throw new BadCell('IMPORTROUNDED', head, text);
          return value;
        });
    }
    return { known, record };
  }

  private valueOf(text: string, column: Column, before: unknown, timeZone?: string): unknown {
    const { name, field, type, question, required, choices, formType } = column;
    // Questions for files take the addresses of files that somebody keeps elsewhere.
    const isFile = this.source.takesFiles && question && isMediaField(question) && (!text || /^https?:/.test(text));
    const writing = { timeZone, ...this.writingOf(name) };
    if (question && !isFile) return readAnswer(text, { column: name, question, before, words: this.wordsIn(timeZone), find: this.finder(name), ...writing }); // prettier-ignore
    if (!text && required) throw new BadCell('IMPORTMISSING', name);
    if (!text) return null;
    if (question) return question.type === FormFieldType.multiphotos ? listOf(text) : text;
    const kind = before === undefined || before === null ? this.kindIn(field) : kindOf(field, before);
    const value = valueOf(text, { name, type: type || (kind ?? formType ?? 'text') }, writing);
    return choices ? this.chosen(value, column) : this.withIds(value, column, before);
  }

  /** Puts the values of a form in place of the words that it shows for them. */
  private chosen(value: unknown, { name, choices = [] }: Column): unknown {
    if (Array.isArray(value)) return value.map((entry) => this.chosen(entry, { name, choices } as Column));
    const choice = choices.find((words) => words.some((word) => plain(word) === plain(value)));
    if (!choice) throw new BadCell('IMPORTUNKNOWN', name, String(value));
    return choice[0];
  }

  /** How the cells of a column are written, as far as one of them tells. */
  private writingOf(head: string): Writing {
    const { hasCommas, isText, rows } = this.source;
    const at = this.heads.indexOf(head);
    const has = (form: RegExp): boolean => rows.some((row) => form.test(row[at] ?? ''));
    // A workbook holds numbers, not how they are written.
    const decimalOf = () => (isText && has(DECIMAL_COMMA) ? ',' : !isText || hasCommas || has(DECIMAL_DOT) ? '.' : undefined);
    const known = this.writings.get(head) ?? {
      hasCommas,
      decimal: decimalOf(),
      isMonthFirst: has(MONTH_FIRST) && !has(DAY_FIRST),
    };
    this.writings.set(head, known);
    return known;
  }

  /** Puts ids in place of names: where another record belongs, people write what it is called. */
  private withIds(value: unknown, { name, field }: Column, before: unknown): unknown {
    const { collectionName: list } = this.source;
    const hasGroups = list === 'user' || rightsOf(list).follows?.includes('group');
    const collectionName = field === 'group' && !hasGroups ? undefined : collectionIn(field);
    if (!collectionName || (typeof value !== 'string' && !Array.isArray(value))) return value;
    const find = this.finder(name);
    const idOf = (entry: unknown): unknown => {
      // Sheets of another company have ids, too.
      const { _tenantRef: tenantId } = this.backend.database.collection(collectionName).get(String(entry)) ?? {};
      const found =
        [before].flat().includes(entry) || tenantId === this.caller.tenantId ? entry : find(collectionName, String(entry))?._id;
      if (!found) throw new BadCell(ID.test(String(entry)) ? 'IMPORTNONAME' : 'IMPORTNOTTHERE', name, String(entry));
      return found;
    };
    return Array.isArray(value) ? value.map(idOf) : idOf(value);
  }

  /** Reads the names of records anew, so that rows can name records that the sheet itself has added before. */
  forgetNames(): void {
    this.names.clear();
  }

  /** Finds records that the caller may choose, by what they are called. Where several are called so, nobody knows which one is meant. */
  private finder(column: string): (collectionName: string, name: string) => EntityBase | undefined {
    return (collectionName, name) => {
      const [found, another] = this.namesOf(collectionName).get(plain(name)) ?? [];
      if (another) throw new BadCell('IMPORTSEVERAL', column, name);
      return found;
    };
  }

  private namesOf(collectionName: string): Map<string, EntityBase[]> {
    const known = this.names.get(collectionName);
    if (known) return known;
    const { caller } = this;
    const { records } = this.backend;
    const limit = grows(collectionName) ? MOST_EXAMPLES : 0;
    const found =
      collectionName === 'groups'
        ? records.find(caller, 'groups', { where: OF_PEOPLE })
        : records.find(caller, collectionName, { order: ['_lmt DESC'], limit });
    const names = new Map<string, EntityBase[]>();
    for (const record of found)
      for (const name of new Set([titleOfRecord(record), record['username'], record._id].map(plain)))
        if (!names.get(name)?.push(record)) names.set(name, [record]);
    this.names.set(collectionName, names);
    return names;
  }

  /** The kind of a field, by what other records hold in it; undefined when none of them has the field. */
  private kindIn(field: string): string | undefined {
    if (!this.kinds.has(field)) {
      this.examples ??= this.backend.database
        .collection(this.source.collectionName)
        .latest({}, this.caller.tenantId, MOST_EXAMPLES);
      const example = this.examples.find((record) => record[field] !== undefined && record[field] !== null)?.[field];
      const kind = kindOf(field, example);
      this.kinds.set(field, example === undefined && kind === 'text' ? undefined : kind);
    }
    return this.kinds.get(field);
  }

  private wordsIn(timeZone: string | undefined): Wording {
    const words = this.words.get(timeZone) ?? sheetWords(this.backend, this.caller.tenantId, this.source.form, timeZone);
    this.words.set(timeZone, words);
    return words;
  }

  notRead(): ImportRowError[] {
    return [...this.ignored].map((column) => ({ row_number: 1, message: 'IMPORTNOTREAD', data: { column } }));
  }
}
