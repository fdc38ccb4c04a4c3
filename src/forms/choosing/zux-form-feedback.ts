/** Three faces with which people say how they liked something, or how sure they are of an answer. */
import type { Given, Raising } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

/** The drawings of the three mouths. Characters would not do, because some devices have no font with faces. */
const FACES = ['M11 26c3-5 9-6 14-3', 'M12 24.5h12', 'M10 21c2 9 14 9 16 0z'];
/**
 * Translation keys in the order of `FACES`, so all three lists must change together. Index 0
 * belongs to the stored value 1. These names are only read out as the button's label, not printed
 * below the face.
 */
const NAMES = ['NOTGOOD', 'SOSO', 'VERYGOOD'];
/**
 * Used instead of `NAMES` in the confidence look, where the text also stands visibly below each
 * face.
 */
const CONFIDENCE = ['NOTCONFIDENT', 'MODERATECONFIDENT', 'VERYCONFIDENT'];

/**
 * The answer is the position of a face counted from 1, or null when none is chosen. A click runs
 * through `choose`, which hands the number to `setValue`, and `renderFaces` reads it back from
 * `localValue`.
 */
@customElement('zux-form-feedback')
export class ZuxFormFeedback extends ZuxCompositeField<number> {
  /**
   * Several rules hang on what `renderFaces` writes: `aria-pressed` marks the chosen face,
   * `answered` pales the others only once there is a choice, and `d$='z'` fills only the mouth
   * whose path is closed. Specificity settles the border when the field is invalid: the danger
   * colour beats the normal chosen border, but a chosen face in the confidence look keeps its
   * light one. `.faces.fixed` starts at the left, except in the confidence look, where three equal
   * columns replace that.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        flex-direction: column;
        align-items: stretch;
        gap: var(--spacing-16);
        min-height: 0;
        padding: 0;
        border: 0;
        background: none !important;
        box-shadow: none !important;
      }
      .heading {
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-700);
        text-align: center;
      }
      .faces {
        display: flex;
        justify-content: space-around;
        gap: var(--spacing-08);
      }
      :host(:not(.confidence)) .faces {
        max-width: 20rem;
      }
      .faces.fixed,
      .static .faces {
        justify-content: flex-start;
      }
      button {
        all: unset;
        display: grid;
        justify-items: center;
        gap: var(--spacing-08);
        cursor: pointer;
        font-size: var(--font-size-14);
        text-align: center;
        -webkit-tap-highlight-color: transparent;
      }
      button:disabled {
        cursor: default;
      }
      .face {
        display: grid;
        place-items: center;
        width: 3.5rem;
        height: 3.5rem;
        border: 2px solid transparent;
        border-radius: var(--border-radius-08);
        transition: transform calc(var(--motion) * 0.15s);
      }
      .circular .face {
        border-radius: 50%;
      }
      :host(.confidence) .face {
        width: 4.375rem;
        height: 4.375rem;
      }
      svg {
        width: 64%;
        fill: #ffcb3d;
      }
      path {
        fill: none;
        stroke: #5d3a00;
        stroke-width: 3;
        stroke-linecap: round;
        stroke-linejoin: round;
      }
      .mouth[d$='z'] {
        fill: #5d3a00;
      }
      /* The other faces are paler than the chosen one. */
      .answered button:not([aria-pressed='true']) .face {
        opacity: 0.5;
        filter: grayscale(1);
      }
      [aria-pressed='true'] .face {
        border-color: var(--app-color);
        background: var(--app-color-10);
      }
      :host(.confidence) [aria-pressed='true'] .face {
        border-color: var(--light);
        background: var(--light-20);
      }
      button:focus-visible .face {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
      @media (hover: hover) {
        button:enabled:hover .face {
          transform: scale(1.08);
        }
      }
      :host([disabled]) .faces {
        opacity: 0.5;
      }
      :host([invalid]) .face {
        border-color: var(--danger);
      }

      /* The lessons ask it on a page of its own, in the tenant's colour. */
      :host(.confidence) .input-container {
        max-width: 25rem;
        margin-inline: auto;
      }
      :host(.confidence) :is(.heading, button) {
        color: var(--light);
      }
      :host(.confidence) .faces.fixed {
        display: grid;
        grid-template-columns: repeat(3, 1fr);
      }
      /* The button "Next". */
      ::slotted(*) {
        align-self: center;
        margin-top: var(--spacing-48);
      }
      :host(.mobile) ::slotted(*) {
        position: fixed;
        inset: auto var(--spacing-16) calc(var(--spacing-16) + var(--safe-area-inset-bottom));
      }
    `,
  ];

  /** "confidence" when a lesson asks how sure the learner is. */
  @property() type?: string;
  /**
   * Goes into the class list of the row of faces as it stands. The styles here know `circular`,
   * which rounds the frames of the faces.
   */
  @property() shape?: string;
  /**
   * Passed through `translateKey` and shown above the faces. It also names the group for screen
   * readers, unless `ariaLabel` is set.
   */
  @property() heading?: string;
  /** The values that the three faces stand for in the event `confidenceRating`. */
  @property({ attribute: false }) confidenceValues?: readonly unknown[];
  /** Places the faces beside an explanation. They can still be chosen; only `readonly` prevents that. */
  @property({ type: Boolean }) isReadonly = false;

  /**
   * Without this class on the host, none of the `:host(.confidence)` rules would apply.
   */
  protected override hostClasses() {
    return { confidence: this.isConfidence };
  }

  protected override renderEditable() {
    return this.renderFaces();
  }

  /**
   * Draws the same faces as the editable state, so the chosen one is seen among the others.
   * `renderFaces` itself disables the buttons when `isFixed` holds.
   */
  protected override renderReadonly() {
    return this.renderFaces();
  }

  /**
   * Values alone are enough: with `['low', 'medium', 'high']` and no `type` this is true, with an
   * empty list it is false.
   */
  private get isConfidence(): boolean {
    return this.type === 'confidence' || Boolean(this.confidenceValues?.length);
  }

  private renderFaces() {
    // Null and undefined become 0, which no face matches because they count from 1. A value of 3
    // presses the face at index 2.
    const chosen = Number(this.localValue ?? 0);
    const names = this.isConfidence ? CONFIDENCE : NAMES;
    // Falsy entries are filtered out before joining, so 0 or a missing shape leaves no stray
    // class: a value of 2 without other settings gives `faces answered`. `isReadonly` only adds
    // the layout class here; it does not disable the buttons.
    const classes = ['faces', chosen && 'answered', this.isReadonly && 'fixed', this.shape];
    // Lit writes the boolean of `aria-pressed` as the text `true` or `false`, which the styles and
    // screen readers rely on, whereas `?disabled` adds or removes the attribute.
    return html`
      <div class="input-container ${this.isFixed ? 'static' : ''}">
        ${
          this.heading
            ? html`
                <div class="heading">${translateKey(this.heading)}</div>
              `
            : nothing
        }
        <div
          class=${classes.filter(Boolean).join(' ')}
          role="group"
          aria-label=${this.ariaLabel ?? translateKey(this.heading ?? '')}
          aria-description=${this.ariaDescription || nothing}
        >
          ${FACES.map(
            (mouth, index) => html`
              <button
                type="button"
                aria-pressed=${chosen === index + 1}
                aria-label=${translateKey(names[index] ?? '')}
                ?disabled=${this.disabled || this.isFixed}
                @click=${() => this.choose(index)}
              >
                <span class="face">
                  <svg viewBox="0 0 36 36" aria-hidden="true">
                    <circle cx="18" cy="18" r="17" />
                    <path class="eyes" d="M12.5 13v2M23.5 13v2" />
                    <path class="mouth" d=${mouth} />
                  </svg>
                </span>
                ${this.isConfidence ? translateKey(names[index] ?? '') : nothing}
              </button>
            `,
          )}
        </div>
        <slot></slot>
      </div>
    `;
  }

  /**
   * Stores the tapped face, or takes the answer back when the same face is tapped again.
   */
  private choose(index: number): void {
    const values = this.confidenceValues;
    // Sent before the value is set, and on a repeated tap too. With `['low', 'medium', 'high']`,
    // index 1 sends `medium`, while the field itself stores 2.
    if (values?.length) this.emit('confidenceRating', values[index]);
    // Tapping face 2 while the value is 2 clears it to null. Where `confidenceValues` are given,
    // the value stays 2, so the rating just sent and the stored answer do not part. The comparison
    // is strict, so only a number counts as repeated.
    const isRepeated = !values?.length && this.localValue === index + 1;
    void this.setValue(isRepeated ? null : index + 1);
  }
}

/**
 * Only for the type checker: it gives the tag its class and its event in DOM calls such as
 * `querySelector`. Keep the event name in step with the one that `choose` emits.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-form-feedback': Raising<
      ZuxFormFeedback,
      {
        confidenceRating: Given;
      }
    >;
  }
}
