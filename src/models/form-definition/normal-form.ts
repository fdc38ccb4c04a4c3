/** Brings stored forms into the shape in which they are edited and drawn, and back into the one in which they are stored. */
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import { compactList, deepCopy } from '@helpers/objects';
import type { FormField } from '../form-field';
import { fieldCatalogue, valueFieldTypes } from '../shared/field-catalogue';
import type { FormDefinition, FormSlide, Workflow } from './definition';
import type { CreatorMembers } from './field-members';
import { markScoredFields } from './scorings';
import { workSteps } from './workflow';

const catalogue = new Map([...fieldCatalogue].reverse().map((entry) => [entry.type, entry]));
const { date, time, datetime } = FormFieldType;

/** Adds settings that the field lacks and that its type determines. */
export function completeFieldFromCatalogue(field: FormField): FormField {
  const entry = field.type && catalogue.get(field.type);
  if (!entry) return field;
  const { category, icon, config } = entry;
  for (const [name, value] of Object.entries({ category, icon, ...config })) {
    const members = field as unknown as Record<string, unknown>;
    members[name] ??= deepCopy(value);
  }
  return field;
}

function normalizeField(field: FormField, forceValues: boolean): void {
  const { type } = field;
  if (type === FormFieldType.multiphotos) field.multiple = true;
  if (type === date || type === time || type === datetime) field.datetimeType ??= type;
  completeFieldFromCatalogue(field);
  if (!field.opValues?.length && field.values?.length && type && valueFieldTypes.includes(type)) {
    field.opValues = [deepCopy(field.values)];
  } else if (field.opValues?.length && (forceValues || !field.values)) {
    field.values = deepCopy(field.opValues[0]) as FormField['values'];
  }
  if (typeof field.computationWhere === 'string') field.computationWhere = parsed(field.computationWhere);
}

/** What a JSON text says; another text stays as it is. */
export function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** Turns a single condition into a list; an expression stays a text. */
function listConditions(holder: Pick<FormField, 'condition'>): void {
  const { condition } = holder;
  if (condition && typeof condition !== 'string') holder.condition = compactList([condition].flat());
}

/** With `forceValues`, the options that the author has edited replace the copy in `values`. */
export function normalizeFormSlides(slides: FormSlide[], forceValues = false): FormSlide[] {
  for (const slide of slides) {
    listConditions(slide);
    for (const field of slide.items ?? []) {
      listConditions(field);
      normalizeField(field, forceValues);
    }
  }
  return slides;
}

/** Prepares a whole form; it is changed in place. */
export function normalizeFormDefinition<Form extends FormDefinition>(form: Form): Form {
  const slides = normalizeFormSlides((form.slides ??= []));
  const baseLanguage = baseLanguageOf(form);
  form.languages = form.languages?.filter((language) => language !== baseLanguage && language !== 'key');
  markScoredFields(slides, form.scoring ?? []);
  identifyPages(slides, form.workflow);
  return form;
}

/** The language in which the form's texts were written. */
export const baseLanguageOf = ({ baseLanguage, language }: FormDefinition): string | undefined =>
  baseLanguage ?? (language === 'all' ? undefined : language);

/** Older workflow steps name pages by their title, which can change or be translated: this replaces it by the page's id. */
export function identifyPages(slides: readonly FormSlide[], workflow?: Workflow | null): void {
  const ids = new Map<string | undefined, string>();
  for (const slide of slides) {
    slide._id ??= generateUniqueId();
    if (!ids.has(slide.title)) ids.set(slide.title, slide._id);
  }
  const known = new Set(ids.values());
  for (const { pagesPermission = [] } of workSteps(workflow)) {
    for (const permission of pagesPermission) {
      if (!known.has(permission.name)) permission.name = ids.get(permission.name) ?? permission.name;
    }
  }
}

const CREATOR_MEMBERS: Record<keyof CreatorMembers, true> = {
  lookupSource: true,
  openedTables: true,
  parentConditions: true,
  sequentialConditionalField: true,
  nonSequentialConditionalFieldPosition: true,
  hasScoring: true,
  formCreatorIndex: true,
  slideIndex: true,
  slideTitle: true,
  slideId: true,
  pageIndex: true,
  isExpanded: true,
  hasExpanded: true,
  selected: true,
};

/** A copy without the properties that only the form creator needs. */
export function fieldStorageForm(field: FormField): FormField {
  const isStored = (name: string): boolean => !(name in CREATOR_MEMBERS) && !field.openedTables?.includes(name);
  return deepCopy(
    withoutEmptyCondition(Object.fromEntries(Object.entries(field).filter(([name]) => isStored(name)))),
  ) as FormField;
}

function withoutEmptyCondition<Holder extends Pick<FormField, 'condition'>>(holder: Holder): Holder {
  const { condition, ...rest } = holder;
  return Array.isArray(condition) && !condition.length ? (rest as Holder) : holder;
}

export const pageStorageForm = (slides: readonly FormSlide[]): FormSlide[] =>
  slides.map(({ items, ...slide }) => ({
    ...deepCopy(withoutEmptyCondition(slide)),
    items: (items ?? []).map(fieldStorageForm),
  }));
