/** The settings forms of the fields, which stand in their blocks and write into the fields themselves. */
import { deepCopy, isDeepEqual } from '@design-system/foundation/helpers/objects';
import type { CreatorDraft } from '@forms/creator/creator-draft';
import type { FormPage } from '@forms/engine/form-options';
import { allConditions } from '@models/form-definition/conditions';
import type { FormField } from '@models/form-definition/definition';
import { followNewNames, readableFieldName } from '@models/form-definition/fields';
import { optionsOf, renamedOptions } from '@models/form-definition/options';
import { findFieldPosition } from '@models/form-definition/positions';
import { followRenamedOptions } from '@models/form-definition/renaming';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { FieldCategory, fieldCatalogue } from '@models/shared/field-catalogue';

/** One block's settings form. Only the open one and the one before are kept. */
export interface FieldEditor {
  /** The slot of the block. */
  slot: string;
  field: FormField;
  /** As they were when anybody last followed them. */
  options: unknown[];
  isLoaded: boolean;
}

const T = FormFieldType;
const C = FieldCategory;
const EXCLUDED: Partial<Record<FieldCategory, FormFieldType[]>> = {
  [C.select]: [T.user, T.location, T.dataset, T.table],
  [C.text]: [T.formula],
  [C.action]: [T.email],
};
const TEXTS: unknown[] = [T.text, T.textarea];

/** What a field may change to: the types of its kind. */
export function typesFor({ type, category }: FormField): FormFieldType[] {
  const kind = category === C.mostused ? (TEXTS.includes(type) ? C.text : C.select) : category;
  const types = fieldCatalogue
    .filter((entry) => entry.category === kind && !EXCLUDED[kind]?.includes(entry.type))
    .map((entry) => entry.type);
  return type && !types.includes(type) ? [type, ...types] : types;
}

/** The settings with the types that all the given fields may have. */
export function withTypes(pages: FormPage[], fields: readonly FormField[]): FormPage[] {
  const common = typesFor(fields[0]).filter((type) => fields.every((field) => typesFor(field).includes(type)));
  return changeField(pages, 'type', (item) => ({
    values: item.values?.filter((choice) => common.includes((choice as { _id?: FormFieldType })._id as FormFieldType)),
    disabled: common.length < 2,
  }));
}

export const changeField = (pages: FormPage[], name: string, change: (field: FormField) => Partial<FormField>): FormPage[] =>
  pages.map((page) => ({ ...page, items: page.items.map((item) => (item.name === name ? { ...item, ...change(item) } : item)) }));

export const editorOf = (field: FormField): FieldEditor => ({
  ...{ slot: field.customName ?? field.name, field, isLoaded: false },
  options: deepCopy(optionsOf(field)),
});

/** What names an option, or a field by its title, follows what the author has just typed. */
export function followSettings(draft: CreatorDraft, editor: FieldEditor, isFixed: boolean): void {
  const { field } = editor;
  const options = (field.values ?? []) as unknown[];
  if (field.opValues || options.length) field.opValues = [deepCopy(options), ...(field.opValues ?? []).slice(1)];
  const renames = renamedOptions(editor.options, options);
  if (renames.size) followRenamedOptions(draft.form, new Map([[field.name, renames]]));
  if (!isDeepEqual(editor.options, options)) editor.options = deepCopy(options);
  if (draft.hasReadableNames && !isFixed) followTitle(draft, field);
}

/** Records are stored under the names: one that is stored already stays. */
function followTitle({ slides, form }: CreatorDraft, field: FormField): void {
  const { slideIndex, itemIndex } = findFieldPosition(slides, field.name);
  const others = slides.map((slide) => ({ ...slide, items: slide.items.filter((other) => other !== field) }));
  const name = readableFieldName(field.title, slideIndex, itemIndex, others);
  if (name === field.name) return;
  followNewNames(allConditions(slides, form.workflow), new Map([[field.name, name]]));
  field.name = name;
}
