/** Creates the columns of a table from the fields of its records. */
import { isDisplayOnlyField, isMediaField, isNumberLikeField } from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import { getAtPath } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { asTitle, translateKey } from '@helpers/texts';
import type { Scoring } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import { getGridCellRenderer } from './cell-renderers';
import { photoCopies } from './photo-columns';

export interface TableColumn {
  /** The path of the value in the record. */
  id: string;
  title: string;
  field: FormField;
  isNumber: boolean;
  /** Whether the backend can sort by the column, since it stores the value in the shown form. */
  isStored: boolean;
  hide: boolean;
  width: number;
  /** A fixed figure for groups, which the reader can't change. */
  ofGroup?(records: readonly GridItem[]): number | undefined;
  valueOf(record: GridItem): unknown;
  /** `siblings` are the records of the same group. */
  textOf(record: GridItem, siblings?: readonly GridItem[]): string;
}

const WIDTHS: Partial<Record<string, number>> = {
  [FormFieldType.datetime]: 176,
  [FormFieldType.date]: 120,
  [FormFieldType.textarea]: 260,
};
/** How many columns are shown until the user changes that. */
const FIRST = 7;

export interface ColumnOptions {
  campaignFields?: FormField[] | null;
  suffix?: string;
  campaignScorings?: readonly Scoring[] | null;
  /** Adds a column with the distance between the store and the place where the answers were given. */
  includeDistance?: boolean;
  /** Columns that are left out. */
  hiddenColumns?: readonly string[] | null;
  /** The columns at the beginning, in this order. */
  firstFields?: readonly string[] | null;
  /** The only columns that are shown at first. */
  visibleFields?: readonly string[] | null;
}

export function createColumnDefs(fields: readonly FormField[], options: ColumnOptions = {}): TableColumn[] {
  const { campaignFields, suffix = '', campaignScorings, includeDistance, hiddenColumns, visibleFields, firstFields } = options;
  const answers = (campaignFields ?? []).map((field) => ({
    ...field,
    name: `${field.name}${suffix}`,
    title: asTitle(field.title),
  }));
  const all = [...fields, ...(campaignScorings ?? []).map(scoreField), ...(includeDistance ? [DISTANCE] : []), ...answers];
  // The filter fields already include those of the campaign, so duplicates are removed.
  const own = [...new Map(all.map((field) => [field.name, field])).values()];
  const columns = own
    .flatMap((field) => [...withTagsOfStore(field), ...photoCopies(field)])
    .filter((field) => isShownInTables(field) && !hiddenColumns?.includes(field.name));
  const placeIn = ({ name }: FormField): number => (firstFields?.indexOf(name) ?? -1) + 1 || Infinity;
  columns.sort((a, b) => (placeIn(a) === placeIn(b) ? placeOf(a) - placeOf(b) : placeIn(a) - placeIn(b)));
  let shown = 0;
  const defined = columns.map((field) => {
    const column = getColumnDefinition(field);
    const isPlain = !field.columnDefinition?.hide && !isMediaField(field);
    const isWanted = visibleFields ? visibleFields.includes(column.id) : isPlain && shown < FIRST;
    if (isWanted) shown++;
    return { ...column, hide: !isWanted };
  });
  // The first column contains the tick boxes and arrows, so it must be a visible one.
  const first = defined.filter(({ hide }) => !hide).slice(0, 1);
  return [...first, ...defined.filter((column) => !first.includes(column))];
}

export function getColumnDefinition(field: FormField): TableColumn {
  const { name, forceName, width, cellRenderer, cellRendererParams: params = {}, ofGroup } = field.columnDefinition ?? {};
  const textOf = getGridCellRenderer(cellRenderer ?? (isMediaField(field) ? 'photoRenderer' : undefined));
  const id = forceName && name ? name : field.name;
  const valueOf = (record: GridItem): unknown => getAtPath(record, id);
  return {
    id,
    field,
    valueOf,
    hide: false,
    isNumber: isNumeric(field),
    isStored: isStored(field),
    ofGroup,
    title: translateStoredText(translateKey(field.title ?? field.name.toUpperCase())),
    width: width ?? WIDTHS[field.type ?? ''] ?? (isNumeric(field) ? 110 : 180),
    textOf: (record, siblings) => textOf({ value: valueOf(record), record, field, params, siblings }),
  };
}

const isNumeric = (field: FormField): boolean => isNumberLikeField(field) || field.type === FormFieldType.formula;

/** Related records are stored as ids, and for some lists only the number of entries is shown: the backend can't sort by either. */
function isStored({ name, isWorkedOut, collectionName, tag, type, columnDefinition }: FormField): boolean {
  const isOfOther = !!collectionName && !tag && type !== FormFieldType.tags;
  return !isWorkedOut && !isOfOther && !(columnDefinition?.name ?? name).endsWith('.length');
}

const DISTANCE: FormField = {
  name: 'distance',
  title: 'DISTANCE',
  type: FormFieldType.number,
  readonly: true,
  exportOrder: 0,
  isWorkedOut: true,
  columnDefinition: { width: 150, hide: true, cellRenderer: 'distanceRenderer' },
};

const scoreField = ({ title = '', isActive, isPercentage }: Scoring): FormField => ({
  name: isActive ? 'score.value' : `extraScores.${title}.value`,
  title,
  type: FormFieldType.number,
  readonly: true,
  columnDefinition: { cellRenderer: 'numberRenderer', cellRendererParams: { isPercentage } },
});

/** Adds a column with the tags of the store, such as its region, by which records can be grouped. */
function withTagsOfStore(field: FormField): FormField[] {
  if (field.name !== 'location') return [field];
  const tags = { name: `${field.name}.tags`, title: 'TAGSOFSTORE', type: FormFieldType.tags, readonly: true, isWorkedOut: true };
  return [field, { ...tags, columnDefinition: { hide: true } }];
}

/** Fields of related records are only for filters. */
const isShownInTables = (field: FormField): boolean =>
  !field.isSubQuery &&
  field.type !== FormFieldType.password &&
  !isDisplayOnlyField(field) &&
  !field.name.startsWith('_acl') &&
  field.name !== '_tenantRef';

/** Fields that all records have stand at the end. */
const placeOf = ({ exportOrder, name }: FormField): number => (name.startsWith('_') ? 2000 : (exportOrder ?? 1000));
