/** A titled list beside a page, whose entries filter the page: groups, hashtags or calendars. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';
import '../zux-avatar';
import '../zux-badge';
import { currentColor } from './current-color';

/**
 * What one row shows. The row takes the icon when both an icon and an avatar are given. `text`
 * goes through `translateKey`, while the subheadings are printed as they stand.
 */
export interface SideMenuTreeItem {
  /**
   * Not read by this component: rows are told apart by their position in `subItems`, so a new
   * order changes what a stored selection points to.
   */
  _id?: string;
  text: string;
  icon?: { name: string; color?: string };
  avatar?: { iconText?: string; size?: string; imgSrc?: string };
  subheadings?: string[];
  badge?: { text?: string | number; cssClass?: string; size?: string };
  /** The filter that this entry stands for; only the page reads it. */
  filter?: unknown;
  /**
   * Not called from here. A click reports the index through `itemHandler`, and the page has to
   * find the entry and its filter itself.
   */
  filterHandler?: (...details: unknown[]) => unknown;
}

@customElement('zux-side-menu-tree')
export class ZuxSideMenuTree extends ZuxElement {
  /**
   * The look of a selected row hangs on `aria-pressed`, so that attribute must keep being written
   * as "true" or "false". The class `marked` takes the tinted background away from rows that show
   * a tick. The tick of an unselected row is hidden with `visibility`, so it keeps its width and
   * the texts stay aligned.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
        font-size: var(--font-size-14);
      }
      h2 {
        margin: 0;
        padding: var(--spacing-08) 0.75rem;
        font: inherit;
        font-weight: var(--font-weight-700);
      }
      :host(.calendars) h2 {
        font-weight: var(--font-weight-400);
      }
      button {
        all: unset;
        box-sizing: border-box;
        display: flex;
        align-items: center;
        gap: 0.75rem;
        width: 100%;
        min-height: var(--spacing-40);
        padding: var(--spacing-04) 0.75rem;
        border-radius: var(--border-radius-08);
        color: var(--ink-soft);
        cursor: pointer;
        transition: background-color calc(var(--motion) * 0.15s);
      }
      button:focus-visible {
        outline-offset: -2px;
      }
      @media (hover: hover) {
        button:hover {
          background: var(--sunken);
        }
      }
      [aria-pressed='true'] {
        color: var(--ink);
        font-weight: var(--font-weight-700);
      }
      [aria-pressed='true']:not(.marked) {
        background: var(--app-color-10);
        color: ${currentColor};
      }
      .text {
        flex: 1;
        min-width: 0;
        display: grid;
        line-height: 1.3;
      }
      .text > * {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      small {
        color: var(--ink-soft);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-400);
      }
      .bottom-action {
        color: var(--ink-soft);
      }
      .invisible {
        visibility: hidden;
      }
    `,
  ];
  /**
   * `chosen` holds positions in the list. With a new list they would mark unrelated entries, so
   * they are dropped. `selectedItemIndex` and `selectedItems` belong to the page and are left
   * alone.
   */
  static override watchers: Watchers<ZuxSideMenuTree> = { subItems: (tree) => tree.forgetChoices() };

  @property() mainTitle = '';
  @property({ attribute: false }) subItems?: readonly SideMenuTreeItem[] | null;
  /**
   * Gets the position in the full `subItems`, also for a selected row that is drawn beyond the
   * limit.
   */
  @property({ attribute: false }) itemHandler?: (index: number) => unknown;
  /** -1 when no item is selected. */
  @property({ type: Number }) selectedItemIndex = -1;
  /** The selected items, for pages that store the selection themselves. */
  @property({ attribute: false }) selectedItems: readonly number[] = [];
  /** Called by the row below the items, which shows all of them. */
  @property({ attribute: false }) bottomActionHandler?: () => unknown;
  /**
   * With this set, a click adds its row to `chosen` or takes it out again. Without it the
   * component stores nothing on a click, and the page has to set `selectedItemIndex` or
   * `selectedItems` for the mark to move.
   */
  @property({ type: Boolean }) allowMultiple = false;
  /** Marks selected items with a tick instead of a background. */
  @property({ type: Boolean }) useIconAsSelection = false;
  /** How many items are shown at first. */
  @property({ type: Number }) truncationNumber?: number;

