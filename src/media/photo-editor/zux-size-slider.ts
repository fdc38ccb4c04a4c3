/**
 * Sets the thickness of the brush or the size of a text. The slider is half hidden at the edge, and moves out while it is
 * used.
 *
 * @fires sizeChanged
 */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/audio/zux-slider';

/**
 * The slider reads only `min` and `max` from this. The size it shows comes in separately through
 * `size`.
 */
export interface SizeRange {
  min: number;
  max: number;
  default: number;
}

/** Milliseconds after the last touch until the slider moves back. */
const BEFORE_TUCKING = 6000;

@customElement('zux-size-slider')
export class ZuxSizeSlider extends ZuxElement {
  /**
   * At 2.5rem wide, the tucked host is moved 24px past the left edge, which leaves a strip of it
   * to touch. A hidden host keeps `display: flex`, because `display: none` would leave nothing to
   * animate when it comes back from -48px. That rule has to stay after `:host(.out)`: both are
   * equally specific, so the later transform wins.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: absolute;
        z-index: 2;
        left: 0;
        top: 50%;
        display: flex;
        flex-direction: column;
        align-items: center;
        gap: var(--spacing-08);
        width: 2.5rem;
        height: min(14rem, 60%);
        padding: var(--spacing-16) 0;
        border-radius: 1.25rem;
        background: rgb(26 26 26 / 0.85);
        transform: translate(-24px, -50%);
        transition:
          transform calc(var(--motion) * 0.5s),
          opacity calc(var(--motion) * 0.5s);
      }
      :host(.out) {
        transform: translate(8px, -50%);
      }
      :host([hidden]) {
        display: flex;
        visibility: hidden;
        opacity: 0;
        transform: translate(-48px, -50%);
      }
      i {
        flex: none;
        border-radius: 50%;
        background: var(--light);
      }
      zux-slider {
        flex: 1;
        min-height: 0;
      }
    `,
  ];

  @property({ attribute: false }) range: SizeRange = { min: 2, max: 40, default: 8 };
  @property({ type: Number }) size = 8;
  /**
   * Starts as true, so the first render already shows the slider moved out.
   */
  @state() private isOut = true;
  private readonly tucking = new DelayedTask();

  /** Moves the slider out for a while. */
  comeOut(): void {
    // Touching, dragging and letting go each come through here and put the task again with the
    // full delay.
    this.isOut = true;
    this.tucking.put(async () => void (this.isOut = false), BEFORE_TUCKING);
  }

  /**
   * Drops the waiting task, so that it does not change the state of an element that has left the
   * page.
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.tucking.drop();
  }

  /**
   * Turns `isOut` into the class `out`, on which the transform in the styles depends.
   */
  protected override hostClasses() {
    return { out: this.isOut };
  }

  /**
   * Starts the first countdown. Without it the slider would stay out until somebody had used it.
   */
  protected override componentDidLoad(): void {
    this.comeOut();
  }

  protected override render() {
    const { min, max } = this.range;
    return html`
      <i style="width:14px;height:14px"></i>
      <zux-slider
        orientation="vertical"
        aria-label=${translateKey('SIZE')}
        .showThresholdLabels=${false}
        .minValue=${min}
        .maxValue=${max}
        .value=${this.size}
        @pointerdown=${() => this.comeOut()}
        @sliderValueChanged=${this.onValue}
        @sliderTouchEnded=${() => this.comeOut()}
        @inputChanged=${(event: Event) => event.stopPropagation()}
        @click=${(event: Event) => event.stopPropagation()}
      ></zux-slider>
      <i style="width:5px;height:5px"></i>
    `;
  }

  /**
   * Passes on the first number of the inner slider's list as `sizeChanged`, and keeps the inner
   * event from reaching the owner as well. `size` is not changed here, so the owner has to hand
   * the new value back.
   */
  private onValue(event: CustomEvent<number[]>): void {
    event.stopPropagation();
    this.comeOut();
    this.emit('sizeChanged', event.detail[0]);
  }
}
