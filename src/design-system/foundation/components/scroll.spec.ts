/*
 * Checks scrolling on two levels: first the pure functions for speed and tab bar with hand-made
 * numbers, then mounted elements with real layout and scroll events. The element tests wait with
 * `vi.waitFor`, because events and measured offsets can arrive later than the call that causes
 * them.
 */
import { html } from 'lit';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import '../../widgets/zux-ion-content';
import type { ZuxIonContent } from '../../widgets/zux-ion-content';
import { ScrollDetail, createScrollDetail, tabbarChange, updateScrollDetail } from './scroll-detail';
import type { ZuxIonScroll } from './zux-ion-scroll';
import './zux-ion-scroll';

describe('scrolling', () => {
  afterEach(unmountAll);

  // Samples less than 100 ms apart are blended: 20 pixels in 10 ms are 2 per ms, so the result is
  // 0.7 * 2 + 0.3 * 5 = 2.9. After 150 ms the old speed of 5 stays.
  it.each([
    [10, 0.7 * 2 + 0.3 * 5],
    [150, 5],
  ])('measures the speed of samples %i ms apart', (elapsed, expected) => {
    const detail = { ...createScrollDetail(), velocityY: 5, timeStamp: 1000 };
    updateScrollDetail(detail, 0, 20, 1000 + elapsed, false);
    expect(detail.velocityY).toBeCloseTo(expected);
  });

  // The numbers are the movement and the movement before it, then whether the end is reached. -3
  // doesn't cross the limit of -5, but shows the bar because it is negative and below the last
  // value, 0.
  it.each([
    ['down past the limit', 80, 0, false, true],
    ['further down', 120, 80, false, undefined],
    ['up', -6, 0, false, false],
    ['up a little', -3, 0, false, false],
    ['to the end', 200, 0, true, false],
  ])('hides or shows the tab bar when it goes %s', (_, delta, last, isAtEnd, expected) => {
    expect(tabbarChange(delta, last, isAtEnd)).toBe(expected);
  });

  it('reports a gesture from its start to its end', async () => {
    const box = html`
      <div style="position:relative;height:100px">
        <zux-ion-scroll scrollEvents><div style="height:1000px"></div></zux-ion-scroll>
      </div>
    `;
    const scroll = (await mount(box)).firstElementChild as ZuxIonScroll;
    const seen: string[] = [];
    for (const type of ['ionScrollStart', 'ionScroll', 'ionScrollEnd', 'hideTabbar']) {
      scroll.addEventListener(type, (event) => {
        const { detail } = event as CustomEvent<ScrollDetail | boolean | undefined>;
        seen.push(typeof detail === 'object' && detail ? `${type} ${detail.scrollTop}` : `${type} ${detail ?? ''}`.trim());
      });
    }
    await scroll.scrollToPoint(null, 300, 20);
    await vi.waitFor(() => expect(seen).toEqual(['ionScrollStart', 'ionScroll 300', 'ionScrollEnd']));
    await scroll.scrollToBottom(50);
    // 1000 pixels of content in a box of 100 leave 900 to scroll.
    expect([scroll.scrollTop, scroll.isScrollDistanceBiggerThanScroll(1)]).toEqual([900, true]);
    await vi.waitFor(() => expect(seen).toContain('hideTabbar false'));
  });

  it('lets the content of a page reach under its header and footer', async () => {
    const page = html`
      <div class="ion-page" style="position:relative;height:300px;display:flex;flex-direction:column">
        <header style="height:50px"></header>
        <zux-ion-content fullscreen></zux-ion-content>
        <footer style="height:30px"></footer>
      </div>
    `;
    const frame = await mount(page);
    const content = frame.querySelector('zux-ion-content') as ZuxIonContent;
    const scroll = (await content.getScrollElement()) as HTMLElement;
    // Header and footer leave 300 - 50 - 30 = 220 pixels; the negative offsets add the 80 back.
    await vi.waitFor(() => expect([scroll.style.top, scroll.style.bottom, scroll.clientHeight]).toEqual(['-50px', '-30px', 300]));
    (frame.querySelector('header') as HTMLElement).style.height = '80px';
    await vi.waitFor(() => expect(scroll.style.getPropertyValue('--offset-top')).toBe('80px'));
    content.scrollEnabled = false;
    await settled(content);
    expect(await content.getScrollElement()).toBeUndefined();
  });
});
