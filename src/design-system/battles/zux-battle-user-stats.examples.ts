/*
 * Shows both layouts: the row for the phone, and the wide one that the class `web` switches on,
 * with `defeats` left at 0.
 */
import { html } from 'lit';
import { examples } from '../testing/examples';
import { battleOf } from '../testing/battles';
import './zux-battle-user-stats';

export default examples('zux-battle-user-stats', {
  'On the phone': () => html`
    <zux-battle-user-stats .user=${battleOf().user} points="240" victories="9" defeats="5"></zux-battle-user-stats>
  `,
  'On the desktop': () => html`
    <zux-battle-user-stats class="web" .user=${battleOf().user} points="1" victories="1"></zux-battle-user-stats>
  `,
});
