/**
 * A game in which each card is swiped to the side where it belongs.
 *
 * @fires blockMoves
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { isWebHost } from '@helpers/device';
import { createDragHandle, dragHandleOf, putBack } from '@helpers/drag-handle';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import '@design-system/widgets/zux-banner';
import '@design-system/widgets/zux-img';
import { ZuxGameField } from './game-field';
import {
  type CardPicture,
  type Side,
  type SwipeCard,
  type SwipeMode,
  answerOfSides,
  cardsOf,
  isEmptyCard,
  isExpected,
  mixCards,
  sideOfThrow,
  sidesOf,
} from './swipe-deck';
import { renderMark } from './render-mark';
import { hasDuplicateValues } from './word-game';
import { swipeCardsStyles } from './zux-form-swipe-cards.styles';

/**
 * The index is the side number used throughout: 0 is left and 1 is right, in categories, in the
 * lists of the value and the answer, and in the direction attribute.
 */
const SIDES = ['left', 'right'] as const;
const PLACES = ['current', 'second', 'third'];

/**
 * The field's value is the record of the game: sides are derived from it on access, and throwCard
 * and undo change that map and hand the result to setValue. Buttons, arrow keys and drags all end
 * in throwCard. After each update, the card that is now on top gets its drag handle if it has
 * none.
 */
@customElement('zux-form-swipe-cards')
export class ZuxFormSwipeCardsComponent extends ZuxGameField<string[][]> {
  static override styles = [baseStyles, fieldStyles, swipeCardsStyles];

  @property() mode: SwipeMode = 'text';
  @property({ attribute: false }) values: readonly string[] = [];
  @property({ attribute: false }) images?: readonly CardPicture[] | null;
  /** The names of the two sides. */
  @property({ attribute: false }) categories?: readonly string[] | null;
  @property({ attribute: false }) answer?: readonly (readonly string[])[] | null;
  @property() description?: string;
  @property({ attribute: false }) instructionsDocument?: object | null;
  @property({ type: Boolean }) showInstructionView = true;
  @property({ attribute: false }) animated = true;
  @property({ attribute: false }) shuffled = true;
  /** The game is shown to its author, with messages about wrong cards. */
  @property({ type: Boolean }) livePreview = false;
  @property({ type: Number }) formHeight?: number;
  @state() private isLeaving = false;

  private get allCards(): SwipeCard[] {
    return cardsOf({ mode: this.mode ?? 'text', values: this.values, images: this.images, answer: this.answer });
  }

  /**
   * Leaves out the empty cards, so a game with gaps stays playable for users. Every access builds
   * the list anew; code that compares cards by identity must read it once and reuse the result.
   */
  private get cards(): SwipeCard[] {
    const cards = this.allCards.filter((card) => !isEmptyCard(card));
    return this.shuffled ? mixCards(cards) : cards;
  }

  private get sides(): Map<string, Side> {
    return sidesOf(this.cards, this.localValue);
  }

  /** Why the author cannot try the game yet. For others, the game uses the cards that there are. */
  private get problem(): string | undefined {
    if (!this.livePreview || this.categories?.length !== 2) return undefined;
    const cards = this.allCards;
    // A text of spaces counts as missing: in this mode a card needs both parts.
    const isIncomplete = this.mode === 'textimage' && cards.some(({ text, image }) => !text?.trim() || !image);
    if (isIncomplete) return 'NOEMPTYVALUES';
    // Texts are compared after translation, so two different stored texts that read the same count
    // as duplicates.
    return hasDuplicateValues(cards.map(({ value }) => translateStoredText(value))) ? 'NODUPLICATEVALUES' : undefined;
  }

  /**
   * Empty cards block the start only in the author's preview; elsewhere they have been left out
   * already, and one remaining card is enough.
   */
  private get canStart(): boolean {
    const hasEmpty = this.livePreview && this.allCards.some(isEmptyCard);
    return this.categories?.length === 2 && !this.problem && !hasEmpty && this.cards.length > 0;
  }

  protected override get isPlayable(): boolean {
    return this.cards.length > 0;
  }

  protected override get isDone(): boolean {
    return this.sides.size >= this.cards.length;
  }

  protected override componentDidLoad(): void {
    super.componentDidLoad();
    // Users who have begun already need no instructions.
    if (!isEmptyValue(this.localValue)) this.showInstructionView = false;
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // Runs before each render, so the author falls back to the instructions as soon as a problem
    // appears, even in the middle of a game. Setting a property here is part of the same update
    // and requests no second one.
    if (this.problem) this.showInstructionView = true;
  }

  protected override hostClasses() {
    return { ...super.hostClasses(), 'live-preview': this.livePreview };
  }

  protected override renderEditable() {
    const isGame = !this.showInstructionView;
    return html`
      <div class="input-container" style=${this.formHeight ? `height:${this.formHeight}px` : nothing}>
        ${
          this.problem
            ? html`
                <zux-banner class="danger" heading=${this.problem}></zux-banner>
              `
            : nothing
        }
        ${this.description ? this.renderDescription(this.description) : nothing}
        ${isGame ? this.renderGame() : this.renderInstructions()}
      </div>
    `;
  }

