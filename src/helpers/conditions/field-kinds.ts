/** Tells from the type of a field which kind of answers it has. */
import { FormFieldType } from '../field-types';

export interface TypedField {
  type?: string | null;
  collectionName?: string | null;
}

export const isOneOf = (...types: FormFieldType[]) => {
  const set = new Set<string>(types);
  return (field: TypedField | null | undefined): boolean => !!field?.type && set.has(field.type);
};

const T = FormFieldType;

export const isDateLikeField = isOneOf(T.date, T.datetime, T.time, T.timeslots);
export const isBooleanField = isOneOf(T.checkbox, T.toggle);
export const isNumberLikeField = isOneOf(T.number, T.numberpicker, T.range, T.starrating);
export const isTextLikeField = isOneOf(T.text, T.textarea, T.email);
export const isSelectField = isOneOf(T.select);
export const isAddressField = isOneOf(T.address);

const isPictureField = isOneOf(T.photo, T.signature, T.multiphotos);
export const isMediaField = (field: TypedField): boolean =>
  isPictureField(field) || (field.type === T.autocomplete && field.collectionName === 'files');

/** Fields that show something and take no answer. Documents, podcasts and video players store that they were opened. */
export const isDisplayOnlyField = isOneOf(
  T.information,
  T.image,
  T.multiimage,
  T.carousel,
  T.link,
  T.textsequence,
  T.progressbar,
  T.timer,
  T.chart,
  T.renderer,
  T.button,
);

/** Fields that are answered by choosing from options. */
export const isChoiceField = isOneOf(
  T.select,
  T.selectmulti,
  T.selectbuttons,
  T.selectbuttonsmulti,
  T.selectimage,
  T.autocomplete,
);
