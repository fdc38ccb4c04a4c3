/** A field for a list of conditions on the answers of a form. Each asks for a question, an operator and a value. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { runInputValidation } from '@design-system/foundation/fields/form-input-helpers';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { newCondition, operandKindOf, testedFields } from '@models/form-definition/conditions';
import type { FormCondition, FormField } from '@models/form-definition/definition';
import { answersOf, conditionFields, isCompleteCondition, withAnswers } from './condition-form';

/**
 * What one line on the screen needs. Rows are kept apart from the field's value because a row can
 * exist before its condition is complete.
 */
interface Row {
  key: string;
  /**
   * Absent in a row that was just added, until its author picks a question.
   */
  condition?: FormCondition;
  /** Kept as the same object while the fields stay the same, so that the row's form keeps its focus. */
  pages: { items: FormField[] }[];
  /**
   * The answers the row's form starts with. `onAnswered` carries the same object over while
   * question and operator stay the same, so the form isn't handed new data during typing.
   */
  data: Record<string, unknown>;
}

@customElement('zux-form-conditions')
export class ZuxFormConditions extends ZuxCompositeField<FormCondition[]> {
  static override styles = [
    baseStyles,
    iconButtonStyles,
    fieldStyles,
    css`
      .condition {
        display: flex;
        align-items: flex-start;
        gap: var(--spacing-08);
        margin-bottom: var(--spacing-08);
      }
      zux-form-dynamic {
        flex: 1;
        min-width: 0;
      }
      .condition button {
        margin-top: var(--spacing-32);
      }
      footer {
        display: flex;
        justify-content: flex-end;
      }
    `,
  ];

  constructor() {
    super();
    // Loaded through the registry, because an import would make a circle: the form itself contains this field.
    void loadElement('zux-form-dynamic');
  }

  /** The questions whose answers can be tested. */
  @property({ attribute: false }) fields: readonly FormField[] = [];
  /**
   * Everything on the screen, unfinished rows included; `localValue` gets only the complete ones.
   */
  @state() private rows: Row[] = [];

