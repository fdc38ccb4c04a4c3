/**
 * The translations of a form's texts. A translated text leaves the form: "%KEY%" stands there, and a record holds the text
 * in every language. Whatever names an option or a text follows its key.
 */
import { generateTranslationKey } from '@design-system/foundation/helpers/conditions/translation-key';
import { AVAILABLE_LANGUAGES } from '@design-system/foundation/helpers/locales';
import { TEXT_LANGUAGES } from '@design-system/foundation/helpers/text-languages';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import type { Translation } from '../translation.model';
import type { FormDefinition, Scoring } from './definition';
import { type RenamedOptions, optionText } from './options';
import { scoreKey } from './scoring';

/** Without `_id` until it is stored. */
export type TranslationEntry = Partial<Translation> & { key: string };

/** The texts of a form that stand on none of its pages. */
export const FORM_TEXTS = ['title', 'text', 'successtext', 'notifyBody'] as const satisfies readonly (keyof FormDefinition)[];

export const tokenOf = (key: string): string => `%${key}%`;

const withoutMarkup = (text: string): string => text.replace(/<[^>]*>/g, '').trim();

/** The key that a text stands for, also within markup: "%KEY%", or a bare one such as "WINDOWS_F2_K3". */
export function translationKeyOf(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined;
  const plain = text.includes('<') ? withoutMarkup(text) : text;
  if (/^%[^%\s]+%$/.test(plain)) return plain.slice(1, -1);
  return plain.includes('_') && !/\s/.test(plain) && plain === plain.toUpperCase() ? plain : undefined;
}

/** `holder` is the form, page, field or scoring in which the text stands. */
export type FindTranslation = (text: unknown, holder?: object) => TranslationEntry | undefined;

/** Finds the record of a token or a key. */
export function translationFinder(translations: readonly TranslationEntry[]): FindTranslation {
  const byKey = new Map(translations.map((record) => [withoutMarkup(record.key), record]));
  return (text) => byKey.get(translationKeyOf(text) ?? String(text));
}

export const isKnownTranslationKey = (text: unknown, translations: readonly TranslationEntry[]): boolean =>
  !!translationFinder(translations)(text);

/** The text of a key in one language, or another member of its record. */
export const findTranslationMember = (translations: readonly TranslationEntry[], member: string, key?: string | null): unknown =>
  (key && translationFinder(translations)(key)?.[member]) || null;

/** Takes over what was written for a text in one language; `stored` is the token that the form holds. */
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
  return { ...deepCopy(record), key: generateTranslationKey(text && withoutMarkup(text)) };
}

/** Which option becomes which when texts become tokens, or with `toValues` tokens become texts. */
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
 * Replaces every token for which there is something else, wherever it stands: in texts, options, what names options, and at
 * the end of the keys of scores.
 */
function replaceTokens(holder: unknown, replace: Replace, visited = new Set<unknown>()): void {
  if (!holder || typeof holder !== 'object' || holder instanceof Date || visited.has(holder)) return;
  // Fields know the fields that depend on them.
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

/** Formulas name other questions by their titles. */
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

/** Whether a form, a page or a field uses a token, which a new one then replaces everywhere. */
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
 * Gives the copy of a form, a page or a field translations of its own. The answer is to be stored; the texts of the original
 * stay with the original.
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

/** Those in which a text is kept: the client's own, and others as soon as somebody has translated it. */
export const languagesOf = (text: object = {}): string[] =>
  TEXT_LANGUAGES.filter((code) => AVAILABLE_LANGUAGES.includes(code) || (text as Record<string, unknown>)[code]);

/** Says before the title of a copy that it is one, in each language that has one. */
export function markAsCopy(
  copy: { title?: string },
  texts: readonly TranslationEntry[],
  prefix: string,
  readTitle: (title: string) => string,
): void {
  const title = translationFinder(texts)(copy.title) as Record<string, unknown> | undefined;
  if (!title) {
    copy.title = prefix + readTitle(copy.title ?? '');
    return;
  }
  for (const language of ['value', ...languagesOf(title)]) {
    const text = title[language];
    if (typeof text === 'string' && text && !text.startsWith(prefix)) title[language] = prefix + text;
  }
}

/** Puts the texts back where tokens stand: in a field, a page or a whole form. */
export function restoreFieldTexts(holder: object, translations: readonly TranslationEntry[]): void {
  const find = translationFinder(translations);
  replaceEverywhere(holder, (key) => find(key)?.value);
}

/** The records of the tokens that stand in something, each as often as it does. */
export function translationsIn(holder: unknown, find: FindTranslation): TranslationEntry[] {
  const found: TranslationEntry[] = [];
  replaceTokens([holder], (key) => {
    const record = find(key);
    if (record) found.push(record);
    return undefined;
  });
  return found;
}

/** The records whose texts a form shows. */
export function usedTranslations(
  translations: readonly TranslationEntry[],
  definition: FormDefinition,
  scorings = definition.scoring,
): { usedTranslations: TranslationEntry[] } {
  const texts = FORM_TEXTS.map((name) => definition[name]);
  const used = new Set(translationsIn([...texts, definition.slides, scorings], translationFinder(translations)));
  return { usedTranslations: translations.filter((record) => used.has(record)) };
}

/** Hides from machine translation what must stay as it is: the marks of gaps and the names of parameters. */
export function translationTextFilter(text: string, forward = true): string {
  if (forward)
    return text.replace(/\(\(|\)\)|%\{(\w+)\}/g, (mark, name?: string) => (name ? `<var id="${name}"></var>` : HIDDEN[mark]));
  const shown = text.replace(/<var id="(\w+)"><\/var>/g, '%{$1}');
  return Object.entries(HIDDEN).reduce((result, [mark, hidden]) => result.replaceAll(hidden, mark), shown);
}

const HIDDEN: Record<string, string> = { '((': '<mark>', '))': '</mark>' };
