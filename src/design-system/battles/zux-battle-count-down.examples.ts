/*
 * Shows the count-down with both players while `start` is still false; the user gets a record of 9
 * to 5.
 */
import { html } from 'lit';
import { examples } from '../testing/examples';
import { battleOf } from '../testing/battles';
import './zux-battle-count-down';

const { user, opponent } = battleOf();

export default examples('zux-battle-count-down', {
  'Before it begins': () => html`
    <zux-battle-count-down
      style="height:32rem"
      .user=${{ ...user, battleStats: { won: 9, lost: 5 } }}
      .opponent=${opponent}
    ></zux-battle-count-down>
  `,
});
