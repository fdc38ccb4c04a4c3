/** A form as a workbook of two sheets, to change in a spreadsheet program: a row for each field, and for each condition. */
import type { SheetRow } from '@contract/sheet-rows';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { isDeepEqual, isEmptyValue } from '@design-system/foundation/helpers/objects';
import { optionText } from '@models/form-definition/options';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormCondition, FormField } from '@models/form-field';
import { cellOf, isTrue, listOf, plainOf, removeEmptyRows } from './sheet-cells';
import { areEqual, conditionRow, createCondition, generateConditionId, inOneForm, isValid } from './sheet-conditions';

export interface FormSheet {
  title: string;
  columns: { name: string }[];
  data: Record<string, unknown>[];
}

export interface ReadForm {
  slides: FormSlide[];
  conditions: FormCondition[];
  /** What could not be read, in words. */
  errors: string[];
}

type Kind = 'flag' | 'list' | 'plain';

/** The columns after those of the page and the name, and what each holds. One of them has always been written so. */
// prettier-ignore
const MEMBERS: Record<string, Kind> = {
  allowComments: 'flag', required: 'flag', values: 'list', allowLibrary: 'flag', min: 'plain', max: 'plain', step: 'plain',
  minDate: 'plain', maxDate: 'plain', hideMobile: 'flag', allowHistory: 'flag', showOnLocation: 'flag', allowAnnotate: 'flag',
  showUsers: 'flag', showService: 'flag', allowOther: 'flag', radius: 'plain', multiple: 'flag', clearable: 'flag',
  duration: 'plain', anwser: 'list', explanation: 'plain', conditions: 'list', allowTime: 'flag', image: 'plain',
  // New ones stand last: older files go on being read.
  minPhotos: 'plain', maxPhotos: 'plain', saveGeoloc: 'flag', tags: 'list', repeatable: 'flag', allPhotosRequired: 'flag', allowOcr: 'flag',
};
const MEMBER_COLUMNS = Object.keys(MEMBERS);
const HEADS = ['id', 'pageTitle', 'pageDescription', 'title', 'description', 'type'];
const FIELD_COLUMNS = [...HEADS, ...MEMBER_COLUMNS];
const CONDITION_COLUMNS = ['title', 'type', 'field', 'operator', 'values', 'id'];
/** They are no members of a field under this name. */
const OWN_RULES = ['anwser', 'conditions', 'image'];

const sheet = (title: string, names: string[], data: Record<string, unknown>[]): FormSheet => ({
  title,
  data,
  columns: names.map((name) => ({ name })),
});

// Out of the form

/** What decides whether a field shows, as far as a sheet can say it. */
const recordsOf = ({ condition }: FormField): FormCondition[] =>
  [condition ?? []]
    .flat()
    .flatMap((entry) => (entry && typeof entry === 'object' && 'type' in entry ? [entry as FormCondition] : []));

/** Each condition of the form once, under a title of its own: by it the fields name it. */
export function conditionsOf(slides: readonly FormSlide[]): FormCondition[] {
  const found: FormCondition[] = [];
  for (const record of slides.flatMap(({ items }) => items).flatMap(recordsOf)) {
    if (found.some((other) => areEqual(other, record))) continue;
    found.push(record);
  }
  return found;
}

function titled(conditions: readonly FormCondition[]): Map<FormCondition, FormCondition> {
  const taken = new Set<string>();
  return new Map(
    conditions.flatMap((condition, at) => {
      const wish = condition.title?.trim() || `Condition ${at + 1}`;
      const title = taken.has(wish) ? `${wish} (${at + 1})` : wish;
      taken.add(title);
      const named = { ...inOneForm(condition), title, _id: condition._id ?? generateConditionId() };
      return isValid(named) ? [[condition, named]] : [];
    }),
  );
}

export function convertMissionForExcelExport(slides: readonly FormSlide[], conditions = conditionsOf(slides)): FormSheet[] {
  const named = titled(conditions);
  return [convertSlidesForExcelExport(slides, named), convertConditonsForExcelExport([...named.values()])];
}

/** What the sheet says of a field itself. */
const rowOf = (field: FormField): Record<string, unknown> => {
  const { name: id, type, description, value, values, answer, image } = field;
  return {
    ...field,
    id,
    description: type === 'information' ? value : description,
    values: values?.map((option) => optionText(option)),
    anwser: Array.isArray(answer) ? answer.map((entry) => optionText(entry)) : answer,
    image: (image as { _downloadURL?: string } | undefined)?._downloadURL ?? image,
  };
};

export function convertSlidesForExcelExport(
  slides: readonly FormSlide[],
  named: ReadonlyMap<FormCondition, FormCondition> = titled(conditionsOf(slides)),
): FormSheet {
  const titleOf = (record: FormCondition): string[] => {
    const [, known] = [...named].find(([condition]) => areEqual(condition, record)) ?? [];
    return known?.title ? [known.title] : [];
  };
  const rows = slides.flatMap(({ title: pageTitle, description: pageDescription, items }) =>
    items.map((field) => ({ ...rowOf(field), pageTitle, pageDescription, conditions: recordsOf(field).flatMap(titleOf) })),
  );
  return sheet('Slides', FIELD_COLUMNS, rows);
}

