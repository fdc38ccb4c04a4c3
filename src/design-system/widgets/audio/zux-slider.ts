/** Sets a value, or the two ends of a range, by knobs on a track. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { fieldStyles } from '../../foundation/fields/field.styles';
import { ZuxField } from '../../foundation/fields/zux-field';
import { roundTo } from '@helpers/format';
import { isEmptyValue } from '@helpers/objects';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { sliderStyles } from './zux-slider.styles';

type SliderValue = number | number[];

/** A knob that is being dragged: it follows the pointer, also between the possible values. */
interface Hold {
  index: number;
  /** The place on the track, from 0 (the lowest value) to 1. */
  share: number;
  hasMoved: boolean;
}

/** Milliseconds in which a knob moves to a place that was clicked. */
const GLIDE = 350;
/** With more marks than this, they would touch each other. */
const MOST_MARKS = 20;
/**
 * A change of one of these sets the knobs anew. The limits belong here because the values are
 * clamped to them.
 */
const PLACES = ['minValue', 'maxValue', 'primaryValue', 'secondaryValue', 'value'];

/**
 * @fires sliderTouchStart
 * @fires sliderValueChanged
 * @fires sliderTouchEnded
 * @fires sliderClicked
 * @fires blockMoves
 */
@customElement('zux-slider')
export class ZuxSlider extends ZuxField<SliderValue> {
  /**
   * The slider's own styles come last, so that they win over field styles of equal specificity.
   */
  static override styles = [baseStyles, fieldStyles, sliderStyles];

  /** "range" has two knobs. */
  @property() sliderType = 'single';
  @property({ reflect: true }) orientation = 'vertical';
  @property({ type: Number }) minValue?: number | null;
  @property({ type: Number }) maxValue?: number | null;
  @property({ type: Number }) step?: number;
  /** The places of the knobs while there is no `value`. */
  @property({ type: Number }) primaryValue = 0;
  @property({ type: Number }) secondaryValue?: number;
  @property({ attribute: false }) showThresholdLabels = true;
  /** The knobs can't be dragged, but clicks still move them. */
  @property({ type: Boolean }) disableSlide = false;
  @property({ attribute: false }) clickable = true;
  /** Reports the values all the time while a knob moves after a click, for players that show the time of a sound. */
  @property({ type: Boolean }) listenToHoldClickOnSlider = false;
  @property({ reflect: true }) knobSize = 'medium';
  @property({ attribute: false }) enableThumbAnimation = true;
  @state() private sliderValues: number[] = [0];
  /**
   * Undefined while no knob is pressed; the move and release handlers then do nothing.
   */
  @state() private hold?: Hold;
  /**
   * Set from a click until the knob has arrived. It holds off values from outside and switches on
   * the CSS transition.
   */
  @state() private isGliding = false;
  @query('.slider-wrapper') private track!: HTMLElement;
  private frame = 0;

  /** In the order of the knobs, which may differ from that of the values. */
  async getSliderValues(): Promise<number[]> {
    return this.sliderValues;
  }

  /**
   * The first knob stands for the whole field, also in a range. `shareAt` reads the knob size from
   * it.
   */
  override get inputElement(): HTMLElement | null {
    return this.renderRoot?.querySelector<HTMLElement>('[role="slider"]') ?? null;
  }

  /**
   * A glide that is cut off here never reaches `arrive`, so the flag is cleared by hand. Otherwise
   * the slider would ignore new values once it is attached again.
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    cancelAnimationFrame(this.frame);
    this.isGliding = false;
  }

  protected override hostClasses() {
    return { readonly: this.isFixed };
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // While a knob moves, values from outside are passed over, so that a parent that hands back
    // each reported value can't pull the knob away from the pointer.
    if (!this.hold && !this.isGliding && PLACES.some((name) => changed.has(name))) this.sliderValues = this.givenValues;
  }

  private get lowest(): number {
    return this.minValue ?? 0;
  }

  private get highest(): number {
    return this.maxValue ?? 100;
  }

  /**
   * A missing first value becomes the lowest one and a missing second the highest: on a range from
   * 0 to 100, the value 40 gives [40, 100]. A single slider keeps just the first entry. Values are
   * clamped but not rounded to the step, so 23 stays 23 with a step of 5 until the knob is moved.
   */
  private get givenValues(): number[] {
    const given = isEmptyValue(this.value) ? [this.primaryValue, this.secondaryValue] : [this.value].flat();
    // Gaps must be undefined, because defaults in destructuring don't apply to null, and
    // `Number(null)` would give 0.
    const [first = this.lowest, second = this.highest] = given.map((value) => (isEmptyValue(value) ? undefined : Number(value)));
    return (this.isRange ? [first, second] : [first]).map((value) => this.clamp(value));
  }

