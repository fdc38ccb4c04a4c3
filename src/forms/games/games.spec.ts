/*
 * Plays the games in a real browser as a user would, with taps, keys and swipes, and then compares
 * the answer and its validity. Most tests open a named sample, which mounts the game with the
 * sample's properties, and reach into its shadow root for words, tiles or cards. Drawing and
 * checking happen asynchronously, so the tests wait for the element to settle or repeat an
 * expectation until it holds. Everything mounted is removed after each test. Two games also run
 * through the shared field contract.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { loadElement } from '@design-system/element-registry';
import { isEmptyValue } from '@helpers/objects';
import type { ZuxField } from '@design-system/foundation/fields/zux-field';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { swipe } from '@design-system/testing/swipe';
import { ownProperties, elementOf } from '@forms/engine/field-elements';
import { questionSamples } from '@design-system/testing/question-samples';
import './zux-form-categorize-words';
import './zux-form-connect';
import './zux-form-image-tagging';
import './zux-form-missing-word';
import './zux-form-ranking';
import './zux-form-swipe-cards';
import './zux-scratch-card';
import './zux-text-sequence';

afterEach(unmountAll);

const SITUATION = {
  canCreate: false,
  useGallery: false,
  isMission: false,
  isQuestion: true,
  isLivePreview: false,
  isShown: true,
};

/**
 * The element is loaded before it is created, so that createElement gives an instance of its
 * class. Its properties are set before it is attached, so the first drawing already sees them. The
 * given props come last and override those of the sample. An unknown name throws, rather than
 * testing nothing.
 */
async function open(what: string, props: object = {}) {
  const found = questionSamples.find((sample) => sample.what === what);
  if (!found) throw new Error(`There is no sample "${what}"`);
  const { tag } = elementOf(found.field);
  await loadElement(tag);
  const frame = await mount(html`
    <div style="width:20rem"></div>
  `);
  const element = Object.assign(document.createElement(tag) as ZuxField, ownProperties(found.field, SITUATION), props);
  frame.append(element);
  await settled(element);
  return { element, ...found };
}

/**
 * Finds any elements in the shadow root, not just buttons. The array is a snapshot, so query again
 * after a redraw.
 */
const buttons = (element: Element, selector: string): HTMLElement[] => [
  ...(element.shadowRoot?.querySelectorAll<HTMLElement>(selector) ?? []),
];
const textOf = (element: Element): string => element.textContent?.trim() ?? '';

/** Taps the button with this text. */
async function tap(element: ZuxField, selector: string, text: string): Promise<void> {
  // The first match is taken. Without a match nothing is clicked and no error is thrown, so a
  // wrong text shows up only in a later expectation.
  buttons(element, selector)
    .find((button) => textOf(button) === text)
    ?.click();
  await settled(element);
}

it('What is drawn on a hidden page fits once the page is shown, and stays scratched', async () => {
  const answer = [['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten', 'eleven', 'twelve']];
  const page = await mount(html`
    <div hidden style="width:10rem">
      <zux-scratch-card></zux-scratch-card>
      <zux-form-categorize-words .categories=${['Numbers']} .values=${answer[0]} .answer=${answer}></zux-form-categorize-words>
    </div>
  `);
  const [card, words] = [...page.children] as ZuxField[];
  page.hidden = false;
  const canvas = card!.shadowRoot!.querySelector('canvas')!;
  await vi.waitFor(() => expect(canvas.width).toBeGreaterThan(100));
  await vi.waitFor(() => expect(buttons(words!, '.beyond')).not.toEqual([]));
  const pen = canvas.getContext('2d')!;
  // Clearing a corner of the canvas stands for scratching there. The change of width that follows
  // gives the card a reason to draw itself again.
  pen.clearRect(0, 0, 10, 10);
  page.style.width = '12rem';
  // That nothing gets covered again cannot be waited for, so the test gives a redraw a fixed time
  // to happen.
  await new Promise((resolve) => setTimeout(resolve, 100));
  // The fourth byte of a pixel is its alpha value. Zero means that the scratched spot is still
  // transparent.
  expect(pen.getImageData(5, 5, 1, 1).data[3]).toBe(0);
});

it('A tile that is held at the lower edge scrolls the page to the end of the columns, and no further', async () => {
  const names = [...'ABCDEFGHIJ'];
  const page = await mount(html`
    <div style="position:fixed;inset:0;width:22rem;height:25rem;overflow:auto">
      <zux-form-connect .values=${[names, names.map((name) => `to ${name}`)]}></zux-form-connect>
    </div>
  `);
  // Measured before the drag. If the held tile made the page longer, an end measured later would
  // grow with it and hide the mistake.
  const end = page.scrollHeight - page.clientHeight;
  const [tile] = buttons(page.firstElementChild!, '.draggable');
  const { left, top } = tile!.getBoundingClientRect();
  const send = (type: string, target: EventTarget, clientY: number) =>
    target.dispatchEvent(new PointerEvent(type, { clientX: left + 60, clientY, bubbles: true, composed: true }));
  send('pointerdown', tile!, top + 10);
  // With 16 pixels per rem the frame is 400 pixels high, so 390 holds the tile just above its
  // lower edge.
  for (const y of [200, 390]) send('pointermove', window, y);
  await vi.waitFor(() => expect(page.scrollTop).toBeGreaterThanOrEqual(end - 1), 20_000);
  // The tile is still held here, so scrolling beyond the end would show within this time. The
  // tolerance of one pixel allows for fractional scroll positions.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(page.scrollTop).toBeLessThanOrEqual(end + 1);
  send('pointerup', window, 390);
  // The click that browsers send after a drag is dropped, and here none comes.
  await new Promise((resolve) => setTimeout(resolve));
});

