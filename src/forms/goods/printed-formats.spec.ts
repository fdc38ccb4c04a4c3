/*
 * Checks how printed dates and prices are read: first exact texts, then whole lines in which the
 * scanner's expression has to find the text before it is read.
 */
import { findInLine } from '@media/scanner/text-reader';
import { printedFormats, readPrinted } from './printed-formats';

/**
 * Takes months from 1 and means midnight in local time, so the expected ISO text follows the time
 * zone of the machine.
 */
const day = (year: number, month: number, date: number): string => new Date(year, month - 1, date).toISOString();
const thisYear = new Date().getFullYear();

it.each([
  ['dd-mm-yyyy', '17-07-2027', day(2027, 7, 17)],
  ['dd.mm.yy', '09.11.28', day(2028, 11, 9)],
  ['dd.mm.yyyy', '12.06.2024', day(2024, 6, 12)],
  ['dd/mm', '01/12', day(thisYear, 12, 1)],
  ['mmm yy', 'AUG 27', day(2027, 8, 1)],
  ['yyyy', '2029', day(2029, 1, 1)],
  ['sample price', '12,50', '12,50'],
  // Texts without the right format. The reader must not guess, because nobody would notice a wrong expiry date.
  ['dd.mm.yyyy', '31.02.2027', undefined],
  ['dd.mm.yyyy', '12.06', undefined],
  ['mmm yy', 'XXX 27', undefined],
  ['sample price', 'free', undefined],
])('a print in the form "%s" that says %s means %s', (title, text, meaning) => {
  expect(
    readPrinted(
      text,
      printedFormats.find((format) => format.title === title)!,
    ),
  ).toBe(meaning);
});

// A short year also accepts "2027", and a time after a space does no harm. A digit that follows
// directly or after a separator rules the match out.
it.each([
  ['dd/mm/yy', 'EXP 12/06/2027', day(2027, 6, 12)],
  ['dd.mm.yy', '12.06.27 14:30', day(2027, 6, 12)],
  ['mmm yy', 'JUN 2027', day(2027, 6, 1)],
  // The beginning of a longer date is another date.
  ['dd/mm', '12/06/2027', undefined],
  ['yyyy', '12062027', undefined],
])('the form "%s" finds in "%s" the date %s', (title, line, meaning) => {
  const format = printedFormats.find((one) => one.title === title)!;
  // A line without a match becomes an empty text, which must be read as undefined too.
  expect(readPrinted(findInLine(line, format.regex) ?? '', format)).toBe(meaning);
});
