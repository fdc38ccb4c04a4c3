/** The list of a context menu. `showContextMenu` creates and places it. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import '../../foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { sanitizeMarkup } from '@helpers/markup';
import { translateKey } from '@helpers/texts';
import { type ContextMenuButton, type MenuSelection, initialSelection } from '../../foundation/overlays/overlay-options';
import { dismissTopModal } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { colorClasses } from '../../foundation/theme/color-classes';
import { ZuxElement } from '../../foundation/zux-element';
import '../zux-avatar';
import { contextMenuDialogStyles } from './zux-context-menu-dialog.styles';

/**
 * What is drawn follows from `path` and `selection`: the last entry of `path` supplies the
 * buttons, or `contentButtons` does when `path` is empty. A click goes through `choose`, which
 * opens a sub-menu, flips a mark or closes the menu with the entry as its answer.
 */
@customElement('zux-context-menu-dialog')
export class ZuxContextMenuDialog extends ZuxElement {
  static override styles = [baseStyles, colorClasses, contextMenuDialogStyles];

  @property({ attribute: false }) contentButtons: ContextMenuButton[] = [];
  @property({ type: Boolean }) multipleSelection = false;
  /**
   * Null and undefined fall back to the marks that the entries bring along. An empty list counts
   * as given.
   */
  @property({ attribute: false }) initialSelectedItems?: MenuSelection | null;
  /**
   * Reflected because the stylesheet matches `:host([placement='above'])` to grow the menu from
   * its lower edge.
   */
  @property({ reflect: true }) placement: 'below' | 'above' = 'below';
  @property() dialogTitle?: string | null;
  @property() subDialogTitle?: string | null;
  /** The distance from the left edge, in pixels. */
  xPosition = 0;

  /**
   * One mark for each entry of `contentButtons`, in that order, hidden entries included.
   */
  @state() private selection: MenuSelection = [];
  /** The entries whose sub-menus are open, beginning with the outermost. */
  @state() private path: ContextMenuButton[] = [];

  override connectedCallback(): void {
    super.connectedCallback();
    // Lets a script focus the menu itself without adding it to the Tab order. The arrow keys then
    // work before a button has the focus.
    this.tabIndex = -1;
    this.role = 'menu';
    // `onKeyDown` is one fixed function per element, so connecting the element again doesn't add a
    // second listener.
    this.addEventListener('keydown', this.onKeyDown);
  }

  protected override componentWillLoad(): void {
    this.selection = [...(this.initialSelectedItems ?? initialSelection(this.contentButtons))];
  }

  protected override render() {
    const parent = this.path.at(-1);
    return html`
      ${parent ? this.renderBack(parent) : this.renderTitles()}
      <div class="list">${this.shownButtons.map((button) => this.renderButton(button))}</div>
    `;
  }

  private get shownButtons(): ContextMenuButton[] {
    const buttons: ContextMenuButton[] = this.path.at(-1)?.subMenu ?? this.contentButtons;
    // Only an explicit `false` hides an entry; one without `isVisible` stays. The question is
    // asked again at each drawing, so the answer may change while the menu is open.
    return buttons.filter((button) => button.isVisible?.() !== false);
  }

  private renderTitles() {
    if (!this.dialogTitle && !this.subDialogTitle) return nothing;
    return html`
      <header>
        <div class="title">${this.dialogTitle}</div>
        <div class="sub-title">${this.subDialogTitle}</div>
      </header>
    `;
  }

  private renderBack({ text }: ContextMenuButton) {
    return html`
      <button class="back" role="menuitem" @click=${this.leaveSubMenu}>
        <zux-icon name="left" size="small"></zux-icon>
        <span class="text">${unsafeHTML(sanitizeMarkup(text))}</span>
      </button>
      <hr />
    `;
  }

  private renderButton(button: ContextMenuButton) {
    // Counted in `contentButtons` and not in the shown buttons, so hidden entries don't shift the
    // marks: with entry 0 hidden, the first visible entry still has index 1 and uses
    // `selection[1]`.
    const index = this.contentButtons.indexOf(button);
    // The condition is both parts before the question mark. `selection` covers the outermost level
    // alone, so entries of a sub-menu show their own `selected`.
    const isSelected = Boolean(this.multipleSelection && !this.path.length ? this.selection[index] : button.selected);
    const isOn = button.isToggle && button.selectedFn?.();
    const isChecked = button.isToggle || this.multipleSelection;
    const { actionableIcon } = button;
    return html`
      ${
        button.separator
          ? html`
              <hr />
            `
          : nothing
      }
      <div class="row" role="none">
        <button
          class="item ${button.cssClass ?? ''} ${button.textClass ?? ''} ${isSelected ? 'selected' : ''}"
          role=${isChecked ? 'menuitemcheckbox' : 'menuitem'}
          aria-checked=${isChecked ? Boolean(isSelected || isOn) : nothing}
          aria-haspopup=${button.subMenu?.length ? 'menu' : nothing}
          ?disabled=${Boolean(button.disabled)}
          @click=${() => this.choose(button, index)}
        >
          ${
            button.userItem
              ? html`
                  <zux-avatar .user=${button.userItem} size="small"></zux-avatar>
                `
              : nothing
          }
          ${
            button.icon
              ? html`
                  <zux-icon name=${button.icon} size="small" color=${button.iconColor ?? nothing}></zux-icon>
                `
              : nothing
          }
          <span class="text">${unsafeHTML(sanitizeMarkup(button.text))}</span>
          ${this.renderEnd(button, isSelected, Boolean(isOn))}
        </button>
        ${
          actionableIcon
            ? html`
                <button
                  class="aside"
                  role="menuitem"
                  aria-label=${actionableIcon.text ?? translateKey('MORE')}
                  @click=${() => this.answer(actionableIcon)}
                >
                  <zux-icon
                    name=${actionableIcon.icon ?? ''}
                    size="small"
                    color=${actionableIcon.iconColor ?? nothing}
                  ></zux-icon>
                </button>
              `
            : nothing
        }
      </div>
      ${
        button.hasDivider
          ? html`
              <hr />
            `
          : nothing
      }
    `;
  }