describe('words', () => {
  it.each(['twelve gaps', 'equal words', 'labels', 'an empty group'])('go to their places by taps: %s', async (what) => {
    const { element, answers } = await open(what, { required: true });
    const [right] = answers[0] as [string[] | string[][], boolean];
    // A tap fills the first place with room, so the words have to be tapped in the order of the
    // places. Flattening gives that order for single gaps and for groups alike.
    for (const word of right.flat()) await tap(element, '.free .word', word);
    expect(element.value).toEqual(right);
    expect(element.validity).toBe(true);
    // Tapping a placed word moves it back, so the answer is no longer complete.
    buttons(element, '[data-slot] .word')[0]?.click();
    await vi.waitFor(() => expect(element.validity).toBe(false));
  });

  it('are dragged by a finger, which elsewhere scrolls the page', async () => {
    const { element } = await open('two groups');
    const word = buttons(element, '.free .word').find((button) => textOf(button) === 'Tea')!;
    const group = buttons(element, '[data-slot="1"]')[0]!;
    // The whole swipe is repeated until it succeeds, so both positions are measured anew for each
    // attempt.
    await vi.waitFor(async () => {
      const [from, to] = [word.getBoundingClientRect(), group.getBoundingClientRect()];
      // The distance is given in widths and heights of the word, and brings its corner 40 pixels
      // right of and 60 below the corner of the group. For a word 100 pixels wide and a group 150
      // further right, that is 190 / 100 = 1.9 widths.
      const way = [(to.x - from.x + 40) / from.width, (to.y - from.y + 60) / from.height] as const;
      await swipe(word, [0.5, 0.5], [0.5 + way[0], 0.5 + way[1]], 300);
      expect(element.value).toEqual([[], ['Tea']]);
    });
    expect(getComputedStyle(group).touchAction).not.toBe('none');
  });

  it('are moved by the arrow keys, and keep the focus', async () => {
    const { element } = await open('two groups');
    buttons(element, '.free .word')[0]!.focus();
    const word = textOf(buttons(element, '.free .word')[0]!);
    // The second key press reaches the word only if the focus has followed it to its new place
    // after the first.
    await userEvent.keyboard('{ArrowRight}{ArrowRight}');
    await vi.waitFor(() => expect(element.value).toEqual([[], [word]]));
    expect(textOf(element.shadowRoot!.activeElement!)).toBe(word);
  });

  it('with markup stay text', async () => {
    const { element } = await open('equal words', {
      values: ['<b>bold</b>'],
      answer: ['<b>bold</b>'],
      sentence: 'A ((<b>bold</b>)) word',
    });
    // If the markup were parsed, the text content would be just "bold", without the tags.
    expect(buttons(element, '.free .word').map(textOf)).toEqual(['<b>bold</b>']);
  });
});

describe('cards', () => {
  it('are thrown and taken back, and say afterwards what was right', async () => {
    const { element, field } = await open('cards with texts', { required: true });
    await tap(element, 'zux-button', 'START');
    const current = () => textOf(buttons(element, '.current .text')[0]!);
    // The index of the list that holds the current card is also the index of the button that
    // throws to that side. It is looked up again for each card.
    const rightSide = (): number => field.complexAnswer!.findIndex((cards) => (cards as string[]).includes(current()));
    for (let card = 0; card < 3; card++) {
      buttons(element, '.throw')[rightSide()]?.click();
      await settled(element);
    }
    expect(element.validity).toBe(true);
    expect((element.value as string[][]).map(({ length }) => length)).toEqual([1, 2]);
    buttons(element, '.undo')[0]?.click();
    await vi.waitFor(() => expect((element.value as string[][]).flat()).toHaveLength(2));
    // The right answer has one card on the first side and two on the second. Here "That suits you"
    // lies on the first side, so it alone has to be marked as wrong.
    Object.assign(element, { value: [['Not again', 'That suits you'], ['I will have a look']], readonly: true });
    await settled(element);
    expect(buttons(element, '.valid').map(textOf)).toEqual(['Not again', 'I will have a look']);
    expect(buttons(element, '.invalid').map(textOf)).toEqual(['That suits you']);
  });

  it('fly to the side to which a finger has brought them', async () => {
    const { element } = await open('cards with texts', { value: null, showInstructionView: false });
    await vi.waitFor(async () => {
      // The finger moves 0.85 of the card's width to the right. sideOfThrow chooses side 1 once
      // the middle of a card is beyond 0.7 of the width.
      await swipe(buttons(element, '.current')[0]!, [0.1, 0.5], [0.95, 0.5], 300);
      expect((element.value as string[][] | null)?.[1]).toHaveLength(1);
    });
  });
});

