/** The header of a column: the tick box for all rows, and the menu with the table's own entries and those of the page. */
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { showContextMenu } from '@design-system/foundation/overlays/presenters';
import type { FormField } from '@models/form-field';
import { html, nothing, render } from 'lit';
import type { ColDef, HeadParams } from './table-library';

/** The table's own entries. The page gets them, and returns the whole menu. */
export interface ColumnMenu {
  column: { colDef: { fieldDefinition: FormField } };
  defaultItems: ContextMenuButton[];
}
export type ColumnMenuBuilder = (menu: ColumnMenu) => ContextMenuButton[];

/**
 * Both take the wanted state and don't toggle, so the caller has to work out the opposite itself.
 */
interface Actions {
  pin(colId: string, isPinned: boolean): void;
  show(colId: string, isShown: boolean): void;
}

/**
 * Both parts are optional. Head leaves out the button of a missing one, and without `all` the
 * Space key stays with the table.
 */
interface Parts {
  open?(event: Event, params: HeadParams): void;
  /** Selects all records, or none. */
  all?: { state(): 'on' | 'some' | ''; toggle(): void };
}

export const headWith = <Row>(parts: Parts): ColDef<Row> => ({
  headerComponentParams: { innerHeaderComponent: Head, innerHeaderComponentParams: parts },
  // Space selects, as it does on a row.
  suppressHeaderKeyboardEvent: ({ event }) => {
    // False leaves the key to the table, true keeps it from the table. Only keydown counts, so
    // that one press can't toggle twice.
    if (!parts.all || event.key !== ' ' || event.type !== 'keydown') return false;
    // Keeps the browser from scrolling the page on Space.
    event.preventDefault();
    parts.all.toggle();
    return true;
  },
});

/**
 * Returns the handler that Head calls when the menu button is clicked. The entries are built anew
 * on each click, so they fit the present state of the column.
 */
export function menuOf(field: FormField, build: ColumnMenuBuilder, act: Actions): Parts['open'] {
  return (event, { column }) => {
    const id = column.getColId();
    // Read at the moment of opening and used by the entry as well: a pinned column shows it as
    // selected, and choosing it calls pin with false.
    const isPinned = column.isPinned();
    const defaultItems: ContextMenuButton[] = [
      { text: translateKey('AGGRIDPINCOLUMN'), icon: 'pin', selected: isPinned, handler: () => act.pin(id, !isPinned) },
      { text: translateKey('HIDECOLUMN'), icon: 'hide', handler: () => act.show(id, false) },
    ];
    // Only what `build` returns is shown. Pin and hide disappear from the menu unless it includes
    // defaultItems in its result.
    const contentButtons = build({ column: { colDef: { fieldDefinition: field } }, defaultItems });
    // The browser clears currentTarget once the event has been dispatched, so it must be read
    // here, before anything asynchronous.
    void showContextMenu(event, { hostElement: event.currentTarget as Element, contentButtons });
  };
}

/**
 * The table library creates this component, calls init, and then takes the element from getGui.
 * The parts given to headWith arrive merged into the params, next to displayName. Every refresh
 * renders into the same span, so the element handed out stays valid.
 */
class Head {
  private readonly element = document.createElement('span');

  init(params: HeadParams & Parts): void {
    this.element.className = 'head';
    this.refresh(params);
  }

  getGui(): HTMLElement {
    return this.element;
  }

  refresh(params: HeadParams & Parts): boolean {
    const { displayName: title, all, open } = params;
    // Clicks on the other parts of the header sort the table.
    const alone = (act: (event: Event) => void) => (event: Event) => {
      event.stopPropagation();
      act(event);
    };
    // The state is read only while rendering, so a changed selection shows up in the tick box
    // after the next refresh. "some" becomes aria-pressed "mixed", "on" becomes true, and the
    // empty state false.
    const state = all?.state();
    render(
      html`
        ${
          all
            ? html`
                <button
                  type="button"
                  class="mark ${state}"
                  aria-label=${translateKey('GRIDSELECTALL')}
                  aria-pressed=${state === 'some' ? 'mixed' : state === 'on'}
                  @click=${alone(() => all.toggle())}
                ></button>
              `
            : nothing
        }
        <span>${title}</span>
        ${
          open
            ? html`
                <button
                  type="button"
                  class="icon"
                  aria-haspopup="menu"
                  aria-label="${translateKey('ZUVEXAMORE')}: ${title}"
                  @click=${alone((event) => open(event, params))}
                >
                  <zux-icon name="more" size="small"></zux-icon>
                </button>
              `
            : nothing
        }
      `,
      this.element,
    );
    // Tells the library that the header has updated itself and needn't be created again.
    return true;
  }
}
