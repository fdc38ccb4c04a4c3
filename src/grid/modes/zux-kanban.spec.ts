/*
 * Checks the board at three levels. A table of cases calls arrangeCards directly and compares
 * titles and card orders, without drawing anything. The next tests mount a real board in a
 * browser, move things by finger, mouse and keys, and compare both what is drawn and which events
 * were told. The last test mounts the whole grid, to see that it passes the board's events on
 * under other names. Elements stay in the page until unmountAll runs after each test.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import '@design-system/cards/small/zux-card-kanban';
import { FormFieldType } from '@helpers/field-types';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { swipe } from '@design-system/testing/swipe';
import type { FormField } from '@models/form-field';
import { type BoardParts, arrangeCards } from './board-columns';
import '../zux-grid';
import type { ZuxGridComponent } from '../zux-grid';
import './zux-kanban';
import type { ZuxKanbanComponent } from './zux-kanban';

const columns = [
  { _id: 'a', title: 'To do' },
  { _id: 'b', title: 'Done' },
];
/**
 * The choices of size mix a plain text with a record, as both must give a column. The text is its
 * own title, while the record is found by its id: a card that holds { _id: 'L' } lands under
 * Large.
 */
const fields = [
  { name: 'size', type: FormFieldType.select, values: ['S', { _id: 'L', title: 'Large' }] },
  { name: 'ready', type: FormFieldType.toggle },
  { name: 'who', type: FormFieldType.user },
] as FormField[];
const ada = { _id: 'a', firstName: 'Ada', lastName: 'Lind' };
/**
 * In the table, card 4 holds a copy of this object and card 1 the object itself. Both are expected
 * in one column, so people must be matched by id and not by identity. Ada's column comes first
 * although Ben's card does.
 */
const ben = { _id: 'b', firstName: 'Ben', lastName: 'Moor' };
const workflow = {
  steps: [
    { _id: 's1', title: 'Draft' },
    { _id: 's2', title: 'Check' },
  ],
};

