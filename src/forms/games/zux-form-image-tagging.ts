/** A game in which labels are assigned to the dots on a picture. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { styleMap } from 'lit/directives/style-map.js';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { type PhotoAnnotation, annotationPosition } from '@helpers/annotations';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/zux-img';
import { type WordGame, answerOfSlots, offeredWords, slotsOfAnswer } from './word-game';
import { ZuxWordGameField } from './word-game-field';
import { wordGameStyles } from './word-game.styles';

/** The size of a dot in pixels. The author places smaller ones. */
const DOT = 32;
/**
 * The creator draws and places its dots with this size, and `renderDot` passes it on beside `DOT`.
 * A change here affects how positions are handled on both sides.
 */
export const AUTHOR_DOT = 24;

/**
 * Tells the base class what the game consists of and draws it. A slot is the index of a dot, so
 * `annotations`, `answer` and the value have to be in the same order. Reordering one of them alone
 * would assign labels to the wrong dots.
 */
@customElement('zux-form-image-tagging')
export class ZuxFormImageTaggingComponent extends ZuxWordGameField<string[]> {
  /**
   * The 2rem of `.spot` equal the 32 pixels of `DOT` at a root font size of 16, so they belong
   * together. The shade lets pointer events through, as it covers the picture.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    wordGameStyles,
    css`
      .picture {
        position: relative;
        width: 100%;
        aspect-ratio: var(--ratio);
        border-radius: var(--border-radius-08);
        background: var(--sunken);
      }
      :host(.web) .picture {
        max-width: 40vw;
        margin-inline: auto;
      }
      zux-img,
      .shade {
        position: absolute;
        inset: 0;
        width: 100%;
        height: 100%;
      }
      .missing {
        position: absolute;
        inset: 0;
        display: grid;
        place-content: center;
        margin: 0;
        color: var(--ink-soft);
      }
      .shade {
        border-radius: inherit;
        background: rgb(0 0 0 / 0.3);
        opacity: 0;
        transition: opacity calc(var(--motion) * 0.35s);
        pointer-events: none;
      }
      .moving .shade {
        opacity: 1;
      }
      .spot {
        position: absolute;
        display: flex;
        align-items: center;
        width: 2rem;
        height: 2rem;
      }
      .dot {
        flex: none;
        display: grid;
        place-items: center;
        width: 1.75rem;
        height: 1.75rem;
        margin: auto;
        border-radius: 50%;
        background: white;
        box-shadow: 0 1px 4px 0 rgb(40 47 54 / 0.4);
        color: var(--dark);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-700);
      }
      .spot.hit .dot {
        background: var(--app-color);
        color: var(--light);
      }
      .label {
        position: absolute;
        inset-inline-start: 1.5rem;
        display: grid;
        justify-items: start;
        gap: 0.125rem;
        width: max-content;
        max-width: 9rem;
      }
      /* Near the edge they stand before the dot. */
      .spot.end .label {
        inset-inline: auto 1.5rem;
      }
      .label .word {
        min-height: 1.75rem;
        padding: 0 var(--spacing-08);
        border-radius: 1rem;
        font-size: var(--font-size-14);
      }
      .word.right {
        border-color: var(--success);
        background: var(--success);
        color: white;
      }
      .word.wrong {
        border-color: var(--danger);
        background: var(--danger);
        color: white;
      }
      .expected {
        padding: 0 var(--spacing-08);
        border-radius: 1rem;
        background: white;
        color: var(--dark);
        font-size: var(--font-size-12);
      }
    `,
  ];

  /**
   * If this or its address is missing, a message takes the place of the picture, while the dots
   * are still drawn.
   */
  @property({ attribute: false }) image?: { _downloadURL?: string | null } | null;
  /**
   * The number of entries decides how many slots the game has.
   */
  @property({ attribute: false }) annotations: readonly PhotoAnnotation[] = [];
  /**
   * The words on offer. `game` hands them to `offeredWords` together with the correct labels.
   */
  @property({ attribute: false }) values: readonly string[] = [];
  /** The correct labels, in the order of the dots. */
  @property({ attribute: false }) answer: readonly string[] = [];
  /** The width of the picture divided by its height. Until the picture has loaded, this keeps room for it. */
  @state() private ratio = 4 / 3;

  /**
   * Built anew at each access from the properties and the value, so it holds no state of its own.
   * Wrapping and flattening `answer` accepts a single word as well as a list: "Left" becomes a
   * list of one, and null an empty one.
   */
  protected override get game(): WordGame {
    const { length } = this.annotations ?? [];
    // Each dot has room for one word, so two dots give a `room` of 1 and 1. Without annotations
    // all slots are gone too.
    return {
      words: offeredWords(this.values, [this.answer ?? []].flat().map(String)),
      slots: slotsOfAnswer(this.localValue, length),
      room: Array.from({ length }, () => 1),
    };
  }

  /**
   * The way back from `slotsOfAnswer`: the slots of the game become the value of the field, which
   * can be null.
   */
  protected override answerOf(slots: string[][]): string[] | null {
    return answerOfSlots(slots);
  }

  /**
   * Slots count from 0 and the visible numbers from 1, so slot 0 is announced as dot 1, matching
   * the number drawn in it.
   */
  protected override slotName(slot: number): string {
    return translateKey('DOTNUMBER', { number: slot + 1 });
  }

  /**
   * While playing, the words that are not yet placed follow the picture, in the same container.
   */
  protected override renderEditable() {
    return html`
      <div class="input-container ${this.containerClass}">${this.renderPicture()} ${this.renderFreeWords()}</div>
    `;
  }

  /**
   * A fixed answer shows the picture with its labels and leaves out the unused words.
   */
  protected override renderReadonly() {
    return this.renderPicture();
  }

  private renderPicture() {
    const address = this.image?._downloadURL;
    // Read once for the whole drawing, because each access to `game` computes all slots again.
    const { slots } = this.game;
    // The ratio gives the box its height before the picture is there: a width of 400 pixels at 4
    // to 3 keeps 300 free. The dots are positioned against this box, so it has to take the shape
    // of the picture. A dot without a word passes undefined as its text.
    return html`
      <div class="picture" style="--ratio:${this.ratio}">
        ${
          address
            ? html`
                <zux-img contained ignoreHeight src=${address} @loaded=${this.onLoaded}></zux-img>
              `
            : html`
                <p class="missing">${translateKey('NOPICTUREYET')}</p>
              `
        }
        <div class="shade"></div>
        ${(this.annotations ?? []).map((dot, slot) => this.renderDot(dot, slot, slots[slot]?.[0]))}
      </div>
    `;
  }

  private renderDot(dot: PhotoAnnotation, slot: number, text?: string) {
    // The type is overridden in a copy, so that every annotation is positioned as a dot and the
    // property stays untouched.
    const place = annotationPosition({ ...dot, type: 'dot' }, { dotSize: DOT, placedDotSize: AUTHOR_DOT });
    // Prefers `middleX`, then `percentX`, then 0. At 70 the label moves to the other side of the
    // dot and at 20 it does not. Exactly 60 still counts as not near the edge.
    const isAtEnd = (dot.coords?.middleX ?? dot.coords?.percentX ?? 0) > 60;
    return html`
      <div
        class="spot ${isAtEnd ? 'end' : ''}"
        style=${styleMap(place)}
        data-slot=${slot}
        role="group"
        aria-label=${this.slotName(slot)}
      >
        <span class="dot">${slot + 1}</span>
        ${text ? this.renderLabel(text, slot) : nothing}
      </div>
    `;
  }

  /** Draws the label of a dot. In a readonly answer it also shows what would have been right. */
  private renderLabel(text: string, slot: number) {
    // Stays undefined while the game is being played, so that no verdict gives the solution away.
    // It is also undefined when `answer` has fewer entries than there are dots.
    const expected = this.isFixed ? [this.answer ?? []].flat()[slot] : undefined;
    // Compares the stored texts and not their translations, so the language makes no difference to
    // the verdict.
    const isRight = expected === text;
    // The missing expectation is tested first, or such a label would count as wrong. With "Display
    // stand" placed and "Front row" expected, the verdict is wrong and the expected text appears
    // below. A dot left without a label never gets here, so it shows no expected text.
    const verdict = expected === undefined ? '' : isRight ? 'right' : 'wrong';
    return html`
      <span class="label">
        ${this.renderWord({ text, slot, at: 0 }, 0, verdict)}
        ${
          verdict === 'wrong'
            ? html`
                <span class="expected">${translateStoredText(expected)}</span>
              `
            : nothing
        }
      </span>
    `;
  }

  /**
   * A width or height of 0 would give a useless ratio, so the former one stays. A picture of 600
   * by 450 gives 1.33. As `ratio` is state, setting it draws the box again in its new shape.
   */
  private onLoaded({ detail }: CustomEvent<{ width: number; height: number }>): void {
    if (detail.width && detail.height) this.ratio = detail.width / detail.height;
  }
}
