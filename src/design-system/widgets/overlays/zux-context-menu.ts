/**
 * Opens a menu when its content is pressed.
 * @fires contextMenuOpened
 * @fires contextMenuClosed
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { type ContextMenuButton, type MenuSelection, initialSelection } from '../../foundation/overlays/overlay-options';
import { showContextMenu } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import '../zux-tooltip';

/** Elements that the keyboard can focus by themselves. */
const FOCUSABLE = 'zux-button, zux-icon-button, button, a, input, [tabindex]';

/**
 * The slotted content decides who acts as the button: a focusable element in it, or else the
 * wrapping span. A press reaches `open`, which hands the settings to `showContextMenu`; its two
 * callbacks come back through `tell`, which updates the state and fires the events.
 */
@customElement('zux-context-menu')
export class ZuxContextMenu extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: block;
      }
      .trigger {
        display: block;
      }
      :host(.flex) .trigger {
        display: flex;
        align-items: center;
      }
      ::slotted(*) {
        cursor: pointer;
      }
    `,
  ];

  @property({ attribute: false }) contentButtons: ContextMenuButton[] = [];
  @property() placement: 'below' | 'above' = 'below';
  @property({ type: Boolean }) multipleSelection = false;
  /**
   * Also written by this element: filled in from the entries when the length doesn't fit, and
   * replaced by the marks that the menu reports on closing.
   */
  @property({ attribute: false }) selectedItems?: MenuSelection | null;
  @property() dialogTitle?: string | null;
  @property() subDialogTitle?: string | null;
  @property() tooltipContent?: string;
  @property({ type: Boolean }) disabled = false;
  /** A selector for the element within the content beside which the menu opens. */
  @property() hostSelector?: string;

  /** The element that is pressed, if it is a button by itself. */
  private opener?: Element;
  @state() private isOpen = false;
  /**
   * True when the content has nothing focusable. The span then takes the role, the tab stop and
   * the ARIA state of a button.
   */
  @state() private needsFocus = false;

  protected override componentWillLoad(): void {
    this.prepareSelection();
  }

  /** Also called when the entries arrive after the menu. */
  private prepareSelection(): void {
    // A differing length shows that the marks belong to other entries: with 3 entries and no marks
    // yet, they are built anew. Marks of the right length are kept, so earlier choices survive
    // opening the menu again.
    if (!this.multipleSelection || this.selectedItems?.length === this.contentButtons.length) return;
    this.selectedItems = initialSelection(this.contentButtons);
  }

  protected override render() {
    const trigger = html`
      <span
        class="trigger"
        role=${this.needsFocus ? 'button' : nothing}
        tabindex=${this.needsFocus ? 0 : nothing}
        aria-haspopup=${this.needsFocus ? 'true' : nothing}
        aria-expanded=${this.needsFocus ? this.isOpen : nothing}
        @click=${this.open}
        @keydown=${this.onKeyDown}
      >
        <slot @slotchange=${this.onSlotChange}></slot>
      </span>
    `;
    return this.tooltipContent
      ? html`
          <zux-tooltip content=${this.tooltipContent} placement="bottom" hoverable>${trigger}</zux-tooltip>
        `
      : trigger;
  }

  /**
   * The marks are prepared again here, as the entries may have arrived since the element loaded.
   * If `hostSelector` is unset or matches nothing, the menu opens beside this element itself.
   */
  private readonly open = (event: Event): void => {
    if (this.disabled) return;
    this.prepareSelection();
    void showContextMenu(event, {
      multipleSelection: this.multipleSelection,
      contentButtons: this.contentButtons,
      placement: this.placement,
      dialogTitle: this.dialogTitle,
      subDialogTitle: this.subDialogTitle,
      selectedItems: this.selectedItems,
      className: this.className,
      hostElement: (this.hostSelector && this.querySelector(this.hostSelector)) || this,
      contextMenuOpened: { emit: () => this.tell('contextMenuOpened') },
      contextMenuClosed: { emit: (selection) => this.tell('contextMenuClosed', selection) },
    });
  };

  private tell(name: 'contextMenuOpened' | 'contextMenuClosed', detail?: unknown): void {
    // Set before `markOpener`, which reads it for `ariaExpanded`.
    this.isOpen = name === 'contextMenuOpened';
    this.markOpener();
    // Without `multipleSelection` the detail isn't a list of marks, so it is just passed on with
    // the event. Closing without a detail keeps the marks as they were.
    if (this.multipleSelection && detail) this.selectedItems = detail as MenuSelection;
    this.emit(name, detail);
  }

  /** Makes a plain icon a button for the keyboard and for screen readers. */
  private onSlotChange({ target }: Event): void {
    const content = (target as HTMLSlotElement).assignedElements({ flatten: true });
    // Takes an element if it is focusable itself, else its first focusable descendant. A plain
    // icon yields null.
    const openers = content.map((element) => (element.matches(FOCUSABLE) ? element : element.querySelector(FOCUSABLE)));
    this.opener = openers.find((element) => !!element) ?? undefined;
    this.needsFocus = !this.opener;
    // New content may arrive while the menu is open, so a new opener needs the present state at
    // once.
    this.markOpener();
  }

  /**
   * The state goes on the element that receives the focus, as a screen reader announces that one
   * and not the span around it.
   */
  private markOpener(): void {
    if (this.opener) Object.assign(this.opener, { ariaHasPopup: 'true', ariaExpanded: String(this.isOpen) });
  }

  /**
   * A real button already turns Enter and Space into a click, which reaches `open` by itself;
   * acting here too would open the menu twice. `preventDefault` keeps Space from scrolling the
   * page. Lit calls this with the element as `this`, so a plain method will do.
   */
  private onKeyDown(event: KeyboardEvent): void {
    if (!this.needsFocus || !['Enter', ' '].includes(event.key)) return;
    event.preventDefault();
    this.open(event);
  }
}
