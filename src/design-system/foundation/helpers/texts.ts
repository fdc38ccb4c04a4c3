/** The one store of texts. `TranslateService` fills it, elements and services read from it. */
import { standardLanguageTag } from './locales';
import { notifyUi } from './ui-state';

export type Texts = Record<string, string>;
export type TextParams = Record<string, unknown>;

const PLURAL_ORDER = ['zero', 'one', 'two', 'few', 'many', 'other'];

let language = 'en';
let dictionary: Texts = {};
let dynamicTexts: Texts = {};
let plurals = new Intl.PluralRules('en-GB');

export function currentLanguage(): string {
  return language;
}

export function setCurrentLanguage(code: string): void {
  if (code !== language) dynamicTexts = {};
  language = code;
  plurals = new Intl.PluralRules(standardLanguageTag(code));
}

/** Replaces the dictionary; texts added at run time stay until the language changes. */
export function setTranslations(texts: Texts): void {
  dictionary = texts;
  notifyUi('texts');
}

/** Adds texts at run time, such as a tenant's own; they win over the dictionary. */
export function addTranslations(texts: Texts): void {
  dynamicTexts = { ...dynamicTexts, ...texts };
  notifyUi('texts');
}

export function hasText(key: string): boolean {
  return Object.hasOwn(dynamicTexts, key) || Object.hasOwn(dictionary, key);
}

/**
 * The text of a key, else the key itself. `%{name}` takes a parameter; variants parted by `||||` are chosen by
 * the parameter `smart_count`, in the order of the language's plural forms.
 */
export function translateKey(key: string, params?: TextParams): string {
  const text = Object.hasOwn(dynamicTexts, key) ? dynamicTexts[key] : Object.hasOwn(dictionary, key) ? dictionary[key] : key;
  return fillText(text ?? '', params);
}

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

function pluralIndex(count: number): number {
  const forms = plurals.resolvedOptions().pluralCategories;
  return PLURAL_ORDER.filter((form) => forms.includes(form as Intl.LDMLPluralRule)).indexOf(plurals.select(count));
}
