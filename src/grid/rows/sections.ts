/** Rows under headings: days, kinds, stores. */
import { html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { lateElement } from '@design-system/cards/late-element';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import '@design-system/widgets/lists/zux-ion-item-divider';
import type { HeaderFunction } from '../state/grid-properties';
import type { GridItem } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';

/**
 * A run of neighbouring rows. The items keep the order of the list, so the row at position n of a
 * section stands at `index + n` in the whole list.
 */
export interface Section {
  /** The index of the section's first row in the whole list. */
  index: number;
  /**
   * The heading before translation. It is empty when the first rows of the list have none, and
   * then no divider is drawn unless the sections can be folded.
   */
  text: string;
  items: GridItem[];
}

/** A row with a new heading begins a section. Rows without a heading belong to the section before. */
export function toSections(items: GridItem[], headerFn: HeaderFunction): Section[] {
  const sections: Section[] = [];
  for (const [index, item] of items.entries()) {
    const text = headerFn(item, index, items);
    const current = sections.at(-1);
    // Only the last section is compared, so equal headings share a section only if no other
    // heading stands between them. Headings "A", empty, "A", "B" give "A" with three rows from
    // index 0, and "B" from index 3.
    if (current && (isEmptyValue(text) || text === current.text)) current.items.push(item);
    else sections.push({ index, text: String(text ?? ''), items: [item] });
  }
  return sections;
}

export function renderSections(
  grid: ZuxGridComponent,
  sections: Section[],
  renderRows: (items: GridItem[], from: number) => unknown,
) {
  const { collapsible, expandFirstItem, displaySubItemsAsSlides } = grid.gridExtraOptions ?? {};
  return repeat(
    sections,
    ({ text }) => text,
    ({ text, items, index }) => {
      const rows = html`
        <div class="sub-item-container ${displaySubItemsAsSlides ? 'slides' : ''}">${renderRows(items, index)}</div>
      `;
      const heading = html`
        <zux-ion-item-divider slot="title" ?sticky=${!collapsible}>
          <span class="divider-inner">${headingOf(grid, text, items.length)}</span>
        </zux-ion-item-divider>
      `;
      // Only the section that starts at row 0 can be open at first, and only with
      // `expandFirstItem`. One that starts at row 3 is folded in any case.
      const folded = { className: 'no-padding', slotHeader: true, collapsed: !(expandFirstItem && index === 0) };
      return collapsible
        ? lateElement('zux-collapsible', folded, { content: [heading, rows] })
        : html`
            <section>${text ? heading : nothing}${rows}</section>
          `;
    },
  );
}

function headingOf({ entityType }: ZuxGridComponent, text: string, count: number) {
  const title = translateStoredText(text);
  // The number counts the rows of this section only: three rows under "Paris" give "Paris - 3".
  return userMarkup(entityType === 'calendarEvents' ? title : `${title} - ${count}`);
}
