/**
 * Shows progress as a line, a circle or a half circle that fills, with its value. During the animation it changes its
 * drawing directly, without being rendered again.
 */
import { PropertyValues, html, nothing, svg } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { colorValue, legible } from '../../foundation/theme/color-value';
import { ZuxElement } from '../../foundation/zux-element';
import { progressBarStyles } from './zux-progress-bar.styles';

/**
 * The lists belong together by index: the second colour, size and class are for the second text.
 * Where an entry is missing, the text gets the colour "dark-to-light" and the size "font-size-14".
 */
export interface ProgressExtras {
  extraValues: string[];
  extraFontColors?: string[];
  extraFontSizes?: string[];
  extraClasses?: string[];
  /** Beside a line, these texts stand before it. */
  textBeforeLine?: boolean;
}

/**
 * One run of the animation. The target is not kept here; place reads it from the properties each
 * time.
 */
interface Movement {
  /** Where the animation begins: on the bar (`from`), and in the number (`start`). */
  from: number;
  /**
   * On the same scale as the bar but not limited, so a number can start at 130 while the bar
   * starts at 100.
   */
  start: number;
  /**
   * Set by the first step and then kept, so drawing anew in the middle of a run does not start the
   * clock again.
   */
  begun?: number;
  /**
   * Zero means a jump straight to the end.
   */
  seconds: number;
}

/**
 * Elements made in code for the drawing need this namespace; a tspan made with plain createElement
 * would not be drawn.
 */
const SVG = 'http://www.w3.org/2000/svg';
/**
 * Limits what the bar can show: -5 becomes 0 and 130 becomes 100.
 */
const percent = (value: number): number => Math.min(Math.max(value, 0), 100);
/**
 * Slow at both ends: a quarter of the time gives 0.125 of the way, three quarters give 0.875. Both
 * halves meet at 0.5.
 */
const easeInOut = (progress: number): number => (progress < 0.5 ? 2 * progress * progress : 1 - (2 - 2 * progress) ** 2 / 2);

/**
 * Rendering makes only the skeleton: the paths have no shape and the number element is empty.
 * After each update, updated calls setProgress or redraw, which lead through step to place, and
 * place writes the bar with fill and the number with showValue. Because the templates bind none of
 * these parts, Lit leaves them alone between renders.
 */
@customElement('zux-progress-bar')
export class ZuxProgressBar extends ZuxElement {
  static override styles = [baseStyles, progressBarStyles];

  /**
   * Already a percentage with the unit "percentage"; otherwise set against maxValue. Step mode
   * fills the bar from currentStep instead.
   */
  @property({ type: Number }) progressValue?: number;
  /** The highest possible number, where the unit is points. */
  @property({ type: Number }) maxValue?: number;
  @property() shape: 'line' | 'circle' | 'semi-circle' = 'line';
  /** "percentage", "points", "none", "step", or the unit itself. */
  @property() progressUnit = 'percentage';
  @property({ type: Number }) currentStep?: number;
  @property({ type: Number }) maxStep?: number;
  /**
   * A boolean attribute counts as true whenever it is present, even as animated="false", so switch
   * this off through a property binding. The same holds for percentProgressColorScheme.
   */
  @property({ type: Boolean }) animated = true;
  /** In seconds. */
  @property({ type: Number }) progressAnimationDuration = 1.25;
  /** The angle at which the circle begins to fill, in degrees. */
  @property({ type: Number }) progressAnglePosition = 90;
  @property() progressValueFontWeight = 'font-weight-400';
  @property() progressValueFontSize = 'font-size-16';
  @property() progressValueColor = 'dark-to-light';
  @property() horizontalAlign: 'left' | 'center' | 'right' = 'right';
  @property() verticalAlign: 'top' | 'middle' | 'bottom' = 'middle';
  /** The colour shows whether the value is low or high. The direction "reverse" is for values of which low ones are good. */
  @property({ type: Boolean }) percentProgressColorScheme = true;
  @property() percentProgressColorSchemeDirection = 'initial';
  /**
   * Used only while percentProgressColorScheme is off.
   */
  @property() progressBarCustomColor = 'app-color';
  @property() trailBarCustomColor = 'stable-light-to-light-20';
  /**
   * Colours the number by its level too, with the same limits and direction as the bar.
   */
  @property({ type: Boolean }) percentValueColorScheme = false;
  @property({ type: Boolean }) hideTrailBar = false;
  @property({ type: Boolean }) hideProgressBar = false;
  @property({ type: Boolean }) hideProgressValue = false;
  /** Shows "-" for a missing value. */
  @property({ type: Boolean }) allowNonAvailableValue = false;
  /** Every animation starts with an empty bar. */
  @property({ type: Boolean }) disableBackProgressAnimation = false;
  /**
   * Emits "progressUpdate" with the rounded number at each step of the animation.
   */
  @property({ type: Boolean }) listenToProgress = false;
  /**
   * Emits "progressFinished" once a run has reached its end, also when it jumped there without
   * animation.
   */
  @property({ type: Boolean }) listenToCompleteProgress = false;
  /**
   * With 1, a value of 33.333 is shown as 33.3.
   */
  @property({ type: Number }) numberDecimalAfterComaProgressValue = 0;
  @property({ attribute: false }) progressExtras?: ProgressExtras;

