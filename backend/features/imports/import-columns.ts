/** What the columns of an imported sheet are called, and how their cells become fields of records. */
import type { ImportColumn } from '@contract/routes';
import { YES } from '@contract/sheet-rows';
import type { EntityBase } from '@contract/wire';
import { isDisplayOnlyField } from '@helpers/conditions/field-kinds';
import { parseDate } from '@helpers/dates';
import { momentIn } from '@helpers/time-zones';
import type { FormField } from '@models/form-definition/definition';
import type { Database } from '../../backend';
import { received } from '../../http/dates';
import { type SheetColumn, isClock } from '../exports/cells';
import { SALES_COLUMNS } from '../incentives/sales-sheet';
import { fieldsOf } from '../missions/mission-form';
import { datasetsExtending } from '../../records/dataset-fields';

/** A cell that is refused; `key` is that of the text that says why. */
export class BadCell extends Error {
  constructor(
    readonly key: string,
    readonly column: string,
    readonly value = '',
  ) {
    super(key);
  }
}

/** Does a part of the work at a row, and notes the cell that is refused: people want to hear of all of them at once. */
export function noting<Result>(mistakes: BadCell[], work: () => Result): Result | undefined {
  try {
    return work();
  } catch (error) {
    if (!(error instanceof BadCell)) throw error;
    mistakes.push(error);
    return undefined;
  }
}

export interface Column extends ImportColumn, SheetColumn {
  /** What the column is called on the screen, in each language of the client. */
  titles?: readonly string[];
  /** How its form has it read, as long as no record has the field. */
  formType?: string;
  /** The values that its form offers, each with its words in the languages of the client. */
  choices?: readonly (readonly string[])[];
}

const column = (name: string, type = 'text', required = false): Column => ({ name, field: name, type, required });

// prettier-ignore
const STORE: Column[] = [
  column('title', 'text', true), column('address', 'text', true), { ...column('type'), field: 'typeRef' }, column('_geoloc', 'position'),
  column('placesearch'), column('contactname'), column('contactemail'), column('contactphone'), column('info'),
  column('tags', 'list'), column('notificationemail', 'list'), column('clientid'), column('_id'), column('vip', 'toggle'),
  column('missiondescriptionsRef', 'list'), column('group', 'list', true),
];

/** The store of a record, by its name or its id. */
const STORE_NAME: Column = { name: 'location', field: 'locationRef', type: '', required: true };

/** What people call these columns; the sheets that a list exports call them by their fields. */
const CALLED = { role: 'aclRoleRef', store: 'locationRef', groups: 'group' };

const PERSON: Column[] = [
  ...['firstName', 'lastName', 'username', 'email', 'telephone', 'language', 'company', 'description'].map((name) =>
    column(name),
  ),
  ...['hiringDate', 'dateOfBirth'].map((name) => column(name, 'date')),
  ...Object.entries(CALLED).map(([name, field]) => ({ ...column(name, field === 'group' ? 'list' : 'text'), field })),
];

/** Columns that these collections cannot do without. Beside them, they take whatever else a sheet names. */
const NEEDED: Partial<Record<string, Column[]>> = {
  groups: [column('title', 'text', true)],
  products: [column('title', 'text', true)],
  catalogs: [column('title', 'text', true)],
  hierarchy: [STORE_NAME, column('level1', 'text', true)],
  salesdata: [
    STORE_NAME,
    column('category', 'text', true),
    column('value', 'number', true),
    column('reporting_date', 'date', true),
  ],
};

/** By what a row without an `_id` is recognised: by its number or name first, and by where it belongs. */
export const RECOGNISED_BY: Partial<Record<string, readonly string[]>> = {
  products: ['reference', 'catalogRef'],
  locations: ['clientid'],
  groups: ['title', 'groups'],
  catalogs: ['title'],
  locationtypes: ['name'],
};

