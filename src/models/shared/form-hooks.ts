import type { FormField } from '../form-field';

/** What forms give to the hooks of their fields. */
export type Pages = { value?: string; items: FormField[] }[];

/** The part of a form element that hooks need. */
export interface RenderedForm {
  forceFieldUpdate(field: FormField): void;
}

export const fieldOfFirstPage = (pages: Pages | null | undefined, name: string): FormField | undefined =>
  pages?.[0]?.items.find((item) => item.name === name);

/** Conditions that tell a record from one that is being made. */
export const whenSaved = 'getAttributeValue("_id")';
export const whenNew = `not (${whenSaved})`;
