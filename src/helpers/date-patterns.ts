/** Reads a date that is written in a known pattern, as on a package. */
import { standardLanguageTag } from './locales';
import { plainText } from './plain-text';
import { currentLanguageCode } from './texts';

const NUMBER: Record<string, string> = {
  dd: '(?<day>\\d{1,2})',
  MM: '(?<month>\\d{1,2})',
  yy: '(?<year>(?:20)?\\d{2})',
  yyyy: '(?<year>\\d{4})',
};
const NAME = '(?<name>\\p{L}{3,})\\.?';

/**
 * The local midnight of a date that is written as "dd.MM.yyyy", "MMM yy" or the like; undefined when the text does not fit
 * the pattern or there is no such day. A missing year means this year, a missing day or month the first.
 */
export function parseDateByPattern(text: string, pattern: string, today = new Date()): Date | undefined {
  const form = pattern.replace(/d+|M+|y+|[^\w\s]/g, (part) => (part === 'MMM' ? NAME : (NUMBER[part] ?? `[${part}]`)));
  const found: Record<string, string | undefined> | undefined = new RegExp(`^${form}$`, 'u').exec(text.trim())?.groups;
  if (!found) return undefined;
  const { day = 1, month, name, year } = found;
  const monthNumber = name ? monthOf(name) : Number(month ?? 1);
  const yearNumber = year ? Number(year) + (year.length === 2 ? 2000 : 0) : today.getFullYear();
  const date = new Date(yearNumber, (monthNumber ?? 0) - 1, Number(day));
  return date.getDate() === Number(day) && date.getMonth() + 1 === monthNumber ? date : undefined;
}

/** The month with this name in English or in the user's language. Its first letters are enough, unless several months begin so. */
function monthOf(name: string): number | undefined {
  const wanted = plainText(name);
  for (const language of ['en', standardLanguageTag(currentLanguageCode())]) {
    const names = Array.from({ length: 12 }, (_, month) =>
      plainText(new Date(2000, month, 1).toLocaleDateString(language, { month: 'long' })),
    );
    const found = names.flatMap((other, month) => (other.startsWith(wanted) ? [month + 1] : []));
    if (found.length === 1) return found[0];
  }
  return undefined;
}
