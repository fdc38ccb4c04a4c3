/** What the columns of an imported sheet are named, and how their cells become members of records. */
import type { ImportColumn } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import { momentIn } from '@design-system/foundation/helpers/time-zones';
import { SALES_COLUMNS } from '../incentives/sales-sheet';
import { isObject } from '../query/paths';

/** Why a cell is refused: the key of a text. */
export class BadCell extends Error {
  constructor(
    readonly key: string,
    readonly column: string,
    readonly value = '',
  ) {
    super(key);
  }
}

export interface Column extends ImportColumn {
  /** Under which the record holds it. */
  field: string;
}

const column = (name: string, type = 'text', required = false): Column => ({ name, field: name, type, required });

// prettier-ignore
const STORE: Column[] = [
  column('title', 'text', true), column('address', 'text', true), column('type'), column('_geoloc', 'position'),
  column('placesearch'), column('contactname'), column('contactemail'), column('contactphone'), column('info'),
  column('tags', 'list'), column('notificationemail', 'list'), column('clientid'), column('_id'), column('vip', 'toggle'),
  column('missiondescriptionsRef', 'list'), column('group', 'list'),
];

/** Of a dataset those of its fields, by their titles; nothing for records that take whatever the sheet names. */
export function columnsOf(collectionName: string, dataset?: EntityBase): Column[] | undefined {
  if (collectionName === 'locations') return STORE;
  if (collectionName === 'incentivesKpi') return SALES_COLUMNS.map((sale) => column(...sale));
  if (!dataset) return undefined;
  const pages = Array.isArray(dataset['slides']) ? dataset['slides'].filter(isObject) : [];
  const fields = pages.flatMap(({ items }) => (Array.isArray(items) ? items.filter(isObject) : []));
  const own = fields.map(({ name, title, type, required }) => ({
    name: String(title ?? name),
    field: String(name),
    type: String(type),
    required: required === true,
  }));
  return [...own, column('_geoloc', 'position'), column('_id')];
}

const YES = ['true', 'vrai', 'yes', 'oui', '1'];
const NO = ['false', 'faux', 'no', 'non', '0'];

/** Entries with a comma in them stand in quotes. */
export const listOf = (text: string): string[] =>
  [...text.replace(/^\[+|\]+$/g, '').matchAll(/\s*"([^"]*)"\s*(?:,|$)|\s*([^,]+)(?:,|$)/g)].map(
    ([, quoted, plain]) => quoted ?? plain!.trim(),
  );

/** Dates without a time zone are those of the given one. */
export function valueOf(text: string, { type, name }: Pick<Column, 'type' | 'name'>, timeZone?: string): unknown {
  const refuse = (key: string): never => {
    throw new BadCell(key, name, text);
  };
  switch (type) {
    case 'number':
    case 'numberpicker':
    case 'range':
    case 'starrating': {
      const number = Number(text.replace(',', '.'));
      return Number.isFinite(number) ? number : refuse('IMPORTNUMBER');
    }
    case 'date':
    case 'datetime-local': {
      const date = new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00:00` : text.replace(' ', 'T'));
      if (Number.isNaN(date.getTime())) return refuse('IMPORTDATE');
      return timeZone && !/(Z|[+-]\d\d:?\d\d)$/.test(text) ? momentIn(timeZone, date) : date;
    }
    case 'toggle':
    case 'checkbox': {
      const word = text.trim().toLowerCase();
      return YES.includes(word) || (!NO.includes(word) && refuse('IMPORTYESNO'));
    }
    case 'list':
      return listOf(text);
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
