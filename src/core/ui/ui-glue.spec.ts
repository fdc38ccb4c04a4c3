/*
 * Checks the filter pipe by itself, and the markup pipe and the header directive together on one
 * small page. The page test depends on its order: render, give the content a scroll element, call
 * `init`, then send scroll events and read the header's height after each.
 */
import { Component, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { setTranslations } from '@helpers/texts';
import { FilterPipe } from './filter.pipe';
import { SafeHtmlPipe } from './safe-html.pipe';
import { ScrollVanishDirective } from './scroll-vanish.directive';

/**
 * The directive requests its frame during the event, before this one, so its styles are written
 * when this resolves.
 */
const frame = (): Promise<unknown> => new Promise((resolve) => requestAnimationFrame(resolve));

describe('FilterPipe', () => {
  const records = [
    { title: 'Shelf', description: 'Coffee', count: 5 },
    { title: 'Window', description: 'Summer shelf', count: 7 },
  ];
  const pipe = () => TestBed.runInInjectionContext(() => new FilterPipe());

  // The last column holds indexes into `records`. With matches dropped, 'window' still leaves
  // record 1: its title matches, but its description does not.
  it.each([
    ['COFFEE', undefined, true, [0]],
    ['shelf', undefined, true, [0, 1]],
    ['shelf', 'title', true, [0]],
    ['5', ['title', 'count'], true, []],
    ['window', ['title', 'description'], false, [0, 1]],
    [5, undefined, true, []],
  ])('finds %s in %s (kept: %s)', (search, fields, keepMatches, expected) => {
    expect(pipe().transform(records, search, fields, keepMatches)).toEqual(expected.map((index) => records[index]));
  });

  it('gives the list back without a search, and searches the texts of keys', () => {
    expect(pipe().transform(records, '')).toBe(records);
    setTranslations({ LATE: 'Overdue' });
    // 'late' is found through the text of the key LATE, 'Overdue'.
    expect(pipe().transform(['late', 'done'], 'over', null, true, true)).toEqual(['late']);
  });
});

@Component({
  imports: [SafeHtmlPipe, ScrollVanishDirective],
  template: `
    <header #header>Head</header>
    <div [scrollVanish]="header" #content="scrollVanish" [innerHTML]="text | safeHtml"></div>
  `,
})
class PageComponent {
  text = '<b>Late</b><img src="x" onerror="window.hacked = true">';
  content = viewChild.required<ScrollVanishDirective>('content');
}

describe('a page', () => {
  it('shows markup that cannot run, and hides its header while the user scrolls down', async () => {
    const page = TestBed.createComponent(PageComponent);
    page.detectChanges();
    const [header, content] = page.nativeElement.querySelectorAll('header, div') as HTMLElement[];
    expect([content?.querySelector('b')?.textContent, content?.querySelector('[onerror]')]).toEqual(['Late', null]);

    // A plain div lacks this method, and without it `init` returns before it listens.
    Object.assign(content as HTMLElement, { getScrollElement: () => Promise.resolve(content) });
    await page.componentInstance.content().init();
    const heights: (string | undefined)[] = [];
    for (const [currentY, deltaY] of [
      [81, 81],
      [82, 82],
      [50, -81],
      [0, -5],
      [200, 200],
      [100, -100],
      [300, 200],
    ]) {
      content?.dispatchEvent(new CustomEvent('ionScroll', { detail: { currentY, deltaY } }));
      await frame();
      heights.push(header?.style.height);
    }
    // A delta of exactly 81 or -81 changes nothing; 82 hides. Position 0 shows the header even
    // after a delta of -5.
    expect(heights).toEqual(['', '0px', '0px', '', '0px', '', '0px']);
    // When the page is left, the header has to be visible again for the next one.
    content?.remove();
    // The resize observer reports the removal later, so the height is polled.
    await vi.waitUntil(() => header?.style.height === '');
  });
});
