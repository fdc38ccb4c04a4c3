import { html } from 'lit';
import { mount, unmountAll } from '@design-system/testing/mount';
import './zux-grid-calendar';

describe('a calendar', () => {
  afterEach(unmountAll);

  it.each([true, false])('lets its entries be dragged only where they may be changed: %s', async (editable) => {
    const events = [{ _id: 'visit', title: 'Visit', date: new Date().toISOString() }];
    const calendar = await mount(html`
      <zux-grid-calendar style="height:600px" dateField="date" .events=${events} ?editable=${editable}></zux-grid-calendar>
    `);
    const entry = await vi.waitUntil(() => calendar.shadowRoot?.querySelector('.ec-event'), { timeout: 5000 });
    expect(entry?.classList.contains('ec-draggable')).toBe(editable);
  });
});
