/** Texts that users and tenants wrote, as they are shown, searched and matched. */
import { isEmptyValue } from './objects';
import { type TextParams, fillText, hasText, translateKey, withTexts } from './texts';

/** A tenant's own key standing alone, such as "WINDOWS_S2_K3". */
const TENANT_KEY = /^(?=.*_)[\p{Lu}\p{N}_]+$/u;

/**
 * A stored title or text in the user's language: "%KEY%" within it and a tenant's key alone become their texts.
 * What is no text comes back as it is.
 */
export function translateStoredText<T>(text: T, params?: TextParams): T extends string ? string : T;
export function translateStoredText(text: unknown, params?: TextParams): unknown {
  if (typeof text !== 'string') return text;
  if (TENANT_KEY.test(text) && hasText(text)) return translateKey(text, params);
  // Tables ask for thousands of texts at once, and few hold a key.
  const translated = text.includes('%')
    ? withTexts(text).replace(/%([\p{L}\p{N}_]+)%/gu, (whole, key: string) => (hasText(key) ? translateKey(key, params) : whole))
    : text;
  return params ? fillText(translated, params) : translated;
}

/** How a person is shown: first and last name with capitals, else the e-mail address, else the user name. */
export function userDisplayName(
  user:
    { firstName?: string | null; lastName?: string | null; email?: string | null; username?: string | null } | null | undefined,
): string {
  if (!user) return '';
  const { firstName, lastName, email, username } = user;
  return firstName && lastName ? `${capitalizeWords(firstName)} ${capitalizeWords(lastName)}` : (email ?? '') || (username ?? '');
}

export const firstFilled = (...candidates: unknown[]): unknown => candidates.find((value) => !isEmptyValue(value));

/** What a record says in one line, in cells as in lists. Files and places are called by other names. */
export const titleOfRecord = (record: Record<string, unknown>): unknown =>
  firstFilled(
    ...[record['title'], record['name'], userDisplayName(record), record['value']],
    ...[record['_filename'], record['address'], record['firstName'], record['lastName'], record['_id']],
  );

/** What people are called stands in two fields. */
export const PERSON_NAMES = ['firstName', 'lastName'];

/** The words of a text that may be a whole name, each to be found in one of its fields; else nothing. */
export function wordsOfName(searchedFields: readonly string[], text: string): string[] {
  const words = text.split(/\s+/).filter(Boolean);
  return words.length > 1 && PERSON_NAMES.every((name) => searchedFields.includes(name)) ? words : [];
}

const capitalizeWords = (text: string): string => String(text).toLowerCase().split(' ').map(capitalizeFirst).join(' ');

/** The text with its first character in upper case, nothing for what is no text. */
export function capitalizeFirst(text: unknown): string {
  return typeof text === 'string' ? text.charAt(0).toUpperCase() + text.slice(1) : '';
}

type Searchable = string | { title?: unknown; name?: unknown; description?: unknown; value?: unknown };

/** The items in which a text occurs, whatever its case: in the item itself or in its title, name, description or value. */
export function filterItemsByText<Item extends Searchable>(items: readonly Item[] | null | undefined, text: string): Item[] {
  const wanted = text.toUpperCase();
  const holds = (value: unknown): boolean => typeof value === 'string' && value.toUpperCase().includes(wanted);
  const translated = (value: unknown): unknown => (typeof value === 'string' ? translateKey(value) : value);
  return (items ?? []).filter((item) =>
    typeof item === 'string'
      ? holds(item)
      : holds(translated(item.title)) || holds(item.name) || holds(translated(item.description)) || holds(item.value),
  );
}

/** The text with a backslash before every character that means something in a regular expression. */
export const escapeRegExp = <T extends string | null | undefined>(text: T): T =>
  (text ? text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&') : text) as T;

/** For searches: without capitals and accents. */
export const plainText = (text: string): string => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** A part of a time or a date: 7 as "07". */
export const twoDigits = (part: number): string => String(part).padStart(2, '0');
