/*
 * Drives the search element through its real fields, tabs and lists, with the test in the role of
 * the page. Each test opens the element, collects the `search` requests it sends, and answers some
 * of them through `updateData`. What the lists then hold shows whether an answer was taken,
 * ignored or merged. The order of the requests matters, as the tests pick them by their position
 * in `asked`.
 */
import { mount } from '@design-system/testing/mount';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import { html } from 'lit';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { describe, expect, it } from 'vitest';
import type { ZuxGridComponent } from '../zux-grid';
import './zux-entity-search';
import type { EntitySearchRequest, ZuxEntitySearchComponent } from './zux-entity-search';

/**
 * The first tab has no collection and so needs a text before it searches; the second lists its
 * records without one.
 */
const config = [
  { id: 'general', title: 'All' },
  { id: 'missions', collectionName: 'missions' },
];
/**
 * Fifteen, so that the limit of ten rows for each kind has something to cut off.
 */
const files = Array.from({ length: 15 }, (_, index) => ({ _id: `f${index}`, _filename: `${index}.pdf` }));

/**
 * Opens the element at the given tab and returns the handles for playing both the user and the
 * page. Requests are recorded from the first rendering on, as a list may ask by itself.
 */
async function openSearch(initialSlide = 0) {
  const asked: EntitySearchRequest[] = [];
  const element = await mount<ZuxEntitySearchComponent>(html`
    <zux-entity-search
      .config=${config}
      .initialSlide=${initialSlide}
      @search=${({ detail }: CustomEvent<EntitySearchRequest>) => asked.push(detail)}
    ></zux-entity-search>
  `);
  const root = element.shadowRoot as ShadowRoot;
  const input = root.querySelector('zux-form-input') as ZuxFormInput;
  // Changes the field without an event, like a user who is still typing. An answer is compared
  // with this value, not with the text last searched for.
  const begin = (text: string) => ((input.inputElement as HTMLInputElement).value = text);
  const type = async (text: string) => {
    begin(text);
    // Sent by hand, so the tests need not wait for the pause after typing.
    input.dispatchEvent(new CustomEvent('inputChanged', { detail: text }));
    await element.updateComplete;
  };
  const show = async (nextIndex: number) => {
    root.querySelector('zux-tabs')?.dispatchEvent(new CustomEvent('tabSelected', { detail: { nextIndex } }));
    await element.updateComplete;
    // A list that has just been created asks for its rows itself, so its own update must be over
    // before the requests are counted.
    await Promise.all(lists().map((list) => list.updateComplete));
  };
  const lists = () => [...root.querySelectorAll<ZuxGridComponent>('zux-grid')];
  return { element, asked, begin, type, show, lists };
}

describe('The search of everything', () => {
  it('asks for nothing without a text, and once with one', async () => {
    const { asked, type } = await openSearch();
    expect(asked).toEqual([]);
    await type('lyon');
    expect(asked).toHaveLength(1);
    expect(asked[0]).toMatchObject({ search: 'lyon', tab: config[0], currentPage: 0, pageSize: 20 });
  });

  it('shows the best of each kind in their order, and leaves out the empty ones', async () => {
    const { element, asked, type, lists } = await openSearch();
    await type('lyon');
    await element.updateData({ questions: [{ _id: 'q' }], custom: [], files }, asked[0]!);
    await element.updateComplete;
    expect(lists().map(({ entityType, items }) => [entityType, items?.length])).toEqual([
      ['files', 10],
      ['questions', 1],
    ]);
  });

  it('says so when no kind has anything', async () => {
    const { element, asked, type, lists } = await openSearch();
    await type('zzz');
    await element.updateData({ questions: [], files: [] }, asked[0]!);
    await element.updateComplete;
    expect(lists().map(({ items }) => items)).toEqual([[]]);
  });

  it('shows no answer to a text that somebody is changing, and asks again when it stays', async () => {
    // This tab asks as soon as it opens. So `asked[0]` is the request without a text, and
    // `asked[1]` the one for "ly".
    const { element, asked, begin, type, lists } = await openSearch(1);
    await type('ly');
    begin('lyo');
    await element.updateData([{ _id: 'a' }], asked[1]!);
    expect(lists()[0]?.items).toBeUndefined();
    // The text equals the last one searched for, and would normally ask nothing. It does here
    // because the answer to it was ignored.
    await type('ly');
    expect(asked).toHaveLength(3);
    await element.updateData([{ _id: 'a' }], asked[2]!);
    await element.updateComplete;
    expect(lists()[0]?.items).toEqual([{ _id: 'a' }]);
  });

  it('asks once for each list that is looked at, also when the text is gone', async () => {
    const { element, asked, type, show } = await openSearch();
    await type('lyon');
    await element.updateData({ files }, asked[0]!);
    await show(1);
    await show(0);
    await type('');
    await show(1);
    // The third request comes from returning to the first tab with a text. Clearing the text there
    // sends nothing but drops all rows, so the second tab has to ask again.
    expect(asked.map(({ tab, search }) => [tab.id, search])).toEqual([
      ...[['general', 'lyon'], ['missions', 'lyon'], ['general', 'lyon'], ['missions', '']], // prettier-ignore
    ]);
  });

  it('follows a swipe', async () => {
    const { element, asked } = await openSearch();
    await element.shadowRoot?.querySelector<ZuxIonSlides>('zux-ion-slides')?.slideTo(1, 0);
    // The slides report the change on their own time, so the test polls instead of awaiting one
    // update.
    await expect.poll(() => asked).toMatchObject([{ tab: config[1] }]);
  });

  it('lists a kind of record at once, adds pages, and changes single rows', async () => {
    const { element, asked, lists } = await openSearch(1);
    expect(asked).toHaveLength(1);
    const [request] = asked as [EntitySearchRequest];
    await element.updateData([{ _id: 'a' }], request);
    await element.updateData([{ _id: 'b' }], { ...request, appendData: true });
    // An unknown id goes to the front: "c", "a", "b". The next call finds "b" and replaces it
    // where it stands.
    await element.upsertData({ _id: 'c' }, 1);
    await element.upsertData({ _id: 'b', title: 'new' }, 1);
    await element.removeData({ _id: 'a' }, 1);
    await element.updateComplete;
    expect(lists()[0]?.items).toEqual([{ _id: 'c' }, { _id: 'b', title: 'new' }]);
  });
});