  private renderDescription(text: string) {
    return html`
      <div class="description">${userMarkup(translateStoredText(text))}</div>
    `;
  }

  private nameOf(side: Side): string {
    return translateStoredText(this.categories?.[side] ?? '');
  }

  private renderInstructions() {
    const side = (at: Side) => html`
      <div class="side" style="--color:var(--side-${at})">
        <span class="arrow"><zux-icon name="big-arrow-${SIDES[at]}" size="medium"></zux-icon></span>
        <strong>${this.nameOf(at)}</strong>
        <span class="hint">${translateKey(at ? 'SWIPERIGHT' : 'SWIPELEFT')}</span>
      </div>
    `;
    return html`
      <div class="explanation">
        ${side(0)}
        <zux-icon name="swipe-explanation" size="extra-extra-large" color="stable-alt"></zux-icon>
        ${side(1)}
      </div>
      ${this.instructionsDocument ? this.renderDocument(this.instructionsDocument) : nothing}
      <zux-button
        color="app-color"
        size=${isWebHost(this) && !this.livePreview ? 'medium' : 'large'}
        ?disabled=${this.disabled || !this.canStart}
        @click=${() => (this.showInstructionView = false)}
      >
        ${translateKey('START')}
      </zux-button>
    `;
  }

  private renderDocument(document: object) {
    return html`
      <div>
        <h4>${translateKey('ATTACHMENTS')}</h4>
        ${lateElement('zux-form-document', { document, readonly: true })}
      </div>
    `;
  }

  /**
   * Reads cards and sides once for the whole render. The place of a card is found with indexOf on
   * the filtered list, which works only because both lists hold the same objects. The keys of
   * repeat tie each element to its card, so a card keeps its element, drag handle and transition
   * when the cards before it are thrown.
   */
  private renderGame() {
    const { cards, sides, disabled } = this;
    const waiting = cards.filter(({ key }) => !sides.has(key));
    const button = (side: Side) => html`
      <button
        type="button"
        class="throw"
        style="--color:var(--side-${side})"
        ?disabled=${disabled || !waiting.length}
        @click=${() => this.throwCard(side)}
      >
        <span class="arrow"><zux-icon name="big-arrow-${SIDES[side]}" size="medium"></zux-icon></span>
        ${this.nameOf(side)}
      </button>
    `;
    return html`
      <div
        class="stack"
        tabindex=${waiting.length ? 0 : -1}
        role="group"
        aria-label=${translateKey('CARDSLEFTOVER', { smart_count: waiting.length })}
        @keydown=${this.onKey}
      >
        ${repeat(
          cards,
          ({ key }) => key,
          (card) => this.renderCard(card, sides.get(card.key), waiting.indexOf(card)),
        )}
        ${
          waiting.length
            ? nothing
            : html`
                <p class="all" role="status">
                  <zux-icon name="check" size="large" color="success"></zux-icon>
                  ${translateKey('CARDSSORTED', { smart_count: cards.length })}
                </p>
              `
        }
      </div>
      <div class="buttons">
        ${button(0)}
        <button
          type="button"
          class="undo"
          aria-label=${translateKey('UNDO')}
          ?disabled=${disabled || !sides.size || this.isLeaving}
          @click=${this.undo}
        >
          <zux-icon name="undo" size="medium"></zux-icon>
        </button>
        ${button(1)}
      </div>
    `;
  }

  /**
   * A thrown card is not among the waiting ones, so its place is -1: it gets no place class, is
   * inert, and direction moves it out. The lean attribute and the inline transition do not appear
   * in the template, as makeMovable writes them on the element directly.
   */
  private renderCard({ text, image, key }: SwipeCard, side: Side | undefined, place: number) {
    return html`
      <div
        class="card-container ${PLACES[place] ?? ''}"
        type=${this.mode}
        data-key=${key}
        direction=${side === undefined ? nothing : SIDES[side]}
        ?inert=${place !== 0}
        aria-live=${place === 0 ? 'polite' : nothing}
      >
        <div class="strip">
          <span>${this.nameOf(0)}</span>
          <span>${this.nameOf(1)}</span>
        </div>
        ${
          image
            ? html`
                <zux-img type="background" src=${image}></zux-img>
              `
            : nothing
        }
        ${
          text
            ? html`
                <div class="text" dir="auto">${translateStoredText(text)}</div>
              `
            : nothing
        }
      </div>
    `;
  }

  // Swiping cards

  private readonly onKey = (event: KeyboardEvent): void => {
    // Other keys give undefined. The test must not be for a falsy value, since 0 is the left side.
    // Keys arrive here only while the focus is within the stack.
    const side = { ArrowLeft: 0, ArrowRight: 1 }[event.key] as Side | undefined;
    if (side === undefined || this.disabled) return;
    event.preventDefault();
    this.throwCard(side);
  };

