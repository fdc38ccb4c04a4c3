/** Turns the columns of a spreadsheet into the fields of a dataset. */
import type { SheetRow } from '@contract/sheet-rows';
import { FormFieldType } from '@helpers/field-types';
import { getSlideFields } from '@helpers/conditions/field-value';
import { generateUniqueId } from '@helpers/ids';
import { asWritten } from '@helpers/texts';
import type { FormSlide } from '@models/form-definition/definition';
import { choicesNow, mentionsAsNow } from '@models/form-definition/same-answers';
import { followTitles } from '@models/form-definition/titles';
import type { FormField } from '@models/form-field';

/** The column with the place of a row on maps. It becomes no field, since every record can have a place. */
export const PLACE = '_geoloc';
/** Columns of files that this client has written. They are about its own records. */
const OWN_COLUMNS = [PLACE, '_id', 'time_zone'];

const { photo, number, date, toggle, text } = FormFieldType;

/** References and telephone numbers stay texts: as numbers they would lose their signs, leading zeros or last digits. */
const isCode = (value: string): boolean =>
  /^(\+|0\d)/.test(value) || value.replace(/[.,]\d*$/, '').replace(/\D/g, '').length > 15;
const BARCODE = 'barcode';
/** Barcodes, as on products, are texts too, since nobody calculates with them. */
const isBarcode = (value: string): boolean => /^(\d{8}|\d{12,14})$/.test(value);
/**
 * Also numbers as most of Europe writes them: "1 299,50". Groups of digits without a decimal comma may be the number of a company.
 */
const isNumber = (value: string): boolean =>
  value.trim() !== '' && (Number.isFinite(Number(value)) || /^-?(\d+|\d{1,3}(\s\d{3})+),\d+$/.test(value)) && !isCode(value);
/** Also with the day first, as in the spreadsheets of most countries: "03/02/2025". */
const isDate = (value: string): boolean =>
  /^\d{4}-\d\d-\d\d$/.test(value) ? !Number.isNaN(Date.parse(value)) : /^([0-2]?\d|3[01])[/.](0?\d|1[0-2])[/.]\d{4}$/.test(value);

/** A column gets the first type that fits all its values. An empty column gets photos: a spreadsheet could only hold their names. */
const KINDS: [FormFieldType, (value: string) => boolean][] = [
  [photo, (value) => /^https?:\/\/.*\.jpg$/.test(value)],
  [text, isBarcode],
  [number, isNumber],
  [date, isDate],
  [toggle, (value) => value === 'TRUE' || value === 'FALSE'],
];

/** Reads one column after the other, so that the page does not freeze during long ones. */
export async function fieldsOfSheet([heads = [], ...rows]: readonly SheetRow[]): Promise<FormField[]> {
  const fields: FormField[] = [];
  for (const [at, title] of heads.entries()) {
    if (!title || OWN_COLUMNS.includes(title)) continue;
    await new Promise((resolve) => setTimeout(resolve));
    const values = rows.flatMap((row) => row[at] || []);
    const [type = text] = KINDS.find(([, isOfKind]) => values.every(isOfKind)) ?? [];
    const name = generateUniqueId();
    const icon = values.length && values.every(isBarcode) ? BARCODE : undefined;
    fields.push({ name, customName: name, title, type, icon, columnDefinition: { hide: false } } as FormField);
  }
  return fields;
}

/** How lists show the rows of the dataset. */
export const appearanceOf = (fields: readonly FormField[], hasPlaces: boolean): Record<string, unknown> => ({
  displayTypes: ['card-list', ...(hasPlaces ? ['card-map'] : [])],
  ...placesOf(fields),
});

/** Which field is the title of a row, and which its picture. A barcode is the title only if there is no other text. */
export function placesOf(fields: readonly FormField[]): { title: string[]; icon?: string } {
  const texts = fields.filter(({ type }) => type === text);
  const title = (texts.find(({ icon }) => icon !== BARCODE) ?? texts[0])?.name;
  return { title: title ? [title] : [], icon: fields.find(({ type }) => type === photo)?.name };
}

/** The workbook of a translated dataset contains words instead of keys. Unchanged words are replaced by their keys again. */
export function withKeysOf(before: readonly FormSlide[], slides: readonly FormSlide[]): FormSlide[] {
  const known = new Map(getSlideFields<FormField>(before).map((field) => [field.name, field]));
  const keyOf = (text = '', former = ''): string => (asWritten(former) === text ? former : text);
  const titles = new Map<string, string>();
  const renewed = mentionsAsNow(slides, choicesNow({ slides: [...before] }, asWritten)).map((page, at) => ({
    ...page,
    title: keyOf(page.title, before[at]?.title),
    items: page.items.map((field) => {
      const { title, description } = known.get(field.name) ?? {};
      const named = { ...field, title: keyOf(field.title, title) };
      titles.set(field.title ?? '', named.title);
      return field.description ? { ...named, description: keyOf(field.description, description) } : named;
    }),
  }));
  followTitles(renewed, titles);
  return renewed;
}