export const convertConditonsForExcelExport = (conditions: readonly FormCondition[]): FormSheet =>
  sheet('Conditions', CONDITION_COLUMNS, conditions.map(conditionRow));

// Into the form

export function createField(row: SheetRow, newName: () => string = generateUniqueId): FormField {
  const [id, , , title, description, kind] = row;
  const type = kind?.toLowerCase() ?? '';
  const field: Record<string, unknown> = { name: id?.trim() || newName(), type, title };
  field[type === 'information' ? 'value' : 'description'] = description;
  MEMBER_COLUMNS.forEach((column, at) => {
    const how = MEMBERS[column];
    const cell = row[HEADS.length + at];
    if (cell === undefined || OWN_RULES.includes(column)) return;
    field[column] = how === 'flag' ? isTrue(cell) : how === 'list' ? listOf(cell) : plainOf(cell);
  });
  const [answer, image] = ['anwser', 'image'].map((column) => row[FIELD_COLUMNS.indexOf(column)]);
  if (answer) field['answer'] = listOf(answer);
  if (type === 'image' && image) field['image'] = { _downloadURL: image };
  return field as unknown as FormField;
}

/** The first sheet holds the fields, the second one, if there is any, the conditions. */
export function convertFormAndConditions(sheets: readonly SheetRow[][], newName?: () => string): ReadForm {
  const [rows, conditionRows] = [0, 1].map((at) => removeEmptyRows(sheets[at] ?? []).slice(1));
  const slides: FormSlide[] = [];
  const fields = new Map<string, FormField>();
  const wanted = new Map<FormField, string[]>();
  for (const row of rows) {
    const [id, title, description, , , type] = row;
    if (!slides.length || (title && title !== slides.at(-1)?.title)) slides.push({ title, description, items: [] });
    if (!type) continue;
    const field = createField(row, newName);
    slides.at(-1)?.items.push(field);
    if (id) fields.set(id, field);
    const titles = listOf(row[FIELD_COLUMNS.indexOf('conditions')]).filter(Boolean);
    if (titles.length) wanted.set(field, titles);
  }
  const conditions: FormCondition[] = [];
  const errors: string[] = [];
  for (const row of conditionRows) {
    const condition = createCondition(row, fields);
    if (isValid(condition)) conditions.push(condition);
    else errors.push(`CONVERTCONDITIONERROR : ${row[0] ?? ''}`);
  }
  for (const [field, titles] of wanted) {
    field.condition = titles.flatMap((title) => conditions.find((condition) => condition.title === title) ?? []);
  }
  return { slides, conditions, errors };
}

/**
 * What nobody has changed in the sheet stays as it was, also what it has no column for: options with pictures, how columns
 * look, conditions of other kinds. Fields are known by their names.
 */
export function keepWhatSheetsLack(slides: readonly FormSlide[], before: readonly FormSlide[]): FormSlide[] {
  const known = new Map(before.flatMap(({ items }) => items).map((field) => [field.name, field]));
  const written = titled(conditionsOf(before));
  const isInSheet = (entry: unknown): boolean =>
    !!entry && [...written.keys()].some((condition) => areEqual(condition, entry as FormCondition));
  return slides.map((slide, at) => {
    const { items: _, ...page } = before.find(({ title }) => title === slide.title) ?? before[at] ?? { items: [] };
    return {
      ...page,
      ...slide,
      items: slide.items.map((field) => {
        const former = known.get(field.name);
        if (!former || former.type !== field.type) return field;
        const { condition, ...rest } = field;
        const kept = [former.condition ?? []].flat().filter((entry) => !isInSheet(entry));
        const conditions = [...kept, ...[condition ?? []].flat()];
        const { condition: _condition, ...others } = corrected(former, rest as FormField);
        return { ...others, ...(conditions.length && { condition: conditions }) } as FormField;
      }),
    };
  });
}

function corrected(former: FormField, read: FormField): FormField {
  const row = rowOf(former);
  const said = createField(FIELD_COLUMNS.map((column) => cellOf(row[column])));
  const members = ['title', 'description', 'value', 'answer', ...MEMBER_COLUMNS] as (keyof FormField)[];
  const changed = members.filter((name) => !isDeepEqual(read[name] ?? null, said[name] ?? null));
  const options = new Map((former.values ?? []).map((option) => [optionText(option), option]));
  const changes = { ...read, values: read.values?.map((value) => options.get(optionText(value)) ?? value) };
  // An emptied cell takes its member away.
  const left = Object.entries(former).filter(([name]) => !changed.includes(name as keyof FormField));
  const taken = changed.flatMap((name) => (isEmptyValue(changes[name]) ? [] : [[name, changes[name]]]));
  return Object.fromEntries([...left, ...taken]) as unknown as FormField;
}
