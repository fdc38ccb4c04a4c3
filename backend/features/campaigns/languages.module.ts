/** In which language a form was written, and what its readers with another English than the British one get. */
import { ENGLISH_ELSEWHERE } from '@helpers/text-languages';
import type { FormDefinition } from '@models/form-definition/definition';
import { baseLanguageOf } from '@models/form-definition/normal-form';
import type { EntityBase } from '@contract/wire';
import type { BackendModule, Database, Derivation, EntityInput } from '../../backend';
import { EVERY_COMPANY } from '../../database/companies';
import { textsIn } from '../../query/values';
import { changeEach } from '../../records/change-each';
import { storedAs } from '../../rights/places';

const FORMS = ['missiondescriptions', 'custommodels'];
const CORRECTED = 'languages';

type Rules = [collection: string, rule: Derivation][];

export const languagesModule: BackendModule = {
  name: 'languages',
  start(backend) {
    const { database } = backend;
    const withLanguage: Derivation = (form) => inLanguageOfAuthor(database, form);
    const rules: Rules = [['translations', withEnglish], ...FORMS.map((name): Rules[number] => [name, withLanguage])];
    for (const [name, rule] of rules) database.derive(name, rule);
    correctStored(database, rules).catch((error: unknown) => backend.app.log.error(error));
  },
};

/** The first start corrects what was stored before. Phones load only what has changed since they last asked, and of this the texts alone. */
async function correctStored(database: Database, rules: Rules): Promise<void> {
  const settings = database.collection('settings');
  if (settings.get(CORRECTED)) return;
  for (const [name, rule] of rules) {
    const records = database.collection(name);
    const by = { operation: 'translate', isSilent: name !== 'translations' };
    await changeEach(records, records.parts({}, EVERY_COMPANY), by, (record) => rule(record, undefined) !== record && record);
  }
  await settings.put([{ _id: CORRECTED }]);
}

/** American and Canadian readers get the English text, unless somebody has written one for them. */
function withEnglish(text: EntityInput, before?: EntityBase): EntityInput {
  const { en, value, language } = text as Record<string, unknown>;
  const meant = textsIn([language, ...textsIn(text['copied'])]);
  const written = [value, before?.['value'], before?.['en']];
  const late = ENGLISH_ELSEWHERE.filter((code) => {
    const read = text[code] || value;
    return read !== en && written.includes(read) && !meant.includes(code);
  });
  return en && late.length ? { ...text, ...Object.fromEntries(late.map((code) => [code, en])) } : text;
}

/** Sheets of answers say "Yes" in the language of the form. Lessons have the language of their course. */
function inLanguageOfAuthor(database: Database, form: EntityInput): EntityInput {
  if (form['baseLanguage'] || form['type'] === 'lesson') return form;
  const author = storedAs(database, 'user', String((form as EntityBase)._acl?.creator));
  const baseLanguage = baseLanguageOf(form as FormDefinition) ?? author?.['language'];
  return baseLanguage ? { ...form, baseLanguage } : form;
}
