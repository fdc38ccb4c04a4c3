/**
 * A field for actions that are passed on from one visit of a store to the next. The actions of the last visit are reviewed,
 * and new ones are written down.
 */
import { html, nothing } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import '@design-system/foundation/fields/zux-form-input';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * The names are stored in the answer and also serve as CSS classes of the pressed buttons, so a
 * new name needs a style as well.
 */
type Review = 'validated' | 'rejected' | 'repeated';
export interface PreviousTask {
  /**
   * Also the link to the current actions: there is no id, so a repeated action is found there by
   * its exact text.
   */
  text: string;
  status?: Review;
}
export interface ChecklistValue {
  /** The actions that were written down at this visit. */
  currentTasks?: string[];
  /**
   * The actions under review. An action without a status has not been marked yet.
   */
  previousTasks?: PreviousTask[];
}

/**
 * The order is that of the buttons in a row.
 */
const REVIEWS: { status: Review; icon: string; label: string }[] = [
  { status: 'validated', icon: 'check', label: 'TASKDONE' },
  { status: 'rejected', icon: 'cross', label: 'TASKNOTDONE' },
  { status: 'repeated', icon: 'repeat', label: 'TASKAGAIN' },
];

/**
 * The answer lives in localValue, and review, drop and add each build new lists from it and pass
 * both or one of them to change. A mark 'repeated' and the copy of the action among the current
 * ones are kept in step from both sides: review adds or removes the copy, and drop clears the
 * mark.
 */
