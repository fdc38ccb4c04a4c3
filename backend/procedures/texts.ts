/** The stand-in for machine translation: texts of the client and of the demo that exist in both languages, else the text with a mark. */
import type { ProcedureTable } from '../backend';
import { dictionaryOf } from '../outbox/dictionary';
import { englishOf } from '../seed/texts/older-posts';
import { checkShape } from '../shapes';

/** The codes of the provider, where the client has others. */
const CLIENT_CODES: Record<string, string> = { 'zh-CN': 'zhs', 'zh-TW': 'zht', uk: 'ua', ko: 'kr', cs: 'cz' };

export const procedures = {
  translate: (body, { backend }) => {
    checkShape(body, { query: 'text', sourceLang: 'text', targetLang: 'text' });
    const { query, sourceLang, targetLang } = body;
    const texts = (code: string) => dictionaryOf(CLIENT_CODES[code] ?? code, backend.settings.clientDir);
    const translated = texts(targetLang);
    const known = Object.entries(texts(sourceLang)).find(([key, text]) => text === query && translated[key]);
    const ofDemo = targetLang === 'en' ? englishOf(query) : undefined;
    return (known && translated[known[0]]) ?? ofDemo ?? `[${targetLang}] ${query}`;
  },
} satisfies ProcedureTable;
