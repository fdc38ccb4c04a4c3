import { mount } from '@design-system/testing/mount';
import { html } from 'lit';
import { describe, expect, it } from 'vitest';
import type { ZuxGridComponent } from '../zux-grid';
import './zux-entity-search';
import type { EntitySearchRequest, ZuxEntitySearchComponent } from './zux-entity-search';

const config = [
  { id: 'general', title: 'All' },
  { id: 'missions', collectionName: 'missions' },
];
const files = Array.from({ length: 15 }, (_, index) => ({ _id: `f${index}`, _filename: `${index}.pdf` }));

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
  const type = async (text: string) => {
    root.querySelector('zux-form-input')?.dispatchEvent(new CustomEvent('inputChanged', { detail: text }));
    await element.updateComplete;
  };
  const lists = () => [...root.querySelectorAll<ZuxGridComponent>('zux-grid')];
  return { element, asked, type, lists };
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

  it('lists a kind of record at once, adds pages, and changes single rows', async () => {
    const { element, asked, lists } = await openSearch(1);
    expect(asked).toHaveLength(1);
    const [request] = asked as [EntitySearchRequest];
    await element.updateData([{ _id: 'a' }], request);
    await element.updateData([{ _id: 'b' }], { ...request, appendData: true });
    await element.upsertData({ _id: 'c' }, 1);
    await element.upsertData({ _id: 'b', title: 'new' }, 1);
    await element.removeData({ _id: 'a' }, 1);
    await element.updateComplete;
    expect(lists()[0]?.items).toEqual([{ _id: 'c' }, { _id: 'b', title: 'new' }]);
  });
});