@customElement('zux-form-checklist')
export class ZuxFormChecklist extends ZuxCompositeField<ChecklistValue> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    css`
      .input-container {
        display: block;
        padding: var(--spacing-08) var(--spacing-16);
      }
      h3 {
        margin: var(--spacing-08) 0 var(--spacing-04);
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      .row {
        display: flex;
        align-items: center;
        gap: var(--spacing-16);
        min-height: 2.5rem;
        font-size: var(--font-size-14);
      }
      :host(:not(.readonly)) .row {
        border-bottom: var(--border-width-01) solid var(--line);
      }
      :host(.history) .row {
        min-height: 0;
      }
      .row > span {
        flex: 1;
        min-width: 0;
        overflow-wrap: anywhere;
      }
      .dimmed {
        opacity: 0.3;
      }
      .validated {
        color: var(--success);
      }
      .rejected {
        color: var(--danger);
      }
      .repeated {
        color: ${legible('var(--app-color)')};
      }
      zux-form-input {
        margin: var(--spacing-08) 0;
      }
    `,
  ];

  /**
   * What is typed but not yet added. It is no part of the answer until add has run.
   */
  @state() private text = '';

  /**
   * The answer with empty lists for what is missing, so a null value can be read like any other.
   */
  private get answer(): Required<ChecklistValue> {
    return { currentTasks: [], previousTasks: [], ...(this.localValue as ChecklistValue | null) };
  }

  /**
   * The typed text has to be in the answer before the base class finishes, or an action typed
   * without Enter would be left out.
   */
  override async finishInput(): Promise<void> {
    await this.add();
    await super.finishInput();
  }

  /**
   * The styles above depend on these classes: lines between rows are drawn unless the field is
   * readonly, and rows lose their minimum height in a history.
   */
  protected override hostClasses() {
    return { readonly: this.isFixed, history: this.isHistory };
  }

  protected override renderReadonly() {
    return this.renderLists();
  }

  protected override renderEditable() {
    return inputGroup(
      this,
      html`
        ${this.renderLists()}
        <zux-form-input
          size="medium"
          placeholder="WRITEANACTION"
          aria-label=${translateKey('WRITEANACTION')}
          .hasIconPrefix=${false}
          .value=${this.text}
          forceValueUpdate
          ?disabled=${this.disabled}
          @inputChanged=${({ detail }: CustomEvent<string | null>) => (this.text = detail ?? '')}
          @enterPressed=${this.add}
          @inputBlurred=${this.add}
        ></zux-form-input>
      `,
    );
  }

  /**
   * Serves both views. The heading of the next actions also appears above an empty list while the
   * field can be edited, because the input follows below it.
   */
  private renderLists() {
    const { currentTasks, previousTasks } = this.answer;
    return html`
      ${previousTasks.length ? this.renderTitle('PREVIOUSACTIONS') : nothing}
      ${previousTasks.map((task, index) => this.renderPrevious(task, index))}
      ${currentTasks.length || !this.isFixed ? this.renderTitle('NEXTACTIONS') : nothing}
      ${currentTasks.map(
        (text, index) => html`
          <div class="row">
            <span>${translateStoredText(text)}</span>
            ${
              this.isFixed
                ? nothing
                : iconButton({
                    icon: 'delete',
                    label: `${translateKey('REMOVE')} ${text}`,
                    disabled: this.disabled,
                    action: () => this.drop(text, index),
                  })
            }
          </div>
        `,
      )}
    `;
  }

  private renderTitle(key: string) {
    return html`
      <h3>${translateKey(key)}</h3>
    `;
  }

  /**
   * Pressing the mark that is set passes undefined and so takes it off. Marks that are not set are
   * dimmed, except 'repeated', which keeps its normal look.
   */
  private renderPrevious(task: PreviousTask, index: number) {
    return html`
      <div class="row">
        <span>${translateStoredText(task.text)}</span>
        ${REVIEWS.map(({ status, icon, label }) => {
          const isIt = task.status === status;
          return iconButton({
            icon,
            label: translateKey(label),
            pressed: isIt,
            disabled: this.disabled || this.isFixed,
            cssClass: isIt ? status : status === 'repeated' ? '' : 'dimmed',
            action: () => this.review(index, isIt ? undefined : status),
          });
        })}
      </div>
    `;
  }

  /**
   * Marks an action of the last visit. If it has to be done again, it is also an action of this visit for as long as it has
   * this mark.
   */
  private review(index: number, status: Review | undefined): void {
    const { currentTasks, previousTasks } = this.answer;
    const task = previousTasks[index];
    if (!task) return;
    // The copy made by an earlier 'repeated' goes first, whatever the new mark is. With ['Count',
    // 'Paint the door'], changing 'Paint the door' from repeated to rejected leaves ['Count']. If
    // the user has already removed the copy, indexOf gives -1 and the list stays as it is.
    const others = task.status === 'repeated' ? without(currentTasks, currentTasks.indexOf(task.text)) : currentTasks;
    const next = status === 'repeated' ? [...others, task.text] : others;
    // Both lists go into a single change, so no answer is reported in which the mark and the copy
    // disagree.
    void this.change({ previousTasks: previousTasks.with(index, { ...task, status }), currentTasks: next });
  }

  /**
   * Removes a current action by its index, so of two equal texts the clicked one goes. The mark
   * 'repeated' is cleared when no equal text remains: with ['Count', 'Count'] the first index is 0
   * and the last is 1, so the mark stays.
   */
  private drop(text: string, index: number): void {
    const { currentTasks, previousTasks } = this.answer;
    const isLast = currentTasks.indexOf(text) === currentTasks.lastIndexOf(text);
    const unmarked = previousTasks.map((task) =>
      isLast && task.status === 'repeated' && task.text === text ? { ...task, status: undefined } : task,
    );
    void this.change({ currentTasks: without(currentTasks, index), previousTasks: unmarked });
  }

  /** Adds the typed action, also when the user goes on without pressing Enter. */
  private readonly add = async (): Promise<void> => {
    const input = this.renderRoot.querySelector<ZuxFormInput>('zux-form-input');
    // The input may still hold back its latest text, so this.text is read after it has finished.
    await input?.finishInput();
    const text = this.text.trim();
    if (!text) return;
    // Text is emptied before the answer changes, with no await since it was read. Enter and the
    // blur that follows may both call this method, and the second call then finds nothing to add.
    input?.clear();
    this.text = '';
    await this.change({ currentTasks: [...this.answer.currentTasks, text] });
  };
}

/**
 * The check for a negative index matters, as toSpliced counts -1 from the end and would remove the
 * last item.
 */
const without = <Item>(list: Item[], index: number): Item[] => (index < 0 ? list : list.toSpliced(index, 1));
