/** Shows, searches and compares texts that users and companies wrote. */
import { isEmptyValue } from './objects';
import { fillText, hasText, isTitle, type TextParams, translateKey, withTexts } from './texts';

/** The text key of a company's own text, standing alone: "WINDOWS_S2_K3". */
const TENANT_KEY = /^(?=.*_)[\p{Lu}\p{N}_]+$/u;

/**
 * A stored title or text in the user's language: "%KEY%" within it, or a company's text key alone, is replaced by its
 * text. A value that is no text comes back unchanged.
 */
export function translateStoredText<T>(text: T, params?: TextParams): T extends string ? string : T;
export function translateStoredText(text: unknown, params?: TextParams): unknown {
  if (typeof text !== 'string') return text;
  if (TENANT_KEY.test(text) && hasText(text)) return translateKey(text, params);
  if (isTitle(text)) return text.slice(1);
  // Tables call this thousands of times, and few texts contain a key.
  const translated = text.includes('%')
    ? withTexts(text).replace(/%([\p{L}\p{N}_]+)%/gu, (whole, key: string) => (hasText(key) ? translateKey(key, params) : whole))
    : text;
  return params ? fillText(translated, params) : translated;
}

type Named =
  { firstName?: string | null; lastName?: string | null; email?: string | null; username?: string | null } | null | undefined;

/** The names of a person as they were written, even if one is missing. People who were only invited have none but their address. */
export const writtenName = (user: Named): string =>
  [user?.firstName, user?.lastName].filter(Boolean).join(' ') || userDisplayName(user);

/** The name shown for a person: first and last name with capitals, else the email address, else the user name. */
export function userDisplayName(user: Named): string {
  if (!user) return '';
  const { firstName, lastName, email, username } = user;
  return firstName && lastName ? `${capitalizeWords(firstName)} ${capitalizeWords(lastName)}` : (email ?? '') || (username ?? '');
}

export const firstFilled = (...candidates: unknown[]): unknown => candidates.find((value) => !isEmptyValue(value));

/** A company's own text in the reader's language, which is found by its key. */
const ownText = ({ key, value }: Record<string, unknown>): unknown => (hasText(String(key)) ? translateKey(String(key)) : value);

/** The name shown for any record, in cells and in lists. Files and places keep theirs in other fields. */
export const titleOfRecord = (record: Record<string, unknown>): unknown =>
  firstFilled(
    ...[record['title'], record['name'], userDisplayName(record), ownText(record)],
    ...[record['_filename'], record['address'], record['firstName'], record['lastName'], record['_id']],
  );

/** The fields in which the name of a person is stored. */
export const PERSON_NAMES = ['firstName', 'lastName'];

/** When both fields of a person's name are searched, the words of the text, each of which must be found in one of them; otherwise none. */
export function wordsOfName(searchedFields: readonly string[], text: string): string[] {
  const words = text.split(/\s+/).filter(Boolean);
  return words.length > 1 && PERSON_NAMES.every((name) => searchedFields.includes(name)) ? words : [];
}

const capitalizeWords = (text: string): string => String(text).split(' ').map(capitalizeName).join(' ');

/** "O'Brien" and "McDonald" stay as they were written, "d'Arc-Müller" but for its first letter; "O'BRIEN" and "o'brien" become "O'Brien". */
const capitalizeName = (word: string): string =>
  /\p{Lu}\p{Ll}/u.test(word)
    ? capitalizeFirst(word)
    : word.toLowerCase().replace(/^.|['’]\p{L}/gu, (start) => start.toUpperCase());

/** The text with its first character in upper case; an empty text for a value that is none. */
export function capitalizeFirst(text: unknown): string {
  return typeof text === 'string' ? text.charAt(0).toUpperCase() + text.slice(1) : '';
}

/** Puts a backslash before every character that has a meaning in regular expressions. */
export const escapeRegExp = <T extends string | null | undefined>(text: T): T =>
  (text ? text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&') : text) as T;

/** 7 becomes "07", as a part of a time or date. */
export const twoDigits = (part: number): string => String(part).padStart(2, '0');
