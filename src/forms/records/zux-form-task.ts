/** A field for tasks that result from an answer: what has to be done, by whom, and until when. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { type DateInput, formatDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { escapeMarkup } from '@helpers/markup';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/zux-avatar';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { FormPage } from '../engine/form-options';
import { countUnfinished } from '../rules/unfinished-entries';
import { addButton, askForEntry, confirmRemoval, entryMenu } from './edited-list';

/**
 * Each answer sits one level down, under value, which matches the suffix '.value' that the dialog
 * gets in edit().
 */
interface Entry<Value> {
  value?: Value | null;
}

/** The answers to the form of a task, by the names of its fields. */
export interface TaskRecord {
  text?: Entry<string>;
  user?: Entry<AvatarUser>;
  duedate?: Entry<DateInput>;
  /** True for done, false for not done, null for still open. */
  finished?: Entry<boolean>;
  hasphoto?: Entry<boolean>;
}

/** How a task is shown, depending on whether it is done, will not be done, or is open. */
export function getTaskStatusDisplay(finished?: Entry<boolean>): { style: string; icon: string; breakText: string } {
  const value = finished?.value;
  if (value === true) return { style: 'done', icon: 'tick', breakText: 'through' };
  // Compares strictly with false, so null and a missing entry both count as open: { value: null }
  // gives the circle and no line through the text.
  return value === false
    ? { style: 'refused', icon: 'cross', breakText: 'through' }
    : { style: 'open', icon: 'circle', breakText: '' };
}

/**
 * Question types for which the element draws its own button for adding. With another type, or with
 * none, a task is added through the taskClicked event.
 */
const OWN: (string | undefined)[] = [FormFieldType.todo, FormFieldType.task];

/**
 * Draws the tasks of localValue as rows and hands a new array to setValue for each change, instead
 * of changing the old one in place. Adding and editing share edit(), which opens a dialog made
 * from the pages that setSlides delivers.
 */
