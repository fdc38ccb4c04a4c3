/**
 * The fields by which a list can be sorted. The first press sorts upwards, the second one downwards, and the third one
 * goes back to the usual order.
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { FilterInput } from '@forms/rules/filter-form';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { fieldTitle } from './filter-chips';
import { chipStyles } from './chip.styles';

/**
 * Draws a button for each sortable field and keeps the chosen sort. A press looks up the next
 * direction in `NEXT` and passes it to `choose`, which replaces `values` and emits `sort`. As the
 * element sets `values` itself, the buttons change even if the host doesn't pass the new list
 * back.
 */
type Sorts = NonNullable<SortsAndFilters['sorts']>;
/**
 * The key is the present direction, with an empty string for none. `desc` has no entry, so the
 * third press gives `undefined`, which `choose` takes as no sort.
 */
const NEXT: Record<string, string | undefined> = { '': 'asc', asc: 'desc' };

/** @fires sort with all present sorts */
@customElement('zux-entity-search-sorts')
export class ZuxEntitySearchSortsComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    chipStyles,
    css`
      h3 {
        margin: 0 0 var(--spacing-08);
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-900);
      }
      .options {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-08);
      }
      :host(.mobile) .chip {
        min-height: var(--spacing-40);
      }
    `,
  ];

  @property({ attribute: false }) fields: FilterInput[] = [];
  @property({ attribute: false }) values: Sorts = [];

  protected override render() {
    // Without sortable fields, the heading is left out too.
    const fields = this.fields.filter(({ sortable }) => sortable);
    if (!fields.length) return nothing;
    return html`
      <h3>${translateKey('ZUVEXASORT')}</h3>
      <div class="options" role="group" aria-label=${translateKey('ZUVEXASORT')}>
        ${fields.map((field) => this.renderOption(field))}
      </div>
    `;
  }

  private renderOption(field: FilterInput) {
    // `undefined` when the list is not sorted by this field; the button is then shown as not
    // pressed.
    const direction = this.values.find(({ colId }) => colId === field.name)?.sort;
    return html`
      <button
        type="button"
        class="chip ${direction ? 'on' : ''}"
        aria-pressed=${!!direction}
        @click=${() => this.choose(field.name, NEXT[direction ?? ''])}
      >
        <span class="name">${fieldTitle(field)}</span>
        ${
          direction
            ? html`
                <zux-icon
                  name=${direction === 'asc' ? 'big-arrow-up' : 'big-arrow-down'}
                  size="small"
                  role="img"
                  aria-label=${translateKey(direction === 'asc' ? 'ASCENDING' : 'DESCENDING')}
                ></zux-icon>
              `
            : nothing
        }
      </button>
    `;
  }

  private choose(colId: string, sort?: string): void {
    // The list holds one sort at most. With `name` sorted downwards, a press on `date` gives just
    // `date` with `asc`, and another two presses on `date` lead to an empty list. A new array is
    // assigned each time, so that Lit notices the change.
    this.values = sort ? [{ colId, sort }] : [];
    this.emit('sort', this.values);
  }
}
