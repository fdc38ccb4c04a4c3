/*
 * Shows zux-ion-scroll once downwards with a scrollbar and once sideways, each with more content
 * than fits.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../widgets/zux-tag';
import './zux-ion-scroll';

/**
 * The scrolling area is positioned absolutely and takes no size from its content, so it needs a
 * positioned parent with a height.
 */
const box = (content: unknown, height: number) => html`
  <div style="position:relative;height:${height}px;border-radius:8px;overflow:hidden;background:var(--surface)">${content}</div>
`;
const NAMES = [
  'Marketing',
  'Window',
  'Coffee',
  'Opening',
  'Cold chain',
  'Price labels',
  'Training',
  'Safety',
  'Stock',
  'Returns',
];

/**
 * The padding of the 20 rows alone adds up to 320px, twice the 160px of the box, so the list is
 * sure to scroll.
 */
export default examples('zux-ion-scroll', {
  'A list with its scrollbar': () =>
    box(
      html`
        <zux-ion-scroll showScrollbar>
          ${Array.from(
            { length: 20 },
            (_, row) => html`
              <div style="padding:8px 16px">Row ${row + 1}</div>
            `,
          )}
        </zux-ion-scroll>
      `,
      160,
    ),
  // Of the 56px, the padding leaves 32px for the tags.
  Sideways: () =>
    box(
      html`
        <zux-ion-scroll horizontalMode style="padding:12px">
          ${NAMES.map(
            (name) => html`
              <zux-tag size="large" color="app-color" style="margin-inline-end:8px">${name}</zux-tag>
            `,
          )}
        </zux-ion-scroll>
      `,
      56,
    ),
});
