/** The one store of texts. `TranslateService` fills it, elements and services read from it. */
import { dictionaryOf, standardLanguageTag } from './locales';
import { notifyUi } from './ui-state';

export type Texts = Record<string, string>;
export type TextParams = Record<string, unknown>;

const PLURAL_ORDER = ['zero', 'one', 'two', 'few', 'many', 'other'];

let language = 'en';
let dictionary: Texts = {};
/** Added at run time, by language. */
const addedTexts: Partial<Record<string, Texts>> = {};
/** Of these as their authors have written them, where that is something else. */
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

/** Replaces the dictionary; texts added at run time stay. */
export function setTranslations(texts: Texts): void {
  dictionary = texts;
  notifyUi('texts');
}

/** Adds texts of a language at run time, such as a tenant's own; they win over the dictionary. `written` is what was translated. */
export function addTranslations(texts: Texts, code = language, written: Texts = {}): void {
  addedTexts[code] = { ...addedTexts[code], ...texts };
  for (const [key, text] of Object.entries(texts)) {
    if (written[key] && written[key] !== text) writtenTexts[key] = written[key];
    else delete writtenTexts[key];
  }
  if (code === language) notifyUi('texts');
}

/** What `addTranslations` has taken in, to be given to it again. */
export const addedIn = (code: string): [texts: Texts, written: Texts] => [addedTexts[code] ?? {}, writtenTexts];

export function hasText(key: string): boolean {
  return findText(key) !== undefined;
}

/** "%KEY%": a text that a tenant has written and translated. Its key ends with nine random characters. */
const TOKEN = /%([\p{Lu}\p{N}_]*_[A-Z\d]{9})%/gu;
/** For a text that is still on its way. */
const COMING = '…';

export const keysIn = (value: unknown): string[] =>
  Array.from((typeof value === 'string' ? value : (JSON.stringify(value) ?? '')).matchAll(TOKEN), ([, key]) => key);

/** Keys that nobody here knows: whoever fetches texts hears of them. */
let missing = new Set<string>();
let tellMissing: ((keys: string[]) => void) | undefined;

/** Each time some were met in what is drawn. */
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

/** Puts the tenant's texts in the places of their keys. */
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

/** The same as their authors have written them. */
export const asWritten = (text: string): string =>
  text.includes('%') ? text.replace(TOKEN, (token, key: string) => writtenTexts[key] ?? findText(key) ?? token) : text;

function findText(key: string): string | undefined {
  const added = addedTexts[language];
  if (added && Object.hasOwn(added, key)) return added[key];
  return Object.hasOwn(dictionary, key) ? dictionary[key] : undefined;
}

/**
 * The text of a key, else the key itself; what is no key may hold some. `%{name}` takes a parameter; variants parted by `||||` are chosen by
 * the parameter `smart_count`, in the order of the language's plural forms.
 */
export function translateKey(key: string, params?: TextParams): string {
  return fillText(findText(key) ?? withTexts(key ?? ''), params);
}

/** What stands before a value. French has a space before the colon. */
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

/** In the order in which texts write them. */
function formsOf(rules: Intl.PluralRules): string[] {
  const forms: string[] = rules.resolvedOptions().pluralCategories;
  return PLURAL_ORDER.filter((form) => forms.includes(form));
}