  /** Further items that were selected, where several can be. */
  @state() private chosen: readonly number[] = [];
  /**
   * Nothing sets this back to false: a list that was opened once stays open, even when the page
   * hands over new items.
   */
  @state() private showsAll = false;

  protected forgetChoices(): void {
    this.chosen = [];
  }

  protected override render() {
    const items = this.subItems ?? [];
    // A `truncationNumber` of 0 counts like none at all, because `||` then falls back to the full
    // length. With 8 items and a number of 5, the rows 0 to 4 are drawn; if row 6 is selected it
    // is drawn too, so a selection is not hidden by the limit.
    const limit = this.showsAll ? items.length : this.truncationNumber || items.length;
    // A handler from the page wins, and then the row is there even when no item is cut off.
    // Otherwise the row appears only while items are held back, and its click lifts the limit,
    // which also makes the row disappear.
    const showAll = this.bottomActionHandler ?? (items.length > limit ? () => (this.showsAll = true) : undefined);
    return html`
      <h2>${translateKey(this.mainTitle)}</h2>
      ${items.map((item, index) => (index < limit || this.isSelected(index) ? this.renderItem(item, index) : nothing))}
      ${
        showAll
          ? html`
              <button class="bottom-action" @click=${() => showAll()}>${translateKey('SEEALL')}</button>
            `
          : nothing
      }
    `;
  }

  /**
   * Joins the three places where a selection can live: the single index, the list kept by the page
   * and the choices kept here. One hit is enough. The default index of -1 matches no row, since
   * positions start at 0.
   */
  private isSelected(index: number): boolean {
    return index === this.selectedItemIndex || [...this.selectedItems, ...this.chosen].includes(index);
  }

  /**
   * Draws one row. An avatar text is cut to its first letter, so 'marie' gives 'M'. A badge whose
   * text is undefined or empty becomes a dot, but the number 0 is a real text and is drawn in a
   * circle.
   */
  private renderItem({ text, icon, avatar, subheadings, badge }: SideMenuTreeItem, index: number) {
    const isSelected = this.isSelected(index);
    return html`
      <button class=${this.useIconAsSelection ? 'marked' : ''} aria-pressed=${isSelected} @click=${() => this.choose(index)}>
        ${
          this.useIconAsSelection
            ? html`
                <zux-icon class=${isSelected ? '' : 'invisible'} name="check" size="small" color="app-color"></zux-icon>
              `
            : nothing
        }
        ${
          icon
            ? html`
                <zux-icon name=${icon.name} size="small" color=${icon.color ?? nothing}></zux-icon>
              `
            : avatar
              ? html`
                  <zux-avatar
                    size=${avatar.size ?? 'small'}
                    .iconText=${avatar.iconText?.slice(0, 1).toUpperCase()}
                    .imgSrc=${avatar.imgSrc}
                  ></zux-avatar>
                `
              : nothing
        }
        <span class="text">
          <span>${translateKey(text)}</span>
          ${subheadings?.map(
            (line) => html`
              <small>${line}</small>
            `,
          )}
        </span>
        ${
          badge
            ? html`
                <zux-badge
                  class=${badge.cssClass ?? ''}
                  text=${badge.text ?? ''}
                  size=${badge.size ?? 'extra-small'}
                  shape=${badge.text === undefined || badge.text === '' ? 'dot' : 'circle'}
                ></zux-badge>
              `
            : nothing
        }
      </button>
    `;
  }

  /**
   * Switches one position on or off. With `chosen` at [2, 5], a click on 5 filters it out, the
   * list gets shorter and [2] is kept; a click on 7 removes nothing, so [2, 5, 7] results. A new
   * array is assigned each time because Lit compares the reference: changing the old array in
   * place would not redraw the rows.
   */
  private choose(index: number): void {
    if (this.allowMultiple) {
      const others = this.chosen.filter((one) => one !== index);
      this.chosen = others.length < this.chosen.length ? others : [...others, index];
    }
    // Runs in both modes and after `chosen` was updated. The handler learns which row was clicked,
    // not whether it is now on or off.
    this.itemHandler?.(index);
  }
}
