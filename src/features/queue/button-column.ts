import '@design-system/foundation/components/zux-button';
import { type EntityAction, buildActionButton } from '@design-system/foundation/helpers/actions';
import type { GridColumn } from '@grid/rows/columns';
import { html, nothing } from 'lit';

/** The next step of each row, as a button that always shows. */
export const buttonColumn = <Row>(action: EntityAction<Row>): GridColumn => ({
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
          <zux-button size="small" fill="outline" color="app-color" @click=${run}>${text}</zux-button>
        `;
  },
});