describe('pairs', () => {
  it('are chosen tile by tile, the last by itself, and marked when they are read', async () => {
    const { element } = await open('pairs', { required: true });
    // A pair can begin with a tile of either column.
    for (const text of ['Coffee', 'Filter', 'Stamp', 'Lamp']) await tap(element, '.tile', text);
    // Stamp was tapped before Lamp, but the left text comes first in the answer. After two pairs
    // one tile is left in each column, so Card and Bulb are joined without a tap.
    expect(element.value).toEqual([
      ['Coffee', 'Filter'],
      ['Lamp', 'Stamp'],
      ['Card', 'Bulb'],
    ]);
    element.readonly = true;
    await settled(element);
    const marks = buttons(element, '.draggable').map((tile) => [
      textOf(tile),
      tile.querySelector('zux-icon')?.getAttribute('name'),
    ]);
    // Comparing maps makes the order in which the tiles are drawn irrelevant.
    expect(new Map(marks as [string, string][])).toEqual(
      new Map([
        ['Coffee', 'check'],
        ['Lamp', 'cross'],
        ['Card', 'cross'],
      ]),
    );
  });
});

it('Texts are read one after the other, however long they are', async () => {
  const { element } = await open('texts one by one', { texts: ['One', 'A long text. '.repeat(200), 'Three'], animated: false });
  const ended = vi.fn();
  element.addEventListener('validityChanged', ended);
  // Six characters are enough to tell the texts apart: the long one begins with "A long", and
  // "Three" is shorter than that.
  const current = () => textOf(buttons(element, '.current')[0]!).slice(0, 6);
  for (const text of ['A long', 'Three']) {
    // Checked before each click, so the event may come only after the click that leads to the last
    // text.
    expect(ended).not.toHaveBeenCalled();
    buttons(element, 'button').at(-1)!.click();
    await vi.waitFor(() => expect(current()).toBe(text));
  }
  expect(ended).toHaveBeenCalledOnce();
});

it('A question that holds nothing to do holds nobody up', async () => {
  for (const what of ['twelve gaps', 'two groups', 'pairs', 'cards with texts', 'labels']) {
    // The games take their content from different properties, so all of these are emptied at once.
    const { element } = await open(what, { required: true, values: [], answer: [], annotations: [], sentence: '' });
    // The name of the sample is compared as well, so that a failure tells which game it was.
    await vi.waitFor(() => expect([what, element.validity]).toEqual([what, true]));
  }
  // A single entry leaves nothing to put in order, so this counts as a game without content, too.
  const { element } = await open('an order', { required: true, values: ['Alone'], answer: ['Alone'] });
  await vi.waitFor(() => expect(element.validity).toBe(true));
});

it('Half an answer is there again, and is not complete', async () => {
  for (const [what, value] of [
    ['twelve gaps', ['one', ...Array.from({ length: 11 }, () => '')]],
    ['two groups', [['Milk'], []]],
    ['pairs', [['Coffee', 'Filter']]],
    ['cards with texts', [['Not again'], []]],
    ['labels', ['', 'Price']],
  ] as const) {
    const { element } = await open(what, { value });
    // Nothing is tapped here: ZuxGameField checks an unfinished answer as soon as it has loaded.
    await vi.waitFor(() => expect([what, element.validity]).toEqual([what, false]));
    // The stored part must still be there, and not have been dropped as incomplete.
    expect(isEmptyValue(element.value)).toBe(false);
  }
});

holdsFieldContract('zux-form-ranking', {
  value: ['b', 'a'],
  props: { values: ['a', 'b'] },
  enter: async (field) => {
    if (!field.readonly) await userEvent.keyboard('{ArrowDown}');
  },
});
// The sentence has its gaps in the order devant, fond, while the answer lists fond first. Tapping
// follows the sentence, but the value has to keep the order of the answer.
it('Words that are tapped in the order of a translated sentence are right', async () => {
  const field = await mount<ZuxField>(html`
    <zux-form-missing-word
      .sentence=${'Le ((devant)) et le ((fond)).'}
      .values=${['fond', 'devant']}
      .answer=${['fond', 'devant']}
    ></zux-form-missing-word>
  `);
  for (const word of ['devant', 'fond']) await tap(field, '.free .word', word);
  expect(field.value).toEqual(['fond', 'devant']);
});

holdsFieldContract('zux-form-missing-word', {
  value: ['b'],
  props: { sentence: 'a ((b)) c', values: ['b'], answer: ['b'] },
  // Browsers turn Enter on a focused button into a click, so this changes the answer without a
  // pointer.
  enter: () => userEvent.keyboard('{Enter}'),
});
