/** Filters a list by a number: equal, greater, less, or between two numbers. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { NumberFilterOperator } from '@helpers/filter-operators';
import '@design-system/widgets/audio/zux-slider';
import { ZuxFilterField } from './filter-field';

@customElement('zux-form-filter-number')
export class ZuxFormFilterNumberComponent extends ZuxFilterField<NumberFilterOperator> {
  /** The filter also accepts a placeholder instead of a number. */
  @property({ type: Boolean }) takesText = false;
  /**
   * Affects only "between"; the other operators keep their input.
   */
  @property({ type: Boolean }) showSlider = false;
  /**
   * The ends of the slider, which also stand in for missing bounds: with 0 and 100, an operand of
   * [undefined, 40] is drawn from 0 to 40. Nothing is stored until the slider reports a change.
   */
  @property({ type: Number }) minValueSlider = 0;
  @property({ type: Number }) maxValueSlider = 100;

  protected readonly operators = Object.values(NumberFilterOperator);

  protected renderOperand(operator: NumberFilterOperator, value: unknown) {
    if (operator !== NumberFilterOperator.between) {
      return html`
        <div class="operand">${this.renderInput(operator, this.takesText ? 'text' : 'number', value)}</div>
      `;
    }
    // There are two inputs even if nothing was entered yet. Their handlers read the pair anew from
    // `chosen` instead of using this one: `submit` may finish both inputs before the next
    // rendering, and the second would otherwise undo the first.
    const pair = pairOf(value);
    if (this.showSlider) return this.renderSlider(pair);
    return html`
      <div class="operand">
        ${pair.map((bound, index) =>
          this.renderInput(operator, 'number', bound, (next) =>
            this.compareTo(operator, pairOf(this.chosen?.value).with(index, next)),
          ),
        )}
      </div>
    `;
  }

  /**
   * The reported numbers are sorted so that the lower bound comes first: [100, 20] is stored as
   * [20, 100]. The comparison function is needed because a plain `sort` compares texts and would
   * put 100 before 20.
   */
  private renderSlider([low, high]: unknown[]) {
    const { minValueSlider, maxValueSlider } = this;
    return html`
      <div class="operand">
        <zux-slider
          orientation="horizontal"
          sliderType="range"
          .minValue=${minValueSlider}
          .maxValue=${maxValueSlider}
          .primaryValue=${(low as number | undefined) ?? minValueSlider}
          .secondaryValue=${(high as number | undefined) ?? maxValueSlider}
          @sliderTouchEnded=${({ detail }: CustomEvent<number[]>) =>
            this.compareTo(
              NumberFilterOperator.between,
              [...detail].sort((a, b) => a - b),
            )}
        ></zux-slider>
      </div>
    `;
  }
}

/** The two bounds of a range; a missing one leaves the range open. */
const pairOf = (value: unknown): unknown[] => (Array.isArray(value) ? [value[0], value[1]] : [undefined, undefined]);
