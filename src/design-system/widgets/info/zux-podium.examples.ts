/*
 * Shows the podium with three winners and with one; in the second case ranks 2 and 3 stay as bare
 * steps, so the shape of the podium is kept.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-podium';

const person = (firstName: string, lastName: string) => ({ _id: firstName, firstName, lastName });
const users = [
  { rank: 1, points: 1280, user: person('Nadia', 'Benali') },
  { rank: 2, points: 1125, user: person('Maximilian', 'von der Heydenreich') },
  { rank: 3, points: 990, user: person('Li', 'Wang') },
];

export default examples('zux-podium', {
  'Three winners': () => html`
    <zux-podium .usersRanked=${users}></zux-podium>
  `,
  'A new team': () => html`
    <zux-podium .usersRanked=${users.slice(0, 1)}></zux-podium>
  `,
});
