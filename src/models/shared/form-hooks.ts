import type { FormField } from '../form-field';
import { ModelRegistry } from '../model-registry';

/** What forms give to the hooks of their fields. */
export type Pages = { value?: string; items: FormField[] }[];

/** The part of a form element that hooks need. */
export interface RenderedForm {
  forceFieldUpdate(field: FormField): void;
}

export const fieldOfFirstPage = (pages: Pages | null | undefined, name: string): FormField | undefined =>
  pages?.[0]?.items.find((item) => item.name === name);

/** What a filter field needs to offer the fields of a collection. */
export const filterModelOf = (collectionName: string) => ({
  id: collectionName,
  fields: ModelRegistry.getFilterableFields(collectionName),
  collectionName,
});

/** Authors may narrow by every field of a dataset, also by those that its own lists are not narrowed by. */
export function datasetFilterModelOf(name: string): ReturnType<typeof filterModelOf> {
  const { fields, ...model } = filterModelOf(name);
  return { ...model, fields: fields.map((field) => (field.name.startsWith('_') ? field : { ...field, filterable: true })) };
}

/** Conditions that tell a record from one that is being made. */
export const whenSaved = 'getAttributeValue("_id")';
export const whenNew = `not (${whenSaved})`;

/** Searches and imports know a person by the names beside the record. */
export function nameUser(value: unknown, data: { userRef?: string | null; username?: string | null }): void {
  const user = value as { _id?: string; username?: string } | null | undefined;
  data.userRef = user?._id ?? null;
  data.username = user?.username ?? null;
}
