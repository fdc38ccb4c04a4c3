/**
 * A condition in the form creator, shown as a sentence. When opened, it becomes a small form, with what the condition can
 * show below. In a dialog only the form is shown.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import type { ButtonConfig } from '@helpers/actions';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { FormCondition, FormField } from '@models/form-definition/definition';
import { comparedValue } from '@models/form-definition/condition-menus';
import '../engine/zux-form-dynamic';
import type { FormData } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { categoryBadge, categoryBadgeStyles } from '@design-system/widgets/category-badge';
import { faultSign } from './sign';
import { type ConditionAnswers, answersOf, conditionFields, isCompleteCondition, withAnswers } from './condition-form';

/**
 * Faces for the answers to a question of type `feedback`. The keys are strings, so an answer is
 * converted before it is looked up.
 */
const FACES: Record<string, string> = { 1: '😕', 2: '🤔', 3: '😀' };

/** The values with which a condition compares, as a text such as “Partly” “No”. */
export function comparedText({ field, values, value, tags, group }: FormCondition): string {
  // A condition may hold one question or a list of them; the first decides how the values are
  // written.
  const [tested] = [field].flat();
  // Uses the first of the four properties that isn't null or undefined, so an empty list in
  // `values` still wins over `value`. Flattening lets a single value and a list take the same
  // path, and empty entries are dropped. For a `feedback` question 3 becomes 😀, while an entry
  // without a face is quoted like other values.
  return [values ?? value ?? tags ?? group]
    .flat()
    .filter((entry) => !isEmptyValue(entry))
    .map((entry) => (tested?.type === 'feedback' ? FACES[String(entry)] : undefined) ?? `“${comparedValue(entry, tested)}”`)
    .join(' ');
}

/**
 * @fires conditionChanged `{condition}`
 * @fires newConditionalFieldClicked `{condition}`
 * @fires deleteCondition `{conditionId}`
 */