  /**
   * Takes over a value that came from outside. After `keep` has stored the complete rows both
   * lists are equal, so the rows, and with them the unfinished ones, survive the update. A
   * differing value replaces them all.
   */
  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    const known = this.rows.flatMap(({ condition }) => (condition && isCompleteCondition(condition) ? [condition] : []));
    // A value of null or undefined counts as an empty list. Then a field that holds nothing but
    // unfinished rows compares `[]` with `[]` and keeps them.
    const given = (this.localValue as FormCondition[] | null | undefined) ?? [];
    // Incomplete rows are not part of the value, so only complete ones are compared with it.
    if (JSON.stringify(known) !== JSON.stringify(given)) this.rows = given.map((condition) => this.rowOf(condition));
  }

  /**
   * Builds the small form of a row: first the choice of the question, then the fields that belong
   * to the condition. Without a condition, or when its question is no longer among `fields`, only
   * the choice is there and it starts empty. For a question `{name: 'tidy', title: 'Tidy?'}` the
   * choice offers an entry with `_id` `tidy`, and `data.field` is `tidy` once it is tested.
   * Passing the old key keeps the row's identity when it is rebuilt.
   */
  private rowOf(condition?: FormCondition, key = generateUniqueId()): Row {
    // Questions for which `operandKindOf` yields nothing can't be chosen.
    const fields = this.fields.filter(operandKindOf);
    const tested = condition && this.testedBy(condition);
    const values = fields.map(({ name, title = '' }) => ({ _id: name, title: translateStoredText(title) }));
    const field = {
      name: 'field',
      title: 'FIELD',
      type: FormFieldType.autocomplete,
      values,
      idOnly: true,
      isLocal: true,
      clearable: false,
    };
    const items = [field, ...(condition && tested ? conditionFields(condition, tested) : [])];
    return { key, condition, pages: [{ items }], data: { field: tested?.name, ...(condition && answersOf(condition)) } };
  }

  /**
   * Looks the question up by name in `fields`, so that the row works with its present definition
   * and not with the copy inside the condition. Gives undefined if no question has that name.
   */
  private testedBy(condition: FormCondition): FormField | undefined {
    const [tested] = testedFields(condition);
    return this.fields.find(({ name }) => name === (tested as FormField | undefined)?.name);
  }

  /**
   * Deleting goes through `keep`, because it can change both the value and the validity. Adding
   * sets `rows` directly: a blank row has no condition yet, so it alters neither.
   */
  protected override renderEditable() {
    return html`
      <div class="outer-container">
        ${this.rows.map(
          (row) => html`
            <div class="condition">
              <zux-form-dynamic
                .slides=${row.pages}
                .data=${row.data}
                .showRecap=${false}
                .scrollable=${false}
                .hideOptional=${true}
                class="inline-row-narrow"
                @dataChanged=${(event: CustomEvent<Record<string, unknown>>) => this.onAnswered(event, row)}
              ></zux-form-dynamic>
              ${iconButton({ icon: 'delete', label: translateKey('DELETE'), action: () => this.keep(this.rows.filter((each) => each !== row)) })}
            </div>
          `,
        )}
        <footer>
          <zux-button fill="transparent" color="app-color" @click=${() => (this.rows = [...this.rows, this.rowOf()])}>
            <zux-icon slot="start" name="plus" size="small"></zux-icon>
            ${translateKey('ADDCONDITION')}
          </zux-button>
        </footer>
      </div>
    `;
  }

  protected override renderReadonly(): unknown {
    return nothing;
  }

  /**
   * Turns the answers of a row's form into a condition and hands the new list to `keep`. The event
   * is stopped here, so that a form around this field doesn't take the row's answers for its own.
   */
  private onAnswered(event: CustomEvent<Record<string, unknown>>, row: Row): void {
    event.stopPropagation();
    // `field` holds the name of the chosen question; the rest are answers about the condition
    // itself.
    const { field: name, ...answers } = event.detail;
    const tested = this.fields.find((field) => field.name === name);
    // Without a known question there is nothing to test, so the row stays as it is.
    if (!tested) return;
    const isOther = testedFields(row.condition ?? { type: '' })[0]?.name !== name;
    const before = row.condition;
    // Another question starts a new condition with null as its values, because the old operator
    // and value belonged to the previous question. With the same question the answers are merged
    // into the existing condition.
    const condition =
      !before || isOther ? { ...newCondition('field', tested), values: null } : withAnswers(before, answers, tested);
    // Only another question or operator calls for new form fields. Going from `in` to `equals`
    // rebuilds the row; going from `No` to `Yes` under the same operator replaces just its
    // condition.
    const hasOtherFields = isOther || condition.operator !== before?.operator;
    const changed = hasOtherFields ? this.rowOf(condition, row.key) : { ...row, condition };
    void this.keep(this.rows.map((each) => (each === row ? changed : each)));
  }

  /**
   * The one way by which changed conditions reach the value. The rows are set first, since
   * `willUpdate` and `unfinished` read them, and validation runs last, on the value that has been
   * stored.
   */
  private async keep(rows: Row[]): Promise<void> {
    this.rows = rows;
    const complete = rows.flatMap(({ condition }) => (condition && isCompleteCondition(condition) ? [condition] : []));
    // Deleting an unfinished row leaves the complete ones as they were, so nothing is stored, but
    // the validation below still runs and can clear the error.
    if (JSON.stringify(complete) !== JSON.stringify(this.localValue ?? [])) await this.setValue(complete);
    this.prepareValidation();
    // Fills in a validator only if `prepareValidation` left none; the one that reports unfinished
    // rows stays in place.
    this._validator ??= () => true;
    await runInputValidation(this, this.localValue, true);
  }

  /** A condition without a value is not stored. So the field is wrong until its author completes or deletes it. */
  private get unfinished(): number {
    // Rows without any condition don't count, so a newly added blank row is no error yet.
    return this.rows.filter(({ condition }) => condition && !isCompleteCondition(condition)).length;
  }

  protected override prepareValidation(): void {
    super.prepareValidation();
    // Set after the inherited preparation, so that it takes precedence over a validator made
    // there.
    if (this.unfinished) this._validator = () => false;
  }

  /**
   * One unfinished row gives the text `INVALIDFIELD`, three give `INVALIDFIELDS` with `n` as 3.
   * With none, the inherited text applies.
   */
  protected override invalidText(): string {
    const n = this.unfinished;
    return n ? translateKey(n > 1 ? 'INVALIDFIELDS' : 'INVALIDFIELD', { n }) : super.invalidText();
  }
}
