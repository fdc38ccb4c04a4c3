import { atTimeOf } from '@helpers/clock';
import { isDateValue, parseDate } from '@helpers/dates';
import type { FormField } from '../form-field';
import { ModelRegistry } from '../model-registry';

/** The pages of a form, as the hooks of its fields get them. */
export type Pages = { value?: string; items: FormField[] }[];

/** The part of a form's element that hooks use. */
export interface RenderedForm {
  forceFieldUpdate(field: FormField): void;
}

export const fieldOfFirstPage = (pages: Pages | null | undefined, name: string): FormField | undefined =>
  pages?.[0]?.items.find((item) => item.name === name);

/** The settings with which a filter field offers the fields of a collection. */
export const filterModelOf = (collectionName: string) => ({
  id: collectionName,
  fields: ModelRegistry.getFilterableFields(collectionName),
  collectionName,
});

/** Authors can filter by every field of a dataset, also by those that the dataset's own lists don't offer. */
export function datasetFilterModelOf(name: string): ReturnType<typeof filterModelOf> {
  const { fields, ...model } = filterModelOf(name);
  return { ...model, fields: fields.map((field) => (field.name.startsWith('_') ? field : { ...field, filterable: true })) };
}

/** Conditions for saved records, and for new ones. */
export const whenSaved = 'getAttributeValue("_id")';
export const whenNew = `not (${whenSaved})`;

/** Stores the id and the name of the chosen user beside the record, where searches and imports look for them. */
export function nameUser(value: unknown, data: { userRef?: string | null; username?: string | null }): void {
  const user = value as { _id?: string; username?: string } | null | undefined;
  data.userRef = user?._id ?? null;
  data.username = user?.username ?? null;
}

/** Whoever moves the start of an appointment moves its end as well. With `isTime`, the fields hold hours of the same day. */
export function endMovesWithStart(end: string, isTime = false): FormField['onChange'] {
  return (start, data: Record<string, unknown>, _field, _pages, _form, before) => {
    const until = data[end];
    if (!isDateValue(start) || !isDateValue(before) || !isDateValue(until)) return;
    const from = isTime ? atTimeOf(start, before) : parseDate(before);
    data[end] = new Date(parseDate(until).getTime() + parseDate(start).getTime() - from.getTime());
  };
}
