/**
 * The base of the filters for texts, numbers and dates. The user chooses one of several operators, and what to compare with.
 * The filter reports its value when its box closes, if it has changed.
 */
import { type TemplateResult, html, nothing } from 'lit';
import { property, query } from 'lit/decorators.js';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import '@design-system/foundation/fields/zux-form-checkbox';
import '@design-system/foundation/fields/zux-form-input';
import type { ZuxField } from '@design-system/foundation/fields/zux-field';
import { labelled } from '@helpers/format';
import { isDeepEqual } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/overlays/zux-form-filter';
import type { ZuxFormFilter } from '@design-system/widgets/overlays/zux-form-filter';
import '@design-system/widgets/zux-tag';
import { type FilterValue, filterCaption, operatorLabel } from './filter-captions';

/**
 * A choice passes through three stages. `take` puts it into `localValue`, which the options and
 * the caption are drawn from; `submit` copies it to `value` and raises `inputChanged`; `submitted`
 * keeps what was last set or reported, to tell whether there is anything new.
 */
export abstract class ZuxFilterField<Operator extends string> extends ZuxCompositeField<FilterValue<Operator>> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      zux-form-filter {
        --dialog-width: max(17.5rem, 100%);
      }
      .option {
        display: grid;
        gap: var(--spacing-04);
        padding-block: var(--spacing-04);
      }
      .operand {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        padding-inline-start: var(--spacing-32);
      }
      .operand > * {
        flex: 1 1 0;
        width: 0;
        min-width: 0;
      }
      .operand > span {
        flex: none;
        width: auto;
      }
      .operand.wide {
        padding: 0;
      }
    `,
  ];

  @property() icon?: string;
  @property() placeholder = '';
  /** Show the placeholder before the value, as nothing else names the field. */
  @property({ type: Boolean }) hideLabel = false;
  @property({ reflect: true }) size: 'small' | 'medium' | 'large' = 'medium';
  @property() color?: string;
  @property({ type: Boolean }) expanded = false;
  @property({ attribute: false }) animated = true;
  @query('zux-form-filter') private box?: ZuxFormFilter | null;

  /** What was entered for each operator, so that it is still there when the user returns to an operator. */
  private readonly operands = new Map<Operator, unknown>();
  /**
   * The filter that the outside already knows, either because it was set from there or because it
   * was reported. `submit` stays silent while the choice equals it.
   */
  private submitted?: FilterValue<Operator> | null;

  /**
   * Subclasses list their operators here in the order in which the options appear. What they draw
   * in `renderOperand` must have its inputs as direct children of an element with the class
   * `operand`, since `submit` and `choose` look for them there.
   */
  protected abstract readonly operators: readonly Operator[];
  protected abstract renderOperand(operator: Operator, value: unknown): TemplateResult;

  /** What was chosen in a box that is still open counts, too. */
  override async finishInput(): Promise<void> {
    // This has to be awaited first: it collects what was typed last and sets `value`, so that the
    // base class finishes with the current filter.
    await this.submit();
    await super.finishInput();
  }

  /** Chooses the operator and sets what it compares with. */
  protected compareTo(operator: Operator, value: unknown): void {
    this.operands.set(operator, value);
    this.take({ operator, value });
  }

  /**
   * Without `change`, the entered value becomes the whole operand of the operator. Callers pass
   * `change` if it has to be converted first, or is only one part of the operand, such as one
   * bound of a pair.
   */
  protected renderInput(
    operator: Operator,
    type: 'text' | 'number',
    value: unknown,
    change?: (value: unknown) => unknown,
    min?: number,
  ) {
    return html`
      <zux-form-input
        type=${type}
        size="medium"
        aria-label=${operatorLabel(operator)}
        .clearable=${false}
        .hasIconPrefix=${false}
        .value=${(value as string | number | undefined) ?? null}
        .min=${min}
        @inputChanged=${({ detail }: CustomEvent) => (change ?? ((next) => this.compareTo(operator, next)))(detail)}
        @enterPressed=${this.close}
      ></zux-form-input>
    `;
  }

  /**
   * Records the initial value before the first rendering, so that its operand is remembered and
   * closing an untouched box reports nothing.
   */
  protected override componentWillLoad(): void | Promise<void> {
    this.onValueSet(this.value);
    return super.componentWillLoad();
  }

  /**
   * A value that is set from outside counts as already reported. Only the operand of its own
   * operator is replaced; those remembered for other operators stay, even if the new value is
   * null.
   */
  protected override onValueSet(value: unknown): void {
    super.onValueSet(value);
    this.submitted = this.value;
    if (this.value?.operator) this.operands.set(this.value.operator, this.value.value);
  }

  protected override renderReadonly() {
    return this.caption
      ? html`
          <zux-tag color="stable-light-to-light-10">${this.caption}</zux-tag>
        `
      : html``;
  }

  protected override renderEditable() {
    const { icon, placeholder, size, color, expanded, disabled } = this;
    return html`
      <zux-form-filter
        class="input-container"
        size=${size}
        color=${color ?? nothing}
        placeholder=${placeholder}
        .icon=${icon}
        .caption=${this.caption}
        ?expanded=${expanded}
        ?inert=${disabled}
        @clear=${this.forget}
        @finish=${this.submit}
      >
        ${this.operators.map((operator) => this.renderOption(operator))}
      </zux-form-filter>
    `;
  }

  /**
   * Turns undefined into null, so that "nothing chosen" has a single form when `submit` compares
   * it.
   */
  protected get chosen(): FilterValue<Operator> | null {
    return (this.localValue as FilterValue<Operator> | null | undefined) ?? null;
  }

  /**
   * Follows the current choice, not the reported one, so it changes while the box is still open.
   * It is empty for an incomplete condition, even if the placeholder would name the field.
   */
  private get caption(): string {
    const text = this.chosen ? filterCaption(this.chosen) : '';
    const isNamed = this.hideLabel && !!this.placeholder;
    return text && isNamed ? labelled(translateStoredText(translateKey(this.placeholder)), text) : text;
  }

  /**
   * The checkboxes exclude each other because there is only one `chosen`. What the checkbox
   * reports is ignored: a change on the chosen operator takes the choice back, and on another one
   * moves it there. So there is at most one operand at a time.
   */
  private renderOption(operator: Operator) {
    const isChosen = this.chosen?.operator === operator;
    return html`
      <div class="option">
        <zux-form-checkbox
          size="medium"
          .header=${operatorLabel(operator)}
          .value=${isChosen}
          .animated=${this.animated}
          @inputChanged=${() => this.choose(isChosen ? null : operator)}
        ></zux-form-checkbox>
        ${isChosen ? this.renderOperand(operator, this.chosen?.value) : nothing}
      </div>
    `;
  }

  /**
   * Switching keeps the operands: after "equal 5", choosing "greater than" and then "equal" again
   * brings back the 5. An operator used for the first time starts with an undefined value.
   */
  private choose(operator: Operator | null): void {
    this.take(operator && { operator, value: this.operands.get(operator) });
    // The operand of a newly chosen operator exists only after the next rendering. When the choice
    // was taken back there is none, and nothing is scrolled or focused.
    void this.updateComplete.then(() => {
      const operand = this.renderRoot.querySelector('.operand');
      operand?.scrollIntoView({ block: 'nearest' });
      void operand?.querySelector<ZuxField>('zux-form-input')?.setFocus();
    });
  }

  /**
   * Changes only what is shown. Listeners hear nothing of it until `submit` runs.
   */
  private take(filter: FilterValue<Operator> | null): void {
    this.localValue = filter;
    this.requestUpdate();
  }

  /**
   * Unlike taking back a choice, clearing also drops the remembered operands, so no operator gets
   * its old value back. The null is reported by the next `submit`.
   */
  private readonly forget = (event: Event): void => {
    event.stopPropagation();
    this.operands.clear();
    this.take(null);
  };

  /**
   * Submits by itself as well as closing the box. If the box also raises `finish`, the second call
   * finds nothing new to report.
   */
  private readonly close = (): void => {
    if (this.box) this.box.expanded = false;
    void this.submit();
  };

  private readonly submit = async (event?: Event): Promise<void> => {
    event?.stopPropagation();
    // Wait until the inputs have passed on what was typed last.
    await Promise.all(Array.from(this.renderRoot.querySelectorAll<ZuxField>('.operand > *'), (input) => input.finishInput?.()));
    // `chosen` must be read after the wait, as the inputs may just have changed it. From here on
    // nothing is awaited, so of two overlapping calls the first one stores the filter in
    // `submitted` and the second one returns here.
    if (isDeepEqual(this.chosen, this.submitted ?? null)) return;
    this.value = this.submitted = this.chosen;
    this.emit('inputChanged', this.chosen);
  };
}