  @query('svg') private drawing?: SVGSVGElement;
  @query('.progress') private bar?: SVGGeometryElement;
  @query('#primaryValue') private valueElement?: HTMLElement | SVGTextElement;
  /**
   * The frame asked for last, kept so that it can be cancelled.
   */
  private frame = 0;
  /**
   * Present only while a run is under way; without it, place draws the final state.
   */
  private movement?: Movement;
  /**
   * Made in the first update, and its absence is how updated recognises that update.
   */
  private sizes?: ResizeObserver;

  get isLine(): boolean {
    return this.shape === 'line';
  }
  get isCircle(): boolean {
    return this.shape === 'circle';
  }
  get isStepMode(): boolean {
    return this.progressUnit === 'step';
  }
  get isPointsMode(): boolean {
    return this.progressUnit === 'points';
  }
  get hasExtraValues(): boolean {
    return Boolean(this.progressExtras?.extraValues.length);
  }

  /** Moves the bar from `startValue` to its value. With a negative `startValue` there is no animation. */
  setProgress(startValue = 0): void {
    // Before the first render there is nothing to move. The first update calls this method again.
    if (!this.drawing) return;
    const isStill = startValue < 0;
    // The start is given in the unit of the value and converted here: coming from 5 of 20 points,
    // the run begins at 25. When still, start and target are the same.
    const start = isStill ? this.getProgressValue() : this.getProgressValue(startValue);
    // A new object without a begin time replaces any running one, so the clock starts afresh; step
    // cancels the old frame. An empty start applies to the bar alone, while the number still
    // counts from the earlier value.
    this.movement = {
      from: this.disableBackProgressAnimation && !isStill ? 0 : percent(start),
      start,
      seconds: this.animated && !isStill && !animationsDisabled() ? this.progressAnimationDuration : 0,
    };
    this.redraw();
  }

  /** Draws the circle as large as the room for it. */
  initSVGPaths(): void {
    // Lines are drawn in percentages and need no measuring.
    if (this.isLine || !this.drawing) return;
    // The size set by the last call has to go first, or the measurement would return that size
    // instead of the room there is now.
    this.drawing.removeAttribute('style');
    const { width, height } = this.drawing.getBoundingClientRect();
    // A full circle has to fit the shorter side. A half circle takes the longer side as its width
    // and half of that as its height.
    const size = this.isCircle ? Math.min(width, height) : Math.max(width, height);
    Object.assign(this.drawing.style, { width: `${size}px`, height: `${this.isCircle ? size : size / 2}px` });
    const radius = size / 2;
    // Starts at the left end and arcs over the top to the right: size 100 gives "M0 50a50 50 0 1 1
    // 100 0". The full circle adds a second arc back to the left.
    const half = `M0 ${radius}a${radius} ${radius} 0 1 1 ${size} 0`;
    const path = this.isCircle ? `${half}a${radius} ${radius} 0 1 1 ${-size} 0` : half;
    for (const element of this.drawing.querySelectorAll('path')) element.setAttribute('d', path);
    const angle = Math.min(Math.max(this.progressAnglePosition, 0), 360);
    // The path starts at the left, so a clockwise turn of 90 degrees around the centre makes the
    // circle fill from the top.
    if (this.isCircle) this.bar?.setAttribute('transform', `rotate(${angle} ${radius} ${radius})`);
  }

