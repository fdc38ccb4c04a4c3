/**
 * Finds texts by their keys, and stands in for machine translation: it knows the texts of client and demo, and puts a mark before others.
 */
import type { EntityBase } from '@contract/wire';
import { GENERATED_KEY } from '@helpers/conditions/translation-key';
import type { ProcedureTable } from '../backend';
import { invalid } from '../http/errors';
import { dictionaryOf } from '../outbox/dictionary';
import { englishOf } from '../seed/texts/older-posts';

/** The provider's codes for languages whose codes in the client differ. */
const CLIENT_CODES: Record<string, string> = { 'zh-CN': 'zhs', 'zh-TW': 'zht', uk: 'ua', ko: 'kr', cs: 'cz' };

const MOST_KEYS = 2000;

export const procedures = {
  getTexts: ({ keys }, { backend, caller }) => {
    if (keys.length > MOST_KEYS) throw invalid(`${MOST_KEYS} texts are read at once`);
    const wanted = keys.filter((key) => GENERATED_KEY.test(key));
    const found = backend.database.collection('translations').find({ key: { inq: wanted } }, caller.tenantId);
    return found.map(({ _acl: _, group: __, missionDescriptionRef: ___, ...text }) => text as EntityBase & { key: string });
  },

  translate: (body, { backend }) => {
    const { query, sourceLang, targetLang } = body;
    const texts = (code: string) => dictionaryOf(CLIENT_CODES[code] ?? code, backend.settings.clientDir);
    const translated = texts(targetLang);
    const known = Object.entries(texts(sourceLang)).find(([key, text]) => text === query && translated[key]);
    const ofDemo = targetLang === 'en' ? englishOf(query) : undefined;
    return (known && translated[known[0]]) ?? ofDemo ?? `[${targetLang}] ${query}`;
  },
} satisfies ProcedureTable;
