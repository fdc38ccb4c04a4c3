/**
 * The translations of a form's texts. In the form, "%KEY%" replaces a translated text, and a record contains the text in
 * all languages. Everything that refers to an option or a text then uses the key.
 */
import { generateTranslationKey } from '@helpers/conditions/translation-key';
import { AVAILABLE_LANGUAGES } from '@helpers/locales';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import { deepCopy } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import type { Translation } from '../translation.model';
import type { FormDefinition, Scoring } from './definition';
import { type RenamedOptions, optionText } from './options';
import { scoreKey } from './scoring';

/** Has no `_id` until it is stored. */
export type TranslationEntry = Partial<Translation> & { key: string };

/** The texts of a form that are on none of its pages. */
export const FORM_TEXTS = ['title', 'text', 'successtext', 'notifyBody'] as const satisfies readonly (keyof FormDefinition)[];

export const tokenOf = (key: string): string => `%${key}%`;

/** The key in a text, also within markup: "%KEY%", or a key alone such as "WINDOWS_F2_K3". */
export function translationKeyOf(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined;
  const plain = text.includes('<') ? words(text).trim() : text;
  if (/^%[^%\s]+%$/.test(plain)) return plain.slice(1, -1);
  return plain.includes('_') && !/\s/.test(plain) && plain === plain.toUpperCase() ? plain : undefined;
}

/** `holder` is the form, page, field or scoring that contains the text. */
export type FindTranslation = (text: unknown, holder?: object) => TranslationEntry | undefined;

/** Finds the translation record for "%KEY%" or for the key alone. */
export function translationFinder(translations: readonly TranslationEntry[]): FindTranslation {
  const byKey = new Map(translations.map((record) => [words(record.key).trim(), record]));
  return (text) => byKey.get(translationKeyOf(text) ?? String(text));
}

export const isKnownTranslationKey = (text: unknown, translations: readonly TranslationEntry[]): boolean =>
  !!translationFinder(translations)(text);

/** The text of a key in one language, or another property of its record. */
export const findTranslationMember = (translations: readonly TranslationEntry[], member: string, key?: string | null): unknown =>
  (key && translationFinder(translations)(key)?.[member]) || null;

/** Stores the text that somebody has written in one language. `stored` is the key in the form. */
export function writeTranslationText(
  text: string,
  translations: TranslationEntry[],
  language: string,
  stored: string,
): { translations: TranslationEntry[]; updatedTranslation?: TranslationEntry } {
  const record = translationFinder(translations)(stored);
  if (!record || record[language] === text) return { translations };
  (record as Record<string, unknown>)[language] = text;
  return { translations, updatedTranslation: record };
}

export function copyTranslationWithNewKey({ _id, ...record }: TranslationEntry, baseLanguage: string): TranslationEntry {
  const text = (record[baseLanguage] as string | undefined) ?? record.value;
  return { ...deepCopy(record), key: generateTranslationKey(text && words(text).trim()) };
}

/** Which option replaces which, when texts become keys or, with `toValues`, keys become texts. */
export function renamesByTranslation(
  translations: readonly TranslationEntry[],
  toValues: boolean,
): (tokens: readonly unknown[]) => RenamedOptions {
  const find = translationFinder(translations);
  return (tokens) =>
    new Map(
      tokens.flatMap((token): [string, string][] => {
        const text = find(token)?.value;
        return text ? [toValues ? [optionText(token), text] : [text, optionText(token)]] : [];
      }),
    );
}

type Replace = (key: string) => string | undefined;

/**
 * Replaces all keys for which `replace` returns something: in texts, in options, in everything that refers to options, and
 * at the end of the names of scores.
 */
function replaceTokens(holder: unknown, replace: Replace, visited = new Set<unknown>()): void {
  if (!holder || typeof holder !== 'object' || holder instanceof Date || visited.has(holder)) return;
  // Fields refer to the fields that depend on them, which would lead round in circles.
  visited.add(holder);
  const record = holder as Record<string, unknown>;
  for (const [name, value] of Object.entries(record)) {
    const key = translationKeyOf(value);
    const replaced = key && replace(key);
    if (replaced) record[name] = replaced;
    else if (typeof value === 'string' && value.includes('%')) record[name] = replaceWithin(value, replace);
    else replaceTokens(value, replace, visited);
  }
}

/** Replaces keys within a text: formulas refer to other questions by their titles. */
const replaceWithin = (text: string, replace: Replace): string =>
  text.replace(/%[^%\s]+%/g, (token) => replace(token.slice(1, -1)) ?? token);