  /**
   * Puts the first waiting card on a side. The disabled check matters for drags: a handle that was
   * attached earlier stays on the card when the field becomes disabled.
   */
  private throwCard(side: Side): void {
    const { cards, sides } = this;
    const card = cards.find(({ key }) => !sides.has(key));
    if (!card || this.disabled) return;
    sides.set(card.key, side);
    void this.setValue(answerOfSides(cards, sides));
  }

  /** Brings the last card back to the stack. */
  private readonly undo = async (): Promise<void> => {
    const { cards, sides } = this;
    // Cards are thrown in the order of the deck, so the last one that has a side is the latest
    // throw: with two of three cards thrown, the second comes back.
    const last = cards.findLast(({ key }) => sides.has(key));
    if (!last) return;
    sides.delete(last.key);
    // Ignore another tap for a moment, as it would bring back one more card.
    this.isLeaving = true;
    await this.setValue(answerOfSides(cards, sides));
    setTimeout(() => (this.isLeaving = false), animationsDisabled() ? 0 : 225);
  };

  /**
   * Each throw makes another element current, so the handle is attached here and not once at load.
   * The dragHandleOf test keeps a card that is already movable, such as one brought back by undo,
   * from getting a second handle.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const current = this.renderRoot.querySelector<HTMLElement>('.current');
    if (current && !this.isFixed && !this.disabled && !dragHandleOf(current)) this.makeMovable(current);
  }

  private makeMovable(card: HTMLElement): void {
    // Turns progress, from 0 at the far left to 1 at the far right, into feedback. At 0.75 the
    // strip shows the right name and the right arrow grows to 1.25 while the left one stays at 1;
    // from 0.4 to 0.6 the strip names no side.
    const lean = (progress: number): void => {
      card.dataset['lean'] = progress < 0.4 ? '0' : progress > 0.6 ? '1' : '';
      const [left, right] = this.renderRoot.querySelectorAll<HTMLElement>('.throw');
      left?.style.setProperty('--size', String(1 + Math.max(0, 0.5 - progress)));
      right?.style.setProperty('--size', String(1 + Math.max(0, progress - 0.5)));
    };
    // Measures the shift against the width of the whole game and not of the card. In a width of
    // 400, a shift of 0 gives 0.5, 100 gives 0.75, and -200 or further gives 0. The fallback of 1
    // avoids a division by zero.
    const progressOf = (x: number): number => {
      const width = this.clientWidth || 1;
      return Math.min(1, Math.max(0, (x + width / 2) / width));
    };
    createDragHandle(card, {
      onDragStart: () => {
        // Without this, the card's transition would also apply to changes made during the drag.
        card.style.transition = 'none';
        this.emit('blockMoves', true);
      },
      onDrag: ({ x }) => lean(progressOf(x)),
      onDragEnd: (handle) => {
        // A key or button can throw this card while it is being dragged. It is no longer current
        // then, and throwing again would send the next card away as well.
        const side = card.classList.contains('current') ? sideOfThrow(progressOf(handle.x)) : undefined;
        // The transition has to be back before the throw, as the flight to the side relies on it.
        card.style.transition = '';
        lean(0.5);
        putBack(handle, this.animated && side === undefined);
        if (side !== undefined) this.throwCard(side);
        this.emit('blockMoves', false);
      },
    });
  }

  // Readonly answers

  protected override renderReadonly() {
    const { localValue, answer } = this;
    if (isEmptyValue(localValue)) return nothing;
    // An answer with only empty lists counts as none: the entries are then shown without marks.
    const expected = answer?.some((cards) => cards?.length) ? answer : undefined;
    const lists = localValue as string[][];
    return html`
      <div class="summary">
        ${SIDES.map((_, side) => {
          const entries = [...new Set(lists[side] ?? [])];
          return entries.length
            ? html`
                <section>
                  <h4>${this.nameOf(side as Side)}</h4>
                  <ul>
                    ${entries.map((entry) => this.renderEntry(entry, expected && isExpected(entry, expected[side] ?? [])))}
                  </ul>
                </section>
              `
            : nothing;
        })}
      </div>
    `;
  }

  private renderEntry(entry: string, isRight?: boolean) {
    // In image mode an entry may also match by being part of the picture's address. If no card
    // matches, for example after the cards have changed, the entry's own text is still shown.
    const card = this.allCards.find(({ value, image }) => value === entry || (this.mode === 'image' && image?.includes(entry)));
    return html`
      <li class=${isRight === undefined ? '' : isRight ? 'valid' : 'invalid'}>
        ${
          card?.image
            ? html`
                <zux-img type="background" src=${card.image}></zux-img>
              `
            : nothing
        }
        ${this.mode === 'image' && card?.image ? nothing : translateStoredText(entry)}
        ${isRight === undefined ? nothing : renderMark(isRight)}
      </li>
    `;
  }
}
