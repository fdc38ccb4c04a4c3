/*
 * Shows the virtual list with 10,000 rows of uneven height, and buttons that change its items
 * while it is on the screen. Each button builds a new array and hands it to `draw`, which keeps it
 * and renders the buttons and the list again into the same `div`. The page gets that `div` once,
 * and later changes happen inside it.
 */
import { html, render } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-ion-scroll';
import '../zux-avatar';
import './zux-ion-item';
import './zux-virtual-scroll';

interface Message {
  id: number;
  text: string;
}

const SENTENCES = [
  'The new display goes up in every store this week.',
  'Show us how it looks from the street, without reflections.',
  'The garland comes with the delivery of Tuesday.',
  'Thank you!',
  'Who can help in Lyon?',
];
/**
 * The cut depends on the id modulo 4, so the heights differ but can be repeated: id 0 takes
 * sentences 0 and 1, id 1 slices from 3 to 3 and stays empty, id 3 takes four. `Math.abs` keeps
 * the bounds positive for the negative ids of rows added above.
 */
const message = (id: number): Message => ({ id, text: SENTENCES.slice(Math.abs(id * 7) % 4, 2 + (Math.abs(id) % 4)).join(' ') });

const row = ({ id, text }: Message) => html`
  <zux-ion-item lines="full">
    <zux-avatar slot="start" .user=${{ _id: String(id), firstName: String(id) }}></zux-avatar>
    <b>Message ${id}</b>
    <div>${text}</div>
  </zux-ion-item>
`;

function longList() {
  const frame = document.createElement('div');
  let messages = Array.from({ length: 10_000 }, (_, id) => message(id));
  // In the fresh list `first` is 0 and `last` 10,000, so the buttons add ids -20 to -1 or 10,000
  // to 10,019. The array must be a new one each time, as Lit compares `items` by identity; hence
  // `toReversed`, not `reverse`.
  const draw = (next: Message[]): void => {
    messages = next;
    const [first, last] = [Math.min(messages[0].id, 0), messages.length];
    render(
      html`
        <div style="display:flex;flex-wrap:wrap;gap:8px;padding-bottom:8px">
          <zux-button @click=${() => draw([...Array.from({ length: 20 }, (_, id) => message(first - 20 + id)), ...messages])}>
            20 above
          </zux-button>
          <zux-button @click=${() => draw([...messages, ...Array.from({ length: 20 }, (_, id) => message(last + id))])}>
            20 below
          </zux-button>
          <zux-button @click=${() => draw(messages.toReversed())}>Turn round</zux-button>
        </div>
        <div style="position:relative;height:520px;background:var(--surface)">
          <zux-ion-scroll showScrollbar>
            <zux-virtual-scroll .items=${messages} .renderItem=${row}></zux-virtual-scroll>
          </zux-ion-scroll>
        </div>
      `,
      frame,
    );
  };
  draw(messages);
  return html`
    ${frame}
  `;
}

export default examples('zux-virtual-scroll', { '10,000 rows': longList });
