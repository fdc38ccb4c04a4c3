/*
 * Draws 200 made-up chats, or people made from them, in a `zux-grid` and watches the rows within.
 * `chats` and `people` time this through `stand`, which clears the page first and waits until a
 * row has content. `message` also begins with `stand`, but then counts which rows update when one
 * chat changes. All of them share one page, so they must run one after another.
 */
import '@design-system/cards/other-cards';
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import '@design-system/foundation/components/zux-app';
import '@grid/zux-grid';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const app = root.appendChild(document.createElement('zux-app'));
Object.assign(app, { getSession: () => ({ userId: 'me' }), getPermissions: () => ({}) });
const page = app.appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';
void loadAllIcons();

const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"><path fill="#7577ff" d="M0 0h1v1H0z"/></svg>')}`;
/**
 * Minutes below zero roll back into the hour before: `at(1)` is 07:59 local time and `at(199)` is
 * 04:41, so the chats are listed newest first.
 */
const at = (number: number): string => new Date(2026, 0, 1, 8, -number).toISOString();
const chats = Array.from({ length: 200 }, (_, number) => {
  const others = [{ _id: `u${number}`, firstName: 'Ann', lastName: `Noël ${number}`, imageData: picture }];
  return {
    _id: `c${number}`,
    channel: `me_u${number}`,
    others,
    users: others,
    unreads: number % 3,
    isOnline: number % 2 === 0,
    lastMessage: 'Until then we say green is the new red.',
    lastMessageDate: at(number),
    lastMessageAlternate: true,
  };
});
/**
 * `_id` comes after the spread, so a person carries the id of the chat, `c0` instead of `u0`.
 */
const people = chats.map(({ _id, others: [user], lastMessageDate }) => ({ ...user, _id, _ect: lastMessageDate }));

/**
 * Drawing again with the same template keeps the grid element and only sets what has changed,
 * which `message` depends on.
 */
const draw = (entityType: string, items: readonly object[]): unknown =>
  render(
    html`
      <zux-grid scrollable hideToolbar displayType="card-list" entityType=${entityType} .items=${items}></zux-grid>
    `,
    page,
  );

type Row = Element & { performUpdate(): void };
/**
 * The rows lie two shadow roots deep, in the grid's and then in each entity's. Entities that have
 * no shadow root yet add nothing.
 */
const rows = (): Row[] =>
  [...(page.firstElementChild as ZuxGridComponent).renderRoot.querySelectorAll('zux-entity')].flatMap((entity) => [
    ...(entity.shadowRoot?.querySelectorAll<Row>('zux-card-list') ?? []),
  ]);
const isDrawn = (): boolean => rows().some(({ shadowRoot }) => shadowRoot?.childElementCount);

async function stand(entityType: string, items: readonly object[]): Promise<number> {
  render(nothing, page);
  await nextFrame();
  const start = performance.now();
  draw(entityType, items);
  while (!isDrawn()) await nextFrame();
  await nextFrame();
  return performance.now() - start;
}

export const works: Works = {
  chats: () => stand('channel', chats),
  people: () => stand('user', people),
  /** How many rows are drawn anew when a message arrives in the third chat. */
  async message() {
    await stand('channel', chats);
    const drawn = new Set<Row>();
    for (const row of rows()) {
      const perform = row.performUpdate.bind(row);
      // The wrapper sits on the row itself and hides the method of its class, while the bound
      // original still does the drawing. A row that updates twice counts once, as `drawn` is a
      // set.
      row.performUpdate = () => {
        drawn.add(row);
        perform();
      };
    }
    // A new object with the same `_id`, one minute newer than the first chat. It moves to the top,
    // so the order becomes c2, c0, c1, c3, while the other chats stay the same objects.
    const changed = { ...chats[2]!, lastMessage: 'Also on Saturday?', lastMessageDate: at(-1), unreads: 3 };
    draw('channel', [changed, ...chats.filter(({ _id }) => _id !== changed._id)]);
    for (let frame = 0; frame < 5; frame++) await nextFrame();
    return drawn.size;
  },
};
