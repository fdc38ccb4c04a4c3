/** A field for records that are picked from a list, each with two values. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import type { EntityBase } from '@contract/wire';
import { lateElement } from '@design-system/cards/late-element';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import '@design-system/foundation/fields/zux-form-input';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '../picking/zux-form-autocomplete';
import type { ZuxFormAutocomplete } from '../picking/zux-form-autocomplete';

/**
 * A place is null as long as nothing has been entered for it.
 */
type Values = (string | null | undefined)[];

export interface EntityValuePair {
  /**
   * Its _id identifies the pair: picking, editing and deleting compare it, and a record can be
   * picked once.
   */
  entity: EntityBase;
  /** The first and the second value. */
  values: Values;
}

/** @fires fetchData */
@customElement('zux-form-entity-value-pairs')
export class ZuxFormEntityValuePairs extends ZuxCompositeField<EntityValuePair[]> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    css`
      article {
        display: grid;
        grid-template-columns: minmax(0, 1fr) minmax(0, 1fr) auto;
        align-items: center;
        gap: var(--spacing-08);
        padding: var(--spacing-08) 0;
        border-bottom: var(--border-width-01) solid var(--line);
      }
      .card {
        grid-column: span 2;
      }
      p {
        padding: var(--spacing-08) 0;
        color: var(--ink-soft);
      }
    `,
  ];

  /**
   * Stands in for entityType where that is not set, both for the picker and for the cards.
   */
  @property() collectionName?: string;
  @property() entityType?: string;
  /** The records that can be picked. Without them the application loads some. */
  @property({ attribute: false }) values?: readonly unknown[] | null;
  /**
   * Missing or 0 means that there is no limit.
   */
  @property({ type: Number }) max?: number;
  @property({ reflect: true }) size = 'large';

  /**
   * Passes loaded candidates on to the picker. Nothing happens while there is none, as in the
   * readonly view or when the maximum is reached.
   */
  async updateValues(...candidates: Parameters<ZuxFormAutocomplete['updateValues']>): Promise<void> {
    await this.renderRoot.querySelector<ZuxFormAutocomplete>('zux-form-autocomplete')?.updateValues(...candidates);
  }

  async failLoading(): Promise<void> {
    await this.renderRoot.querySelector<ZuxFormAutocomplete>('zux-form-autocomplete')?.failLoading();
  }

  /**
   * The answer as a list, empty when there is no value yet.
   */
  private get pairs(): EntityValuePair[] {
    return (this.localValue as EntityValuePair[] | null | undefined) ?? [];
  }

  protected override renderReadonly() {
    return this.pairs.map((pair) => this.renderPair(pair, true));
  }

  protected override renderEditable() {
    const { pairs, max, values } = this;
    // With a maximum of 2 and two pairs, a text replaces the picker. Deleting a pair brings the
    // picker back.
    const isFull = Boolean(max) && pairs.length >= Number(max);
    // The rows are keyed by record, so deleting one leaves the inputs of the others with their own
    // records instead of shifting them by a row. The picker counts as local when there are values
    // to pick from, and otherwise its candidates come through updateValues.
    return html`
      ${repeat(
        pairs,
        ({ entity }) => entity._id,
        (pair) => this.renderPair(pair, this.disabled),
      )}
      ${
        isFull
          ? html`
              <p>${translateKey('MAXREACHED', { max })}</p>
            `
          : html`
              <zux-form-autocomplete
                hideSelectionFromInput
                size=${this.size}
                collectionName=${this.collectionName ?? nothing}
                entityType=${this.entityType ?? this.collectionName ?? nothing}
                aria-label=${this.ariaLabel ?? nothing}
                aria-description=${this.ariaDescription || nothing}
                .values=${values ?? []}
                .isLocal=${Boolean(values?.length)}
                ?disabled=${this.disabled}
                @inputChanged=${this.onPicked}
              ></zux-form-autocomplete>
            `
      }
    `;
  }

  /**
   * Fills two lines of the three-column grid. The card spans two columns and the button takes the
   * third, and the two inputs follow below. A fixed pair gets an empty span in place of the
   * button, as the first input would otherwise move up beside the card.
   */
  private renderPair({ entity, values }: EntityValuePair, isFixed: boolean) {
    const card = { item: entity, entityType: this.entityType ?? this.collectionName, displayType: 'card-list' };
    const name = String(entity['title'] ?? '');
    return html`
      <article>
        <div class="card">${lateElement('zux-entity', card, { placeholder: name })}</div>
        ${
          isFixed
            ? html`
                <span></span>
              `
            : iconButton({
                icon: 'delete',
                label: `${translateKey('DELETE')} ${name}`,
                action: () => void this.setValue(this.pairs.filter((pair) => pair.entity._id !== entity._id)),
              })
        }
        ${[0, 1].map(
          (index) => html`
            <zux-form-input
              size="medium"
              aria-label=${`${name} ${index + 1}`}
              .hasIconPrefix=${false}
              .value=${values[index]}
              ?readonly=${isFixed}
              @inputChanged=${({ detail }: CustomEvent<string | null>) => this.setPart(entity, index, detail)}
            ></zux-form-input>
          `,
        )}
      </article>
    `;
  }

  private readonly onPicked = (event: CustomEvent<EntityBase | null>): void => {
    const entity = event.detail;
    // The picker is emptied whatever was picked, so it is ready for the next record and does not
    // keep showing one that was refused.
    (event.target as ZuxFormAutocomplete).clear();
    // An emptied picker reports no record, and a record that has a row keeps the values entered
    // there.
    if (!entity?._id || this.pairs.some((pair) => pair.entity._id === entity._id)) return;
    void this.setValue([...this.pairs, { entity, values: [null, null] }]);
  };

  /**
   * Finds the pair by its record and not by its position, and leaves the other pairs as they are.
   */
  private setPart({ _id }: EntityBase, index: number, value: string | null): void {
    // The two places are written out because with throws on an index outside the list. Stored
    // values of ['1'] thus become ['1', 'x'] when 'x' is entered as the second.
    const change = (pair: EntityValuePair): EntityValuePair => ({
      ...pair,
      values: [pair.values[0], pair.values[1]].with(index, value),
    });
    void this.setValue(this.pairs.map((pair) => (pair.entity._id === _id ? change(pair) : pair)));
  }
}