  /** Converts a value into the scale of the bar, from 0 to 100. */
  getProgressValue(value = this.isStepMode ? this.currentStep : this.progressValue): number {
    // Step 3 of 5 gives 60, and 14 of 20 points give 70. A missing or zero maximum counts as 100,
    // which avoids dividing by zero. The result can leave the range from 0 to 100, so callers
    // limit it with percent where the bar needs it.
    const most = this.isStepMode ? this.maxStep : this.progressUnit === 'percentage' ? 100 : this.maxValue;
    return (Number(value ?? 0) / (most || 100)) * 100;
  }

  /**
   * Takes a fraction from 0 to 1, unlike getPercentBasedProgressValueColor, which takes 0 to 100.
   */
  getProgressColor(fraction: number): string {
    if (!this.percentProgressColorScheme) return colorValue(this.progressBarCustomColor) ?? '';
    return `var(--${this.levelOf(fraction * 100)})`;
  }

  /**
   * Uses the "-ink" colour of the level, where the bar uses the plain one.
   */
  getPercentBasedProgressValueColor(value: number): string {
    return `var(--${this.levelOf(value)}-ink)`;
  }

  /** The unit as an element to stand behind the value; an empty text without a unit. */
  getProgressUnit(value: number): Element | '' {
    const text = this.unitOf(value);
    if (!text) return '';
    // A line has its number in HTML, the round shapes have it inside the drawing, so the unit must
    // be an element of the matching kind.
    const unit = this.isLine ? document.createElement('span') : document.createElementNS(SVG, 'tspan');
    unit.textContent = text;
    unit.setAttribute('dominant-baseline', 'middle');
    unit.setAttribute('style', `font-size:${colorValue(this.getProgressUnitFontSize())}`);
    return unit;
  }

  /** Next to a large value, the unit is small. */
  getProgressUnitFontSize(): string {
    return this.isLine ? this.progressValueFontSize : 'font-size-14';
  }

  /**
   * On the first connection nothing is drawn yet and updated does the work. When the element
   * returns to the page, the animation and the observer have to be started again. An unfinished
   * run keeps its begin time, so the time spent away counts as passed.
   */
  override connectedCallback(): void {
    super.connectedCallback();
    if (!this.hasUpdated) return;
    this.redraw();
    this.sizes?.observe(this);
  }

  /**
   * The movement is kept on purpose, so that connectedCallback can take it up again.
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    cancelAnimationFrame(this.frame);
    this.sizes?.disconnect();
  }

  protected override updated(changed: PropertyValues): void {
    // The first update fills the bar from zero and only then starts to watch the size.
    if (!this.sizes) {
      this.setProgress();
      this.sizes = new ResizeObserver(() => this.onResize());
      this.sizes.observe(this);
    } else if (changed.has('progressValue') || changed.has('currentStep')) {
      // Starts from the previous value, so a change from 20 to 60 moves on from 20. A value that
      // was missing before counts as 0.
      this.setProgress(Number(changed.get(this.isStepMode ? 'currentStep' : 'progressValue') ?? 0));
    } else if (this.movement && changed.has('progressAnimationDuration')) {
      // A new duration during a run starts that run again from zero.
      this.setProgress();
    } else {
      // Other changes still need drawing: a new shape brings empty elements, and a new style on
      // the number wipes out the colour that showValue had set.
      this.redraw();
    }
  }

  /** Draws everything anew. A running animation goes on. */
  private redraw(): void {
    // The paths come first, because fill measures their length. The colour follows the target
    // rather than the current position, so it stays the same during a run. At zero the stroke is
    // transparent, since its round end could otherwise leave a dot.
    if (!this.bar) return;
    this.initSVGPaths();
    const target = percent(this.getProgressValue());
    this.bar.style.stroke = target ? this.getProgressColor(target / 100) : 'transparent';
    if (this.movement) this.step(this.movement);
    else this.place(1);
  }

  private step(movement: Movement): void {
    // Redraw can call this while a frame is waiting. Without cancelling it, two loops would run
    // side by side.
    cancelAnimationFrame(this.frame);
    const now = performance.now();
    movement.begun ??= now;
    // A duration of zero counts as finished, which also avoids a division by zero.
    const progress = movement.seconds ? Math.min((now - movement.begun) / (movement.seconds * 1000), 1) : 1;
    // The movement must still be set here, because place reads its starting points. It is cleared
    // only after the last drawing.
    const value = this.place(easeInOut(progress));
    if (progress < 1) this.frame = requestAnimationFrame(() => this.step(movement));
    else this.movement = undefined;
    // An element outside the page is drawn but reports nothing.
    if (!this.isConnected) return;
    if (this.listenToProgress) this.emit('progressUpdate', value);
    if (progress === 1 && this.listenToCompleteProgress) this.emit('progressFinished', true);
  }

