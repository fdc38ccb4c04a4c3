import '@design-system/foundation/components/zux-button';
import { type EntityAction, buildActionButton } from '@helpers/actions';
import type { GridColumn } from '@grid/rows/columns';
import { html, nothing } from 'lit';

/** A column with a button for the next step of each row. Only the button of the row that comes first is filled. */
export const buttonColumn = <Row>(action: EntityAction<Row>, isFirst: (row: Row) => boolean): GridColumn => ({
  title: '',
  width: 96,
  getValue: (item) => {
    const { text, isVisible, handler } = buildActionButton(action, item as Row);
    const run = (event: Event): void => {
      event.stopPropagation();
      handler?.(event);
    };
    return isVisible?.() === false
      ? html`
          ${nothing}
        `
      : html`
          <zux-button fill=${isFirst(item as Row) ? 'solid' : 'clear'} color="app-color" @click=${run}>${text}</zux-button>
        `;
  },
});
