/*
 * Mounts the drawing with a stored flow and checks that a block added while the graph library
 * still loads appears after the stored ones.
 */
import { html } from 'lit';
import { mount, unmountAll } from '@design-system/testing/mount';
import { addBlock, closeFlow, openFlow } from './flow-edits';
import './zux-draw-flow';
import type { ZuxDrawFlow } from './zux-draw-flow';

afterEach(unmountAll);

it('keeps the steps that were added before the kit that draws them had come', async () => {
  const stored = openFlow(undefined, 'click');
  stored.blocks = addBlock(stored.blocks, { type: 'openscan', title: 'Scan' }).blocks;
  const element = await mount<ZuxDrawFlow>(html`
    <zux-draw-flow style="height: 30rem" .config=${closeFlow(undefined, stored)}></zux-draw-flow>
  `);
  await element.addBlock({ type: 'openconfirm', title: 'Sure?' });
  // The default `look` uses the type as title, hence 'openscan' and not 'Scan'.
  const titles = () => [...element.renderRoot.querySelectorAll('.open strong')].map(({ textContent }) => textContent);
  // Waits, as blocks are drawn only once the library's import has resolved.
  await vi.waitFor(() => expect(titles()).toEqual(['click', 'openscan', 'openconfirm']));
});
