/** A field for the addresses that get an e-mail. They are typed, pasted, or taken from chosen users. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { fieldValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { runInputValidation } from '@design-system/foundation/fields/form-input-helpers';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { FormFieldType } from '@helpers/field-types';
import { sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { is } from '@models/filters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

/**
 * A run of separators counts as one, so ", " gives no empty piece in between. Without the global
 * flag, `test` keeps no position from one call to the next.
 */
const ENDS = /[,;\s]+/;
/**
 * Only exactly `true` counts as good. If there were no validator for the type, every address would
 * be wrong.
 */
const isGood = (address: string): boolean => fieldValidators[FormFieldType.email]?.({})(address) === true;

interface UserChoice {
  data?: { email?: string }[] | null;
}

/**
 * The value is the list of finished addresses, while `text` holds what is still being typed.
 * Enter, a separator, leaving the field, finishing the form and choosing users all go through
 * `add`. Changes hand a new array to `setValue` and leave the old one untouched.
 */
@customElement('zux-form-emailreport')
export class ZuxFormEmailreport extends ZuxField<string[]> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    css`
      .input-container {
        flex-wrap: wrap;
        gap: var(--spacing-04) var(--spacing-08);
        padding-block: var(--spacing-04);
        cursor: text;
      }
      .address {
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-04);
        max-width: 100%;
        padding: 0 var(--spacing-08);
        border-radius: var(--border-radius-04);
        background: var(--sunken);
        font-size: var(--font-size-14);
        line-height: 1.75;
        overflow-wrap: anywhere;
      }
      .address.wrong {
        background: var(--danger-20);
        color: var(--danger-ink);
      }
      input {
        all: unset;
        flex: 1 1 8rem;
        min-width: 0;
      }
      input:focus-visible {
        outline: none;
      }
      p {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-04);
      }
    `,
  ];

  /** Adds a button to choose users, whose addresses are added. */
  @property({ type: Boolean }) showUsers = false;
  @property({ reflect: true }) size = 'large';
  @property() placeholder?: string;
  @state() private text = '';
  /** What is being typed is an address already, and the answer is valid with it. */
  private countsText = false;

  /**
   * A value that is null or not set yet reads as an empty list.
   */
  private get addresses(): string[] {
    return (this.localValue as string[] | null | undefined) ?? [];
  }

  /**
   * There is no input before the first rendering or in the readonly view, so this can be null.
   */
  override get inputElement(): HTMLElement | null {
    return this.renderRoot?.querySelector('input') ?? null;
  }

  protected override prepareValidation(): void {
    super.prepareValidation();
    const validator = this._validator;
    // Every address must be good before the validator of the base class is asked. An empty list
    // passes `every`, so that validator alone decides about it.
    if (validator) this._validator = (value) => ((value as string[] | null) ?? []).every(isGood) && validator(value);
  }

  /** Adds the address that is still being typed, for example when the form is sent before Enter was pressed. */
  override async finishInput(): Promise<void> {
    // The typed text has to be in the value before the base class finishes the input.
    await this.add(this.text);
    await super.finishInput();
  }

  protected override renderReadonly() {
    return html`
      <p>${this.addresses.map((address) => this.renderAddress(address))}</p>
    `;
  }

  protected override renderEditable() {
    const { addresses, disabled } = this;
    return html`
      <div class="input-container" @click=${() => this.inputElement?.focus()}>
        ${addresses.map((address) => this.renderAddress(address, true))}
        <input
          type="text"
          inputmode="email"
          autocapitalize="off"
          spellcheck="false"
          placeholder=${addresses.length ? '' : translateKey(this.placeholder ?? 'WRITEADDRESS')}
          aria-label=${this.ariaLabel ?? translateKey('WRITEADDRESS')}
          aria-description=${this.ariaDescription || nothing}
          aria-required=${this.required}
          aria-invalid=${this.showsError}
          aria-describedby="error"
          ?disabled=${disabled}
          .value=${this.text}
          @input=${this.onInput}
          @keydown=${this.onKeyDown}
          @focus=${this.onFocus}
          @blur=${this.onLeave}
        />
        ${
          this.showUsers
            ? iconButton({ icon: 'user', label: translateKey('SELECTUSERS'), disabled, action: (event) => this.pickUsers(event) })
            : nothing
        }
      </div>
    `;
  }

  /**
   * Wrong addresses stay in the list and are only marked. The remove button stops its click, which
   * would otherwise reach the container and focus the input.
   */
  private renderAddress(address: string, isEditable = false) {
    return html`
      <span class=${isGood(address) ? 'address' : 'address wrong'}>
        ${address}
        ${
          isEditable
            ? iconButton({
                icon: 'cross',
                size: 'extra-small',
                label: `${translateKey('REMOVE')} ${address}`,
                disabled: this.disabled,
                action: (event) => {
                  event.stopPropagation();
                  void this.setValue(this.addresses.filter((other) => other !== address));
                },
              })
            : nothing
        }
      </span>
    `;
  }

  /** Adds addresses as soon as a comma, semicolon or space follows, so a pasted list is split as well. */
  private readonly onInput = (event: Event): void => {
    this.text = (event.target as HTMLInputElement).value;
    if (ENDS.test(this.text)) void this.add(this.text);
    // Nobody has to press Enter before he can send: the address is added then.
    else {
      // Typing alone does not change the value, it only validates as if the address were added.
      // Once the text stops being an address, the list is validated again without it, and further
      // keystrokes skip that until an address is complete again.
      const counted = this.countsText;
      this.countsText = isGood(this.text);
      if (this.countsText) void runInputValidation(this, [...this.addresses, this.text]);
      else if (counted) void runInputValidation(this, this.addresses);
    }
  };

  private onKeyDown(event: KeyboardEvent): void {
    // With text in the input, Enter adds it and must not submit a form around the field. With an
    // empty input it keeps its usual effect.
    if (event.key === 'Enter' && this.text) {
      event.preventDefault();
      void this.add(this.text);
    } else if (event.key === 'Backspace' && !this.text && this.addresses.length) {
      // Backspace in an empty input removes the last address.
      void this.setValue(this.addresses.slice(0, -1));
    }
  }

  private readonly onLeave = (event: Event): void => {
    // `add` runs up to its call of `setValue` before `onBlur` starts, so the blur handling comes
    // after the typed address was handed over.
    void this.add(this.text);
    this.onBlur(event);
  };

  private async add(text: string): Promise<void> {
    // Emptied before anything is awaited, so a second call, such as a blur during `finishInput`,
    // does not find the same text again.
    this.text = '';
    const { addresses } = this;
    const added = text.split(ENDS).filter((address) => address && !addresses.includes(address));
    // If nothing new is left, the value is not set at all.
    if (added.length) await this.setValue([...addresses, ...new Set(added)]);
  }

  private async pickUsers(event: Event): Promise<void> {
    // Otherwise the click would reach the container, which focuses the input.
    event.stopPropagation();
    const params = { multiple: true, filters: [[is('email', 'neq', null)]] };
    const answer = await this.askInDialog(() => sendHostRequest<UserChoice | null>({ type: 'user-selection', params }));
    // A closed dialog or a user without an address adds nothing. The comma is one of the
    // separators by which `add` splits.
    await this.add((answer?.data ?? []).flatMap(({ email }) => email ?? []).join(','));
  }
}