  private renderEnd(button: ContextMenuButton, isSelected: boolean, isOn: boolean) {
    if (button.isToggle) {
      return html`
        <span class="switch ${isOn ? 'on' : ''}"></span>
      `;
    }
    // The arrow for a sub-menu takes precedence over the tick, so a selected entry with a sub-menu
    // shows the arrow.
    const icon = button.subMenu?.length ? 'right' : isSelected ? 'check' : undefined;
    return icon
      ? html`
          <zux-icon name=${icon} size="small"></zux-icon>
        `
      : nothing;
  }

  /**
   * The sub-menu is tested first, so such an entry opens in either mode and is never ticked by a
   * click. With `multipleSelection`, the menu stays open after a choice and reports the marks each
   * time.
   */
  private choose(button: ContextMenuButton, index: number): void {
    if (button.subMenu?.length) {
      this.path = [...this.path, button];
      // The new buttons exist only after the update, so the focus has to wait for it. The search
      // within `.list` passes over the back button, which stands outside.
      void this.updateComplete.then(() => this.renderRoot.querySelector<HTMLElement>('.list button')?.focus());
    } else if (this.multipleSelection) {
      // Builds a new array, as Lit compares by identity and would miss a change in place. With
      // index 1, [true, false, false] becomes [true, true, false].
      this.selection = this.selection.map((selected, at) => (at === index ? !selected : selected));
      this.emit('selectionChanged', this.selection);
    } else {
      this.answer(button);
    }
  }

  /** Acts while the tap is still handled, before the menu has gone: copying or opening a tab is allowed only then. */
  private answer(button: ButtonConfig): void {
    // Not awaited, so the handler runs in the same turn as the click. The entry itself is the
    // result that the menu closes with.
    void dismissTopModal(button, this);
    button.handler?.();
  }

  private readonly leaveSubMenu = (): void => {
    // Must be read before `path` is shortened, as it is the entry that gets the focus back.
    const left = this.path.at(-1);
    this.path = this.path.slice(0, -1);
    // `shownButtons` already follows the shorter path here, although the page is drawn later. Each
    // shown entry draws one `.item`, so the index fits both lists: coming back from the second
    // visible entry gives 1 and focuses the second `.item`.
    const index = this.shownButtons.indexOf(left as ContextMenuButton);
    void this.updateComplete.then(() => this.renderRoot.querySelectorAll<HTMLElement>('.item')[index]?.focus());
  };

  /**
   * In the order of the page, with the back button and the extra buttons beside entries. Disabled
   * ones are left out, so the arrow keys skip them.
   */
  private items(): HTMLElement[] {
    return [...this.renderRoot.querySelectorAll<HTMLElement>('button:not(:disabled)')];
  }

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const items = this.items();
    const current = items.indexOf(this.shadowRoot?.activeElement as HTMLElement);
    // Without a focused button `current` is -1, so ArrowDown leads to 0, the first, and ArrowUp to
    // -1, the last.
    const targets: Record<string, number> = { ArrowDown: current + 1, ArrowUp: Math.max(current, 0) - 1, Home: 0, End: -1 };
    const target = targets[event.key];
    // In right-to-left text a sub-menu lies to the left, so the two keys change places.
    const [back, forward] = document.dir === 'rtl' ? ['ArrowRight', 'ArrowLeft'] : ['ArrowLeft', 'ArrowRight'];
    if (event.key === back && this.path.length) this.leaveSubMenu();
    if (event.key === forward && items[current]?.matches('[aria-haspopup]')) items[current].click();
    // Other keys keep their usual effect, so Enter and Space still press the focused button.
    if (target === undefined) return;
    event.preventDefault();
    // Wraps at both ends. With 5 items, ArrowDown on the last gives 5 % 5 = 0, and -1 % 5 stays
    // -1, which `at` counts from the end. Without items the remainder is NaN, `at` finds nothing
    // and the focus stays.
    items.at(target % items.length)?.focus();
  };
}
