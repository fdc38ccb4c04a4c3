/** Rows of a tenant's own datasets: the dataset says which fields stand where. */
import { type ValueLook, lookOf } from '../../foundation/fields/choices';
import { basketText } from '../../foundation/helpers/basket';
import { type DateInput, formatDate } from '../../foundation/helpers/dates';
import { compactList } from '../../foundation/helpers/objects';
import { userDisplayName } from '../../foundation/helpers/text';
import { type TagElement, asTyped } from '../../widgets/render-tag';
import type { CardEntry } from '../card-entry';
import { type AnyRecord, fallbackText, pictureOf, textOf } from './record-parts';

interface ModelField {
  name: string;
  type?: string;
  /** Of a text that is code or markup. */
  language?: string;
  /** Of its choices. */
  valuesColor?: ValueLook[] | null;
}

export interface CustomModel {
  _id?: string;
  /** From a place in the row to one field or several. */
  appearance?: Partial<Record<string, string | string[] | null>> | null;
  formFields?: ModelField[] | null;
}

const isDate = (field: ModelField | undefined): boolean => ['date', 'datetime', 'datetime-local'].includes(field?.type ?? '');

/** What one field of a row says. */
export function getCustomModelValue(
  fieldName: string,
  item: AnyRecord,
  formFields: readonly ModelField[] | null | undefined,
): string {
  const field = formFields?.find(({ name }) => name === fieldName);
  const value = item[fieldName];
  if (value && field?.type === 'user') return userDisplayName(value);
  if (fieldName === '_ect' || isDate(field)) return formatDate(value as DateInput, field && field.type !== 'date' ? 'L LT' : 'L');
  if (value && (field?.type === 'location' || fieldName === 'location')) return textOf((value as AnyRecord)['title']);
  if (value && fieldName === 'catalog') return basketText(value);
  return compactList([value].flat().map((entry) => textOf(entry) || (typeof entry === 'object' ? fallbackText(entry) : ''))).join(
    ', ',
  );
}

/** Their answers are addresses. */
const FILES = ['photo', 'multiphotos', 'video', 'audio', 'signature', 'document'];
const isReadable = ({ type = '', language }: ModelField): boolean => !FILES.includes(type) && !language;

const fieldsAt = ({ appearance }: CustomModel, place: string): string[] => compactList([appearance?.[place]].flat());

/** A dataset that names no field for it titles its rows by the first text, else by the first answer at all. */
export function customModelTitle(item: AnyRecord, model: CustomModel): string {
  const fields = model.formFields ?? [];
  const textsOf = (names: readonly string[]): string[] =>
    compactList(names.map((name) => getCustomModelValue(name, item, fields)));
  const answered = fields.filter((field) => isReadable(field) && ['string', 'number'].includes(typeof item[field.name]));
  const first = answered.find(({ type }) => type === 'text') ?? answered[0];
  return textsOf(fieldsAt(model, 'title')).join(' ') || textsOf(first ? [first.name] : []).join('');
}

export function customModelEntry(item: AnyRecord, model: CustomModel): CardEntry {
  const { formFields } = model;
  const values = (place: string): string[] =>
    compactList(fieldsAt(model, place).map((name) => getCustomModelValue(name, item, formFields)));
  const picture = (place: string): string | undefined => pictureOf(...fieldsAt(model, place).map((name) => item[name]));
  const shown = fieldsAt(model, 'uifields');
  const stateTag = (name: string): TagElement | undefined => {
    const text = getCustomModelValue(name, item, formFields);
    const customColor = lookOf(formFields?.find((field) => field.name === name)?.valuesColor, item[name]);
    return text ? { innerHTML: asTyped(text), color: 'stable-to-stable-20', customColor } : undefined;
  };
  return {
    heading: customModelTitle(item, model) || fallbackText(item),
    subheadings: compactList([values('description').map(asTyped).join(' · ')]),
    tagElements: compactList(fieldsAt(model, 'status').map(stateTag)),
    imgSrc: picture('background') ?? picture('icon'),
    avatarFrame: 'square',
    iconText: values('iconText').join(' ') || undefined,
    topRightBadge: values('badge').join(' ') || undefined,
    ...(shown.length && { uiFields: { fields: (formFields ?? []).filter(({ name }) => shown.includes(name)), data: item } }),
  };
}
