/** Texts and filters of form definitions that name a value of the session or the title of another field. */
import { deepCopy, getAtPath, isEmptyValue } from '../objects';
import { escapeRegExp } from '../text';
import { getSlideFields } from './field-value';
import { SessionPlaceholder, currentSession, resolveSessionPlaceholder } from './session-placeholders';

export interface TextReplacement {
  original: string;
  /** The value of the session, or the path of the field's value in the form's data. */
  replacement: unknown;
  isSession: boolean;
}

export interface TitledField {
  name?: string;
  title?: string;
}

/** These are resolved only where a whole value is one placeholder. */
const ALONE: string[] = [
  SessionPlaceholder.sessionUserFirstname,
  SessionPlaceholder.sessionUserLastname,
  SessionPlaceholder.sessionLocationAddress,
];
const OFFERED = Object.values(SessionPlaceholder).filter((placeholder) => !ALONE.includes(placeholder));

/** What can be replaced in a text, the longest first, so that a title goes before a shorter one within it. */
export function getTextReplacements(
  text: string,
  fields: readonly TitledField[] | Record<string, TitledField>,
  suffix = '',
  delimiter = '',
  session = currentSession(),
): TextReplacement[] {
  const hasOwner = !isEmptyValue((session.selectedMission as { owner?: { _id?: string } } | null | undefined)?.owner?._id);
  // Forms ask with every key press for every formula, and few texts name a value of the session.
  const ofSession = OFFERED.filter((placeholder) => text.includes(placeholder))
    .filter((placeholder) => hasOwner || placeholder !== SessionPlaceholder.sessionOwnerId)
    .map((original) => ({ original, replacement: resolveSessionPlaceholder(original, session), isSession: true }))
    .filter(({ replacement }) => !isEmptyValue(replacement));
  const ofFields = Object.values(fields)
    .filter(({ title }) => title && text.includes(delimiter + title + delimiter))
    .map(({ title = '', name }) => ({ original: title, replacement: `${name}${suffix}`, isSession: false }));
  return [...ofSession, ...ofFields].sort((a, b) => b.original.length - a.original.length);
}

/** Replaces in one pass, so that nothing is searched in what was just put in. */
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

/** A value within a text: a record by its id, a date in the form in which it is stored. */
function textForm(value: unknown): string {
  if (Array.isArray(value)) return value.map(textForm).join(',');
  if (value instanceof Date) return value.toISOString();
  if (typeof value === 'object' && value !== null) return textForm((value as { _id?: unknown })._id ?? JSON.stringify(value));
  return String(value ?? '');
}

/** The value with all its texts filled in; names of members stay as they are. */
export function fillPlaceholders<Value>(
  value: Value,
  fields: readonly TitledField[],
  data: object | null | undefined,
  suffix = '',
  session = currentSession(),
): Value {
  if (typeof value === 'string') {
    return replaceTexts(value, getTextReplacements(value, fields, suffix, '', session), ({ replacement, isSession }) =>
      textForm(isSession ? replacement : getAtPath(data, String(replacement))),
    ) as Value;
  }
  const fill = <Member>(member: Member) => fillPlaceholders(member, fields, data, suffix, session);
  if (Array.isArray(value)) return value.map(fill) as Value;
  if (Object.prototype.toString.call(value) !== '[object Object]') return value;
  return Object.fromEntries(Object.entries(value as object).map(([key, member]) => [key, fill(member)])) as Value;
}

interface DatasetFilters {
  advancedFilters?: ({ values?: unknown[] | null }[] | null)[] | null;
}

/** The filters under which a field offers records of a dataset, for the answers given so far. */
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
    if (filter.values) filter.values = fillPlaceholders(filter.values, fields, data, suffix, session);
  }
  return filters;
}
