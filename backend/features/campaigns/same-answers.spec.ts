/*
 * Checks that stored answers, titles, scores and filters follow a form when its words become
 * translation keys, turn back into words or are renamed. A form is written once with plain words
 * and once with keys; the tests patch it through the API, wait until the follow-up work is done
 * and compare the records. One backend serves all tests, and they build on each other: the first
 * leaves the audit campaign translated, and the second sets the seller's language to French, which
 * the mails of the third show. So they must run in this order.
 */
import type { EntityBase } from '@contract/wire';
import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';

/** The texts of a campaign that head office has translated. */
const TEXTS = {
  AUDIT_AUDIT_AAAAAAAA1: ['Audit', 'Visite'],
  CLEAN_CLEAN_AAAAAAAA2: ['Is it clean?', 'Est-ce propre ?'],
  CLEAN_YES_AAAAAAAA3: ['Yes', 'Oui'],
  CLEAN_NO_AAAAAAAA4: ['No', 'Non'],
  ORDER_ORDER_AAAAAAAA5: ['Order', 'Ordre'],
};
/**
 * In a form a key stands between percent signs. The names are taken by position, so they must keep
 * the order of TEXTS.
 */
const [audit, clean, yes, no, order] = Object.keys(TEXTS).map((key) => `%${key}%`) as [string, string, string, string, string];
/**
 * Scoring names its points by field and answer together, such as `cleanYes: 5`. In the translated
 * form the property name itself therefore holds a key, and points are found only if answer and
 * form use the same spelling.
 */
const formWith = (title: string, question: string, good: string, bad: string, score: string) => ({
  title,
  slides: [{ items: [{ name: 'clean', type: 'selectbuttons', title: question, values: [good, bad], opValues: [[good, bad]] }] }],
  scoring: [
    { title: 'Points', isActive: true, [`clean${good}`]: 5, [`clean${bad}`]: 1, total: 5, selectedFields: [{ name: 'clean', type: 'selectbuttons', values: [good, bad] }] },
    { title: score, [`clean${good}`]: 5, total: 5, selectedFields: [{ name: 'clean', type: 'selectbuttons' }] },
  ],
}); // prettier-ignore
const written = formWith('Audit', 'Is it clean?', 'Yes', 'No', 'Order');
const translated = formWith(audit, clean, yes, no, order);

let backend: TestBackend;
const entry = (_id: string, more: object): EntityBase => ({ _id, _tenantRef: 'garden', _acl: acl(['all']), ...more });
/**
 * The comment is the same word as an answer on purpose: it is free text and must stay "Yes" while
 * the value beside it turns into a key.
 */
const answered = (value: string) => ({ value, fieldType: 'selectbuttons', comments: 'Yes' });
const get = (name: string, id: string) => backend.database.collection(name).get(id) as unknown as Record<string, never>;
/** Changes something, and waits until what follows from it is done. */
async function change(who: 'admin' | 'office', path: string, changes: object) {
  const answer = await backend.call(who, 'PATCH', `/api/${path}`, changes);
  // The PATCH answers before the records have followed. They have done so once `changesOfForms` is
  // empty; reading earlier would find old values now and then.
  await vi.waitFor(() => expect(backend.database.collection('changesOfForms').all()).toEqual([]), 10_000);
  return answer;
}
const store = (form: object) => change('office', 'missiondescriptions/audit', form);

beforeAll(async () => {
  backend = await startTestBackend();
  const mission = { descriptionRef: 'audit', title: 'Audit', ownerRef: 'seller' };
  // The saved view names the path into the answer, `clean.value`, where other filters here name
  // just the field. Both spellings have to be recognised as the same question.
  const field = { fieldname: 'clean', fieldfiltername: 'clean.value', values: ['Yes'] };
  await backend.fill({
    missiondescriptions: [entry('audit', { ...written, type: 'mission' })],
    missions: [
      entry('done', { ...mission, status: 'finished', extraScores: { Order: { title: 'Order', value: 5 } } }),
      entry('draft', { ...mission, status: 'booked' }),
      entry('late', { ...mission, status: 'booked' }),
    ],
    missiondatas: [
      entry('a', { missionRef: 'done', missiondescriptionRef: 'audit', clean: answered('Yes') }),
      entry('b', { missionRef: 'draft', missiondescriptionRef: 'audit', clean: answered('No') }),
    ],
    customviews: [entry('view', { customViewsId: 'missiondatas-audit', sortsAndFilters: { filters: [field] } })],
    translations: Object.entries(TEXTS).map(([key, [value, fr]]) => ({
      _id: key,
      _tenantRef: 'garden',
      _acl: acl(['nobody']),
      key,
      value,
      en: value,
      fr,
    })),
  });
});
afterAll(() => backend.stop());

