/** A game in which words are sorted into groups. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { redrawOnResize } from './redraw-on-resize';
import { type WordGame, offeredWords } from './word-game';
import { ZuxWordGameField } from './word-game-field';
import { wordGameStyles } from './word-game.styles';

/**
 * Each category is one slot of the word game. The stored value is a list of words per category, in
 * the order of the categories, and the game is derived from it again on each read, so there is no
 * second copy to keep in step.
 */
@customElement('zux-form-categorize-words')
export class ZuxFormCategorizeWordsComponent extends ZuxWordGameField<string[][]> {
  /**
   * Later sheets win where selectors are equally specific, so the rules here must stay after
   * wordGameStyles to extend its .free and .word. The fixed height of .free matters to the code:
   * updated compares the words with its lower edge, which must not grow with them.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    wordGameStyles,
    css`
      .groups {
        display: grid;
        grid-auto-columns: minmax(0, 1fr);
        grid-auto-flow: column;
        gap: var(--spacing-08);
      }
      .readonly {
        grid-auto-flow: row;
      }
      .group {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-08);
        min-height: 12rem;
        padding: var(--spacing-08);
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        transition: background-color calc(var(--motion) * 0.25s);
      }
      .readonly .group {
        min-height: 0;
      }
      .group.hit {
        border-color: var(--app-color);
        background: var(--app-color-10);
      }
      .group h4 {
        display: flex;
        justify-content: space-between;
        gap: var(--spacing-08);
        margin: var(--spacing-04) var(--spacing-08);
        font-size: var(--font-size-14);
        overflow-wrap: anywhere;
      }
      .count {
        opacity: 0.5;
      }
      .group .word {
        width: 100%;
      }
      /* Words without room appear once others are gone. */
      .free {
        box-sizing: border-box;
        height: 7.5rem;
      }
      .free .beyond {
        visibility: hidden;
      }
    `,
  ];

  /**
   * The index of a category is also its slot number and its index in the answer and in the value.
   */
  @property({ attribute: false }) categories: readonly string[] = [];
  @property({ attribute: false }) values: readonly string[] = [];
  /** For each group the words that belong there. The group has room for as many. */
  @property({ attribute: false }) answer?: readonly (readonly string[])[] | null;

  constructor() {
    super();
    // Which free words fit depends on the width, and a change of width alone sets no property that
    // would lead to updated.
    redrawOnResize(this);
  }

  /**
   * Turns the properties and the stored value into the form that the shared rules expect. Correct
   * words that are missing from the values are offered too, so the groups can be filled.
   */
  protected override get game(): WordGame {
    const { answer, categories, localValue } = this;
    // Anything but a list counts as nothing placed.
    const value = Array.isArray(localValue) ? (localValue as string[][]) : [];
    // One group with words is enough for the answer to count as known. A group without words then
    // has room for none.
    const isKnown = Boolean(answer?.some((words) => words?.length));
    // With four correct words in each of two groups, room is [4, 4]. Without a known answer it is
    // Infinity, so no group is ever full and the game is complete only when no word is free.
    return {
      words: offeredWords(this.values, (answer ?? []).flat().map(String)),
      slots: (categories ?? []).map((_, index) => [value[index] ?? []].flat().map(String)),
      room: (categories ?? []).map((_, index) => (isKnown ? (answer?.[index]?.length ?? 0) : Infinity)),
    };
  }

  /**
   * Empty groups stay in the list as long as another one has a word, because a group is found by
   * its index. If all are empty, the answer is null.
   */
  protected override answerOf(slots: string[][]): string[][] | null {
    return slots.some(({ length }) => length) ? slots : null;
  }

  protected override slotName(slot: number): string {
    return translateStoredText(this.categories?.[slot] ?? '');
  }

  protected override renderEditable() {
    return html`
      <div class="input-container ${this.containerClass}">${this.renderGroups()} ${this.renderFreeWords()}</div>
    `;
  }

  /**
   * There are no free words here, so updated finds no .free element and has nothing to hide.
   */
  protected override renderReadonly() {
    return this.renderGroups();
  }

  private renderGroups() {
    return html`
      <div class="groups ${this.isFixed ? 'readonly' : ''}">
        ${this.game.slots.map(
          (words, slot) => html`
            <div class="group" data-slot=${slot} role="group" aria-label=${this.slotName(slot)}>
              <h4>
                <span>${this.slotName(slot)}</span>
                <span class="count" aria-label=${translateKey('WORDSCOUNT', { smart_count: words.length })}>${words.length}</span>
              </h4>
              ${words.map((text, at) => this.renderWord({ text, slot, at }))}
            </div>
          `,
        )}
      </div>
    `;
  }

  protected override updated(changed: Map<PropertyKey, unknown>): void {
    super.updated(changed);
    // Without free words the end is 0 and the list is empty, so nothing is toggled.
    const free = this.renderRoot.querySelector<HTMLElement>('.free');
    const end = free?.getBoundingClientRect().bottom ?? 0;
    // All positions are read before any class changes; toggling in between could force a new
    // layout for each word. The hidden words keep their space, so the next measurement is not
    // distorted by the last one.
    const words = [...(free?.querySelectorAll('.word') ?? [])].map(
      (word) => [word, word.getBoundingClientRect().bottom] as const,
    );
    for (const [word, bottom] of words) word.classList.toggle('beyond', bottom > end);
  }
}