describe('a board', () => {
  // prettier-ignore
  const cases: [string, BoardParts, string[]][] = [
    ['by its columns, lost cards in the first', { columns, items: [{ _id: 1, kanbanColumnId: 'b' }, { _id: 2, kanbanColumnId: 'gone' }, { _id: 3 }] }, ['To do: 2,3', 'Done: 1']],
    ['by an answer, with a column for those without', { columns, columnField: 'size', suffix: '.value', boardFields: fields, items: [{ _id: 1, size: { value: { _id: 'L' } } }, { _id: 2 }] }, ['S: ', 'Large: 1', 'WITHOUTVALUE: 2']],
    ['by yes and no', { columnField: 'ready', boardFields: fields, items: [{ _id: 1, ready: false }, { _id: 2, ready: true }] }, ['ZUVEXAYES: 2', 'ZUVEXANO: 1']],
    ['by people', { columnField: 'who', boardFields: fields, items: [{ _id: 1, who: ben }, { _id: 2 }, { _id: 3, who: ada }, { _id: 4, who: { ...ben } }] }, ['Ada Lind: 3', 'Ben Moor: 1,4', 'WITHOUTVALUE: 2']],
    ['by people, before the first card', { columnField: 'who', boardFields: fields, items: [] }, ['WITHOUTVALUE: ']],
    ['by the steps of its work', { workflow, items: [{ _id: 1, mission: { workflowState: { stepId: 's2' } } }] }, ['Draft: ', 'Check: 1']],
  ];
  it.each(cases)('is arranged %s', (_, parts, expected) => {
    // An array in a template is joined with commas, so ids 2 and 3 read as 'To do: 2,3', and a
    // column without cards ends after the colon and a space.
    expect(arrangeCards(parts).map(({ title, itemsOrder }) => `${title}: ${itemsOrder}`)).toEqual(expected);
  });

  afterEach(unmountAll);

  // Mounts three cards, all in the first column, and returns the element with the list of its
  // events and two readers. The readers query the page at each call, so they show the state after
  // a move.
  async function board(part: Partial<ZuxKanbanComponent> = {}) {
    const items = ['x', 'y', 'z'].map((_id) => ({ _id, kanbanColumnId: 'a', mission: { title: _id } }));
    const element = await mount<ZuxKanbanComponent>(html`
      <zux-kanban entityType="missiondatas" style="width:600px" .columns=${columns} .items=${items}></zux-kanban>
    `);
    Object.assign(element, part);
    // Cards are filled in after the board itself is drawn. Their size is final only then, and the
    // tests measure positions and aim gestures at them.
    await vi.waitUntil(() =>
      element.renderRoot.querySelector('zux-entity')?.shadowRoot?.querySelector('zux-card-kanban.hydrated'),
    );
    await settled(element);
    const events: [string, never][] = [];
    for (const name of ['cardUpdated', 'columnsChanged', 'cardSelected', 'columnAdded']) {
      element.addEventListener(name, (event) => events.push([name, (event as CustomEvent<never>).detail]));
    }
    const all = (selector: string): HTMLElement[] => [...element.renderRoot.querySelectorAll<HTMLElement>(selector)];
    // Gives one text for each column, in drawn order, with the ids of its cards run together: 'To
    // do: xyz'. One comparison thus covers the order of columns and of cards.
    const drawn = (): string[] =>
      all('.kanban-board').map((column) => {
        const cards = [...column.querySelectorAll('.item-container')].map(({ id }) => id).join('');
        return `${column.getAttribute('aria-label')}: ${cards}`;
      });
    return { element, events, all, drawn };
  }

  it('lets a finger that has rested move a card, and tells what is to be stored', async () => {
    const { events, all, drawn } = await board();
    const card = all('.item-container')[1];
    const [from, to] = [card.getBoundingClientRect(), all('.cards')[1].getBoundingClientRect()];
    // The whole gesture is repeated until an event arrives. The places measured before stay valid
    // for that, since without an event no card has moved.
    await vi.waitFor(async () => {
      // The target is given in widths of the card, from its left edge. For a card 200 wide at 0
      // and a list from 220 to 420, it is (220 + 100) / 200 = 1.6, the middle of that list.
      const target: [number, number] = [(to.left + to.width / 2 - from.left) / from.width, 0.5];
      await swipe(all('.item-container')[1], [0.5, 0.5], target, 700, 400);
      expect(events.length).toBeGreaterThan(0);
    }, 8000);
    expect(drawn()).toEqual(['To do: xz', 'Done: y']);
    expect(events.map(([name]) => name)).toEqual(['columnsChanged', 'cardUpdated']);
    expect(events[1][1]).toMatchObject({
      sectionIndexFrom: 0,
      sectionIndexTo: 1,
      itemIndexFrom: 1,
      itemIndexTo: 0,
      itemId: 'y',
      column: { _id: 'b', itemsOrder: ['y'] },
    });
    // The board got this very array, so it must still be as it was: moves are made on copies.
    expect(columns).toEqual([
      { _id: 'a', title: 'To do' },
      { _id: 'b', title: 'Done' },
    ]);
  });

  it('lets the mouse and the arrow keys move columns and cards', async () => {
    const { all, drawn, events } = await board();
    await vi.waitFor(async () => {
      const [first, second] = all('header');
      await userEvent.dragAndDrop(second, first, {
        steps: 20,
        sourcePosition: { x: 20, y: 10 },
        targetPosition: { x: 5, y: 10 },
      });
      expect(drawn()).toEqual(['Done: ', 'To do: xyz']);
    }, 8000);
    all('.item-container')[0].focus();
    await userEvent.keyboard('{ArrowDown}');
    // One step down takes x from index 0 to 1. The Enter that follows must still reach x, so the
    // focus has to go along with the moved card.
    expect(drawn()).toEqual(['Done: ', 'To do: yxz']);
    expect(events.at(-1)).toMatchObject(['cardUpdated', { itemId: 'x', itemIndexTo: 1 }]);
    await userEvent.keyboard('{Enter}');
    expect(events.at(-1)).toMatchObject(['cardSelected', { _id: 'x' }]);
  });

  it('that is only read has nothing to drag, and columns by answers stay where they are', async () => {
    const { element, all, events } = await board({ readonly: true });
    // This looks only into the board's own shadow root, where a read-only board leaves out the
    // buttons of columns, cards and the board alike.
    expect(all('button')).toEqual([]);
    all('.item-container')[0].focus();
    await userEvent.keyboard('{ArrowDown}');
    expect(events).toEqual([]);
    await userEvent.click(all('.item-container')[0]);
    expect(events).toMatchObject([['cardSelected', { _id: 'x' }]]);
    Object.assign(element, { readonly: false, columnField: 'size', boardFields: fields });
    await settled(element);
    // Two choices and the column for cards without an answer make three columns. None has a grip,
    // and no column can be added.
    expect([all('.add-column').length, all('header.grip').length, all('.kanban-board').length]).toEqual([0, 0, 3]);
  });

  it('is a list, too, which tells what happens under its own names', async () => {
    const list = await mount<ZuxGridComponent>(html`
      <zux-grid displayType="kanban" entityType="missiondatas" isLocal .kanbanColumns=${columns} .items=${[]}></zux-grid>
    `);
    const events: [string, unknown][] = [];
    // The board's own name columnAdded is listened to as well, to prove that it does not come out
    // of the grid beside the new name.
    for (const name of ['kanbanColumnAdded', 'columnAdded', 'kanbanCardAdded']) {
      list.addEventListener(name, (event) => events.push([name, (event as CustomEvent).detail]));
    }
    const board = list.renderRoot.querySelector<ZuxKanbanComponent>('zux-kanban')!;
    await userEvent.click(board.renderRoot.querySelector('.add-column')!);
    await userEvent.click(board.renderRoot.querySelector('header button')!);
    expect(events).toMatchObject([
      ['kanbanColumnAdded', null],
      ['kanbanCardAdded', { _id: 'a' }],
    ]);
  });
});
