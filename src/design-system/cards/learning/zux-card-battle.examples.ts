/*
 * Collects sample states of the battle cards, most of them built by overriding fields of the entry
 * that battleOf returns. The card that waits goes through a small helper, the table form sets its
 * host class and its entry flag by hand, and the ended battles come from the shared BATTLES.
 */
import { html } from 'lit';
import type { BattleListEntry } from '@models/battle.model';
import { BATTLES, battleOf } from '../../testing/battles';
import { examples } from '../../testing/examples';
import './zux-card-battle';
import './zux-card-battle-history';

/**
 * Returns a function and not a template, so the markup is built when the example is called.
 */
const card = (entry: BattleListEntry) => () => html`
  <zux-card-battle .entry=${entry}></zux-card-battle>
`;

export default examples('zux-card-battle', {
  'A challenge': card(battleOf()),
  'An own one': card(battleOf({ battleStatus: 'accepted', battleChallenge: 'outgoing' })),
  'An own one that the other has played': card(battleOf({ battleStatus: 'accepted', hasOpponentPlayed: true })),
  Accepted: card(battleOf({ battleStatus: 'toplay' })),
  'Waiting for the other': card(battleOf({ battleStatus: 'waiting', score: 4, userDuration: 61 })),
  'In a table': () => html`
    <zux-card-battle class="grid-cell" .entry=${{ ...battleOf(), isGridCell: true }}></zux-card-battle>
  `,
  'How others ended': () =>
    [BATTLES['Won'], BATTLES['Lost']].map(
      (entry) => html`
        <zux-card-battle-history .entry=${entry}></zux-card-battle-history>
      `,
    ),
});
