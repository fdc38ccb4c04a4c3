/** Translates a form of the demo as head office would do it: keys take the places of its texts. */
import type { EntityBase } from '@contract/wire';
import { AVAILABLE_LANGUAGES } from '@helpers/locales';
import { deepCopy } from '@helpers/objects';
import type { FormDefinition } from '@models/form-definition/definition';
import { translateFormContent } from '@models/form-definition/texts';
import { type TranslationEntry, tokenOf, updateTranslationKeys } from '@models/form-definition/translations';
import type { SeedContext } from '../../backend';
import { FRENCH } from '../texts/french';

/** The length of a key's last part, which is random elsewhere. */
const RANDOM = 9;

type Words = Record<string, string | undefined>;

export function translated<Form extends EntityBase>(
  { id }: SeedContext,
  form: Form,
  languages: Record<string, Words> = { fr: FRENCH },
): { form: Form; texts: EntityBase[] } {
  const copy = { ...deepCopy(form), languages: Object.keys(languages) };
  const { _id, _acl, group, _ect } = form;
  const texts: TranslationEntry[] = [];
  translateFormContent(copy as FormDefinition, texts, 'en', { missionDescriptionRef: _id, group: group as string[] });
  for (const [at, text] of texts.entries()) {
    const own = id('text', _id, at);
    const key = text.key.slice(0, -RANDOM) + own.slice(0, RANDOM).toUpperCase();
    updateTranslationKeys(tokenOf(text.key), copy, tokenOf(key));
    for (const language of AVAILABLE_LANGUAGES) text[language] = text.value;
    for (const [language, words] of Object.entries(languages)) text[language] = inWords(text.value!, words);
    Object.assign(text, { _id: own, key, _acl, _ect });
  }
  return { form: copy, texts: texts as EntityBase[] };
}

/** Translates each paragraph of a formatted text by itself. */
const inWords = (text: string, words: Words): string =>
  text.replace(/(^|>)([^<]+)/g, (_, tag: string, said: string) => tag + (words[said] ?? said));
