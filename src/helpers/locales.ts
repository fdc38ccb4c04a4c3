/**
 * The languages that the client speaks and how each writes dates and numbers. The codes are the client's own: they
 * name the dictionaries and the fields of translation records, and some differ from the standard ones.
 */
export interface Language {
  /** The standard language tag, for `Intl` and the document's `lang`. */
  tag: string;
  /** The locale among `FORMAT_LOCALES` that writes numbers and dates like this language. */
  format: FormatLocale;
  /** The name of the language in the date library. */
  dates: string;
}

// prettier-ignore
export const FORMAT_LOCALES = [
  'en-GB', 'en-CA', 'fr-FR', 'de-DE', 'es-ES', 'nl-NL', 'pl-PL', 'it-IT', 'ru-RU', 'zh-Hans', 'zh-Hant', 'zh-Hant-HK',
  'pt-PT', 'pt-BR', 'ja-JA', 'he-HE', 'ar-AR', 'th-TH', 'tr-TR', 'bg-BG', 'el-EL', 'sl-SL', 'sk-SK',
] as const;
export type FormatLocale = (typeof FORMAT_LOCALES)[number];

const english: Language = { tag: 'en-GB', format: 'en-GB', dates: 'en-gb' };
const hongKong: Language = { tag: 'zh-Hant-HK', format: 'zh-Hant-HK', dates: 'zh-hk' };

// prettier-ignore
export const LANGUAGES: Record<string, Language> = {
  ar: { tag: 'ar', format: 'ar-AR', dates: 'ar' },
  bg: { tag: 'bg', format: 'bg-BG', dates: 'bg' },
  br: { tag: 'pt-BR', format: 'pt-BR', dates: 'pt-br' },
  ca: { tag: 'en-CA', format: 'en-CA', dates: 'en-ca' },
  cz: { tag: 'cs', format: 'sk-SK', dates: 'cs' },
  de: { tag: 'de', format: 'de-DE', dates: 'de' },
  el: { tag: 'el', format: 'el-EL', dates: 'el' },
  en: english,
  es: { tag: 'es', format: 'es-ES', dates: 'es' },
  et: { tag: 'et', format: 'sk-SK', dates: 'et' },
  fr: { tag: 'fr', format: 'fr-FR', dates: 'fr' },
  he: { tag: 'he', format: 'he-HE', dates: 'he' },
  hu: { tag: 'hu', format: 'sk-SK', dates: 'hu' },
  it: { tag: 'it', format: 'it-IT', dates: 'it' },
  ja: { tag: 'ja', format: 'ja-JA', dates: 'ja' },
  /** Shows text keys instead of texts, for people who write the texts. */
  key: english,
  kr: { tag: 'ko', format: 'ja-JA', dates: 'ko' },
  nl: { tag: 'nl', format: 'nl-NL', dates: 'nl' },
  pl: { tag: 'pl', format: 'pl-PL', dates: 'pl' },
  pt: { tag: 'pt-PT', format: 'pt-PT', dates: 'pt' },
  ro: { tag: 'ro', format: 'de-DE', dates: 'ro' },
  ru: { tag: 'ru', format: 'ru-RU', dates: 'ru' },
  sk: { tag: 'sk', format: 'sk-SK', dates: 'sk' },
  sl: { tag: 'sl', format: 'sl-SL', dates: 'sl' },
  th: { tag: 'th', format: 'th-TH', dates: 'th' },
  tr: { tag: 'tr', format: 'tr-TR', dates: 'tr' },
  ua: { tag: 'uk', format: 'sk-SK', dates: 'uk' },
  us: { tag: 'en-US', format: 'en-CA', dates: 'en' },
  zh_HK: hongKong,
  zhk: hongKong,
  zhs: { tag: 'zh-Hans', format: 'zh-Hans', dates: 'zh-cn' },
  zht: { tag: 'zh-Hant', format: 'zh-Hant', dates: 'zh-tw' },
};

/** The languages into which the client is translated. Texts of a company are always filled in for these. */
export const AVAILABLE_LANGUAGES: readonly string[] = ['en', 'us', 'ca', 'fr'];

/** The languages in which the client has words of its own. */
export const DICTIONARIES: readonly string[] = ['en', 'fr'];
/** The dictionary for a language: its own one, or else the English one. */
export const dictionaryOf = (code: string): string => (DICTIONARIES.includes(code) ? code : 'en');

/** What is known about a language code. An unknown one counts as English, but keeps its code. */
export function languageOf(code: string): Language {
  return Object.hasOwn(LANGUAGES, code) ? LANGUAGES[code] : { ...english, tag: isLanguageTag(code) ? code : 'en-GB' };
}

/** Loads how a language writes dates. Switching the language waits for this, so that dates are not drawn in two languages. */
export async function loadDateLocale(code: string): Promise<void> {
  const { dates } = languageOf(code);
  if (!/^(en|en-gb|fr)$/.test(dates)) await (await import('./date-locales')).DATE_LOCALES[dates]?.();
}

/** The standard language tag for one of the client's own codes. */
export const standardLanguageTag = (code: string): string => languageOf(code).tag;

function isLanguageTag(code: string): boolean {
  try {
    return Intl.getCanonicalLocales(code).length > 0;
  } catch {
    return false;
  }
}
