import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

const LEA = { _id: 'admin', firstName: 'Léa', lastName: 'Maillard', username: 'Boss', imageData: 'lea.jpg' };
const EVA = { _id: 'eva', firstName: 'Eva' };
const SELLER = { _id: 'seller', firstName: 'seller' };

describe('names and pictures of people', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    const ofAll = { _tenantRef: 'garden', _acl: acl(['all'], 'office') };
    await backend.fill({ feeds: [{ _id: 'post', ...ofAll }], custommodels: [{ _id: 'keys', ...ofAll }] });
  });
  afterAll(() => backend.stop());
  const save = async (who: 'seller' | 'manager' | 'office', method: string, path: string, record: object) =>
    (await backend.call(who, method, `/api/${path}`, record)).body;
  const reply = (who: string, text: string) => ({ _id: text, userRef: who, user: LEA, text });

  // prettier-ignore
  it.each<[what: string, collection: string, sent: object, stored: object]>([
    ['a question', 'questions', { title: 'Why?', user: LEA }, { userRef: 'seller', user: SELLER }],
    ['a comment, and a reply in it', 'feedsComments', { feedRef: 'post', user: LEA, comments: [reply('seller', 'a'), reply('admin', 'b')] },
      { userRef: 'seller', user: SELLER, comments: [{ userRef: 'seller', user: SELLER, text: 'a' }] }],
    ['a card for a colleague', 'missions', { type: 'todo', ownerRef: 'manager', owner: LEA, ownerDisplayName: 'Léa', creator: LEA },
      { owner: { firstName: 'manager' }, ownerDisplayName: 'manager', creator: SELLER }],
    ['a ticked task', 'missions', { type: 'todo', todo: { values: [{ finished: { value: true }, user: { selfAssigned: true, value: LEA } }] } },
      { todo: { values: [{ user: { value: SELLER } }] } }],
    ['a task for somebody', 'missions', { type: 'todo', todo: { values: [{ user: { value: { ...LEA, _id: 'manager', note: 'x' } } }] } },
      { todo: { values: [{ user: { value: { _id: 'manager', firstName: 'manager', note: 'x' } } }] } }],
    ['a contact and a store, who are no colleagues', 'memos', { contact: EVA, contactRef: 'eva', location: { imageData: 'a.jpg' }, locationRef: 'lyon', soldBy: 'Eva' },
      { contact: EVA, location: { imageData: 'a.jpg' }, soldBy: 'Eva' }],
    ['somebody who is the answer in a row of a dataset', 'custommodelinstances', { custommodelRef: 'keys', user: { ...LEA, _id: 'manager' } },
      { user: { _id: 'manager', firstName: 'manager' } }],
  ])('are those of whom the record refers to: %s', async (_, collection, sent, stored) => {
    expect(await save('seller', 'POST', collection, sent)).toMatchObject(stored);
  });

  it('come without the rest of the person, whatever the question that was answered with them', async () => {
    const whole = {
      ...SELLER,
      username: 'seller',
      paypalEmail: 'me@pay.example',
      oneSignalId: ['phone'],
      location: { title: 'Lyon' },
    };
    const missions = [
      { _id: 'own', _tenantRef: 'garden', type: 'mission', status: 'booked', ownerRef: 'seller', _acl: acl(['all']) },
    ];
    await backend.fill({ missions } as never);
    const answers = {
      missionRef: 'own',
      asked: { fieldType: 'text', value: whole },
      asked2: { fieldType: 'text', value: [whole] },
    };
    const stored = await save('seller', 'POST', 'missiondatas', answers);
    const card = { ...SELLER, username: 'seller' };
    expect([stored.asked.value, stored.asked2.value]).toEqual([card, [card]]);
    expect((await save('seller', 'POST', 'memos', { title: 'Call', assigned: whole })).assigned).toEqual({
      ...card,
      location: { title: 'Lyon' },
    });
  });

  it('stay as they were for a colleague’s tick, and for whoever is gone', async () => {
    const gone = { _id: 'gone', firstName: 'Ada' };
    const values = [SELLER, gone].map((value) => ({ finished: { value: true }, user: { selfAssigned: true, value } }));
    await backend.fill({
      missions: [
        { _id: 'list', _tenantRef: 'garden', type: 'todo', creatorRef: 'manager', todo: { values }, _acl: acl(['all']) },
      ],
    } as never);
    const { todo } = await save('manager', 'PATCH', 'missions/list', { title: 'Today', todo: { values } });
    expect(todo.values.map(({ user }: { user: { value: object } }) => user.value)).toEqual([SELLER, gone]);
  });

  it('stand under the own words alone, also where somebody keeps order', async () => {
    const { _id } = await save('seller', 'POST', 'questions', { title: 'Where?', group: ['all'] });
    const answer = await save('seller', 'POST', 'questionsAnswers', {
      questionRef: _id,
      text: 'There',
      comments: [reply('seller', 'a')],
    });
    const comments = [
      ...answer.comments,
      reply('admin', 'Dismissed'),
      { ...reply('office', 'a'), text: 'Dismissed' },
      reply('office', 'b'),
    ];
    const kept = await save('office', 'PATCH', `questionsAnswers/${answer._id}`, { text: 'Nowhere', comments });
    expect([kept.text, ...kept.comments.map(({ userRef, text }: Record<string, string>) => `${userRef}: ${text}`)]).toEqual(['There', 'seller: a', 'office: b']); // prettier-ignore
    const [first, second] = kept.comments;
    const removed = await save('office', 'PATCH', `questionsAnswers/${answer._id}`, { comments: [{ ...first, isRemoved: true }, second] }); // prettier-ignore
    expect(removed.comments).toHaveLength(1);
  });
});