  /** Shows bar and number as they are after this fraction of the animation, and returns the number. */
  private place(progress: number): number {
    const target = this.getProgressValue();
    // Without a movement both starting points equal the target, so the fraction makes no
    // difference.
    const { from, start } = this.movement ?? { from: percent(target), start: target };
    // Halfway from 20 to 60 the bar stands at 40. Only the bar is limited: a value of 130 fills it
    // completely, and the number still reads 130.
    this.fill(from + (percent(target) - from) * progress);
    const scale = 10 ** this.numberDecimalAfterComaProgressValue;
    // Rounds to the wanted decimals by scaling up and down again. The final "|| 0" turns NaN and
    // negative zero into a plain 0.
    const value = Math.round(((target - start) * progress + start) * scale) / scale || 0;
    this.showValue(value, progress);
    return value;
  }

  /** A circle follows the size of its room, also during an animation. */
  private onResize(): void {
    if (this.isLine) return;
    this.initSVGPaths();
    // A running animation fills the new path with its next frame, so only a still bar needs it
    // here.
    if (!this.movement) this.fill(percent(this.getProgressValue()));
  }

  /**
   * The percent sign follows the number directly, while points get a space and a translation that
   * depends on the count.
   */
  private unitOf(value: number): string {
    if (this.progressUnit === 'none') return '';
    if (this.progressUnit === 'percentage') return '%';
    return this.isPointsMode ? ` ${translateKey('POINTUNIT', { smart_count: value })}` : this.progressUnit;
  }

  /** The value for screen readers, which ignore the drawing. */
  private get spokenValue(): string {
    if (this.isStepMode) return `${this.currentStep ?? 0}/${this.maxStep ?? 0}`;
    const value = Math.round(Number(this.progressValue ?? 0));
    return `${value}${this.unitOf(value)}`;
  }

  private levelOf(value: number): 'danger' | 'warning' | 'success' {
    // Reversing mirrors the scale, so 10 counts as 90 and becomes "success". The limits belong to
    // the upper level: 20 is already "warning" and 80 already "success".
    const level = this.percentProgressColorSchemeDirection === 'reverse' ? 100 - value : value;
    return level < 20 ? 'danger' : level < 80 ? 'warning' : 'success';
  }

  /**
   * A line simply gets a new end point. A curve gets one dash as long as itself, pushed back by
   * the part still missing: with length 200 and value 75 the offset is 50, and 150 stays visible.
   */
  private fill(value: number): void {
    if (this.isLine) return this.bar?.setAttribute('x2', `${value}%`);
    const length = this.bar?.getTotalLength() ?? 0;
    this.bar?.setAttribute('stroke-dasharray', String(Math.round(length)));
    this.bar?.setAttribute('stroke-dashoffset', String(Math.round(length * (1 - value / 100))));
  }

  private showValue(value: number, progress: number): void {
    const element = this.valueElement;
    if (this.hideProgressValue || !element) return;
    const hasValue = !isEmptyValue(this.progressValue);
    // Steps come before the check for a missing value, because step mode works without
    // progressValue.
    if (this.isStepMode) return element.replaceChildren(`${this.currentStep ?? 0}/${this.maxStep ?? 0}`);
    if (!hasValue && this.allowNonAvailableValue) return element.replaceChildren('-');
    // Points show the value itself and not its share: 14 of 20 ends at 14, though the bar stands
    // at 70. On the way this number counts up from zero, wherever the bar began.
    const shown = this.isPointsMode && hasValue ? Math.round(Number(this.progressValue) * progress) : value;
    if (this.percentValueColorScheme && hasValue) {
      // HTML text is coloured by color, text in the drawing by fill. The level follows the number
      // as it moves, so this colour can change during a run.
      element.style.setProperty(this.isLine ? 'color' : 'fill', this.getPercentBasedProgressValueColor(percent(value)));
    }
    // Number and unit are replaced together, as the translated unit can depend on the number.
    element.replaceChildren(String(shown), this.getProgressUnit(shown));
  }