it('keeps each answer what it was when its campaign is translated, and when it is so no longer', async () => {
  const states = () => [
    get('missiondatas', 'a')['clean'],
    get('missiondatas', 'b')['clean'],
    get('missions', 'done')['title'],
    get('missions', 'done')['extraScores'],
    get('customviews', 'view')['sortsAndFilters']['filters'][0]['values'],
  ];
  // Kept to compare with at the end: translating and going back must leave no trace.
  const before = states();
  await store(translated);
  // Extra scores are stored under their title, so the property name has to change along with the
  // title inside it.
  expect(states()).toEqual([answered(yes), answered(no), audit, { [order]: { title: order, value: 5 } }, [yes]]);

  // A phone without a network has the form as it was.
  const finish = (id: string, value: string) =>
    backend.call('seller', 'POST', '/api/businesslogic/missionFinish', {
      params: { id, missiondata: { clean: answered(value) } },
    });
  // The mission is finished with the plain word while the stored form knows the answer by its key.
  // One point, that of the bad answer, shows that the word was matched to its key before scoring.
  expect((await finish('late', 'No')).body.data).toMatchObject({ score: { value: 1 }, status: 'finished' });
  await store(written);
  expect(states()).toEqual(before);
  // Now the other way round: the form has its words again, and the phone still sends a key. It
  // scores the same, and the word is what gets stored.
  expect((await finish('draft', no)).body.data).toMatchObject({ score: { value: 1 } });
  expect(get('missiondatas', 'b')['clean']).toEqual(answered('No'));
  // The next tests need the translated form.
  await store(translated);
});

it('finds what people read, in their language and in its order', async () => {
  const users = backend.database.collection('user');
  // From here on the seller reads French and the office does not, which the mails below depend on
  // too.
  await users.put([{ ...users.get('seller')!, language: 'fr' }]);
  await backend.fill({ missions: [entry('other', { title: 'Zebra crossing' }), entry('first', { title: 'Baskets' })] });
  const find = async (who: 'office' | 'seller', like: string) => {
    const query = { where: { title: { like } }, order: ['title ASC'], fields: ['_id'] };
    return (await backend.call(who, 'POST', '/api/missions/query', query)).body.map(({ _id }: EntityBase) => _id);
  };
  // The titles are stored as keys. "audi" is found in the word that the office reads, "AAAAA"
  // occurs only in the keys, and "visite" only in the French text, so the last two find nothing.
  expect([await find('office', 'audi'), await find('office', 'AAAAA'), await find('office', 'visite')]).toEqual([
    ['done', 'draft', 'late'],
    [],
    [],
  ]);
  // "draft" and "late" have the same title as "done" and could stand on either side of it. Without
  // them the order is certain: Audit, Baskets, Zebra crossing.
  expect((await find('office', '')).filter((id: string) => id !== 'draft' && id !== 'late')).toEqual(['done', 'first', 'other']);
  const named = { where: { title: 'Audit', descriptionRef: 'audit' } };
  // Filters name what the author has written, whoever uses them.
  for (const who of ['office', 'seller'] as const)
    expect((await backend.call(who, 'POST', '/api/missions/query', named)).body).toHaveLength(3);
  const search = { query: 'audit', collectionNames: ['missiondescriptions'] };
  expect((await backend.call('office', 'POST', '/api/businesslogic/textSearch', search)).body.results.missiondescriptions).toHaveLength(1); // prettier-ignore
});

it('tells nobody a key, and gives the words to whoever has one', async () => {
  // The key stands in the middle of a sentence, so replacing only texts that are a key as a whole
  // would let it through.
  const reminder = { descriptionRef: 'audit', mode: 'all', comment: `Please finish ${audit}` };
  await store({ ownerRef: 'office' });
  await backend.fill({ missions: [entry('open', { descriptionRef: 'audit', ownerRef: 'seller', status: 'booked' })] });
  await backend.call('office', 'POST', '/api/businesslogic/sendMissionReminders', reminder);
  await backend.call('office', 'POST', '/api/businesslogic/missionSendResult', {
    params: { id: 'done', emails: ['partner@example.com'] },
  });
  expect(backend.mails.map(({ subject }) => subject)).toEqual(['Visite', 'Visite', expect.stringMatching(/^Rapport.*Visite$/)]);
  // Every key in TEXTS contains these letters, so one search through subjects and bodies covers
  // them all.
  expect(JSON.stringify(backend.mails)).not.toContain('AAAAAAAA');
  // Here keys are asked for without the percent signs that surround them in a form.
  const keys = { params: { keys: ['CLEAN_YES_AAAAAAAA3'] } };
  const read = async (who: 'seller' | 'stranger') =>
    (await backend.call(who, 'POST', '/api/businesslogic/getTexts', keys)).body.data;
  // A stranger gets an empty list rather than an error.
  expect([await read('seller'), await read('stranger')]).toMatchObject([[{ value: 'Yes', fr: 'Oui' }], []]);
});

