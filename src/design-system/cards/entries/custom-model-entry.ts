/** Rows for the records of datasets. The dataset decides which field is shown in which place. */
import { answerWords } from '../../foundation/fields/answer-words';
import { type ValueLook, lookOf } from '../../foundation/fields/choices';
import { compactList } from '@helpers/objects';
import { type TagElement, asTyped } from '../../widgets/render-tag';
import type { CardEntry } from '../card-entry';
import { type AnyRecord, fallbackText, pictureOf } from './record-parts';

interface ModelField {
  name: string;
  type?: string;
  /** Set where the text is code or markup: such a field gives a row no title. */
  language?: string;
  /** The colours of the field's choices. */
  valuesColor?: ValueLook[] | null;
}

export interface CustomModel {
  _id?: string;
  /** Which fields are shown in which place of the row: from the name of the place to one field or several. */
  appearance?: Partial<Record<string, string | string[] | null>> | null;
  formFields?: ModelField[] | null;
}

/** Fields that every row has beside those of the dataset's form. */
const OWN_FIELDS: Record<string, ModelField | undefined> = {
  _ect: { name: '_ect', type: 'datetime-local' },
  catalog: { name: 'catalog', type: 'catalog' },
};

/** The value of one field, in words. */
export const getCustomModelValue = (
  fieldName: string,
  item: AnyRecord,
  formFields: readonly ModelField[] | null | undefined,
): string => answerWords(formFields?.find(({ name }) => name === fieldName) ?? OWN_FIELDS[fieldName] ?? {}, item[fieldName]);

/** Types of fields whose values are addresses of files. */
const FILES = ['photo', 'multiphotos', 'video', 'audio', 'signature', 'document'];
const isReadable = ({ type = '', language }: ModelField): boolean => !FILES.includes(type) && !language;

/** The dataset may still name fields that its author has deleted, and rows still hold what was entered there. */
const fieldsAt = ({ appearance, formFields }: CustomModel, place: string): string[] =>
  compactList([appearance?.[place]].flat()).filter(
    (name) => !formFields || name in OWN_FIELDS || formFields.some((field) => field.name === name),
  );

/** Where the dataset names no field for titles, the first answered text field is the title, else the first answered field of any type. */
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
  const picture = (place: string): string | undefined => pictureOf(...fieldsAt(model, place).flatMap((name) => item[name]));
  const shown = fieldsAt(model, 'uifields');
  const stateTag = (name: string): TagElement | undefined => {
    const text = getCustomModelValue(name, item, formFields);
    const customColor = lookOf(formFields?.find((field) => field.name === name)?.valuesColor, item[name]);
    return text ? { innerHTML: asTyped(text), color: 'stable-to-stable-20', customColor } : undefined;
  };
  return {
    heading: customModelTitle(item, model) || fallbackText(item),
    subheadings: compactList([asTyped(values('description').join(' · '))]),
    tagElements: compactList(fieldsAt(model, 'status').map(stateTag)),
    imgSrc: picture('background') ?? picture('icon'),
    avatarFrame: 'square',
    iconText: values('iconText').join(' ') || undefined,
    topRightBadge: values('badge').join(' ') || undefined,
    ...(shown.length && { uiFields: { fields: (formFields ?? []).filter(({ name }) => shown.includes(name)), data: item } }),
  };
}
