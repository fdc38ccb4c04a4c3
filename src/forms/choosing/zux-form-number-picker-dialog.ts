/** A list of numbers to scroll through. It closes when a number is tapped. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { Selection } from '@helpers/selection';
import { translateKey } from '@helpers/texts';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { framedStyles } from '@design-system/foundation/overlays/dialog.styles';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { OptionList } from './option-list';
import { optionListStyles } from './option-list.styles';

/** Lists with at least this many numbers have a search field, because nobody scrolls through more. */
const SEARCH_FROM = 50;

/**
 * The picked number leaves through `dismissTopModal`, which gets it together with this element; no
 * property is changed and no event is emitted here.
 */
@customElement('zux-form-number-picker-dialog')
export class ZuxFormNumberPickerDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    framedStyles,
    optionListStyles,
    css`
      h2 {
        flex: none;
        margin: 0;
        padding: 0.75rem var(--spacing-16);
        overflow: hidden;
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-900);
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .search {
        margin: 0 var(--spacing-16) var(--spacing-08);
      }
      .options {
        /* The last number can stand above the edge and the thumb. */
        padding-bottom: 5rem;
        mask: linear-gradient(#000 calc(100% - 3rem), transparent);
      }
      .option {
        display: grid;
        place-items: center;
        min-height: var(--spacing-48);
        font-size: var(--font-size-18);
        font-variant-numeric: tabular-nums;
      }
      .option.selected {
        font-weight: var(--font-weight-700);
      }
    `,
  ];

  /**
   * Must be in ascending order, because `goTo` stops at the first number that is not smaller than
   * the one typed.
   */
  @property({ attribute: false }) values: readonly number[] = [];
  /**
   * Only read, to mark the current number in the list when it is drawn.
   */
  @property({ attribute: false }) value?: number | null;
  @property({ type: Boolean }) fullscreen = false;

  /**
   * Kept for the life of the dialog, since the search field, the options and `goTo` all work on
   * the same list.
   */
  private readonly list = new OptionList<number>(this);

  protected override render() {
    const { values } = this;
    return html`
      <h2>${translateKey('PICKANUMBER')}</h2>
      ${values.length > SEARCH_FROM ? this.list.renderSearch({ inputMode: 'numeric', onInput: (text) => this.goTo(text) }) : ''}
      ${this.list.render({
        items: values,
        selection: new Selection(this.value),
        titleOf: String,
        choose: (number) => dismissTopModal(number, this),
        label: translateKey('PICKANUMBER'),
        look: 'numbers',
        scrolls: true,
        renderOption: (number) => number,
      })}
    `;
  }

  /**
   * Moves to the first number that is at least the typed one, without picking it or filtering the
   * others. With 5, 10 and 15, typing 7 shows 10 at index 1, and typing 20 finds nothing and falls
   * back to 15, the last.
   */
  private goTo(text: string): void {
    const number = parseFloat(text);
    const index = this.values.findIndex((value) => value >= number);
    // Empty or non-numeric text parses to NaN, which no value matches, so the index is -1 as well.
    // Without this check, clearing the field would jump to the end of the list.
    if (!Number.isNaN(number)) this.list.show(index === -1 ? this.values.length - 1 : index);
  }
}
