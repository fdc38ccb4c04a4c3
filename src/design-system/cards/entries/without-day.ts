/** Removes the date from rows that stand below the heading of that day, so that they only show the time. */
import { type DateInput, formatDate } from '@helpers/dates';
import type { CardEntry } from '../card-entry';

export function withoutDay(entry: CardEntry, day?: DateInput | null): CardEntry {
  const text = day ? formatDate(day, 'L') : '';
  if (!text || !entry.tagElements) return entry;
  const tagElements = entry.tagElements
    .map((tag) =>
      tag.isDate && typeof tag.innerHTML === 'string' ? { ...tag, innerHTML: tag.innerHTML.replace(text, '').trim() } : tag,
    )
    .filter(({ isDate, innerHTML }) => !isDate || innerHTML);
  return { ...entry, tagElements };
}
