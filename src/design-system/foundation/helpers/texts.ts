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

/** Adds texts of a language at run time, such as a tenant's own; they win over the dictionary. */
export function addTranslations(texts: Texts, code = language): void {
  addedTexts[code] = { ...addedTexts[code], ...texts };
  if (code === language) notifyUi('texts');
}

export function hasText(key: string): boolean {
  return findText(key) !== undefined;
}

function findText(key: string): string | undefined {
  const added = addedTexts[language];
  if (added && Object.hasOwn(added, key)) return added[key];
  return Object.hasOwn(dictionary, key) ? dictionary[key] : undefined;
}

/**
 * The text of a key, else the key itself. `%{name}` takes a parameter; variants parted by `||||` are chosen by
 * the parameter `smart_count`, in the order of the language's plural forms.
 */
export function translateKey(key: string, params?: TextParams): string {
  return fillText(findText(key) ?? key ?? '', params);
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
  return chosen.replace(/%\{(\w+)\}/g, (whole, name: string) => (params[name] == null ? whole : String(params[name])));
}

const pluralIndex = (count: number): number => pluralForms.indexOf(plurals.select(count));

/** In the order in which texts write them. */
function formsOf(rules: Intl.PluralRules): string[] {
  const forms: string[] = rules.resolvedOptions().pluralCategories;
  return PLURAL_ORDER.filter((form) => forms.includes(form));
}
