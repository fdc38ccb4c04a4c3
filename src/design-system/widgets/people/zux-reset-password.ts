/** For people who have forgotten their password. It asks for a mail with a link or, when opened by that link, for the new password. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import '../../foundation/fields/zux-form-input';
import type { ZuxFormInput } from '../../foundation/fields/zux-form-input';
import '../../foundation/fields/zux-form-input-container';
import { createDebounced } from '@helpers/async';
import { FormFieldType } from '@helpers/field-types';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { type Raising, ZuxElement } from '../../foundation/zux-element';
import '../overlays/zux-empty-state';

const REQUIRED = [{ name: 'required' }];
/**
 * Repeats the required rule and adds the e-mail rule, so an empty address and a malformed one both
 * fail.
 */
const ADDRESS = [...REQUIRED, { name: 'email' }];
/** Each of the two fields with the one whose password must be the same. */
const EQUAL = {
  password: [{ externalFieldName: 'confirmation', rule: 'equal' as const }],
  confirmation: [{ externalFieldName: 'password', rule: 'equal' as const }],
};
/**
 * Turns off both marks of the fields. One shared object keeps the property unchanged between
 * renders.
 */
const NO_MARKS = { valid: false, invalid: false };

@customElement('zux-reset-password')
export class ZuxResetPassword extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      form {
        display: grid;
        gap: var(--spacing-16);
        color: var(--ink);
      }
      zux-empty-state {
        height: 5rem;
      }
      p {
        margin: 0;
        color: var(--ink-soft);
        text-align: center;
        text-wrap: balance;
      }
      zux-button {
        margin-top: var(--spacing-08);
      }
    `,
  ];

  /** A translated text, not a key. */
  @property() instruction?: string;
  /** Asks for a mail with a link that signs in directly, instead of one that sets a new password. */
  @property({ type: Boolean }) isMagicLink = false;
  /** The token from the link in the mail. */
  @property() token?: string;
  /**
   * This and the two passwords hold what has been typed. Each inputChanged event writes here and
   * each render hands the value back to its field, so a new render doesn't lose the input.
   */
  @state() private email = '';
  @state() private password = '';
  @state() private confirmation = '';

  /** A double click sends the form only once. */
  private readonly submit = createDebounced(() => this.check(), 500, true);

  /**
   * A token that isn't empty turns the request form into the form for a new password and changes
   * the button text with it. The form is novalidate, so the browser doesn't hold back the submit
   * event and check() decides instead. The submit event and enterPressed both end in the same
   * debounced function, so the Enter key and the button share one limit.
   */
  protected override render() {
    const picture = this.isMagicLink ? 'magic-link' : 'password';
    return html`
      <form class="inputs-container" novalidate @submit=${this.onSubmit} @enterPressed=${() => this.submit()}>
        <zux-empty-state type=${picture}></zux-empty-state>
        ${
          this.instruction
            ? html`
                <p>${this.instruction}</p>
              `
            : nothing
        }
        ${this.token ? this.renderPasswords() : this.renderAddress()}
        <zux-button class="full-width" type="submit" color="app-color" size="large" animated>
          ${translateKey(this.token ? 'SAVEPASSWORD' : 'SENDLINK')}
        </zux-button>
      </form>
    `;
  }

  /**
   * The address is kept just as typed, spaces included. It is trimmed only when check() sends it.
   */
  private renderAddress() {
    return html`
      <zux-form-input-container class="login-screen" .field=${{ title: 'EMAIL' }}>
        <zux-form-input
          type="email"
          name="email"
          autocomplete="email"
          enterkeyhint="send"
          required
          focusOnRendered
          .value=${this.email}
          .validators=${ADDRESS}
          .hasIconPrefix=${false}
          .uiValidation=${NO_MARKS}
          @inputChanged=${(event: CustomEvent<string>) => (this.email = event.detail)}
        ></zux-form-input>
      </zux-form-input-container>
    `;
  }

  /**
   * The password must come before its confirmation, because check() takes the first field in the
   * tree for the password.
   */
  private renderPasswords() {
    // This doesn't compare the two values; the 'equal' rules do that. It only supplies the wording
    // once both are filled: with "abc" and an empty confirmation there is no message about a
    // difference.
    const differ = this.password && this.confirmation ? 'PASSWORDSDIFFER' : undefined;
    return html`
      ${this.renderPassword('password', 'NEWPASSWORD')} ${this.renderPassword('confirmation', 'CONFIRMPASSWORD', differ)}
    `;
  }

  /**
   * The name does three jobs: it names the field, picks its rule in EQUAL and is the state
   * property read and written as this[name]. All three, and the externalFieldName entries, must be
   * renamed together. Only the first password takes the focus when it appears.
   */
  private renderPassword(name: keyof typeof EQUAL, title: string, message?: string) {
    return html`
      <zux-form-input-container class="login-screen" .field=${{ title, type: FormFieldType.password }}>
        <zux-form-input
          type="password"
          name=${name}
          autocomplete="new-password"
          required
          ?focusOnRendered=${name === 'password'}
          .value=${this[name]}
          .externalValidators=${EQUAL[name]}
          .invalidMessage=${message}
          .hasIconPrefix=${false}
          .uiValidation=${NO_MARKS}
          @inputChanged=${(event: CustomEvent<string>) => (this[name] = event.detail)}
        ></zux-form-input>
      </zux-form-input-container>
    `;
  }

  private onSubmit(event: Event): void {
    // Without this the browser would send the form itself and load a new page.
    event.preventDefault();
    this.submit();
  }

  /**
   * Asks the fields on screen to check themselves, then either puts the focus on a mistake or
   * emits one event. The element sends no request itself; that is left to whoever listens.
   */
  private async check(): Promise<void> {
    // The fields come in the order of the tree: password and confirmation when there is a token,
    // otherwise the address alone.
    const fields = [...this.renderRoot.querySelectorAll<ZuxFormInput>('zux-form-input')];
    // Waits for all fields rather than stopping at the first failure, so each can show its own
    // state.
    const results = await Promise.all(fields.map((field) => field.check()));
    // When the two passwords differ, only the second field shows the mistake.
    if (this.password) fields[0].invalid = false;
    // The results were gathered before the mark on the first field was cleared, so differing
    // passwords still stop here. If both checks gave false, the password field is no longer marked
    // and the focus goes to the confirmation.
    if (results.includes(false)) return fields.find((field) => field.invalid)?.setFocus();
    // Read after the checks have finished, so the event carries the values held at that moment.
    // The token decides which event goes out. The password is passed on exactly as typed, since a
    // space can be part of it.
    const { email, isMagicLink, token, password } = this;
    if (token) this.emit('passwordResetSubmitted', { token, password });
    else this.emit('passwordResetRequestSubmitted', { email: email.trim(), isMagicLink });
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-reset-password': Raising<
      ZuxResetPassword,
      {
        /**
         * One event serves both kinds of mail; isMagicLink tells the listener which one was asked
         * for.
         */
        passwordResetRequestSubmitted: { email: string; isMagicLink: boolean };
        passwordResetSubmitted: { token: string; password: string };
      }
    >;
  }
}