/** The columns of a collection; for a dataset, its fields by their titles. */
export function columnsOf(
  collectionName: string,
  dataset?: EntityBase,
  say = (text: string): string => text,
): Column[] | undefined {
  if (collectionName === 'user') return PERSON;
  if (collectionName === 'locations') return STORE;
  if (collectionName === 'incentivesKpi') return SALES_COLUMNS.map((sale) => column(...sale));
  return dataset ? [...questionColumns(dataset, say), column('_geoloc', 'position'), column('_id')] : NEEDED[collectionName];
}

/** The questions of a form as columns, titled by their words. */
export const questionColumns = (form: EntityBase, say: (text: string) => string): Column[] =>
  (fieldsOf(form) as FormField[])
    .filter((field) => !isDisplayOnlyField(field))
    .map((question) => ({
      name: say(question.title ?? question.name),
      field: question.name,
      type: String(question.type),
      required: question.required === true,
      question,
    }));

/** The fields that datasets of the company add to its stores. A sheet may leave these columns out. */
export function addedColumns(
  database: Database,
  tenantId: string,
  collectionName: string,
  say: (text: string) => string,
): Column[] {
  if (collectionName !== 'locations') return [];
  const datasets = datasetsExtending(database, tenantId, ['Location']);
  return datasets.flatMap((dataset) => questionColumns(dataset, say)).map((each) => ({ ...each, required: false }));
}

/** How cells are read while no record of the tenant has the field; later ones are read like the values that are there. */
const KINDS: Record<string, string | undefined> = {
  ...Object.fromEntries(['price', 'step', 'value', 'order', 'maxServing', 'wait'].map((name) => [name, 'number'])),
  ...Object.fromEntries(['outofstock', 'vip', 'invited', 'isTeam', 'validated', 'isWiki'].map((name) => [name, 'toggle'])),
  ...Object.fromEntries(['tags', 'group', 'groups', 'extraReferences', 'locationsRef'].map((name) => [name, 'list'])),
};

/** How cells of a field are read when a record, or another one of its list, holds such a value. */
export function kindOf(name: string, example: unknown): string {
  if (example === undefined || example === null) return KINDS[name] ?? 'text';
  if (example instanceof Date) return 'date';
  if (typeof example === 'number') return 'number';
  if (typeof example === 'boolean') return 'toggle';
  if (!Array.isArray(example)) return typeof example === 'object' ? 'json' : 'text';
  const [first] = example as unknown[];
  return typeof first === 'object' ? 'json' : typeof first === 'number' ? 'numbers' : 'list';
}

const NO = ['false', 'faux', 'no', 'non', '0'];

/** The entries of a list in a cell; those with a comma in them stand in quotes. */
export const listOf = (text: string): string[] =>
  [...text.replace(/^\[+|(?<!\])\]+$/g, '').matchAll(/\s*"((?:[^"]|"")*)"\s*(?:,|$)|\s*([^,]+)(?:,|$)/g)].map(
    ([, quoted, plain]) => quoted?.replaceAll('""', '"') ?? plain!.trim(),
  );

/** Puts the year of a date first. Programs write days in the order of their country: "05/01/2027" is the 5th of January. */
export const yearFirst = (text: string): string =>
  text.replace(/^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})(?=$| )/, (_, day: string, month: string, year: string) =>
    [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-'),
  );

/** How a file writes dates and numbers. */
export interface Writing {
  /** That of dates without one of their own. */
  timeZone?: string;
  /** Whether commas part its cells. */
  hasCommas?: boolean;
  /** Whether it is a plain text file, in which programs for sheets spoil codes. */
  isText?: boolean;
  /** The mark before decimals, where a number in the same column tells. */
  decimal?: '.' | ',';
  /** Whether a date in the same column has its month first, as in "01/25/2027", and none has its day there. */
  isMonthFirst?: boolean;
}

