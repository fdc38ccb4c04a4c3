/**
 * Texts that are read one after the other.
 *
 * @fires validityChanged once the last one was shown
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';

/**
 * The scroll position decides which text is current. An arrow merely scrolls, the observer then
 * reports the text that reached the middle, and `onSeen` stores its index in `step`, which redraws
 * the highlight and the arrows. Scrolling by hand takes the same path.
 */
@customElement('zux-text-sequence')
export class ZuxTextSequenceComponent extends ZuxElement {
  /**
   * Leaving the page drops the observed texts, and they are observed again in `updated` alone. An
   * element that comes back without an update would no longer notice scrolling.
   */
  static override redrawsOnReturn = true;
  static override styles = [
    baseStyles,
    iconButtonStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        align-items: center;
        gap: var(--spacing-08);
        height: 26rem;
        max-height: 70dvh;
      }
      h3 {
        margin: 0;
        text-align: center;
      }
      .texts {
        flex: 1;
        width: 100%;
        min-height: 0;
        overflow: auto;
        scroll-snap-type: y mandatory;
        scrollbar-width: none;
        mask-image: linear-gradient(transparent, black 15%, black 85%, transparent);
      }
      .text {
        display: grid;
        place-items: center;
        min-height: 35%;
        padding: var(--spacing-16);
        font-size: var(--font-size-18, 1.125rem);
        text-align: center;
        overflow-wrap: anywhere;
        opacity: 0.4;
        scroll-snap-align: center;
        transition: opacity calc(var(--motion) * 0.25s);
      }
      .text:first-child {
        margin-top: 33%;
      }
      .text:last-child {
        margin-bottom: 33%;
      }
      .current {
        opacity: 1;
      }
      .gone {
        visibility: hidden;
      }
    `,
  ];

  @property({ attribute: false }) texts: readonly string[] = [];
  @property() heading?: string;
  @property({ attribute: false }) animated = true;
  /**
   * Index of the text in the middle. `onSeen` is its only writer after the start.
   */
  @state() private step = 0;
  @query('.texts') private list?: HTMLElement;
  /**
   * Not a state, because nothing drawn depends on it. It is never reset, so new texts do not
   * report the end a second time.
   */
  private hasEnded = false;
  private seen?: IntersectionObserver;

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.seen?.disconnect();
  }

  protected override render() {
    const { texts, step } = this;
    // A binding can pass null in spite of the type, hence the fallback here and in the list.
    const count = (texts ?? []).length;
    // A hidden arrow keeps its place through `visibility`, so the list does not jump at the first
    // and last text.
    const arrow = (icon: string, label: string, change: number, isShown: boolean) => html`
      <div class=${isShown ? '' : 'gone'}>
        ${iconButton({ icon, label: translateKey(label), disabled: !isShown, action: () => this.goTo(step + change) })}
      </div>
    `;
    const heading = translateStoredText(this.heading ?? '');
    return html`
      ${
        heading
          ? html`
              <h3 dir="auto">${heading}</h3>
            `
          : nothing
      }
      ${arrow('big-arrow-up', 'PREVIOUS', -1, step > 0)}
      <div class="texts" tabindex="0" role="list" aria-label=${heading || nothing}>
        ${(texts ?? []).map(
          (text, index) => html`
            <div class="text ${index === step ? 'current' : ''}" role="listitem" dir="auto">
              ${userMarkup(translateStoredText(text))}
            </div>
          `,
        )}
      </div>
      ${arrow('big-arrow-down', 'ZUVEXANEXT', 1, step < count - 1)}
    `;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    // The current text is the one that crosses the middle of the list.
    this.seen ??= new IntersectionObserver((entries) => this.onSeen(entries), { root: this.list, rootMargin: '-50% 0px' });
    // Observing anew makes the observer report each text's present state, which also covers texts
    // that were replaced. The repeated report after a change of `step` finds the same index, so no
    // endless redraw follows.
    this.seen.disconnect();
    for (const text of this.list?.children ?? []) this.seen.observe(text);
    // Without texts nothing can reach the middle, so the end is reported right after rendering.
    if (!this.texts?.length) this.end();
  }

  /**
   * Leaves `step` alone, as the observer sets it once the text arrives. An index outside the list
   * finds no element and does nothing.
   */
  private goTo(step: number): void {
    const text = this.list?.children[step];
    text?.scrollIntoView({ block: 'center', behavior: this.animated ? 'smooth' : 'instant' });
  }

  private onSeen(entries: IntersectionObserverEntry[]): void {
    // On a page that has not been opened yet, all texts have a height of 0 and would count as visible.
    const isSeen = (entry: IntersectionObserverEntry): boolean => entry.isIntersecting && entry.boundingClientRect.height > 0;
    // One batch may hold texts that leave and texts that enter; the last one that enters wins.
    // Going from text 0 to 1 can give "0 leaves, 1 enters", hence step 1.
    const seen = entries.filter(isSeen).at(-1)?.target;
    // Yields -1 when a batch holds nothing but leaving texts, and the step then stays.
    const step = [...(this.list?.children ?? [])].indexOf(seen as Element);
    if (step < 0) return;
    if (step !== this.step) this.step = step;
    // With three texts this is index 2; a single text ends the sequence as soon as it is seen.
    if (step === this.texts.length - 1) this.end();
  }

  private end(): void {
    if (this.hasEnded) return;
    this.hasEnded = true;
    this.emit('validityChanged', true);
  }
}
