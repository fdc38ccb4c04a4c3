/** A game in which items are put into the right order. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { isWebHost } from '@helpers/device';
import { isDeepEqual, isEmptyValue } from '@helpers/objects';
import { type SortMove, makeSortable } from '@helpers/sortable';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { itemKeys } from '@design-system/widgets/lists/item-keys';
import { ZuxGameField } from './game-field';
import { shuffled } from './word-game';

/**
 * Dragging happens outside of Lit: the sortable list reports a move, `onDrop` works out the new
 * order and sets it as the value, and the next drawing follows from that.
 */
@customElement('zux-form-ranking')
export class ZuxFormRankingComponent extends ZuxGameField<string[]> {
  /**
   * Leaving the page destroys the sorting, and `updated` is where it is set up again. A field that
   * comes back therefore needs a drawing.
   */
  static override redrawsOnReturn = true;
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    css`
      ol {
        display: grid;
        gap: var(--spacing-08);
        margin: 0;
        padding: 0;
        list-style: none;
      }
      .input-container {
        display: grid;
        align-items: stretch;
        padding: 0;
        border: 0;
        background: none;
      }
      .input-container:focus-within {
        box-shadow: none;
      }
      li {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: var(--spacing-48);
        padding-inline: var(--spacing-16) 0.75rem;
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        user-select: none;
      }
      .number {
        min-width: 1.25rem;
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      .text {
        flex: 1;
        min-width: 0;
        padding-block: var(--spacing-08);
        overflow-wrap: anywhere;
      }
      .grip {
        cursor: grab;
        touch-action: none;
      }
      :host(.web:not(.readonly)) li {
        cursor: grab;
      }
      .sortable-fallback {
        scale: 1.02;
        box-shadow: 0 8px 16px 0 rgb(40 47 54 / 0.2);
      }
    `,
  ];

  /**
   * If this is missing or empty, the items of `answer` are offered instead.
   */
  @property({ attribute: false }) values?: readonly string[] | null;
  /** The correct order, if there is one. */
  @property({ attribute: false }) answer?: readonly string[] | null;
  /**
   * Also serves as the sign that sorting is switched on, so it has to be cleared whenever it is
   * destroyed.
   */
  private sorting?: { destroy(): void };

  /** The items in their present order. The user's answer wins, even if the question has other items now. */
  private get items(): string[] {
    const { localValue } = this;
    // Each path returns a new list, which `onDrop` may change without touching the value or a
    // property.
    if (!isEmptyValue(localValue)) return [localValue as string[]].flat().map(String);
    const right = [this.answer ?? []].flat().map(String);
    const offered = this.values?.length ? [...this.values].map(String) : right;
    // Shuffles when the offered order would give away the solution, as it does when there is just
    // an `answer`. Items without a right order stay as given. The drawing and `onDrop` each read
    // the items anew, so the indexes of a move fit as long as `shuffled` treats the same list
    // alike.
    return right.length && isDeepEqual(offered, right) ? shuffled(offered) : offered;
  }

  /**
   * A single item leaves nothing to put in order.
   */
  protected override get isPlayable(): boolean {
    return this.items.length > 1;
  }

  /** Every order is a complete answer. */
  protected override get isDone(): boolean {
    return true;
  }

  protected override hostClasses() {
    return { ...super.hostClasses(), readonly: this.isFixed };
  }

  protected override renderEditable() {
    const { items } = this;
    // Made for the list as a whole, because `repeat` needs unique keys and two items may have the
    // same text.
    const keys = itemKeys(items);
    return html`
      <ol class="input-container" aria-label=${this.ariaLabel ?? nothing}>
        ${repeat(
          items,
          (_, index) => keys[index],
          (item, index) => this.renderItem(item, index),
        )}
      </ol>
    `;
  }

  protected override renderReadonly() {
    // Without this check `items` would fall back to the offered ones, and they would look like an
    // answer of the user.
    return isEmptyValue(this.localValue)
      ? nothing
      : html`
          <ol>
            ${this.items.map((item, index) => this.renderItem(item, index))}
          </ol>
        `;
  }

  /**
   * A fixed answer has no grip. Otherwise the label of the grip includes the text of its item, so
   * that a screen reader can tell the grips apart.
   */
  private renderItem(item: string, index: number) {
    const text = translateStoredText(item);
    return html`
      <li>
        <span class="number">${index + 1}</span>
        <span class="text">${text}</span>
        ${
          this.isFixed
            ? nothing
            : iconButton({
                icon: 'ranking-toggle',
                label: `${translateKey('MOVEITEM')} ${text}`,
                cssClass: 'grip',
                disabled: this.disabled,
              })
        }
      </li>
    `;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    // Sorting is set up for a list that the user may change, and taken down as soon as the field
    // becomes fixed or disabled.
    const isWanted = !this.isFixed && !this.disabled;
    const list = this.renderRoot.querySelector<HTMLElement>('ol');
    // Leaves early if sorting is already in the wanted state, so the drawing after a drop keeps
    // the existing one. Without a list in the page it waits for a later drawing.
    if (isWanted === Boolean(this.sorting) || (isWanted && !list)) return;
    this.stopSorting();
    // On touch screens only the grip moves an item, as a swipe over the list scrolls it.
    const handle = isWebHost(this) ? '.text, .grip' : '.grip';
    if (isWanted && list) this.sorting = makeSortable(list, { draggable: 'li', handle, onDrop: (move) => this.onDrop(move) });
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.stopSorting();
  }

  /**
   * Can be called repeatedly, as a second call finds nothing to destroy. Clearing the field lets
   * `updated` start again.
   */
  private stopSorting(): void {
    this.sorting?.destroy();
    this.sorting = undefined;
  }

  private onDrop({ indexFrom, indexTo }: SortMove): void {
    const items = this.items;
    // The inner `splice` runs first, so `indexTo` counts in the list without the moved item.
    // Moving from 0 to 2 in A, B, C, D leaves B, C, D and then gives B, C, A, D.
    items.splice(indexTo, 0, ...items.splice(indexFrom, 1));
    // Moving draws the focused grip anew in another place, which must not count as leaving the field.
    void this.askInDialog(async () => {
      await this.setValue(items);
      // The first callback runs before the next paint and the second one a frame later, so the
      // moved item has been drawn before the field reacts to a loss of focus again.
      await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    });
  }
}
