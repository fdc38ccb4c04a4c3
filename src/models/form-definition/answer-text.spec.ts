import { type Wording, answerText } from './answer-text';

const NAMES: Record<string, string> = { p1: 'Coffee', p2: 'Honey' };
const words: Wording = {
  say: (text) => text,
  key: (name) => `(${name})`,
  date: (value, as) => `${as} ${new Date(value).toISOString().slice(0, 16)}`,
  number: String,
  price: (value) => `${value} €`,
  list: (texts) => texts.join(', '),
  nameOf: (_, id) => NAMES[id],
};
const ann = { _id: 'u1', firstName: 'ann', lastName: 'lee', username: 'ann@a.b' };
const at = '2026-03-04T08:30:00.000Z';

// prettier-ignore
it.each<[type: string, value: unknown, text: string]>([
  ['text', 'Late', 'Late'],
  ['number', -1337, '(NONAPPLICABLE)'],
  ['toggle', false, '(ZUVEXANO)'],
  ['date', at, 'day 2026-03-04T08:30'],
  ['datetime-local', at, 'moment 2026-03-04T08:30'],
  ['time', at, 'time 2026-03-04T08:30'],
  ['range', [20, 60], '20 - 60'],
  ['selectmulti', ['a', 'b'], 'a, b'],
  ['user', ann, 'Ann Lee'],
  ['address', { title: '1 Quai, Lyon', _geoloc: [4, 45] }, '1 Quai, Lyon'],
  ['catalog', { p1: 2, p2: 1, total: 3, price: 28.7 }, '2 Coffee, 1 Honey - 28.7 €'],
  ['catalog', { p1: 2, gone: 1, lost: 2, price: 82 }, '2 Coffee, 3 (PRODUCTS) - 82 €'],
  ['pricecheck', { p1: 9.5 }, 'Coffee 9.5 €'],
  ['prouductssales', [{ productRef: 'p1', count: 7 }], '7 Coffee'],
  ['task', [{ text: { value: 'Call' }, user: { value: ann } }, { text: { value: 'Paint' } }], 'Call (Ann Lee), Paint'],
  ['todo', { title: 'Soon', user: ann, values: [{ text: { value: 'Order' } }] }, 'Soon: Order'],
  ['checklist', { currentTasks: ['Move'], previousTasks: [{ text: 'Paint', status: 'validated' }] }, 'Paint ((TASKDONE)); (NEXTACTIONS): Move'],
  ['planassign', { plans: [{ title: 'First week' }], users: [ann] }, 'First week: Ann Lee'],
  ['table', [{ _id: 'r1', custommodelRef: 'x', title: 'Till', serial: 'K1' }, { _id: 'r2', serial: 'K2' }], 'Till, K1; K2'],
  ['table', [{ shelf: 'a.jpg', shelfNotes: { drawings: 'b.png', _geoloc: [4, 45] }, title: 'Till' }], 'a.jpg, Till'],
  ['connect', [['Tea', 'Pot'], ['Bread', 'Butter']], 'Tea, Pot; Bread, Butter'],
  ['missingword', ['', 'Tea'], '–, Tea'],
  ['signature', 'data:image/svg+xml,x', '(SIGNATURE)'],
])('An answer of the kind %s says %o as "%s"', (type, value, text) => {
  expect(answerText({ type }, value, words)).toBe(text);
});

it.each([
  ['swipecards', { categories: ['No', 'Yes'] }, [[], ['a', 'b']], 'Yes: a, b'],
  ['textarea', { language: 'html' }, '<p>Call <b>R&amp;D</b></p><p>Soon</p>', 'Call R&D\nSoon'],
  ['categorizewords', { categories: ['Fruit', 'Tool'] }, [['Apple'], ['Saw']], 'Fruit: Apple; Tool: Saw'],
  [
    'multiinput',
    { columns: ['What', 'How many'] as never },
    [
      ['Lamp', '3'],
      ['', '3'],
    ],
    'What: Lamp, How many: 3; How many: 3',
  ],
])('An answer of the kind %s is said in words', (type, more, value, text) => {
  expect(answerText({ type, ...more }, value, words)).toBe(text);
});
