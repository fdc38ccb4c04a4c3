/** Adds, copies and deletes fields and pages. Names stay unique, and conditions still refer to the right fields afterwards. */
import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import { compactList, deepCopy, isDeepEqual, isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { FormCondition, FormField } from '../form-field';
import { FieldCategory, type FieldCatalogEntry } from '../shared/field-catalogue';
import { countSequentialDescendants } from './condition-links';
import { conditionsOf, detachConditions, testedFields } from './conditions';
import type { FormSlide, Workflow } from './definition';
import type { TableCell } from './field-members';
import { fieldStorageForm } from './normal-form';
import { findFieldPosition, type FieldPosition } from './positions';
import { restoreFieldTexts, type TranslationEntry } from './translations';
import { removeFieldFromWorkflow, workSteps } from './workflow';

const pictures: Partial<FormField> = { allowLibrary: true, allowUnsplash: true, allowGif: true };
const STARTING_WITH: Partial<Record<FormFieldType, Partial<FormField>>> = {
  [FormFieldType.select]: { imageLayout: 'row' },
  [FormFieldType.photo]: pictures,
  [FormFieldType.multiphotos]: { ...pictures, maxPhotos: 5 },
  [FormFieldType.information]: { value: '' },
  [FormFieldType.emailreport]: { showUsers: true },
};

export const newField = ({ type, title, icon, category, config }: FieldCatalogEntry, formType?: string): FormField => ({
  type,
  title: translateKey(title),
  name: generateUniqueId(),
  icon,
  category,
  ...config,
  ...STARTING_WITH[type],
  ...(formType === 'lesson' && { required: true }),
});

/** Identifies a field, also while its name changes with its title. */
export const slotOf = ({ customName, name }: Pick<FormField, 'customName' | 'name'>): string => customName ?? name;

/** An "information" can't be required, as it has no answer. */
export const isFieldWithoutRequired = ({ category }: FormField): boolean => category === FieldCategory.information;

/** Names that all records of a dataset use themselves. */
const OWN_MEMBERS = ['group', 'tags', 'creator', 'owner', 'tenant', 'custommodelref', 'missionref', 'userref', 'date'];

/** "Prix d'achat" becomes "prix_d_achat". If the form or its records use that name already, the place of the field is added. */
export function readableFieldName(
  title: string | undefined,
  slideIndex: number,
  itemIndex: number,
  slides: readonly FormSlide[] = [],
): string {
  // Answers are stored under these names, so they are made as ever, whatever a search learns to find.
  const letters = (title ?? '').normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
  const name = letters.replace(/[^a-z\d]+/g, '_');
  const taken = new Set(getSlideFields(slides).map((field) => field.name));
  const isAccepted = /^[a-z]/.test(name) && !taken.has(name) && !OWN_MEMBERS.includes(name) && !(name in {});
  if (isAccepted) return name;
  const placed = `${/^[a-z]/.test(name) ? name : `field${name}`}_${slideIndex}_${itemIndex}`;
  let free = placed;
  for (let number = 2; taken.has(free); number++) free = `${placed}_${number}`;
  return free;
}

/** For forms whose fields get readable names: the form, and the place that may be added to the name. */
export interface ReadableNames extends FieldPosition {
  slides: readonly FormSlide[];
}

/** Copies a field with a name of its own. The copy can be deleted, even if the original can't. */
function copyField(field: FormField, names?: ReadableNames): FormField {
  const copy = fieldStorageForm(field);
  if (copy.opValues?.[0]?.length && !copy.values?.length) copy.values = deepCopy(copy.opValues[0]) as FormField['values'];
  copy.name = names ? readableFieldName(field.title, names.slideIndex, names.itemIndex, names.slides) : generateUniqueId();
  if (names || copy.customName) copy.customName = generateUniqueId();
  copy.locked = false;
  return copy;
}

/** Makes conditions test the fields by their new names. */
export function followNewNames(conditions: readonly FormCondition[], names: ReadonlyMap<string, string>): void {
  for (const condition of conditions) {
    if (condition.type !== 'field' || !condition.field) continue;
    const fields = testedFields(condition).map((field) => ({ ...field, name: names.get(field.name) ?? field.name }));
    condition.field = Array.isArray(condition.field) ? fields : fields[0];
  }
}

/**
 * Puts a copy behind the field and its block, or behind those at `target`, or at the end of the page. The copy depends on
 * the same conditions.
 */
export function duplicateField(
  slides: FormSlide[],
  from: FieldPosition,
  toEnd = false,
  target?: FieldPosition | null,
  isReadable = false,
): FormSlide[] {
  const field = slides[from.slideIndex]?.items?.[from.itemIndex];
  if (!field) return slides;
  const place = target && !toEnd ? target : from;
  const { items } = slides[place.slideIndex];
  const before = items[place.itemIndex] as FormField | undefined;
  const names = { slides, slideIndex: from.slideIndex, itemIndex: from.itemIndex + 1 };
  const copy = copyField(field, isReadable ? names : undefined);
  items.splice(toEnd ? items.length : place.itemIndex + 1 + (before ? countSequentialDescendants(before) : 0), 0, copy);
  return slides;
}

/**
 * Gives conditions new ids. Those with the same id stay together, as they are one condition in several places, which is
 * edited and deleted in all of them.
 */
function renewConditions(conditions: readonly FormCondition[]): void {
  const ids = new Map<string | undefined, string>();
  for (const condition of conditions) {
    const id = ids.get(condition._id) ?? generateUniqueId();
    ids.set(condition._id, id);
    condition._id = id;
  }
}

/** Copies the fields of a template. Where one depended on another, the same holds for their copies. */
export function duplicateFields(fields: readonly FormField[], at?: ReadableNames): FormField[] {
  const copies: FormField[] = [];
  for (const field of fields) {
    const names = at && { ...at, slides: [...at.slides, { items: copies }], itemIndex: at.itemIndex + copies.length };
    copies.push(copyField(field, names));
  }
  const names = new Map(fields.map(({ name }, index) => [name, copies[index].name]));
  const conditions = copies.flatMap(conditionsOf);
  renewConditions(conditions);
  followNewNames(conditions, names);
  endCopying(copies, (source) => !names.has(source));
  followSources(copies, names);
  return copies;
}

/**
 * Gives the fields of a copied page new names. Conditions that test fields of this page become the copy's own; conditions
 * on other pages, and restrictions, stay shared with the original.
 */
export function duplicatePage(page: FormSlide, at?: Omit<ReadableNames, 'itemIndex'>): void {
  const names = new Map<string, string>();
  page._id = generateUniqueId();
  page.items.forEach((field, itemIndex) => {
    const slides = at && [...at.slides, page];
    const name = at ? readableFieldName(field.title, at.slideIndex, itemIndex, slides) : generateUniqueId();
    names.set(field.name, name);
    field.name = name;
    if (at || field.customName) field.customName = generateUniqueId();
  });
  tieCopies([page, ...page.items], names);
}

/** Gives conditions between fields that were copied together new ids. `names` leads from the old names of fields to the new ones. */
export function tieCopies(copies: readonly (FormSlide | FormField)[], names: ReadonlyMap<string, string>): void {
  const conditions = copies.flatMap(conditionsOf);
  renewConditions(conditions.filter((condition) => testedFields(condition).some((field) => names.has(field.name))));
  followNewNames(conditions, names);
  followSources(copies, names);
}

/** Copies that take their answer from another question take it from the copy of that question. */
function followSources(copies: readonly (FormSlide | FormField)[], names: ReadonlyMap<string, string>): void {
  for (const copy of copies as FormField[]) {
    if (copy.computationField) copy.computationField = names.get(copy.computationField) ?? copy.computationField;
  }
}

/** Without its source, the computation would empty each answer that somebody types. */
function endCopying(fields: readonly FormField[], isGone: (source: string) => boolean): void {
  for (const field of fields) {
    if (!field.computationField || !isGone(field.computationField)) continue;
    delete field.computationField;
    // The author may have chosen another kind of computation since.
    if (field.computationType === 'field') field.isComputed = false;
  }
}

/** Deletes a field and all conditions on it. A condition that tests several fields stays for the others. */
export function deleteField(
  slides: readonly FormSlide[],
  { name, ...position }: Partial<FieldPosition> & { name: string },
  workflow?: Workflow | null,
): void {
  const { slideIndex = -1, itemIndex = -1 } =
    position.slideIndex === undefined || position.itemIndex === undefined ? findFieldPosition(slides, name) : position;
  for (const holder of [...slides, ...getSlideFields(slides)]) {
    detachConditions(holder, (condition) => {
      const tested = testedFields(condition);
      const others = tested.filter((field) => field.name !== name);
      if (others.length && others.length < tested.length) condition.field = others;
      return !!tested.length && !others.length;
    });
  }
  endCopying(getSlideFields<FormField>(slides), (source) => source === name);
  removeFieldFromWorkflow(workflow, name);
  if (itemIndex !== -1) slides[slideIndex]?.items.splice(itemIndex, 1);
}

/** Deletes a page. What depended on its fields is always shown from then on. */
export function deletePage(slides: FormSlide[], slideIndex: number, workflow?: Workflow | null): void {
  for (const { name } of [...(slides[slideIndex]?.items ?? [])]) deleteField(slides, { name }, workflow);
  const [page] = slides.splice(slideIndex, 1) as (FormSlide | undefined)[];
  for (const step of workSteps(workflow)) {
    step.pagesPermission = step.pagesPermission?.filter(({ name }) => name !== page?._id);
  }
}

/** Prepares fields for other forms: conditions on fields that are not among them are removed. */
export function cleanFieldsForTemplate(
  fields: FormField[],
  translations?: readonly TranslationEntry[],
): { cleanedFields: FormField[]; removedConditionIds: (string | undefined)[] } {
  const names = new Set(fields.map(({ name }) => name));
  const isOutside = (condition: FormCondition) => testedFields(condition).some(({ name }) => !names.has(name));
  const removed = fields.flatMap((field) => {
    for (const name of ['parentConditions', 'slideIndex', 'slideTitle'] as const) delete field[name];
    if (translations) restoreFieldTexts(field, translations);
    return detachConditions(field, isOutside);
  });
  return { cleanedFields: fields, removedConditionIds: removed.map(({ _id }) => _id) };
}

/** Whether an option or the value of `field` differs from the one in `other`. Added options don't count. */
export function haveFieldValuesChanged(field: Partial<FormField>, other: Partial<FormField>): boolean {
  const differs = (a: unknown, b: unknown) => !isEmptyValue(a) && !isDeepEqual(a, b);
  const anyDiffers = (list: readonly unknown[], others: readonly unknown[] | null | undefined) =>
    list.some((entry, index) => !isEmptyValue(others?.[index]) && differs(entry, others?.[index]));
  const lacksAny = (list: unknown, others: unknown): boolean =>
    !isEmptyValue(others) && [list].flat().some((entry) => ![others].flat().some((each) => isDeepEqual(entry, each)));
  if (Array.isArray(field.opValues)) return field.opValues.some((list, index) => lacksAny(list, other.opValues?.[index]));
  if (Array.isArray(field.values)) return anyDiffers(field.values, other.values);
  return differs(field.values, other.values) || differs(field.value, other.value);
}

/** The right and the other answers in an author's table, with all their texts and pictures. */
export function splitComplexAnswerLists(lists: readonly (readonly TableCell[])[]): {
  answers: string[][];
  values: string[];
  images: { _downloadURL: string }[];
} {
  const cells = [0, 1].map((column) => compactList(lists[column] as TableCell[] | undefined));
  const answers = cells.map((column) => column.map((cell) => (typeof cell === 'string' ? cell : (cell.text ?? ''))));
  const files = cells.flat().flatMap((cell) => (typeof cell === 'object' && cell.file ? [cell.file] : []));
  return { answers, values: answers.flat().filter(Boolean), images: files.map((file) => ({ _downloadURL: file })) };
}
