/** The steps of a form: a circle for each page shows whether it is done, wrong, or the current one. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { type FormStep, classesOfStep, iconOfStep, isPartlyDone } from './form-steps';
import { progressIndicatorStyles } from './zux-form-progress-indicator.styles';

/**
 * The text keys read out after a step's name, looked up by the state class of its circle. A state
 * without an entry adds nothing, so the label is then the name alone.
 */
const SPOKEN: Record<string, string> = { locked: 'STEPLOCKED', completed: 'STEPDONE', invalid: 'STEPWRONG' };

@customElement('zux-form-progress-indicator')
export class ZuxFormProgressIndicator extends ZuxElement {
  static override styles = [baseStyles, progressIndicatorStyles];

  @property({ attribute: false }) steps: readonly FormStep[] = [];
  /**
   * Counted from 0, while the names and numbers on screen count from 1.
   */
  @property({ type: Number }) currentStep?: number;
  /** For each step, whether its page is locked. */
  @property({ attribute: false }) lockIndex?: readonly boolean[] | null;
  @property() displayMode: 'number' | 'icon' = 'number';
  /** "small" puts the steps closer together. */
  @property({ reflect: true }) size: 'medium' | 'small' = 'medium';
  /** All steps are done; then the names of all of them are shown. */
  @property({ type: Boolean, reflect: true }) isCompleted = false;
  /** The current step is at the start of the row instead of in the middle. */
  @property({ type: Boolean, reflect: true }) alignLeft = false;
  @property({ type: Boolean }) forceMobile = false;
  @query('.scroller') private scroller?: HTMLElement;

  protected override hostClasses() {
    return { phone: this.forceMobile };
  }

  protected override render() {
    // Without a current step the index is -1, which finds nothing, and neither does an index past
    // the end; the name below the row is then left out.
    const current = this.steps[this.currentStep ?? -1];
    return html`
      <div class="scroller">
        <ol aria-label=${translateKey('FORMPAGES')} style="--steps:${this.steps.length}">
          ${this.steps.map((step, index) => this.renderStep(step, index))}
        </ol>
      </div>
      ${
        current && !this.isCompleted
          ? html`
              <div class="name"><p>${this.nameOf(current, (this.currentStep ?? 0) + 1)}</p></div>
            `
          : nothing
      }
    `;
  }

  private nameOf = ({ title }: FormStep, number: number): string => `${number}. ${translateStoredText(title ?? '')}`;

  /**
   * An index past the end counts as not done, unless the whole form is completed. The last step is
   * then marked as joined too, but the styles draw no line after the last item.
   */
  private isDone(index: number): boolean {
    return this.isCompleted || Boolean(this.steps[index]?.valid && !this.lockIndex?.[index]);
  }

  private renderStep(step: FormStep, index: number) {
    const isCurrent = index === this.currentStep && !this.isCompleted;
    // Completion overrides the step's own state, even a lock or a refusal.
    const state = this.isCompleted ? 'completed' : classesOfStep(step, Boolean(this.lockIndex?.[index]));
    const name = this.nameOf(step, index + 1);
    // The line to the next step is coloured only if both of its ends are done. With steps 0 to 4
    // done and 5 refused, the lines after 0 to 3 are coloured and the one after 4 is not.
    const isJoined = this.isDone(index) && this.isDone(index + 1);
    return html`
      <li class=${isJoined ? 'joined' : ''}>
        ${
          this.isCompleted
            ? html`
                <span class="title">${translateStoredText(step.title ?? '')}</span>
              `
            : nothing
        }
        <button
          class=${isCurrent ? 'current' : ''}
          aria-current=${isCurrent ? 'step' : nothing}
          aria-label=${SPOKEN[state] ? `${name}, ${translateKey(SPOKEN[state])}` : name}
          title=${name}
          @click=${() => this.select(index)}
        >
          <span class=${`circle ${state}`}>${this.renderSign(step, index, isCurrent)}</span>
        </button>
      </li>
    `;
  }

  private renderSign(step: FormStep, index: number, isCurrent: boolean) {
    const isLocked = Boolean(this.lockIndex?.[index]);
    // A partly done step shows a level instead of a sign: at 40 percent, the lower 40 percent of
    // the circle is filled.
    if (this.displayMode === 'icon' && !this.isCompleted && isPartlyDone(step, isLocked)) {
      return html`
        <span class="fill" style=${`height:${step.validityPercentage}%`}></span>
      `;
    }
    const icon = this.isCompleted
      ? 'check'
      : this.displayMode === 'icon'
        ? iconOfStep(step, isLocked)
        : this.numberIcon(index, isCurrent);
    // The number stands in wherever no icon was chosen, in either display mode.
    return icon
      ? html`
          <zux-icon name=${icon} size="extra-small"></zux-icon>
        `
      : index + 1;
  }

  /**
   * A lock comes before everything else. The current step keeps its number even when it is done,
   * so the tick appears only once another step is current.
   */
  private numberIcon(index: number, isCurrent: boolean): string | undefined {
    if (this.lockIndex?.[index]) return 'lock';
    return this.isDone(index) && !isCurrent ? 'tick' : undefined;
  }

  /**
   * Only reports the choice; currentStep changes when the owner sets it. A click on the current
   * step would change no property and so cause no update, which is why the row is centred here
   * directly.
   */
  private select(index: number): void {
    this.emit('stepSelected', index);
    if (index === this.currentStep) this.center(true);
  }

  protected override updated(changed: PropertyValues<this>): void {
    super.updated(changed);
    // Runs after rendering, because the circle marked as current must already be in place. The old
    // value decides the movement: from step 2 to 3 the row glides, but on first display, or when
    // only the steps were replaced, there is no old value and it jumps.
    if (changed.has('currentStep') || changed.has('steps')) this.center(changed.get('currentStep') !== undefined);
  }

  /** Scrolls the current step into the middle of the row. */
  private center(isSmooth: boolean): void {
    const step = this.scroller?.querySelector('.current');
    if (!this.scroller || !step) return;
    const [area, place] = [this.scroller, step].map((element) => element.getBoundingClientRect());
    if (!area || !place) return;
    // The distance is relative to the present scroll position. With a row 400 wide at 0 and a step
    // 44 wide at 500, it is 500 + 22 - 0 - 200 = 322; with alignLeft it is 500.
    const left = this.alignLeft ? place.left - area.left : place.left + place.width / 2 - area.left - area.width / 2;
    this.scroller.scrollBy({ left, behavior: isSmooth && !animationsDisabled() ? 'smooth' : 'instant' });
  }
}
