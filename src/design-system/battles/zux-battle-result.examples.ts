/*
 * Makes one example for each entry of `BATTLES`, under the same name, so a new sample battle
 * appears here by itself.
 */
import { html } from 'lit';
import { examples } from '../testing/examples';
import { BATTLES } from '../testing/battles';
import './zux-battle-result';

export default examples(
  'zux-battle-result',
  Object.fromEntries(
    Object.entries(BATTLES).map(([name, entry]) => [
      name,
      () => html`
        <zux-battle-result .entry=${entry}></zux-battle-result>
      `,
    ]),
  ),
);