function replaceScoreKeys(scoring: Scoring, replace: Replace): void {
  for (const [name, score] of Object.entries(scoring)) {
    const token = /%[^%\s]+%$/.exec(name)?.[0];
    const replaced = token && replace(token.slice(1, -1));
    if (!replaced) continue;
    const renamed = scoreKey(name.slice(0, -token.length), replaced);
    delete scoring[name];
    scoring[renamed] = score;
  }
}

/** `holder` is a form, a page or a field. */
function replaceEverywhere(holder: object, replace: Replace): void {
  replaceTokens(holder, replace);
  for (const scoring of (holder as FormDefinition).scoring ?? []) replaceScoreKeys(scoring, replace);
}

/** Returns whether a form, a page or a field contains a key. With `newToken`, the key is replaced everywhere. */
export function updateTranslationKeys(oldToken: string, holder: object, newToken?: string): boolean {
  const oldKey = translationKeyOf(oldToken) ?? oldToken;
  let isFound = false;
  replaceEverywhere(holder, (key) => {
    if (key !== oldKey) return undefined;
    isFound = true;
    return newToken;
  });
  return isFound;
}

/**
 * Gives the copy of a form, a page or a field translation records of its own. The caller must store the returned records;
 * those of the original stay unchanged.
 */
export function renewTranslationKeys(
  copy: object,
  translations: readonly TranslationEntry[],
  baseLanguage: string,
): TranslationEntry[] {
  const find = translationFinder(translations);
  const copies = new Map<string, TranslationEntry>();
  replaceEverywhere(copy, (key) => {
    const record = find(key);
    if (!record) return undefined;
    const renewed = copies.get(record.key) ?? copyTranslationWithNewKey(record, baseLanguage);
    copies.set(record.key, renewed);
    return tokenOf(renewed.key);
  });
  return [...copies.values()];
}

/** The languages of a text: those of the client, and others for which it has a translation. */
export const languagesOf = (text: object = {}): string[] =>
  TEXT_LANGUAGES.filter((code) => AVAILABLE_LANGUAGES.includes(code) || (text as Record<string, unknown>)[code]);

// prettier-ignore
const NOT_IN_COPY = [
  '_id', 'ownerRef', 'active', 'recurring', 'recurrenceStopped', 'campaignStats', 'archived', 'publishedDate', '_ect', '_lmt',
];

/** Takes from a copy what only the original has, such as that it is published. */
export function beginAnew(copy: object): void {
  for (const name of NOT_IN_COPY) delete (copy as Record<string, unknown>)[name];
}

/** Puts a word such as "Copy" before the title of a copy, in each language that the title has. */
export function markAsCopy(copy: { title?: string }, texts: readonly TranslationEntry[], prefix: string): void {
  const title = translationFinder(texts)(copy.title) as Record<string, unknown> | undefined;
  if (!title) {
    copy.title = prefix + translateStoredText(copy.title ?? '');
    return;
  }
  for (const language of ['value', ...languagesOf(title)]) {
    const text = title[language];
    if (typeof text === 'string' && text && !text.startsWith(prefix)) title[language] = prefix + text;
  }
}

/** Replaces the keys in a field, a page or a whole form by their texts. */
export function restoreFieldTexts(holder: object, translations: readonly TranslationEntry[]): void {
  const find = translationFinder(translations);
  replaceEverywhere(holder, (key) => find(key)?.value);
}

/** The translation records for all keys in `holder`; one for each time that a key occurs. */
export function translationsIn(holder: unknown, find: FindTranslation): TranslationEntry[] {
  const found: TranslationEntry[] = [];
  replaceTokens([holder], (key) => {
    const record = find(key);
    if (record) found.push(record);
    return undefined;
  });
  return found;
}

/** The translation records whose keys are used in a form. */
export function usedTranslations(
  translations: readonly TranslationEntry[],
  definition: FormDefinition,
  scorings = definition.scoring,
): { usedTranslations: TranslationEntry[] } {
  const texts = FORM_TEXTS.map((name) => definition[name]);
  const used = new Set(translationsIn([...texts, definition.slides, scorings], translationFinder(translations)));
  return { usedTranslations: translations.filter((record) => used.has(record)) };
}

/** Protects the marks of gaps and the names of parameters during machine translation. */
export function translationTextFilter(text: string, forward = true): string {
  if (forward)
    return text.replace(/\(\(|\)\)|%\{(\w+)\}/g, (mark, name?: string) => (name ? `<var id="${name}"></var>` : HIDDEN[mark]));
  const shown = text.replace(/<var id="(\w+)"><\/var>/g, '%{$1}');
  return Object.entries(HIDDEN).reduce((result, [mark, hidden]) => result.replaceAll(hidden, mark), shown);
}

const HIDDEN: Record<string, string> = { '((': '<mark>', '))': '</mark>' };
