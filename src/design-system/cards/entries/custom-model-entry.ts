/** Rows of a tenant's own datasets: the dataset says which fields stand where. */
import { answerWords } from '../../foundation/fields/answer-words';
import { type ValueLook, lookOf } from '../../foundation/fields/choices';
import { compactList } from '../../foundation/helpers/objects';
import { type TagElement, asTyped } from '../../widgets/render-tag';
import type { CardEntry } from '../card-entry';
import { type AnyRecord, fallbackText, pictureOf } from './record-parts';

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

/** What every row has beside the answers to its form. */
const OWN_FIELDS: Record<string, ModelField | undefined> = {
  _ect: { name: '_ect', type: 'date' },
  catalog: { name: 'catalog', type: 'catalog' },
};

/** What one field of a row says. */
export const getCustomModelValue = (
  fieldName: string,
  item: AnyRecord,
  formFields: readonly ModelField[] | null | undefined,
): string => answerWords(formFields?.find(({ name }) => name === fieldName) ?? OWN_FIELDS[fieldName] ?? {}, item[fieldName]);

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
