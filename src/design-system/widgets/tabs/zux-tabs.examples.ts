/*
 * Shows the tabs with page content, in a vertical list and in edit mode. In the first example a
 * plain element stands for the page, and choosing a tab rewrites its text through `tabSelected`.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-swipe-container';
import './zux-tabs';
import type { ZuxTabs } from './zux-tabs';

/**
 * The two `notif` values show different badges: true gives a dot, and 1200 gives a tag with the
 * number written for the current language, such as 1,200 in English.
 */
const tabs = [
  { title: 'Overview' },
  { title: 'Activities', notif: true },
  { title: 'Comments', notif: 1200 },
  { title: 'Insights' },
  { title: 'History' },
  { title: 'Lease' },
];
const rename = { text: 'Rename', icon: 'pen', handler: () => undefined };

/** Pages that can be swiped, and tabs that follow them. */
function pages() {
  // Made once per call of `pages`. Its `data-page` holds the current index as a string, so it has
  // to be turned back into a number before counting.
  const frame = document.createElement('div');
  const page = (step: number) => (): void => {
    const bar = frame.parentElement?.querySelector<ZuxTabs>('zux-tabs');
    const next = Number(frame.dataset['page'] ?? 0) + step;
    if (bar && tabs[next]) show(next, bar);
  };
  // The bar is left out when `tabSelected` is the cause, because the tabs mark the clicked one
  // themselves. Passing it can't start a circle, since `setTab` raises no event.
  const show = (index: number, bar?: ZuxTabs): void => {
    frame.dataset['page'] = String(index);
    frame.textContent = `${tabs[index].title}: swipe here`;
    bar?.setTab(index);
  };
  frame.style.cssText = 'padding:48px 16px;background:var(--surface)';
  // Fills the page before it is first shown, to match the tabs' default index of 0.
  show(0);
  return html`
    <zux-tabs .tabs=${tabs} @tabSelected=${({ detail }: CustomEvent) => show(detail.nextIndex)}></zux-tabs>
    <zux-swipe-container @swipedLeft=${page(1)} @swipedRight=${page(-1)}>${frame}</zux-swipe-container>
  `;
}

export default examples('zux-tabs', {
  'Follow swiped pages': pages,
  'Below each other': () => html`
    <zux-tabs
      style="max-width:260px"
      vertical
      initialIndex="1"
      .tabs=${[
        { title: 'Missions', icon: 'mission', notif: 3 },
        { title: 'Stores', icon: 'store' },
        { title: 'People', icon: 'user', notif: 'New' },
      ]}
    ></zux-tabs>
  `,
  'While they are edited': () => html`
    <zux-tabs
      isEditable
      .tabs=${tabs.slice(0, 2)}
      .extraTabs=${[{ title: 'Add', icon: 'plus' }]}
      .editableOptions=${() => [rename]}
    ></zux-tabs>
  `,
});
