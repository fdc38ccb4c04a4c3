/** A game in which words are put into the gaps of a sentence. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { type SentencePiece, type WordGame, answerOfSlots, cutSentence, offeredWords, slotsOfAnswer } from './word-game';
import { ZuxWordGameField } from './word-game-field';
import { wordGameStyles } from './word-game.styles';

/**
 * The sentence is cut into texts and gap numbers before each drawing, and both `game` and the
 * drawing work from these pieces. A gap number is the index into `answer` and the value, and not
 * the place in the sentence, as a translation may order the gaps differently.
 */
@customElement('zux-form-missing-word')
export class ZuxFormMissingWordComponent extends ZuxWordGameField<string[]> {
  /**
   * An empty gap is an underlined space of 5rem. Once it holds a word it shrinks to fit and loses
   * its line.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    wordGameStyles,
    css`
      .sentence {
        margin: 0;
        font-size: var(--font-size-18, 1.125rem);
        line-height: 2.6;
        user-select: none;
      }
      .gap {
        display: inline-block;
        min-width: 5rem;
        min-height: 2rem;
        margin-inline: var(--spacing-04);
        border-block-end: 2px solid var(--app-color);
        border-radius: var(--border-radius-04) var(--border-radius-04) 0 0;
        line-height: 1.5;
        vertical-align: middle;
        transition: background-color calc(var(--motion) * 0.25s);
      }
      .gap:has(.word) {
        min-width: 0;
        border-color: transparent;
      }
      .gap.hit {
        background: var(--sunken);
      }
      .gap .word {
        min-height: 2rem;
        padding: 0 var(--spacing-08);
        border-color: var(--app-color);
        background: var(--app-color-10);
        font-weight: var(--font-weight-700);
      }
      .gap .word.dragged {
        background: var(--app-color);
      }
      :host(.readonly) .gap {
        margin-inline: 0;
      }
    `,
  ];

  /** The sentence, with the missing words between "((" and "))". It can also be the key of a stored text. */
  @property() sentence = '';
  @property({ attribute: false }) values: readonly string[] = [];
  /** The correct words for the gaps. */
  @property({ attribute: false }) answer: readonly string[] = [];
  /**
   * Strings are plain text and numbers are gaps. Empty until the first `willUpdate`, so `game`
   * knows no gaps before that.
   */
  private pieces: SentencePiece[] = [];

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // Computed with each drawing, because a change of the language changes no property.
    this.pieces = cutSentence(
      translateStoredText(this.sentence ?? ''),
      this.expected.map((word) => translateStoredText(word)),
    );
  }

  /**
   * Accepts a single word as well as a list, and gives an empty list if there is no answer.
   */
  private get expected(): string[] {
    return [this.answer ?? []].flat().map(String);
  }

  protected override get game(): WordGame {
    // In the order of the translated sentence, which can differ from the order of `answer`.
    const gaps = this.pieces.filter((piece): piece is number => typeof piece === 'number');
    // Large enough for each answer and for the highest gap number. With three answers and the gaps
    // 2 and 0 in the sentence, the count is 3, `room` is 1, 0, 1 and `order` is 2, 0.
    const count = Math.max(this.expected.length, ...gaps.map((gap) => gap + 1), 0);
    return {
      words: offeredWords(this.values, this.expected),
      slots: slotsOfAnswer(this.localValue, count),
      // A translated sentence may lack a gap, which then has no room for a word.
      room: Array.from({ length: count }, (_, place) => (gaps.includes(place) ? 1 : 0)),
      order: gaps,
    };
  }

  /**
   * Turns the slots back into the value of the field, which can be null.
   */
  protected override answerOf(slots: string[][]): string[] | null {
    return answerOfSlots(slots);
  }

  protected override slotName(slot: number): string {
    // Numbers the gaps as the reader meets them. With the gaps 2 and 0, slot 2 is called gap 1 and
    // slot 0 is called gap 2.
    const gaps = this.pieces.filter((piece) => typeof piece === 'number');
    return translateKey('GAPNUMBER', { number: gaps.indexOf(slot) + 1 });
  }

  /**
   * The class follows `isFixed`, and the style above uses it to take away the margins of the gaps.
   */
  protected override hostClasses() {
    return { ...super.hostClasses(), readonly: this.isFixed };
  }

  protected override renderEditable() {
    return html`
      <div class="input-container ${this.containerClass}">${this.renderSentence()} ${this.renderFreeWords()}</div>
    `;
  }

  /**
   * Leaves out the words that were not used, since nothing can be placed any more.
   */
  protected override renderReadonly() {
    return this.renderSentence();
  }

  private renderSentence() {
    // Read once, because each access to `game` works out the slots again.
    const { slots } = this.game;
    // The direction is left to the browser, as the translated sentence may run from right to left.
    // A gap takes one word, so that word is at position 0. A gap without a word stays empty, which
    // keeps its underline.
    return html`
      <p class="sentence" dir="auto">
        ${this.pieces.map((piece) => {
          if (typeof piece === 'string') return piece;
          const [text] = slots[piece] ?? [];
          const word = text === undefined ? nothing : this.renderWord({ text, slot: piece, at: 0 });
          // On one line, because a line break in the template would become a space before a comma.
          // prettier-ignore
          return html`<span class="gap" data-slot=${piece} role="group" aria-label=${this.slotName(piece)}>${word}</span>`;
        })}
      </p>
    `;
  }
}
