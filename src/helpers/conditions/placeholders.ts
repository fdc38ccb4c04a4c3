/** Fills in the placeholders in texts and filters of form definitions: values of the session, and titles of other fields. */
import { deepCopy, getAtPath, isEmptyValue } from '../objects';
import { escapeRegExp } from '../text';
import { getSlideFields } from './field-value';
import { type AnswerWords, SessionPlaceholder, currentSession, resolveSessionPlaceholder, wordsOf } from './session-placeholders';

export interface TextReplacement {
  original: string;
  /** The value from the session, or the path of the field's value in the form's data. */
  replacement: unknown;
  isSession: boolean;
}

export interface TitledField {
  name?: string;
  title?: string;
}

/** These placeholders are replaced only where they are the whole value. */
const ALONE: string[] = [
  SessionPlaceholder.sessionUserFirstname,
  SessionPlaceholder.sessionUserLastname,
  SessionPlaceholder.sessionLocationAddress,
];
const OFFERED = Object.values(SessionPlaceholder).filter((placeholder) => !ALONE.includes(placeholder));

/** All that can be replaced in a text, the longest first: a short title may be part of a longer one. */
export function getTextReplacements(
  text: string,
  fields: readonly TitledField[] | Record<string, TitledField>,
  suffix = '',
  delimiter = '',
  session = currentSession(),
): TextReplacement[] {
  const hasOwner = !isEmptyValue((session.selectedMission as { owner?: { _id?: string } } | null | undefined)?.owner?._id);
  // Forms call this with every key press for every formula, and few texts have a placeholder of the session.
  const ofSession = OFFERED.filter((placeholder) => text.includes(placeholder))
    .filter((placeholder) => hasOwner || placeholder !== SessionPlaceholder.sessionOwnerId)
    .map((original) => ({ original, replacement: resolveSessionPlaceholder(original, session), isSession: true }))
    .filter(({ replacement }) => !isEmptyValue(replacement));
  const ofFields = Object.values(fields)
    .filter(({ title }) => title && text.includes(delimiter + title + delimiter))
    .map(({ title = '', name }) => ({ original: title, replacement: `${name}${suffix}`, isSession: false }));
  return [...ofSession, ...ofFields].sort((a, b) => b.original.length - a.original.length);
}

/** Replaces everything in one pass, so that inserted values are not searched for placeholders. */
export function replaceTexts(
  text: string,
  replacements: readonly TextReplacement[],
  write: (replacement: TextReplacement) => string,
): string {
  const found = replacements.filter(({ original }) => text.includes(original));
  if (!found.length) return text;
  const pattern = new RegExp(found.map(({ original }) => escapeRegExp(original)).join('|'), 'g');
  return text.replace(pattern, (match) => {
    const replacement = found.find(({ original }) => original === match);
    return replacement ? write(replacement) : match;
  });
}

/** A value as part of a text: a record as its id, a date in its stored form. */
function textForm(value: unknown): string {
  if (Array.isArray(value)) return value.map(textForm).join(',');
  if (value instanceof Date) return value.toISOString();
  if (typeof value === 'object' && value !== null) return textForm((value as { _id?: unknown })._id ?? JSON.stringify(value));
  return String(value ?? '');
}

/**
 * Fills in all texts within a value; the names of its fields stay as they are. Answers that are keys of a translated form become
 * words: `written` for conditions, which compare them, `shown` for texts that people read.
 */
export function fillPlaceholders<Value>(
  value: Value,
  words: keyof AnswerWords,
  fields: readonly TitledField[],
  data: object | null | undefined,
  suffix = '',
  session = currentSession(),
): Value {
  if (typeof value === 'string') {
    return replaceTexts(value, getTextReplacements(value, fields, suffix, '', session), ({ replacement, isSession }) =>
      isSession ? textForm(replacement) : wordsOf(session)[words](textForm(getAtPath(data, String(replacement)))),
    ) as Value;
  }
  const fill = <Member>(member: Member) => fillPlaceholders(member, words, fields, data, suffix, session);
  if (Array.isArray(value)) return value.map(fill) as Value;
  if (Object.prototype.toString.call(value) !== '[object Object]') return value;
  return Object.fromEntries(Object.entries(value as object).map(([key, member]) => [key, fill(member)])) as Value;
}

interface DatasetFilters {
  advancedFilters?: ({ values?: unknown[] | null }[] | null)[] | null;
}

/** The filters by which a field selects the records of a dataset that it offers, with the answers given so far. */
export function resolveDatasetFilters<Filters extends DatasetFilters>(
  slides: Parameters<typeof getSlideFields<TitledField>>[0],
  field: { datasetFilters?: Filters | null },
  data: object | null | undefined,
  suffix = '',
  session = currentSession(),
): Filters | null | undefined {
  const filters = deepCopy(field.datasetFilters);
  const fields = getSlideFields(slides);
  for (const filter of (filters?.advancedFilters ?? []).flatMap((group) => group ?? [])) {
    if (filter.values) filter.values = fillPlaceholders(filter.values, 'written', fields, data, suffix, session);
  }
  return filters;
}
