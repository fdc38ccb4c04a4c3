/*
 * Mounts the grid with its real library and checks that widgets survive being hidden and shown,
 * and the whole element being taken out of the page and put back.
 */
import { html } from 'lit';
import { mount } from '../../testing/mount';
import './zux-gridstack';
import type { ZuxGridstackComponent } from './zux-gridstack';

it('lets a widget go for a while, and moves the others up meanwhile', async () => {
  const config = [
    { id: 'a', x: 0, y: 0, w: 12, h: 2 },
    { id: 'b', x: 0, y: 2, w: 12, h: 3 },
  ];
  const field = await mount<ZuxGridstackComponent>(html`
    <zux-gridstack style="width:600px" .config=${config}>
      <p slot="a">One</p>
      <p slot="b">Two</p>
    </zux-gridstack>
  `);
  // The library is imported after the first render, so the widgets appear later than the mount.
  await vi.waitFor(() => expect(field.renderRoot.querySelectorAll('.grid-stack-item')).toHaveLength(2));
  const rowOf = (id: string) => field.renderRoot.querySelector(`[gs-id=${id}]`)?.getAttribute('gs-y') ?? '0';
  await field.hideWidget('a', true);
  // Hiding a widget that is already hidden must change nothing.
  await field.hideWidget('a', true);
  const hidden = field.renderRoot.querySelector('[gs-id=a]')!;
  // With the two rows of `a` free, `b` rises from row 2 to row 0.
  expect([getComputedStyle(hidden).display, rowOf('b')]).toEqual(['none', '0']);
  await field.showWidget('a', true);
  expect(getComputedStyle(hidden).display).not.toBe('none');
  expect(field.renderRoot.querySelectorAll('.grid-stack-item')).toHaveLength(2);
});

it('shows its widgets again when the page that was kept comes back', async () => {
  const field = await mount<ZuxGridstackComponent>(html`
    <zux-gridstack .config=${[{ id: 'a', x: 0, y: 0, w: 12, h: 2 }]}><p slot="a">One</p></zux-gridstack>
  `);
  const widgets = () => field.renderRoot.querySelectorAll('.grid-stack-item').length;
  await vi.waitFor(() => expect(widgets()).toBe(1));
  const page = field.parentElement!;
  // Removal destroys the grid and empties its container, so the return has to build both anew.
  field.remove();
  page.append(field);
  await vi.waitFor(() => expect([widgets(), field.renderRoot.querySelector('zux-loader')]).toEqual([1, null]));
});
