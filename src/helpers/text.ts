/** Shows, searches and compares texts that users and companies wrote. */
import { unescapeMarkup } from './escape-markup';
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

/** Only these names make a tag: in "R&D's <new> FAQ", "<new>" is a word. Names with "-" or ":" are those of elements of other programs. */
const TAG_NAMES =
  'abbr|address|area|article|aside|audio|a|base|bdi|bdo|big|blockquote|body|br|button|b|canvas|caption|center|cite|code|colgroup|col|dd|del|' +
  'details|dfn|dialog|div|dl|dt|embed|em|fieldset|figcaption|figure|font|footer|form|frame|h[1-6r]|header|head|html|iframe|img|input|ins|i|' +
  'kbd|label|legend|link|li|main|mark|math|meta|nav|noscript|object|ol|option|path|picture|pre|p|q|samp|script|section|select|small|source|' +
  'span|strike|strong|style|sub|summary|sup|svg|s|table|tbody|td|template|textarea|tfoot|thead|th|title|tr|tt|ul|u|var|video|wbr|xml|' +
  '[a-z]\\w*[-:][\\w:-]*';
const TAG = new RegExp(`<(/?(?:${TAG_NAMES}))(?=[\\s/>])[^<>]*(?:>|$)`, 'gi');
const NO_TAG = new RegExp(`<(?=/?[a-z])(?!/?(?:${TAG_NAMES})[\\s/>])`, 'gi');
const LINE = /^\/?(p|div|li|[duo]l|d[dt]|t[dhr]|table|blockquote|pre|h\d)$/i;

/** Whether a text is formatted. */
export const hasMarkup = (text: unknown): boolean => typeof text === 'string' && text.search(TAG) >= 0;

/** Markup in which words between "<" and ">" are shown as well. */
export const keepWords = (markup: string): string => markup.replace(NO_TAG, '&lt;');

/** What is read of markup, with its line breaks. Keys in it must have been replaced before. */
export function words(markup: string | null | undefined): string {
  if (!markup || !/[<&]/.test(markup)) return markup ?? '';
  let text = '';
  let isNewLine = false;
  // Every second piece is the name of a tag.
  const pieces = markup.split(TAG);
  pieces.forEach((piece, index) => {
    const isTag = index % 2 === 1;
    if (isTag && LINE.test(piece)) isNewLine = true;
    if (isTag ? !/^br$/i.test(piece) : (isNewLine && !piece.trim()) || /^(script|style)$/i.test(pieces[index - 1] ?? '')) return;
    if (isNewLine && text && !text.endsWith('\n')) text += '\n';
    isNewLine = false;
    text += isTag ? '\n' : piece;
  });
  return unescapeMarkup(text);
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

/** The name shown for any record, in cells and in lists. Files and places keep theirs in other fields. */
export const titleOfRecord = (record: Record<string, unknown>): unknown =>
  firstFilled(
    ...[record['title'], record['name'], userDisplayName(record), record['value']],
    ...[record['_filename'], record['address'], record['firstName'], record['lastName'], record['_id']],
  );

/** The fields in which the name of a person is stored. */
export const PERSON_NAMES = ['firstName', 'lastName'];

/** When both fields of a person's name are searched, the words of the text, each of which must be found in one of them; otherwise none. */
export function wordsOfName(searchedFields: readonly string[], text: string): string[] {
  const words = text.split(/\s+/).filter(Boolean);
  return words.length > 1 && PERSON_NAMES.every((name) => searchedFields.includes(name)) ? words : [];
}

const capitalizeWords = (text: string): string => String(text).toLowerCase().split(' ').map(capitalizeFirst).join(' ');

/** The text with its first character in upper case; an empty text for a value that is none. */
export function capitalizeFirst(text: unknown): string {
  return typeof text === 'string' ? text.charAt(0).toUpperCase() + text.slice(1) : '';
}

type Searchable = string | { title?: unknown; name?: unknown; description?: unknown; value?: unknown };

/** The items that contain the text, in upper or lower case: in the item itself or in its title, name, description or value. */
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

/** Puts a backslash before every character that has a meaning in regular expressions. */
export const escapeRegExp = <T extends string | null | undefined>(text: T): T =>
  (text ? text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&') : text) as T;

/** For comparisons in searches: lower case, without accents. */
export const plainText = (text: string): string => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** 7 becomes "07", as a part of a time or date. */
export const twoDigits = (part: number): string => String(part).padStart(2, '0');
