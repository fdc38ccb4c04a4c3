/** What can be read from a package: dates in many forms, and prices. */
import { parseDateByPattern } from '@design-system/foundation/helpers/date-patterns';

export interface PrintedFormat {
  _id?: string;
  title?: string;
  /** How the text becomes a date. */
  pattern?: string;
  /** What the scanner looks for. */
  regex: string;
}

const DAY = '(([0-2][0-9])|(3[0-1]))';
const MONTH = '((0[1-9])|(1[0-2]))';

const FORMATS: Omit<PrintedFormat, '_id'>[] = [
  { title: 'dd-mm-yyyy', pattern: 'dd-MM-yyyy', regex: `${DAY}-${MONTH}-[0-9]{4}` },
  { title: 'dd.mm.yy', pattern: 'dd.MM.yy', regex: `${DAY}([.])${MONTH}([.])[0-9]{2}` },
  { title: 'dd.mm.yyyy', pattern: 'dd.MM.yyyy', regex: `${DAY}([.])${MONTH}([.])[0-9]{4}` },
  { title: 'dd/mm/yy', pattern: 'dd/MM/yy', regex: `${DAY}([/])${MONTH}([/])[0-9]{2}` },
  { title: 'dd/mm', pattern: 'dd/MM', regex: `${DAY}([/])${MONTH}` },
  { title: 'dd.mm', pattern: 'dd.MM', regex: `${DAY}([.])${MONTH}` },
  { title: 'mmm yy', pattern: 'MMM yy', regex: '([A-Z]{3} [0-2][0-9])' },
  { title: 'yyyy', pattern: 'yyyy', regex: '[0-9]{4}' },
  { title: 'sample price', regex: '[0-9]{1,9}\\s?[.|,]\\s?[0-9]{2}' },
];

export const printedFormats: PrintedFormat[] = FORMATS.map((format, index) => ({ _id: `regex${index}`, ...format }));
export const priceFormat = printedFormats.at(-1) as PrintedFormat;

/** A date as an instant, anything else as it stands; nothing when it does not have the form. */
export function readPrinted(text: string, { pattern, regex }: PrintedFormat): string | undefined {
  if (pattern) return parseDateByPattern(text, pattern)?.toISOString();
  return new RegExp(`^(${regex})$`).test(text.trim()) ? text.trim() : undefined;
}
