import { AVAILABLE_LANGUAGES } from './locales';

/** What a tenant may write in, and its people may choose. Where the client has no words in a language, it speaks English. */
// prettier-ignore
export const TEXT_LANGUAGES: readonly string[] = [
  ...AVAILABLE_LANGUAGES, 'ar', 'bg', 'br', 'cz', 'de', 'el', 'es', 'et', 'he', 'hu', 'it', 'ja', 'kr', 'nl', 'pl', 'pt', 'ro', 'ru',
  'sk', 'sl', 'th', 'tr', 'ua', 'zhk', 'zhs', 'zht',
];