/** "12,5", "0,125", "1.234,567" or "1.250.000", but not "1,250". */
export const DECIMAL_COMMA = /^[-+]?(?:0,\d+|[\d\s.]*\d,(?!\d{3}$)\d+|\d{1,3}(?:[\s.]\d{3})+,\d+|\d{1,3}(?:\.\d{3}){2,})$/;
/** "12.5", "0.125" or "1250.125", but not "1.250". */
export const DECIMAL_DOT = /^[-+]?(?:0\.\d+|[\d\s,]*\d\.(?!\d{3}$)\d+|\d{4,}\.\d+)$/;
/** "1.099" is a price of one, or of a thousand. */
const UNCLEAR = /^[-+]?[1-9]\d{0,2}\.\d{3}$/;

export const DAY_FIRST = /^(?:1[3-9]|2\d|3[01])[/.-]\d{1,2}[/.-]\d{4}/;
export const MONTH_FIRST = /^\d{1,2}[/.-](?:1[3-9]|2\d|3[01])[/.-]\d{4}/;

/**
 * "1 250,00": spaces part the thousands. So do commas in "12,345.50", and in "1,250" where they part the cells, too, but not in "0,125".
 * So do dots in "2.980,20", and in "2.980" beside such numbers.
 */
function numberIn(text: string, { hasCommas, decimal }: Writing): number {
  if (!decimal && UNCLEAR.test(text)) return NaN;
  const number = text.replace(/\s(?=\d{3}(?!\d))/g, '');
  const isGrouped = /^[-+]?[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/.test(number) && (hasCommas === true || /,.*[,.]/.test(number));
  if (isGrouped) return Number(number.replaceAll(',', ''));
  const hasDots = /^[-+]?[1-9]\d{0,2}(\.\d{3})+(,\d*)?$/.test(number) && (decimal === ',' || /\..*[.,]/.test(number));
  return Number((hasDots ? number.replaceAll('.', '') : number).replace(',', '.'));
}

/** The value of a cell. */
export function valueOf(text: string, { type, name }: Pick<Column, 'type' | 'name'>, writing: Writing = {}): unknown {
  const { timeZone } = writing;
  const refuse = (key: string): never => {
    throw new BadCell(key, name, text);
  };
  switch (type) {
    case 'number':
    case 'numberpicker':
    case 'range':
    case 'starrating': {
      const number = numberIn(text, writing);
      return Number.isFinite(number) ? number : refuse('IMPORTNUMBER');
    }
    case 'date':
    case 'datetime-local':
    case 'end': {
      const written = yearFirst(text);
      const [year = 0, month = 0, day = 0] = written.split(/\D/).map(Number);
      const date = parseDate(written);
      // The 31st of February would become a day in March.
      const isDay = new Date(year, month - 1, day).getMonth() === month - 1;
      const isOtherWay = writing.isMonthFirst && written !== text;
      if (!isDay || Number.isNaN(+date) || isOtherWay) return refuse('IMPORTDATE');
      const inZone = (shown: Date): Date => (timeZone ? momentIn(timeZone, shown) : shown);
      // What ends on a day ends with its last moment.
      if (type === 'end' && /^\d+-\d+-\d+$/.test(written)) return new Date(+inZone(new Date(year, month - 1, day + 1)) - 1);
      return isClock(written) ? inZone(date) : date;
    }
    case 'toggle':
    case 'checkbox': {
      const word = text.trim().toLowerCase();
      return YES.includes(word) || (!NO.includes(word) && refuse('IMPORTYESNO'));
    }
    case 'list':
      return listOf(text);
    case 'numbers':
      // Here, commas part the numbers.
      return listOf(text).map((entry) => valueOf(entry, { type: 'number', name }, { ...writing, decimal: '.' }));
    case 'json':
      try {
        return received(JSON.parse(text));
      } catch {
        return refuse('IMPORTNOTCHANGEABLE');
      }
    case 'position':
      return positionOf(text) ?? refuse('IMPORTPOSITION');
    default:
      return text;
  }
}

function positionOf(text: string): [number, number] | undefined {
  const parts = text
    .replace(/[[\]\s]/g, '')
    .split(',')
    .map(Number);
  const [longitude = NaN, latitude = NaN] = parts;
  return parts.length === 2 && Math.abs(longitude) <= 180 && Math.abs(latitude) <= 90 ? [longitude, latitude] : undefined;
}