@customElement('zux-form-creator-condition-block')
export class ZuxFormCreatorConditionBlockComponent extends ZuxElement {
  /**
   * `all: unset` also takes away the button's focus outline, which is why
   * `.sentence:focus-visible` draws one. The `min-width: 0` lets the sentence shrink, so that long
   * words end in an ellipsis instead of widening the header.
   */
  static override styles = [
    baseStyles,
    iconButtonStyles,
    categoryBadgeStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
        font-size: var(--font-size-14);
      }
      header {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: 2.25rem;
        padding-inline: var(--spacing-08) var(--spacing-16);
      }
      .sentence {
        all: unset;
        flex: 1;
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-width: 0;
        cursor: pointer;
      }
      .sentence:focus-visible {
        outline: 2px solid var(--accent);
      }
      .words {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
        color: var(--ink-soft);
      }
      b {
        color: var(--ink);
      }
      .body {
        padding: var(--spacing-08) var(--spacing-16) var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      :host([isDialog]) .body {
        box-shadow: none;
      }
      .targets {
        display: flex;
        flex-wrap: wrap;
        align-items: center;
        gap: var(--spacing-08);
        margin-top: var(--spacing-08);
      }
    `,
  ];

  /**
   * Set from outside, but `onAnswered` also replaces it with the changed condition before it tells
   * anybody.
   */
  @property({ attribute: false }) condition!: FormCondition;
  /** The question whose answer is tested, in its present state. */
  @property({ attribute: false }) tested?: FormField;
  /** The page and number of that question. */
  @property() position = '';
  /** The questions and pages that the condition can show. Asked for when the menu opens. */
  @property({ attribute: false }) fieldMenu?: () => ButtonConfig[];
  /**
   * Like `fieldMenu`, a function and not a list, so the entries are made at the moment of the
   * click.
   */
  @property({ attribute: false }) pageMenu?: () => ButtonConfig[];
  /**
   * Each change of this property sets `isExpanded` again, over whatever the user had toggled.
   */
  @property({ type: Boolean }) expandOnLoad = false;
  /**
   * Reflected as an attribute because the style rule for `:host([isDialog])` depends on it.
   */
  @property({ type: Boolean, reflect: true }) isDialog = false;
  @state() private isExpanded = false;
  /**
   * Together with `pages` this is what the inner form is given. Neither is reactive: `willUpdate`
   * assigns them just before the render that uses them.
   */
  private answers: FormData = {};
  private pages: { items: FormField[] }[] = [];
  /**
   * The shape for which `answers` and `pages` were last made, as JSON.
   */
  private shown = '';

  /**
   * Passes the request on to the inner form and waits for it. While the block is collapsed there
   * is no such form, and the promise simply resolves.
   */
  async finishInputs(): Promise<void> {
    await this.renderRoot.querySelector<ZuxFormDynamic>('zux-form-dynamic')?.finishInputs();
  }

  /**
   * Has no visible effect in a dialog, where the form is drawn whatever `isExpanded` says.
   */
  forceCollapse(): void {
    this.isExpanded = false;
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('expandOnLoad')) this.isExpanded = this.expandOnLoad;
    const { condition, tested } = this;
    const fields = conditionFields(condition, tested);
    // The form is only drawn anew when its fields or the operator change, so that it keeps the focus while somebody types.
    const shape = JSON.stringify([condition._id, condition.operator, fields]);
    // Leaving here keeps `answers` and `pages` the same objects, so Lit sees no change in those
    // bindings. When just the compared value changes and `conditionFields` gives the same fields,
    // the shape is equal and the form is left alone. Another `_id`, operator or list of fields
    // passes this point.
    if (shape === this.shown) return;
    this.shown = shape;
    // Spread into a new object, so that the form gets one of its own and sees a changed reference.
    this.answers = { ...answersOf(condition) };
    this.pages = [{ items: fields }];
  }

  /**
   * A dialog gets the bare form. Otherwise there is a header whose sentence names the operator and
   * values while collapsed; once open, the form shows those and the sentence leaves them out. The
   * sign for an incomplete condition appears in both states.
   */
  protected override render() {
    if (this.isDialog) return this.renderForm();
    const { condition, tested, isExpanded } = this;
    const { conditionId } = { conditionId: condition._id };
    const remove: ButtonConfig = {
      text: translateKey('DELETE'),
      icon: 'delete',
      handler: () => this.emit('deleteCondition', { conditionId }),
    };
    // Shared by the sentence and the arrow button. It works from the state of this render, and
    // each new render makes a new function.
    const toggle = () => (this.isExpanded = !isExpanded);
    return html`
      <header>
        <zux-icon name="condition" size="small"></zux-icon>
        <button type="button" class="sentence" aria-expanded=${isExpanded} @click=${toggle}>
          <b>${translateKey('FIELDIF')}</b>
          ${categoryBadge(tested?.icon, tested?.category, this.position)}
          ${
            isExpanded
              ? nothing
              : html`
                  <span class="words">
                    ${translateKey((condition.operator ?? '').toUpperCase())}:
                    <b>${comparedText(condition)}</b>
                  </span>
                `
          }
        </button>
        ${isCompleteCondition(condition) ? nothing : faultSign('CONDITIONINCOMPLETE')}
        ${iconButton({
          icon: 'more',
          label: translateKey('MORE'),
          action: ({ currentTarget }) => void openActionSheet([remove], '', {}, currentTarget as Element, null, 'below'),
        })}
        ${iconButton({
          icon: isExpanded ? 'arrow-up' : 'arrow-down',
          label: translateKey('CONDITION'),
          pressed: isExpanded,
          skipped: true,
          action: toggle,
        })}
      </header>
      ${isExpanded ? this.renderForm() : nothing}
    `;
  }

  /**
   * Used by the dialog and by the opened block. Only `dataChanged` is acted on; `fieldChanged` is
   * stopped so that it doesn't reach the elements around this block. The buttons for what the
   * condition shows are left out in a dialog and for conditions of a type other than `field`.
   */
  private renderForm() {
    return html`
      <div class="body">
        <zux-form-dynamic
          .slides=${this.pages}
          .data=${this.answers}
          .showRecap=${false}
          .scrollable=${false}
          .formInputSize=${'medium'}
          .hideOptional=${true}
          .formType=${'form-creator-block'}
          @dataChanged=${this.onAnswered}
          @fieldChanged=${stop}
        ></zux-form-dynamic>
        ${this.isDialog || this.condition.type !== 'field' ? nothing : this.renderTargets()}
      </div>
    `;
  }

  private renderTargets() {
    // The entries are asked for on the click, so that the menu matches the form at that moment. A
    // menu that wasn't provided opens with an empty list.
    const button = (text: string, entries?: () => ButtonConfig[]) => html`
      <zux-button
        size="small"
        fill="outline"
        aria-haspopup="menu"
        @click=${({ currentTarget }: Event) => void openActionSheet(entries?.() ?? [], '', {}, currentTarget as Element, null, 'below')}
      >
        ${translateKey(text)}
        <zux-icon slot="end" name="arrow-down" size="extra-small"></zux-icon>
      </zux-button>
    `;
    // Reads `this.condition` on the click, and so passes on the latest answers.
    const add = (): unknown => this.emit('newConditionalFieldClicked', { condition: this.condition });
    return html`
      <div class="targets">
        <span>${translateKey('SHOWBLOCK')}</span>
        ${button('EXISTINGPAGE', this.pageMenu)} ${button('EXISTINGBLOCK', this.fieldMenu)}
        <zux-button size="small" color="app-color" @click=${add}>${translateKey('NEWBLOCK')}</zux-button>
      </div>
    `;
  }

  /**
   * Merges the form's answers into the condition and announces the result. It is an arrow function
   * in a field so that `this` holds when the form calls it and the binding stays the same between
   * renders.
   */
  private readonly onAnswered = (event: CustomEvent<ConditionAnswers>): void => {
    event.stopPropagation();
    const { condition, tested } = this;
    const changed = withAnswers(condition, event.detail, tested);
    // Answers that lead to the same condition end here, without an event.
    if (JSON.stringify(changed) === JSON.stringify(condition)) return;
    // Kept here as well as sent, so that the next answer builds on this one even if the parent
    // hasn't handed the changed condition back yet.
    this.condition = changed;
    this.emit('conditionChanged', { condition: changed });
  };
}

/**
 * Declared after the class that uses it. That works because it is first read during a render, when
 * the whole module has been evaluated.
 */
const stop = (event: Event): void => event.stopPropagation();