  private get isRange(): boolean {
    return this.sliderType === 'range';
  }

  private get isHorizontal(): boolean {
    return this.orientation === 'horizontal';
  }

  private get isStill(): boolean {
    return this.isFixed || this.disabled;
  }

  private clamp(value: number): number {
    return Math.max(this.lowest, Math.min(this.highest, value));
  }

  /**
   * On a track from 10 to 50, the value 25 gives 15 / 40 = 0.375. A track without length gives 0
   * instead of dividing by zero.
   */
  private shareOf(value: number): number {
    const span = this.highest - this.lowest;
    return span > 0 ? (value - this.lowest) / span : 0;
  }

  /** The nearest whole number, or the nearest multiple of the step. */
  private valueAt(share: number): number {
    const step = this.step || 1;
    // From 10 to 50 with a step of 5, share 0.4 is 26, which becomes 5 * 5 = 25. Multiples are
    // counted from 0, not from the lowest value.
    const value = Math.round((this.lowest + share * (this.highest - this.lowest)) / step) * step;
    // Rounding removes float noise such as 0.30000000000000004. Clamping comes last because the
    // nearest multiple can lie outside: with a highest value of 48 and a step of 5, the end of the
    // track would give 50.
    return this.clamp(roundTo(value, 6));
  }

  /**
   * Measures from the end where the lowest value is: the bottom, the left, or the right in
   * right-to-left text. Half a knob is taken off because the pointer marks the knob's centre: on a
   * track of 300px with a knob of 24px, 150px gives (150 - 12) / 276 = 0.5. Places beyond the ends
   * count as 0 or 1.
   */
  private shareAt({ clientX, clientY }: MouseEvent): number {
    const { left, right, bottom, width, height } = this.track.getBoundingClientRect();
    const knob = this.inputElement?.offsetWidth ?? 0;
    const isMirrored = getComputedStyle(this).direction === 'rtl';
    const way = !this.isHorizontal ? bottom - clientY : isMirrored ? right - clientX : clientX - left;
    const share = (way - knob / 2) / ((this.isHorizontal ? width : height) - knob);
    return Math.max(0, Math.min(1, share));
  }

  /**
   * Builds a new array, since Lit compares by identity and listeners may still hold the one
   * reported before.
   */
  private put(index: number, value: number): void {
    this.sliderValues = this.sliderValues.map((other, place) => (place === index ? value : other));
    this.emit('sliderValueChanged', this.sliderValues);
  }

  private finish(): void {
    this.emit('sliderTouchEnded', this.sliderValues);
    // The field's value is a plain number for a single slider, whereas the events carry an array
    // in both cases.
    void this.setValue(this.isRange ? this.sliderValues : (this.sliderValues[0] ?? null));
  }

  private onGrab(event: PointerEvent, index: number): void {
    // Further fingers and other mouse buttons are ignored, so there is one hold at a time.
    if (this.isStill || this.disableSlide || !event.isPrimary || event.button !== 0) return;
    // Keeps elements around the slider that can be swiped from moving along.
    event.stopPropagation();
    // With the pointer captured, moves and the release reach this knob even when the pointer has
    // left it.
    (event.currentTarget as HTMLElement).setPointerCapture(event.pointerId);
    // A glide still under way would go on moving the values against the pointer.
    cancelAnimationFrame(this.frame);
    this.isGliding = false;
    this.hold = { index, share: this.shareOf(this.sliderValues[index] ?? 0), hasMoved: false };
    this.emit('blockMoves', true);
    this.emit('sliderTouchStart', true);
  }

