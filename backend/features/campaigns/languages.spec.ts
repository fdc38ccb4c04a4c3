import { type TestBackend, acl, startTestBackend } from '../../testing/test-backend';
import { languagesModule } from './languages.module';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

const text = { key: 'PRICE', value: 'Prix', language: 'fr', fr: 'Prix', en: 'Prix', us: 'Prix', ca: 'Prix' };
const read = (id: string) => {
  const { us, ca, _lmt } = backend.database.collection('translations').get(id)!;
  return { us, ca, _lmt };
};

it.each<[string, object, object, object]>([
  ['follow the English one that is new', {}, { en: 'Price' }, { us: 'Price', ca: 'Price' }],
  ['follow it again', { en: 'Prize', us: 'Prize', ca: 'Amount' }, { en: 'Price' }, { us: 'Price', ca: 'Amount' }],
  [
    'follow it when the original is new',
    { en: 'Price' },
    { value: 'Tarif', fr: 'Tarif', us: 'Tarif' },
    { us: 'Price', ca: 'Price' },
  ],
  ['stay where they are meant to be the original', {}, { en: 'Price', copied: ['fr', 'us'] }, { us: 'Prix', ca: 'Price' }],
  ['stay where they are the original', { language: 'us' }, { en: 'Price' }, { us: 'Prix', ca: 'Price' }],
  ['stay while there is no English one', { en: undefined }, { de: 'Preis' }, { us: 'Prix', ca: 'Prix' }],
])('Texts for America and Canada %s', async (_, before, change, after) => {
  await backend.fill({ translations: [{ ...text, ...before, _id: 'price', _tenantRef: 'garden', _acl: acl(['all']) }] });
  expect((await backend.call('office', 'PATCH', '/api/translations/price', change)).status).toBe(200);
  expect(read('price')).toMatchObject(after);
});

it('corrects texts that were stored before, so that phones load them', async () => {
  const _lmt = new Date('2026-01-01');
  const stored = { ...text, _tenantRef: 'garden', _lmt };
  await backend.fill({ translations: [{ ...stored, _id: 'old', en: 'Price' }, { ...stored, _id: 'right' }] }); // prettier-ignore
  await backend.database.collection('settings').delete(['languages']);
  void languagesModule.start?.(backend);
  await vi.waitFor(() => expect(read('old')).toMatchObject({ us: 'Price', ca: 'Price' }));
  expect(read('old')._lmt).not.toEqual(_lmt);
  expect(read('right')).toEqual({ us: 'Prix', ca: 'Prix', _lmt });
});

it('notes in which language a form was written, except for lessons', async () => {
  const users = backend.database.collection('user');
  await users.put([{ ...users.get('office')!, language: 'fr' }]);
  const add = async (form: object) =>
    (await backend.call('office', 'POST', '/api/missiondescriptions', { title: 'Vitrine', group: ['all'], ...form })).body;
  expect(await add({ type: 'mission' })).toMatchObject({ baseLanguage: 'fr' });
  expect(await add({ type: 'mission', baseLanguage: 'de' })).toMatchObject({ baseLanguage: 'de' });
  expect(await add({ type: 'lesson' })).not.toHaveProperty('baseLanguage');
  // Forms outlive their authors.
  const forms = backend.database.collection('missiondescriptions');
  await backend.fill({ missiondescriptions: [{ _id: 'old', _tenantRef: 'garden', _acl: acl(['all'], 'office') }] });
  await backend.database.move(['office'], 'user', 'user_archive', {});
  await forms.put([{ ...forms.get('old')!, title: 'Vitrine' }]);
  expect(forms.get('old')).toMatchObject({ baseLanguage: 'fr' });
});
