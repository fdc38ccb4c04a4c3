import { AVAILABLE_LANGUAGES } from './locales';

/**
 * The languages in which companies may write, and which people may choose. Where the client itself is not translated, its
 * own texts are English.
 */
// prettier-ignore
export const TEXT_LANGUAGES: readonly string[] = [
  ...AVAILABLE_LANGUAGES, 'ar', 'bg', 'br', 'cz', 'de', 'el', 'es', 'et', 'he', 'hu', 'it', 'ja', 'kr', 'nl', 'pl', 'pt', 'ro', 'ru',
  'sk', 'sl', 'th', 'tr', 'ua', 'zhk', 'zhs', 'zht',
];

/** American and Canadian English have menus of their own. What is written in English is written for their readers, too. */
export const ENGLISH_ELSEWHERE: readonly string[] = ['us', 'ca'];
