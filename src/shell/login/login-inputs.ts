/** The inputs of the login. They are plain ones, as the fields of forms would bring much more code to the first page. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { iconButton } from '@design-system/foundation/fields/icon-button';
import { translateKey } from '@helpers/texts';
import { css } from '@design-system/foundation/theme/css';

/**
 * Also the id and name of the input and the start of its error's id, such as "username-error", so
 * each may appear only once in a root.
 */
export type LoginInput = 'username' | 'password';

interface InputOptions {
  name: LoginInput;
  /** A text or its key. */
  label: string;
  /** The user has left it empty. */
  isMissing: boolean;
  /** For passwords: the text is visible. */
  isShown?: boolean;
  /**
   * Left out, no button is shown. The caller has to flip `isShown` and render again, as nothing is
   * remembered here.
   */
  toggle?: () => void;
}

/**
 * The input has no binding for its value, so what the user has typed stays in the element when
 * this renders again, for example to show an error or the password.
 */
export function renderLoginInput({ name, label, isMissing, isShown, toggle }: InputOptions) {
  // A shown password gets the type "text" but keeps `current-password`, so that password managers
  // still know it. `nothing` leaves `inputmode` out for passwords.
  const isPassword = name === 'password';
  // The element for the error is there even when empty, so that `aria-describedby` has a target.
  // Its text comes only with `isMissing`.
  return html`
    <div class="field ${isMissing ? 'missing' : ''}">
      <label for=${name}>${translateKey(label)}</label>
      <div class="input">
        <input
          id=${name}
          name=${name}
          type=${isPassword && !isShown ? 'password' : 'text'}
          autocomplete=${isPassword ? 'current-password' : 'username'}
          inputmode=${isPassword ? nothing : 'email'}
          autocapitalize="none"
          autocorrect="off"
          spellcheck="false"
          enterkeyhint="go"
          aria-required="true"
          aria-invalid=${isMissing}
          aria-describedby="${name}-error"
        />
        ${
          toggle
            ? iconButton({
                icon: isShown ? 'hide' : 'show',
                label: translateKey('SHOWPASSWORD'),
                pressed: isShown,
                action: toggle,
              })
            : nothing
        }
      </div>
      <div id="${name}-error" role="alert">
        ${
          isMissing
            ? html`
                <zux-icon name="error" size="small"></zux-icon>
                ${translateKey('FIELDNEEDED')}
              `
            : nothing
        }
      </div>
    </div>
  `;
}

/**
 * `all: unset` takes the browser's frame from the input, so `.input` draws the border and the
 * focus around input and button. `.missing .input` must stay below `.input:focus-within`: both
 * weigh the same, and the later one keeps the border red during focus. With `--motion` at 0 the
 * transitions take no time.
 */
export const loginInputStyles = css`
  .field {
    display: grid;
    gap: 0.375rem;
    min-width: 0;
  }
  label {
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
  }
  .input {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    height: var(--spacing-48);
    padding: 0 var(--spacing-16);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    transition:
      border-color calc(var(--motion) * 0.15s),
      box-shadow calc(var(--motion) * 0.15s);
  }
  .input:focus-within {
    border-color: var(--app-color);
    box-shadow: 0 0 0 3px var(--app-color-20);
  }
  .missing .input {
    border-color: var(--danger);
  }
  .missing .input:focus-within {
    box-shadow: 0 0 0 3px var(--danger-20);
  }
  input {
    all: unset;
    flex: 1;
    width: 0;
    align-self: stretch;
    cursor: text;
    caret-color: var(--app-color);
  }
  /* Its frame shows the focus. */
  input:focus-visible {
    outline: none;
  }
  /* Alone, as browsers that don't know it skip the whole rule. */
  input::-ms-reveal {
    display: none;
  }
  [role='alert'] {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    font-size: var(--font-size-12);
    color: var(--danger-ink);
  }
  .field:not(.missing) [role='alert'] {
    display: none;
  }
`;