  private onMove(event: PointerEvent): void {
    if (!this.hold) return;
    const share = this.shareAt(event);
    // Movement across the track leaves the share as it was, and then the press still counts as a
    // click.
    if (share === this.hold.share) return;
    this.hold = { ...this.hold, share, hasMoved: true };
    // The hold keeps the exact share while the value is rounded, so the same values can be
    // reported several times in a row.
    this.put(this.hold.index, this.valueAt(share));
  }

  /**
   * Also runs when the browser cancels the pointer, so the values reached by then are kept.
   * Clearing the hold first lets the knob settle on its rounded value.
   */
  private onRelease(): void {
    const { hold } = this;
    if (!hold) return;
    this.hold = undefined;
    this.emit('blockMoves', false);
    if (!hold.hasMoved && this.clickable) this.emit('sliderClicked', this.sliderValues);
    this.finish();
  }

  private onSliderClick(event: MouseEvent): void {
    // A press on a knob has reported this click already.
    const isKnob = (event.target as Element).closest('.knob-tap-container') && !this.disableSlide;
    // With `disableSlide` a press on a knob starts no hold, so its click is handled here like one
    // on the track.
    if (this.isStill || !this.clickable || isKnob) return;
    const share = this.shareAt(event);
    const distances = this.sliderValues.map((value) => Math.abs(this.shareOf(value) - share));
    // The nearest knob moves, and the first one on a tie. With knobs at 0.2 and 0.65, a click at
    // 0.5 is 0.3 and 0.15 away, so the second goes.
    const index = distances.indexOf(Math.min(...distances));
    const value = this.valueAt(share);
    const from = this.sliderValues[index] ?? 0;
    // Carries the values from before the move.
    this.emit('sliderClicked', this.sliderValues);
    this.isGliding = true;
    // Hidden pages get no animation frames, so a glide would not end there. Without a glide the
    // value is set at once, and CSS may animate the knob.
    if (this.listenToHoldClickOnSlider && !animationsDisabled() && !document.hidden) this.glide(index, from, value);
    else this.arrive(index, value);
  }

  private glide(index: number, from: number, to: number): void {
    const start = performance.now();
    const move = (now: number): void => {
      // The time of a frame can lie slightly before `start`, hence the lower limit.
      const progress = Math.max(0, Math.min(1, (now - start) / GLIDE));
      if (progress === 1) return this.arrive(index, to);
      // Values on the way are not rounded: from 20 to 60, 175 ms give 40. `arrive` then sets the
      // exact target.
      this.put(index, from + (to - from) * progress);
      this.frame = requestAnimationFrame(move);
    };
    // A second click replaces a running glide and goes on from where the knob is.
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(move);
  }

  private arrive(index: number, value: number): void {
    this.put(index, value);
    this.finish();
    // Without a glide, the flag must last as long as the CSS transition. After one, a timeout of 0
    // still keeps it through the update that Lit runs as a microtask.
    setTimeout(() => (this.isGliding = false), this.listenToHoldClickOnSlider ? 0 : GLIDE);
  }

  private onKeyDown(event: KeyboardEvent, index: number): void {
    const step = this.step || 1;
    // A tenth of the track, but at least one step: 10 on a track from 0 to 100, and 5 from 10 to
    // 50 with a step of 5.
    const page = Math.max(step, (this.highest - this.lowest) / 10);
    const forward = getComputedStyle(this).direction === 'rtl' ? -1 : 1;
    const value = this.sliderValues[index] ?? 0;
    const targets: Record<string, number> = {
      ArrowUp: value + step,
      ArrowDown: value - step,
      ArrowRight: value + step * forward,
      ArrowLeft: value - step * forward,
      PageUp: value + page,
      PageDown: value - page,
      Home: this.lowest,
      End: this.highest,
    };
    const target = targets[event.key];
    // Other keys keep their normal effect. The arrow and page keys would scroll the page if their
    // default were not prevented.
    if (target === undefined || this.isStill) return;
    event.preventDefault();
    this.emit('sliderTouchStart', true);
    // Going through the share and back rounds the target to the step. Each key press reports a
    // whole start, change and end.
    this.put(index, this.valueAt(this.shareOf(this.clamp(target))));
    this.finish();
  }

