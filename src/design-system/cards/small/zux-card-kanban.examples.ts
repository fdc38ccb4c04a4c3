/*
 * Shows four cards as they would stand in a column of a board: one with a reference, one with a
 * long title, one with infos and one with a title alone. Together they cover the places where the
 * avatar and the priority can end up.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import type { CardEntry } from '../card-entry';
import './zux-card-kanban';

const user = { _id: 'u1', firstName: 'Samira', lastName: 'Belkacem' };
/**
 * Gives each card the padded, shadowed box around it, since the card draws no ground of its own.
 */
const cards = (...entries: CardEntry[]) => html`
  <div style="display:grid;gap:8px;width:16rem">
    ${entries.map(
      (entry) => html`
        <div style="padding:12px;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)">
          <zux-card-kanban .entry=${entry}></zux-card-kanban>
        </div>
      `,
    )}
  </div>
`;

/**
 * The second title is long enough to be cut after two lines.
 */
export default examples('zux-card-kanban', {
  'On a board': () =>
    cards(
      { title: 'Summer window display', reference: 'WIN-12', user, priority: 'high' },
      { title: 'Check that every price label of the new spring collection is where the plan wants it', user, priority: 'low' },
      {
        title: 'Repair request',
        infos: [
          { icon: 'calendar', text: '12 June' },
          { icon: 'comment', text: '3' },
        ],
        user,
      },
      { title: 'Nothing but a title' },
    ),
});
