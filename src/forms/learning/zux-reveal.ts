/**
 * Shows cards that the learner turns over, one at a time.
 *
 * @fires validityChanged once each has been turned
 */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { translateStoredText } from '@helpers/text';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';

/**
 * A side that is missing is drawn as an empty text.
 */
export interface RevealCard {
  frontside?: string;
  backside?: string;
}

/**
 * A click runs `turn`, which records the card in `turned` and shows its back through
 * `revealedCardIndex`. Only the latter is state, because the record of turned cards changes
 * nothing on the screen.
 */
@customElement('zux-reveal')
export class ZuxRevealComponent extends ZuxElement {
  /**
   * Both faces lie in the same grid cell, so a card is as high as its taller side and keeps its
   * height when turned. Each face hides its own reverse, which leaves one of them visible after
   * the rotation.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        gap: var(--spacing-16);
      }
      button {
        display: grid;
        width: 100%;
        min-height: 6.25rem;
        padding: 0;
        border: 0;
        background: none;
        color: inherit;
        font: inherit;
        perspective: 60rem;
      }
      :host(.web) button {
        min-height: 5rem;
        cursor: pointer;
      }
      .face {
        grid-area: 1 / 1;
        display: grid;
        place-items: center;
        padding: var(--spacing-16);
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        overflow-wrap: anywhere;
        backface-visibility: hidden;
        transition: transform calc(var(--motion) * 0.8s);
      }
      .front {
        background: var(--page);
        font-weight: var(--font-weight-700);
      }
      .back {
        border-color: transparent;
        background: var(--app-color);
        color: var(--light);
        transform: rotateX(180deg);
      }
      .revealed .front {
        transform: rotateX(-180deg);
      }
      .revealed .back {
        transform: none;
      }
    `,
  ];

  @property({ attribute: false }) values: readonly RevealCard[] = [];
  /** The index of the card that shows its back. */
  @state() private revealedCardIndex?: number;
  /**
   * Indexes of the cards turned so far. Being a set, it counts a card once however often it is
   * turned.
   */
  private turned = new Set<number>();
  private shown = '';

  /** Starts again only if the texts of the cards have changed, not when the page is drawn again with the same cards. */
  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    // Only the two texts are compared. A new array with equal texts gives the same string, so the
    // cards already turned still count.
    const shown = JSON.stringify((this.values ?? []).map(({ frontside, backside }) => [frontside, backside]));
    if (shown === this.shown) return;
    this.shown = shown;
    this.turned = new Set();
    // A state set before the drawing is part of the same update and causes no second one.
    this.revealedCardIndex = undefined;
  }

  /**
   * Both faces stay in the document, so `aria-hidden` keeps screen readers from reading the one
   * that is turned away.
   */
  protected override render() {
    return (this.values ?? []).map(({ frontside = '', backside = '' }, index) => {
      const isRevealed = index === this.revealedCardIndex;
      return html`
        <button type="button" class=${isRevealed ? 'revealed' : ''} aria-pressed=${isRevealed} @click=${() => this.turn(index)}>
          <span class="face front" dir="auto" aria-hidden=${isRevealed}>${translateStoredText(frontside)}</span>
          <span class="face back" dir="auto" aria-hidden=${!isRevealed}>${translateStoredText(backside)}</span>
        </button>
      `;
    });
  }

  /** Without cards there is nothing to turn over, so the learner can go on. */
  protected override updated(changed: Map<PropertyKey, unknown>): void {
    super.updated(changed);
    // The check of `changed` keeps updates for other reasons from repeating the event.
    if (changed.has('values') && !this.values?.length) this.emit('validityChanged', true);
  }

  /**
   * A click on the open card closes it, and a click on another one moves the opening there. With
   * two cards, clicks on 0, 0 and 1 make `turned` {0}, {0} and {0, 1}, and the third reports
   * validity.
   */
  private turn(index: number): void {
    this.revealedCardIndex = this.revealedCardIndex === index ? undefined : index;
    // Without this return, each further click after the last card would report validity again.
    if (this.turned.has(index)) return;
    this.turned.add(index);
    if (this.turned.size === this.values.length) this.emit('validityChanged', true);
  }
}