  /**
   * A readonly slider looks the same; `isStill` in the handlers keeps it from changing.
   */
  protected override renderReadonly() {
    return this.renderEditable();
  }

  protected override renderEditable() {
    const hasLabels = this.isHorizontal && this.showThresholdLabels;
    const shares = this.sliderValues.map((value, index) => (this.hold?.index === index ? this.hold.share : this.shareOf(value)));
    // Knobs can pass each other, so the bar runs between the smallest and the largest share, not
    // from the first to the second.
    const [from, to] = this.isRange ? [Math.min(...shares), Math.max(...shares)] : [0, shares[0]];
    // A glide already moves the knob in each frame; a transition on top would make it lag behind.
    const isSmooth = this.isGliding && !this.listenToHoldClickOnSlider;
    return html`
      <div
        class="input-container outer-container ${hasLabels ? 'has-threshold' : ''} ${this.enableThumbAnimation ? 'animated' : ''}"
        @click=${this.onSliderClick}
      >
        <div class="slider-wrapper swiper-no-swiping ${isSmooth ? 'gliding' : ''}">
          ${
            this.isHorizontal
              ? html`
                  <div class="active-bar" style="--from:${from};--to:${to}"></div>
                `
              : nothing
          }
          ${this.sliderValues.map((value, index) => this.renderKnob(index, value, shares[index] ?? 0, hasLabels))}
        </div>
        ${hasLabels ? this.renderLabels() : nothing}
      </div>
    `;
  }

  private renderKnob(index: number, value: number, share: number, hasLabel: boolean) {
    return html`
      <div
        id=${index + 1}
        class="knob-tap-container ${this.hold?.index === index ? 'held' : ''}"
        style="--at:${share}"
        role="slider"
        tabindex=${this.isStill ? nothing : 0}
        aria-label=${this.ariaLabel ?? nothing}
        aria-orientation=${this.isHorizontal ? 'horizontal' : 'vertical'}
        aria-valuemin=${this.lowest}
        aria-valuemax=${this.highest}
        aria-valuenow=${value}
        aria-disabled=${this.isStill}
        @pointerdown=${(event: PointerEvent) => this.onGrab(event, index)}
        @pointermove=${this.onMove}
        @pointerup=${this.onRelease}
        @pointercancel=${this.onRelease}
        @keydown=${(event: KeyboardEvent) => this.onKeyDown(event, index)}
        @focus=${this.onFocus}
        @blur=${this.onBlur}
      >
        <div class="knob"></div>
        ${
          hasLabel
            ? html`
                <span class="value">${roundTo(value, 2)}</span>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderLabels() {
    const marks = this.rulerMarks;
    if (!marks.length) {
      return html`
        <div class="threshold-labels">
          <span>${this.lowest}</span>
          <span>${this.highest}</span>
        </div>
      `;
    }
    return html`
      <div class="dividers" aria-hidden="true">
        ${marks.map(
          () => html`
            <span>|</span>
          `,
        )}
      </div>
      <div class="threshold-labels ruler">
        ${marks.map(
          (mark) => html`
            <span>${mark}</span>
          `,
        )}
      </div>
    `;
  }

  /** The values under the track of a slider with marks. A slider that begins or ends at 0 has none. */
  private get rulerMarks(): number[] {
    const { lowest, highest, step } = this;
    const count = Math.floor((highest - lowest) / (step || 1)) + 1;
    // From 10 to 50 with a step of 5 there are 40 / 5 + 1 = 9 marks. From 1 to 30 with a step of 1
    // there would be 30, too many, so just the two ends are labelled.
    if ((!step && !this.classList.contains('ruler')) || !lowest || !highest || !(count > 1 && count <= MOST_MARKS)) return [];
    // Each mark is computed from the lowest value, so float errors don't add up along the row.
    return Array.from({ length: count }, (_, index) => roundTo(lowest + index * (step || 1), 6));
  }
}