it('keeps the rows of a dataset what they were when it is translated', async () => {
  // A row holds the bare answer, not an object with a `value` as the answers of a mission do.
  const row = (_id: string, value: string) => ({ ...entry(_id, { custommodelRef: 'rooms' }), clean: value });
  const { slides } = written;
  type TileOf = ReturnType<typeof tileOf>;
  const tileOf = (_id: string) => ({ customModel: { _id }, filters: [[{ fieldname: 'clean', values: ['No'] }]] });
  // Gives the filter values in a fixed order: the tile on rooms, the tile on cars, then the flow
  // on rooms.
  const asked = () => {
    const { pages, topPages } = get('customapps', 'app') as Record<string, { tiles: TileOf[]; flow: TileOf }[]>;
    return [...pages![0]!.tiles, topPages![0]!.flow].map(({ filters }) => filters[0]![0]!.values[0]);
  };
  // The second page has no tiles, and the update has to get past it.
  await backend.fill({
    custommodels: [entry('rooms', { name: 'rooms', title: 'Rooms', slides })],
    custommodelinstances: [row('hall', 'Yes'), row('shed', 'No')],
    customapps: [
      entry('app', {
        pages: [{ tiles: [tileOf('rooms'), tileOf('cars')] }, { text: 'Empty' }],
        topPages: [{ flow: tileOf('rooms') }],
      }),
    ],
  });
  const patch = (path: string, changes: object) => change('admin', path, changes);
  const states = () => ['hall', 'shed'].map((id) => get('custommodelinstances', id)['clean'] as string);
  await patch('custommodels/rooms', { slides: translated.slides });
  // The tile on cars keeps "No": it filters another dataset, whose field merely has the same name.
  expect([states(), asked()]).toEqual([[yes, no], [no, 'No', no]]); // prettier-ignore
  // A phone without a network has them as they were.
  await patch('custommodelinstances/shed', { clean: 'Yes' });
  // The shed was "No" and has just been set to "Yes", which is stored as the key because the
  // dataset is translated.
  expect(states()).toEqual([yes, yes]);
  await patch('custommodels/rooms', { slides });
  expect(states()).toEqual(['Yes', 'Yes']);
  // The two names differ, so the filter can be followed only by `fieldfiltername`, which names the
  // question.
  const condition = { fieldname: 'of-its-own', fieldfiltername: 'clean', values: ['Yes'] };
  const question = { name: 'room', type: 'table', collectionName: 'rooms', datasetFilters: { advancedFilters: [[condition]] } };
  await backend.fill({ missiondescriptions: [entry('round', { slides: [{ items: [question] }] })] });
  await patch('custommodels/rooms', { slides: formWith('Rooms', 'Is it clean?', 'Spotless', 'No', '').slides });
  expect(states()).toEqual(['Spotless', 'Spotless']);
  // … and as they were called.
  await patch('custommodelinstances/shed', { clean: 'Yes' });
  expect(states()).toEqual(['Spotless', 'Spotless']);
  const [page] = get('missiondescriptions', 'round')['slides'] as { items: object[] }[];
  expect(page!.items).toMatchObject([{ datasetFilters: { advancedFilters: [[{ values: ['Spotless'] }]] } }]);
});

it('keeps cards in their column when it is called otherwise, and gives none to another one', async () => {
  const slides = (...values: string[]) => [{ items: [{ name: 'state', type: 'selectbuttons', values }] }];
  const card = (_id: string, state: string) => entry(_id, { missiondescriptionRef: 'board', state });
  await backend.fill({
    missiondescriptions: [entry('board', { type: 'kanban', ownerRef: 'office', slides: slides('New', 'Doing', 'Done') })],
    missiondatas: [card('one', 'New'), card('two', 'Doing'), card('three', 'Done')],
  });
  const states = async (...values: string[]) => {
    await change('office', 'missiondescriptions/board', { slides: slides(...values) });
    return ['one', 'two', 'three'].map((id) => get('missiondatas', id)['state'] as string);
  };
  // "Doing" has gone and "In progress" stands in its place between the same neighbours, so this is
  // a new name and card two follows it.
  expect(await states('New', 'In progress', 'Done')).toEqual(['New', 'In progress', 'Done']);
  // Again three columns become three, but "New" is removed and "Later" added. Going by position
  // alone would turn "New" into "In progress" and "Done" into "Later"; instead card one keeps
  // "New", although no column has that name any more.
  expect(await states('In progress', 'Done', 'Later')).toEqual(['New', 'In progress', 'Done']);
});
