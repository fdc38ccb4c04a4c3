/**
 * Writes a form into a workbook that can be edited in a spreadsheet program, and reads it again. One sheet has a row for
 * each field, the other one a row for each condition.
 */
import type { SheetRow } from '@contract/sheet-rows';
import { generateUniqueId } from '@helpers/ids';
import { isDeepEqual, isEmptyValue } from '@helpers/objects';
import { optionText } from '@models/form-definition/options';
import type { FormSlide } from '@models/form-definition/definition';
import type { FormCondition, FormField } from '@models/form-field';
import type { QuestionSetting } from '@models/shared/question-settings';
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
  /** What could not be read, as texts for the user. */
  errors: string[];
}

type Kind = 'flag' | 'list' | 'plain';
/** Every setting that the form creator offers has a column. Recognised figures have none: each is a record of its own. */
type SaidInCells = Exclude<QuestionSetting, 'imageRecognitionKpiKeys'>;

/**
 * The columns for further members of a field, with the kind of their content. The misspelt name "anwser" is kept, because
 * older files have it.
 */
// prettier-ignore
const MEMBERS = {
  allowComments: 'flag', required: 'flag', values: 'list', allowLibrary: 'flag', min: 'plain', max: 'plain', step: 'plain',
  minDate: 'plain', maxDate: 'plain', hideMobile: 'flag', allowHistory: 'flag', showOnLocation: 'flag', allowAnnotate: 'flag',
  showUsers: 'flag', showService: 'flag', allowOther: 'flag', radius: 'plain', multiple: 'flag', clearable: 'flag',
  duration: 'plain', anwser: 'list', explanation: 'plain', conditions: 'list', allowTime: 'flag', image: 'plain',
  // New columns are added at the end, so that older files can still be read.
  minPhotos: 'plain', maxPhotos: 'plain', saveGeoloc: 'flag', tags: 'list', repeatable: 'flag', allPhotosRequired: 'flag', allowOcr: 'flag',
  allowMention: 'flag', allowLinkPreview: 'flag', unit: 'plain', isUnitCurrency: 'flag', recognisedFigure: 'plain', autoreload: 'flag',
  allowTask: 'flag', showInCard: 'flag', showInReport: 'flag', hideFromPdfReport: 'flag', reportOrder: 'plain',
  imageRecognitionAlgorithm: 'plain',
} satisfies Record<SaidInCells, Kind> & Record<string, Kind>;
const MEMBER_COLUMNS = Object.keys(MEMBERS) as (keyof typeof MEMBERS)[];
const HEADS = ['id', 'pageTitle', 'pageDescription', 'title', 'description', 'type'];
const FIELD_COLUMNS = [...HEADS, ...MEMBER_COLUMNS];
const CONDITION_COLUMNS = ['title', 'type', 'field', 'operator', 'values', 'id'];
/** Columns whose names are not those of the field's members. They are read and written separately. */
const OWN_RULES = ['anwser', 'conditions', 'image'];

const sheet = (title: string, names: string[], data: Record<string, unknown>[]): FormSheet => ({
  title,
  data,
  columns: names.map((name) => ({ name })),
});

// Writing the workbook

/** The conditions of a field that a sheet can contain. */
const recordsOf = ({ condition }: FormField): FormCondition[] =>
  [condition ?? []]
    .flat()
    .flatMap((entry) => (entry && typeof entry === 'object' && 'type' in entry ? [entry as FormCondition] : []));

/** All conditions of the form, each only once. */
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

/** The cells of a field's row, except for its conditions. */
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

// Reading the workbook

export function createField(row: SheetRow, newName: () => string = generateUniqueId): FormField {
  const [id, , , title, description, kind] = row;
  const type = kind?.toLowerCase() ?? '';
  const field: Record<string, unknown> = { name: id?.trim() || newName(), type, title };
  field[type === 'information' ? 'value' : 'description'] = description;
  MEMBER_COLUMNS.forEach((column, at) => {
    const how: Kind = MEMBERS[column];
    const cell = row[HEADS.length + at];
    if (cell === undefined || OWN_RULES.includes(column)) return;
    field[column] = how === 'flag' ? isTrue(cell) : how === 'list' ? listOf(cell) : plainOf(cell);
  });
  const [answer, image] = ['anwser', 'image'].map((column) => row[FIELD_COLUMNS.indexOf(column)]);
  if (answer) field['answer'] = listOf(answer);
  if (type === 'image' && image) field['image'] = { _downloadURL: image };
  return field as unknown as FormField;
}

/** Reads the fields from the first sheet, and the conditions from the second one, if there is any. */
export function convertFormAndConditions(sheets: readonly SheetRow[][], newName?: () => string): ReadForm {
  const [rows, conditionRows] = [0, 1].map((at) => removeEmptyRows(sheets[at] ?? []).slice(1));
  const slides: FormSlide[] = [];
  const fields = new Map<string, FormField>();
  const wanted = new Map<FormField, string[]>();
  for (const row of rows) {
    const [id, title, description, , , type] = row;
    if (!slides.length || (title && title !== slides.at(-1)?.title)) slides.push({ title, description, items: [] });
    if (!type) continue;
    // A copied row still has the id of the first one. It is a question of its own, with its own answer.
    const isCopy = !!id && fields.has(id);
    const field = createField(isCopy ? row.with(0, undefined) : row, newName);
    slides.at(-1)?.items.push(field);
    if (id && !isCopy) fields.set(id, field);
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
 * Adds what sheets have no columns for, such as options with pictures, the look of columns, and other types of conditions.
 * Everything that was not changed in the sheet stays as it was. Fields are found by their names.
 */
export function keepWhatSheetsLack(slides: readonly FormSlide[], before: readonly FormSlide[]): FormSlide[] {
  const known = new Map(before.flatMap(({ items }) => items).map((field) => [field.name, field]));
  const written = titled(conditionsOf(before));
  const isInSheet = (entry: unknown): boolean =>
    !!entry && [...written.keys()].some((condition) => areEqual(condition, entry as FormCondition));
  const isThere = (page?: FormSlide): boolean => slides.some(({ title }) => title === page?.title);
  return slides.map((slide, at) => {
    const renamed = isThere(before[at]) ? undefined : before[at];
    const { items: _, ...page } = before.find(({ title }) => title === slide.title) ?? renamed ?? { items: [] };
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
  if (changed.includes('values') && former.opValues) {
    // The form creator stores the choices here, too, and readers prefer these.
    changes.opValues = [changes.values ?? [], ...former.opValues.slice(1)];
    changed.push('opValues');
  }
  if (changed.includes('image') && former.imagesCarousel) {
    // The cell has the first of the pictures.
    changes.imagesCarousel = [read.image?._downloadURL ?? [], ...former.imagesCarousel.slice(1)].flat();
    changed.push('imagesCarousel');
  }
  // An empty cell removes the value that the field had.
  const left = Object.entries(former).filter(([name]) => !changed.includes(name as keyof FormField));
  const taken = changed.flatMap((name) => (isEmptyValue(changes[name]) ? [] : [[name, changes[name]]]));
  return Object.fromEntries([...left, ...taken]) as unknown as FormField;
}
