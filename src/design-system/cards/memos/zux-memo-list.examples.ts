/*
 * Shows the task list twice, with open tasks and with done ones. The due dates are counted from
 * the present, so the first open task is late whenever the page is loaded.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import type { MemoRecord } from './memo';
import './zux-memo-list';

const people = ['Ana Costa', 'Ben Okafor', 'Chloé Martin', 'Dev Patel'].map((name, index) => {
  const [firstName, lastName] = name.split(' ');
  return { _id: String(index), firstName, lastName };
});
/**
 * A day has 86,400,000 milliseconds; days(-1) is this time yesterday.
 */
const days = (count: number): Date => new Date(Date.now() + count * 86_400_000);

/**
 * A function, so that each example gets fresh records: a tick writes into them.
 */
const memos = (): MemoRecord[] => [
  {
    _id: '1',
    title: 'Check the cold room',
    users: people.slice(0, 2),
    duedate: days(-1),
    description: 'Write down what it says: <4 °C is good.',
  },
  { _id: '2', title: 'Order paper bags for the weekend', users: people, duedate: days(2) },
  { _id: '3', title: 'Call the florist', users: people.slice(3) },
];

export default examples('zux-memo-list', {
  'Open tasks': () => html`
    <zux-memo-list .memos=${memos()}></zux-memo-list>
  `,
  'Done tasks': () => html`
    <zux-memo-list
      type="closed"
      .memos=${memos().map((memo) => ({ ...memo, done: true, owner: people[0], _lmt: days(0) }))}
    ></zux-memo-list>
  `,
});
