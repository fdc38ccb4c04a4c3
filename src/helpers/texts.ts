/** All texts of the client. `TranslateService` puts them in; elements and services read them here. */
import { dictionaryOf, standardLanguageTag } from './locales';
import { notifyUi } from './ui-state';

export type Texts = Record<string, string>;
export type TextParams = Record<string, unknown>;

const PLURAL_ORDER = ['zero', 'one', 'two', 'few', 'many', 'other'];

let language = 'en';
let dictionary: Texts = {};
/** Texts that were added at run time, for each language. */
const addedTexts: Partial<Record<string, Texts>> = {};
/** The added texts in the language of their author, where a translation is shown instead. */
const writtenTexts: Texts = {};
let plurals = new Intl.PluralRules('en-GB');
let pluralForms = formsOf(plurals);

export function currentLanguageCode(): string {
  return language;
}

export function setCurrentLanguage(code: string): void {
  language = code;
  plurals = new Intl.PluralRules(standardLanguageTag(dictionaryOf(code)));
  pluralForms = formsOf(plurals);
}

/** Replaces the dictionary; texts that were added at run time stay. */
export function setTranslations(texts: Texts): void {
  dictionary = texts;
  notifyUi('texts');
}

/**
 * Adds texts of a language at run time, such as a company's own; they go before the dictionary. `written` has the
 * originals of translated ones.
 */
export function addTranslations(texts: Texts, code = language, written: Texts = {}): void {
  addedTexts[code] = { ...addedTexts[code], ...texts };
  for (const [key, text] of Object.entries(texts)) {
    if (written[key] && written[key] !== text) writtenTexts[key] = written[key];
    else delete writtenTexts[key];
  }
  if (code === language) notifyUi('texts');
}

/** Removes added texts that replace the dictionary's own, except those in `known`. The dictionary's appear again. */
export function forgetTranslations(known: ReadonlySet<string>): void {
  const texts = Object.entries(addedTexts[language] ?? {});
  addedTexts[language] = Object.fromEntries(texts.filter(([key]) => known.has(key) || !Object.hasOwn(dictionary, key)));
}

/** The texts that `addTranslations` has added, in the form in which it takes them. */
export const addedIn = (code: string): [texts: Texts, written: Texts] => [addedTexts[code] ?? {}, writtenTexts];

export function hasText(key: string): boolean {
  return findText(key) !== undefined;
}

/** "%KEY%" stands for a text that a company has written and translated. Its key ends with nine random characters. */
const TOKEN = /%([\p{Lu}\p{N}_]*_[A-Z\d]{9})%/gu;
/** Shown until a missing text has been fetched. */
const COMING = '…';

export const keysIn = (value: unknown): string[] =>
  Array.from((typeof value === 'string' ? value : (JSON.stringify(value) ?? '')).matchAll(TOKEN), ([, key]) => key);

/** Keys without a text here. The listener of `followMissingTexts` fetches their texts. */
let missing = new Set<string>();
let tellMissing: ((keys: string[]) => void) | undefined;

/** Calls the listener each time that keys without a text were drawn. */
export function followMissingTexts(listener: (keys: string[]) => void): void {
  tellMissing = listener;
  if (missing.size) tellSoon();
}

function tellSoon(): void {
  queueMicrotask(() => {
    if (!tellMissing || !missing.size) return;
    const keys = [...missing];
    missing = new Set();
    tellMissing(keys);
  });
}

/** Replaces the keys of a company's texts within a text. */
export const withTexts = (text: string): string =>
  text.includes('%')
    ? text.replace(TOKEN, (_, key: string) => {
        const found = findText(key);
        if (found !== undefined) return found;
        if (!missing.size) tellSoon();
        missing.add(key);
        return COMING;
      })
    : text;

/** The same, but with the original texts instead of translations. */
export const asWritten = (text: string): string =>
  text.includes('%') ? text.replace(TOKEN, (token, key: string) => writtenTexts[key] ?? findText(key) ?? token) : text;

function findText(key: string): string | undefined {
  const added = addedTexts[language];
  if (added && Object.hasOwn(added, key)) return added[key];
  return Object.hasOwn(dictionary, key) ? dictionary[key] : undefined;
}

/**
 * The text for a key. Without one, the key itself comes back, in which keys like "%KEY%" are replaced. `%{name}` takes a
 * parameter; of variants between `||||`, the parameter `smart_count` chooses one, in the order of the language's plural
 * forms.
 */
export function translateKey(key: string, params?: TextParams): string {
  return fillText(findText(key) ?? withTexts(key ?? ''), params);
}

const NO_KEY = '\u2060';
/** A title that people have written. An invisible sign before "PLAN" keeps it from being taken for a text key. */
export const asTitle = <Title extends string | undefined>(title: Title): Title =>
  (title && /^[\p{Lu}\d.]+$/u.test(title) ? NO_KEY + title : title) as Title;

export const isTitle = (text: string): boolean => text.startsWith(NO_KEY);

/** The label before a value, with a colon. French has a space before it. */
export const translateLabel = (key: string): string => translateKey(key) + (language.startsWith('fr') ? '\u00a0:' : ':');

export function fillText(text: string, params?: TextParams): string {
  let chosen = text;
  if (text.includes('||||')) {
    const variants = text.split('||||').map((variant) => variant.trim());
    const count = params?.['smart_count'];
    chosen = variants[typeof count === 'number' ? Math.min(pluralIndex(count), variants.length - 1) : 0] ?? '';
  }
  if (!params) return chosen;
  return chosen.replace(/%\{(\w+)\}/g, (whole, name: string) => (params[name] == null ? whole : withTexts(String(params[name]))));
}

const pluralIndex = (count: number): number => pluralForms.indexOf(plurals.select(count));

/** The plural forms of a language, in the order in which texts write them. */
function formsOf(rules: Intl.PluralRules): string[] {
  const forms: string[] = rules.resolvedOptions().pluralCategories;
  return PLURAL_ORDER.filter((form) => forms.includes(form));
}
