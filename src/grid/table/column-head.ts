/** The head of a column with a menu: what tables offer there by themselves, and what the page adds. */
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@design-system/foundation/helpers/texts';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { showContextMenu } from '@design-system/foundation/overlays/presenters';
import type { FormField } from '@models/form-field';
import { html, render } from 'lit';
import type { ColDef, HeadParams } from './kit';

/** Given to the page, which answers with the whole menu. */
export interface ColumnMenu {
  column: { colDef: { fieldDefinition: FormField } };
  defaultItems: ContextMenuButton[];
}
export type ColumnMenuBuilder = (menu: ColumnMenu) => ContextMenuButton[];

interface Actions {
  pin(colId: string, isPinned: boolean): void;
  show(colId: string, isShown: boolean): void;
}

export function headWithMenu<Row>(field: FormField, build: ColumnMenuBuilder, act: Actions): ColDef<Row> {
  const open = (event: Event, { column }: HeadParams): void => {
    const id = column.getColId();
    const isPinned = column.isPinned();
    const defaultItems: ContextMenuButton[] = [
      { text: translateKey('AGGRIDPINCOLUMN'), icon: 'pin', selected: isPinned, handler: () => act.pin(id, !isPinned) },
      { text: translateKey('HIDECOLUMN'), icon: 'hide', handler: () => act.show(id, false) },
    ];
    const contentButtons = build({ column: { colDef: { fieldDefinition: field } }, defaultItems });
    void showContextMenu(event, { hostElement: event.currentTarget as Element, contentButtons });
  };
  return { headerComponentParams: { innerHeaderComponent: Head, innerHeaderComponentParams: { open } } };
}

class Head {
  private readonly element = document.createElement('span');

  init(params: HeadParams & { open(event: Event, params: HeadParams): void }): void {
    this.element.className = 'head';
    this.refresh(params);
  }

  getGui(): HTMLElement {
    return this.element;
  }

  refresh(params: HeadParams & { open(event: Event, params: HeadParams): void }): boolean {
    const title = params.displayName;
    // The rest of the head sorts.
    const open = (event: Event): void => {
      event.stopPropagation();
      params.open(event, params);
    };
    render(
      html`
        <span>${title}</span>
        <button
          type="button"
          class="icon"
          aria-haspopup="menu"
          aria-label="${translateKey('ZUVEXAMORE')}: ${title}"
          @click=${open}
        >
          <zux-icon name="more" size="small"></zux-icon>
        </button>
      `,
      this.element,
    );
    return true;
  }
}
