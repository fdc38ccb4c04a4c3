/** Arrows beside a modal, which move between the slides within it. */
import { html } from 'lit';
import '../components/zux-icon';
import { queryShadowSelector } from '@helpers/dom';
import { translateKey } from '@helpers/texts';

/**
 * What the arrows need of the slides element. Its methods answer with promises, so positions are
 * known only after waiting.
 */
interface Slides extends HTMLElement {
  getActiveIndex(): Promise<number>;
  length(): Promise<number>;
  lockSwipes(lock: boolean): Promise<void>;
  slideNext(): Promise<void>;
  slidePrev(): Promise<void>;
}

export type ArrowDirection = 'left' | 'right';

export class SlideArrows {
  constructor(private readonly modal: HTMLElement) {}

  render() {
    return (['left', 'right'] as const).map(
      (direction) => html`
        <button
          class="arrow-container ${direction}"
          aria-label=${translateKey(direction === 'left' ? 'PREVIOUS' : 'NEXT')}
          @click=${() => this.turn(direction)}
        >
          <zux-icon name=${direction} size="extra-large" color="light"></zux-icon>
        </button>
      `,
    );
  }

  /**
   * Lifts the lock on swipes before it moves on, and leaves it lifted. The arrows stay as they are
   * until update is called.
   */
  async turn(direction: ArrowDirection): Promise<void> {
    const slides = this.findSlides();
    if (!slides) return;
    await slides.lockSwipes(false);
    await (direction === 'right' ? slides.slideNext() : slides.slidePrev());
  }

  /** Hides the arrow in a direction without a further slide. */
  async update(): Promise<void> {
    const slides = this.findSlides();
    if (!slides) return;
    const [index, count] = await Promise.all([slides.getActiveIndex(), slides.length()]);
    // With two slides, index 0 makes only the left arrow idle and index 1 only the right one.
    // Without slides the count is 0, and both are idle.
    const isIdle = { left: index <= 0, right: index >= count - 1 };
    for (const direction of ['left', 'right'] as const) {
      // Only direct children count, so the arrows of a modal nested deeper stay untouched.
      const arrow = this.modal.querySelector<HTMLElement>(`:scope > .arrow-container.${direction}`);
      if (!arrow) continue;
      arrow.style.opacity = isIdle[direction] ? '0' : '1';
      // An arrow that becomes idle is transparent at once but leaves the layout only after 350 ms.
      setTimeout(() => (arrow.style.display = isIdle[direction] ? 'none' : ''), 350);
    }
  }

  private findSlides(): Slides | null {
    // Looks through shadow roots too. Without slides in the modal, turn and update do nothing.
    return queryShadowSelector<Slides>(this.modal, 'zux-ion-slides');
  }
}