@customElement('zux-form-task')
export class ZuxFormTask extends ZuxField<TaskRecord[]> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      h3 {
        margin: 0 0 var(--spacing-04);
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-700);
        color: var(--ink-soft);
      }
      .row {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        padding: var(--spacing-04) 0;
        font-size: var(--font-size-14);
      }
      .border {
        border-bottom: var(--border-width-01) solid var(--line);
      }
      .description-container {
        flex: 1;
        display: flex;
        gap: var(--spacing-08);
        min-width: 0;
        overflow-wrap: anywhere;
      }
      .description-container zux-icon {
        margin-top: 0.125rem;
      }
      .done zux-icon {
        color: var(--success);
      }
      .refused zux-icon {
        color: var(--danger);
      }
      .through {
        text-decoration: line-through;
        color: var(--ink-soft);
      }
      .who {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        margin-inline-start: auto;
        color: var(--ink-soft);
      }
      .newtask {
        margin-top: var(--spacing-08);
      }
      .empty .newtask {
        margin-top: 0;
      }
    `,
  ];

  /** The type of the question that the tasks belong to. */
  @property() type?: string;
  @property({ type: Boolean }) isPdf = false;
  /**
   * Counts in the read-only view; the editable one shows its title whenever there are tasks.
   */
  @property({ type: Boolean }) hideTitle = false;
  private slidesTask?: FormPage[];
  /**
   * Resolves the promise on which edit() waits while slidesTask is still undefined.
   */
  private tellSlides?: () => void;
  /**
   * The root that got the listener, kept because getRootNode() may give another node once the
   * element has been removed.
   */
  private listened?: Node;

  /** Takes the form of a task from the application. */
  async setSlides(pages: FormPage[]): Promise<void> {
    this.slidesTask = pages;
    this.tellSlides?.();
  }

  private get tasks(): TaskRecord[] {
    // An unanswered question may have null or undefined here; the empty list lets the callers
    // spread, map and count without checks.
    return (this.localValue as TaskRecord[] | null | undefined) ?? [];
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // The button to add a task is in the heading of the question, outside this element.
    this.listened = this.getRootNode();
    this.listened.addEventListener('taskClicked', this.onTaskClicked);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Works because onTaskClicked is a field holding one arrow function, so this is the same
    // reference that was added.
    this.listened?.removeEventListener('taskClicked', this.onTaskClicked);
  }

  protected override componentDidLoad(): void {
    if (!this.isFixed) this.emit('fetchCustomData');
  }

  protected override renderReadonly() {
    const { tasks } = this;
    if (!tasks.length) return nothing;
    // The rows get no index, which renderRow takes as read-only. Passing on the index from map
    // would bring borders, icons and menus into this view.
    return html`
      <div class=${this.isPdf ? 'readonly pdf' : 'readonly'}>
        ${this.hideTitle ? nothing : this.renderTitle()} ${tasks.map((task) => this.renderRow(task))}
      </div>
    `;
  }

  protected override renderEditable() {
    const { tasks } = this;
    return html`
      <div class=${`outer-container ${tasks.length ? '' : 'empty'} ${this.isPdf ? 'pdf' : ''}`}>
        ${tasks.length ? this.renderTitle() : nothing} ${tasks.map((task, index) => this.renderRow(task, index))}
        ${OWN.includes(this.type) ? addButton(translateKey('ADDNEWACTION'), () => this.edit(), this.disabled) : nothing}
      </div>
    `;
  }

  private renderTitle() {
    return html`
      <h3>${translateKey('ACTIONS')}</h3>
    `;
  }

  private renderRow(task: TaskRecord, index?: number) {
    const { text, user, duedate, finished } = task;
    const { style, icon, breakText } = getTaskStatusDisplay(finished);
    // The index doubles as the switch for editing. The comparison with undefined matters, since
    // the first task has index 0.
    const isEditable = index !== undefined;
    // The style class on the container colours the icon, while breakText strikes out just the
    // words. In a history the person, the date and the menu are left out. The message about
    // unfinished entries says 1, because each row checks its own task alone.
    return html`
      <div class=${isEditable ? 'row border' : 'row'}>
        ${
          text?.value
            ? html`
                <div class=${`${style} description-container`}>
                  ${
                    isEditable
                      ? html`
                          <zux-icon name=${icon} size="small"></zux-icon>
                        `
                      : nothing
                  }
                  <span class=${`text ${breakText}`}>${translateStoredText(text.value)}</span>
                </div>
              `
            : nothing
        }
        ${
          this.isHistory
            ? nothing
            : html`
                <div class="who">
                  ${
                    user?.value
                      ? html`
                          <zux-avatar size="small" .user=${user.value}></zux-avatar>
                          ${this.isPdf ? userDisplayName(user.value) : nothing}
                        `
                      : nothing
                  }
                  ${duedate?.value ? formatDate(duedate.value, 'L') : nothing}
                  ${
                    isEditable && !this.disabled
                      ? entryMenu(
                          text?.value ?? '',
                          () => this.edit(index),
                          () => this.deleteTask(task),
                        )
                      : nothing
                  }
                </div>
              `
        }
      </div>
      ${
        isEditable && countUnfinished([task])
          ? html`
              <div class="invalid-message" role="alert">
                <zux-icon name="error" size="small"></zux-icon>
                ${translateKey('INVALIDFIELD', { n: 1 })}
              </div>
            `
          : nothing
      }
    `;
  }

  private readonly onTaskClicked = (event: Event): void => {
    const { detail } = event as CustomEvent<string>;
    // The listener sits on the root and may hear clicks meant for other questions. A field named
    // 'q_tasks' reacts to 'q' and to 'q_tasks', so both forms of the name open its dialog.
    if (!this.isFixed && !this.disabled && (detail === this.name || `${detail}_tasks` === this.name)) void this.edit();
  };

  /** Edits a task, or adds a new one if there is no index. */
  private async edit(index?: number): Promise<void> {
    // A click may come before the application has sent the pages; the dialog then opens once
    // setSlides is called.
    if (!this.slidesTask) await new Promise<void>((resolve) => (this.tellSlides = resolve));
    const task = await this.askInDialog(() =>
      askForEntry({
        header: translateKey('ADDNEWACTION'),
        slides: this.slidesTask ?? [],
        data: index === undefined ? { hasphoto: { value: true } } : (this.tasks[index] ?? {}),
        suffix: '.value',
      }),
    );
    if (!task) return;
    // Reads the list after the dialog, as it may have changed while that was open. With [a, b],
    // index 1 gives [a, task], and no index gives [a, b, task].
    const { tasks } = this;
    await this.setValue(index === undefined ? [...tasks, task] : tasks.with(index, task));
  }

  private async deleteTask(task: TaskRecord): Promise<void> {
    const text = task.text?.value ? ` ${escapeMarkup(translateStoredText(task.text.value))}` : '';
    if (!(await confirmRemoval(`${translateKey('DELETETODOTASKCONFIRM')} "${text}"`))) return;
    // Compares by identity, not by position, so a list that changed during the confirmation does
    // not lose a different task, and two tasks with the same text stay apart.
    await this.setValue(this.tasks.filter((other) => other !== task));
  }
}