  /**
   * Puts the extra texts in one row with a line whose number is aligned to the middle.
   */
  protected override hostClasses() {
    return { 'top-content': this.isLine && this.verticalAlign === 'middle' };
  }

  /**
   * Screen readers get the target at once, not the moving number. The drawing is hidden from them,
   * and the wrapper carries role, value and label.
   */
  protected override render() {
    const hasValue = !this.hideProgressValue;
    const place = this.isLine && hasValue ? `y-${this.verticalAlign} x-${this.horizontalAlign}` : '';
    const extras = this.isLine && this.hasExtraValues ? this.renderExtraContent() : nothing;
    return html`
      ${this.progressExtras?.textBeforeLine ? extras : nothing}
      <div
        class="progress-wrapper ${hasValue ? '' : 'no-value'} ${place}"
        role="progressbar"
        aria-valuenow=${Math.round(percent(this.getProgressValue()))}
        aria-valuetext=${this.spokenValue}
        aria-label=${this.ariaLabel ?? translateKey('PROGRESS')}
      >
        ${this.renderProgressBar()} ${this.isLine && hasValue ? this.renderProgressValues() : nothing}
      </div>
      ${this.progressExtras?.textBeforeLine ? nothing : extras}
    `;
  }

  /**
   * The trail comes before the bar because later elements are painted over earlier ones. The
   * number moves up when extra texts stand below it: from 52.5% to 45% in a circle, from 65% to
   * 55% in a half circle.
   */
  private renderProgressBar() {
    const trail = `stroke:${colorValue(this.trailBarCustomColor)}`;
    const y = this.isCircle ? (this.hasExtraValues ? '45%' : '52.5%') : this.hasExtraValues ? '55%' : '65%';
    return html`
      <svg class=${this.shape} aria-hidden="true">
        ${
          this.isLine
            ? svg`
                <line x1="0%" y1="50%" x2="100%" y2="50%" style=${trail} class=${this.hideTrailBar ? 'hidden' : ''}></line>
                <line class="progress ${this.hideProgressBar ? 'hidden' : ''}" x1="0%" y1="50%" x2="0%" y2="50%"></line>`
            : svg`
                <path style=${trail} class=${this.hideTrailBar ? 'hidden' : ''}></path>
                <path class="progress ${this.hideProgressBar ? 'hidden' : ''}"></path>
                ${this.hideProgressValue ? nothing : svg`<text id="primaryValue" x="50%" y=${y} style=${this.valueStyle()}></text>`}
                ${this.hasExtraValues ? svg`<text x="50%" y=${this.isCircle ? '70%' : '90%'}>${this.renderExtraInnerContent()}</text>` : nothing}`
        }
      </svg>
    `;
  }

  private renderProgressValues() {
    return html`
      <span id="primaryValue" style=${this.valueStyle()}></span>
    `;
  }

  private renderExtraContent() {
    return html`
      <span class="extras">${this.renderExtraInnerContent()}</span>
    `;
  }

  /**
   * Serves both places: spans beside a line, and tspans inside the drawing, which need the svg
   * template to get the right namespace. Both color and fill are set, so one style works for
   * either.
   */
  private renderExtraInnerContent() {
    const { extraValues = [], extraFontColors = [], extraFontSizes = [], extraClasses = [] } = this.progressExtras ?? {};
    return extraValues.map((value, index) => {
      const color = extraFontColors[index] ?? 'dark-to-light';
      const classes = `${color} ${extraClasses[index] ?? ''}`;
      const style = `font-size:${colorValue(extraFontSizes[index] ?? 'font-size-14')};color:${colorValue(color)};fill:${colorValue(color)}`;
      // Every text after the first brings its own leading space, since nothing else separates
      // them.
      const text = `${index ? ' ' : ''}${value}`;
      return this.isLine
        ? html`
            <span id="pExtras-${index}" class=${classes} style=${style}>${text}</span>
          `
        : svg`<tspan id="pExtras-${index}" class=${classes} style=${style}>${text}</tspan>`;
    });
  }

  /**
   * Sets the colour as color and as fill, because the number is HTML beside a line and SVG text in
   * the round shapes.
   */
  private valueStyle(): string {
    const color = legible(colorValue(this.progressValueColor) ?? 'currentcolor');
    return `font-weight:${colorValue(this.progressValueFontWeight)};font-size:${colorValue(this.progressValueFontSize)};color:${color};fill:${color}`;
  }
}
