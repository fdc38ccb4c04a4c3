/** The formats of texts that the camera can read on packages: dates and prices. */
import { parseDateByPattern } from '@helpers/date-patterns';

export interface PrintedFormat {
  _id?: string;
  title?: string;
  /** The pattern by which the text is read as a date. Formats without it are no dates. */
  pattern?: string;
  /** The regular expression by which the scanner finds the text. */
  regex: string;
}

const DAY = '(([0-2][0-9])|(3[0-1]))';
const MONTH = '((0[1-9])|(1[0-2]))';
/** Whoever chooses a short year may hold a package with a long one. */
const YEAR = '(20)?[0-9]{2}';

const FORMATS: Omit<PrintedFormat, '_id'>[] = [
  { title: 'dd-mm-yyyy', pattern: 'dd-MM-yyyy', regex: `${DAY}-${MONTH}-[0-9]{4}` },
  { title: 'dd.mm.yy', pattern: 'dd.MM.yy', regex: `${DAY}([.])${MONTH}([.])${YEAR}` },
  { title: 'dd.mm.yyyy', pattern: 'dd.MM.yyyy', regex: `${DAY}([.])${MONTH}([.])[0-9]{4}` },
  { title: 'dd/mm/yy', pattern: 'dd/MM/yy', regex: `${DAY}([/])${MONTH}([/])${YEAR}` },
  { title: 'dd/mm', pattern: 'dd/MM', regex: `${DAY}([/])${MONTH}` },
  { title: 'dd.mm', pattern: 'dd.MM', regex: `${DAY}([.])${MONTH}` },
  { title: 'mmm yy', pattern: 'MMM yy', regex: `([A-Z]{3} ${YEAR})` },
  { title: 'yyyy', pattern: 'yyyy', regex: '[0-9]{4}' },
  { title: 'sample price', regex: '[0-9]{1,9}\\s?[.|,]\\s?[0-9]{2}' },
];

/** The beginning of a longer date would be another date: "12/06/2027" is not 12/06 of this year. */
const whole = ({ regex, pattern }: PrintedFormat): string => (pattern ? `(?<!\\d)${regex}(?![./-]?\\d)` : regex);
export const printedFormats: PrintedFormat[] = FORMATS.map((format, index) => ({
  _id: `regex${index}`,
  ...format,
  regex: whole(format),
}));
export const priceFormat = printedFormats.at(-1) as PrintedFormat;

/**
 * Reads a text of a certain format: a date as an ISO text, anything else as it is. Undefined when the text does not have the
 * format.
 */
export function readPrinted(text: string, { pattern, regex }: PrintedFormat): string | undefined {
  if (pattern) return parseDateByPattern(text, pattern)?.toISOString();
  return new RegExp(`^(${regex})$`).test(text.trim()) ? text.trim() : undefined;
}
