/**
 * A field for a payment card. The card's number never leaves this field: the answer contains an id that stands for the card,
 * its brand and its last digits.
 */
import type { Raising } from '@design-system/foundation/zux-element';
import type { PaymentCard } from '@contract/commerce';
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import '@design-system/foundation/fields/zux-form-input';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { type TypedCard, paymentCardOf } from './payment-card';

/**
 * The order matters for the layout: the first part takes a whole row and the other two share the
 * next. "as const" keeps the names as literal types, which onTyped() needs for its keyof TypedCard
 * parameter.
 */
const PARTS = [
  { name: 'number', label: 'CARDNUMBER', placeholder: '4242 4242 4242 4242', autocomplete: 'cc-number' },
  { name: 'expiry', label: 'CARDEXPIRY', placeholder: '12/30', autocomplete: 'cc-exp' },
  { name: 'cvc', label: 'CARDCODE', placeholder: '123', autocomplete: 'cc-csc' },
] as const;

@customElement('zux-form-stripecard')
export class ZuxFormStripecard extends ZuxCompositeField<PaymentCard> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .parts {
        display: grid;
        grid-template-columns: repeat(2, minmax(0, 1fr));
        gap: var(--spacing-16);
      }
      label:first-child {
        grid-column: 1 / -1;
      }
      span {
        display: block;
        margin-bottom: var(--spacing-04);
        font-size: var(--font-size-14);
      }
    `,
  ];

  /**
   * The raw text of the three parts, kept apart from the answer. It is not reactive state, so
   * storing a keystroke here does not by itself render the field again. Each part starts as an
   * empty string, so paymentCardOf() receives three strings from the first keystroke on.
   */
  private typed: TypedCard = { number: '', expiry: '', cvc: '' };

  protected override renderEditable() {
    return html`
      <div class="parts">
        ${PARTS.map(
          ({ name, label, placeholder, autocomplete }) => html`
            <label>
              <span>${translateKey(label)}</span>
              <zux-form-input
                inputmode="numeric"
                placeholder=${placeholder}
                autocomplete=${autocomplete}
                aria-label=${translateKey(label)}
                .hasIconPrefix=${false}
                .clearable=${false}
                ?disabled=${this.disabled}
                @inputChanged=${({ detail }: CustomEvent) => this.onTyped(name, detail)}
              ></zux-form-input>
            </label>
          `,
        )}
      </div>
    `;
  }

  protected override renderReadonly() {
    const { card } = (this.localValue ?? {}) as Partial<PaymentCard>;
    // A card with brand "visa" and last4 "4242" reads "visa ***********4242". The number of stars
    // is fixed and says nothing about the length of the card number. Without a card the text is
    // empty.
    return card ? `${card.brand} ***********${card.last4}` : '';
  }

  private onTyped(name: keyof TypedCard, text: unknown): void {
    // A number is turned into text, so 123 becomes "123", and any other type, such as null from an
    // emptied input, becomes an empty string.
    this.typed = { ...this.typed, [name]: typeof text === 'string' || typeof text === 'number' ? String(text) : '' };
    // The answer is derived again from all three parts after each change, so correcting one part
    // replaces the former result.
    void this.setValue(paymentCardOf(this.typed));
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-stripecard': Raising<
      ZuxFormStripecard,
      {
        /**
         * Listeners must expect null as well as a card.
         */
        inputChanged: PaymentCard | null;
      }
    >;
  }
}
