/** The columns of a spreadsheet as the fields of a dataset. */
import type { SheetRow } from '@contract/sheet-rows';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import type { FormField } from '@models/form-field';

/** Where a row lies on maps: no field, since every record can have it. */
export const PLACE = '_geoloc';

const { photo, number, date, toggle, text } = FormFieldType;

/** References, barcodes and telephone numbers would lose their signs, their zeros, or their last digits. */
const isCode = (value: string): boolean => /^(\+|0\d)/.test(value) || value.replace(/\D/g, '').length > 15;
const BARCODE = 'barcode';
/** As on goods. Nobody counts with them. */
const isBarcode = (value: string): boolean => /^(\d{8}|\d{12,14})$/.test(value);
/** Also with the comma that most of Europe writes. */
const isNumber = (value: string): boolean =>
  value.trim() !== '' && Number.isFinite(Number(value.replace(/^(-?\d+),(\d+)$/, '$1.$2'))) && !isCode(value);
/** Also as the spreadsheets of most countries write days: "03/02/2025". */
const isDate = (value: string): boolean =>
  /^\d{4}-\d\d-\d\d$/.test(value) ? !Number.isNaN(Date.parse(value)) : /^([0-2]?\d|3[01])[/.](0?\d|1[0-2])[/.]\d{4}$/.test(value);

/** The first kind that all values are of. A column without any holds photos; names of files alone lead to none. */
const KINDS: [FormFieldType, (value: string) => boolean][] = [
  [photo, (value) => /^https?:\/\/.*\.jpg$/.test(value)],
  [text, isBarcode],
  [number, isNumber],
  [date, isDate],
  [toggle, (value) => value === 'TRUE' || value === 'FALSE'],
];

/** One column after the other, so that the page goes on moving beside long ones. */
export async function fieldsOfSheet([heads = [], ...rows]: readonly SheetRow[]): Promise<FormField[]> {
  const fields: FormField[] = [];
  for (const [at, title] of heads.entries()) {
    if (!title || title === PLACE) continue;
    await new Promise((resolve) => setTimeout(resolve));
    const values = rows.flatMap((row) => row[at] || []);
    const [type = text] = KINDS.find(([, isOfKind]) => values.every(isOfKind)) ?? [];
    const name = generateUniqueId();
    const icon = values.length && values.every(isBarcode) ? BARCODE : undefined;
    fields.push({ name, customName: name, title, type, icon, columnDefinition: { hide: false } } as FormField);
  }
  return fields;
}

/** How lists show such records. */
export const appearanceOf = (fields: readonly FormField[], hasPlaces: boolean): Record<string, unknown> => ({
  displayTypes: ['card-list', ...(hasPlaces ? ['card-map'] : [])],
  ...placesOf(fields),
});

/** Which fields name and picture a record. People know goods by their names, as long as they have any. */
export function placesOf(fields: readonly FormField[]): { title: string[]; icon?: string } {
  const texts = fields.filter(({ type }) => type === text);
  const title = (texts.find(({ icon }) => icon !== BARCODE) ?? texts[0])?.name;
  return { title: title ? [title] : [], icon: fields.find(({ type }) => type === photo)?.name };
}
