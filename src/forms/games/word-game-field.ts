/**
 * The base of games in which words are moved to places: by dragging, with a tap, or with the arrow keys. The state of the
 * game consists of the answer alone.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { createDragHandle, dragHandleOf, putBack } from '@helpers/drag-handle';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { ZuxGameField } from './game-field';
import {
  type PlacedWord,
  type WordGame,
  canBePlayed,
  firstFreeSlot,
  freeWords,
  isComplete,
  moveWord,
  slotBeside,
  takes,
} from './word-game';

const OVERLAP = '30%';
const ARROWS: Record<string, 1 | -1> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

export abstract class ZuxWordGameField<Value = unknown> extends ZuxGameField<Value> {
  /** The words appear one after the other, until the first one is moved. */
  @state() private isRevealing = true;
  /** The word that gets the focus when it is drawn at its new place. */
  private moved?: { text: string; slot?: number };
  private readonly words = new WeakMap<Element, PlacedWord>();

  protected abstract get game(): WordGame;
  protected abstract answerOf(slots: string[][]): Value | null;
  /** The name of a place for screen readers. */
  protected abstract slotName(slot: number): string;

  protected override get isPlayable(): boolean {
    return canBePlayed(this.game);
  }

  protected override get isDone(): boolean {
    return isComplete(this.game);
  }

  protected renderFreeWords() {
    const free = freeWords(this.game);
    return html`
      <div class="free" role="group" aria-label=${translateKey('FREEWORDS')}>
        ${repeat(
          free,
          ({ at }) => at,
          (word, index) => this.renderWord(word, index),
        )}
      </div>
    `;
  }

  protected renderWord(word: PlacedWord, index = 0, cssClass = '') {
    const text = translateStoredText(word.text);
    if (this.isFixed) {
      return html`
        <span class="word ${cssClass}">${text}</span>
      `;
    }
    const place = word.slot === undefined ? '' : this.slotName(word.slot);
    return html`
      <button
        type="button"
        class="word ${cssClass}"
        style="--at:${index}"
        aria-label=${place ? `${text}, ${place}` : nothing}
        ?disabled=${this.disabled}
        .word=${word}
        @click=${() => this.onTap(word)}
        @keydown=${(event: KeyboardEvent) => this.onKey(event, word)}
      >
        ${text}
      </button>
    `;
  }

  protected get containerClass(): string {
    return this.isRevealing && !this.isFixed ? 'revealing' : '';
  }

  // Moving words

  /** A tap moves a free word to the first place with room, and a placed word back to the free ones. */
  private onTap(word: PlacedWord): void {
    if (word.slot !== undefined) void this.move(word);
    else {
      const slot = firstFreeSlot(this.game);
      if (slot !== undefined) void this.move(word, slot);
    }
  }

  private onKey(event: KeyboardEvent, word: PlacedWord): void {
    const step = ARROWS[event.key];
    if (!step || this.disabled) return;
    event.preventDefault();
    void this.move(word, slotBeside(this.game, word.slot, step));
  }

  private async move(word: PlacedWord, to?: number): Promise<void> {
    const slots = this.disabled || this.isFixed ? undefined : moveWord(this.game, word, to);
    if (!slots) return;
    this.isRevealing = false;
    if (this.shadowRoot?.activeElement) this.moved = { text: word.text, slot: to };
    // Moving draws the focused word anew in another place, which must not count as leaving the field.
    await this.askInDialog(async () => {
      await this.setValue(this.answerOf(slots));
      await this.updateComplete;
    });
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const elements = this.renderRoot.querySelectorAll<HTMLElement & { word: PlacedWord }>('button.word');
    for (const element of elements) {
      this.words.set(element, element.word);
      const handle = dragHandleOf(element);
      if (this.disabled) handle?.disable();
      else if (handle) handle.enable();
      else this.makeMovable(element);
    }
    const { moved } = this;
    this.moved = undefined;
    if (!moved) return;
    const isMoved = ({ word }: { word: PlacedWord }): boolean => word.text === moved.text && word.slot === moved.slot;
    [...elements].findLast(isMoved)?.focus({ preventScroll: true });
  }

  private makeMovable(element: HTMLElement): void {
    let zones: { element: Element; slot?: number }[] = [];
    let target: (typeof zones)[0] | undefined;
    const mark = (zone?: typeof target): void => {
      if (zone === target) return;
      target?.element.classList.remove('hit');
      zone?.element.classList.add('hit');
      target = zone;
    };
    createDragHandle(element, {
      bounds: this.inputContainer ?? undefined,
      autoScroll: true,
      onDragStart: () => {
        element.classList.add('dragged');
        this.inputContainer?.classList.add('moving');
        zones = this.findZones(this.words.get(element));
      },
      onDrag: (handle) => mark(zones.findLast((zone) => handle.hitTest(zone.element, OVERLAP))),
      onDragEnd: (handle) => {
        const word = this.words.get(element);
        const zone = target;
        mark();
        element.classList.remove('dragged');
        this.inputContainer?.classList.remove('moving');
        putBack(handle, !zone);
        if (word && zone) void this.move(word, zone.slot);
      },
    });
  }

  /** The places onto which the word can be dropped. */
  private findZones(word?: PlacedWord): { element: Element; slot?: number }[] {
    const { game } = this;
    const free = this.renderRoot.querySelector('.free');
    const slots = [...this.renderRoot.querySelectorAll<HTMLElement>('[data-slot]')]
      .map((element) => ({ element, slot: Number(element.dataset['slot']) }))
      .filter(({ slot }) => slot !== word?.slot && takes(game, slot));
    return [...(free && word?.slot !== undefined ? [{ element: free }] : []), ...slots];
  }
}
