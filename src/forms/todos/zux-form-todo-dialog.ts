/** The dialog to write a whole to-do: what it is about, who has to do it, and its tasks. It closes with the to-do, or with null. */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import '@design-system/foundation/fields/zux-form-input';
import '@design-system/foundation/fields/zux-form-input-container';
import { type DateInput, formatDate } from '@helpers/dates';
import { isNativeShell, isWebHost } from '@helpers/device';
import { hostBridge } from '@helpers/host-bridge';
import { disableKeyboardResize, enableKeyboardResize } from '@helpers/keyboard';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { closeButton } from '@design-system/foundation/overlays/dialog-heading';
import { dismissTopModal, leaveModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import type { FormPage } from '../engine/form-options';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import '../picking/zux-form-autocomplete';
import { askForEntry, confirmRemoval, entryMenu } from '../records/edited-list';
import { todoDialogStyles } from './dialog.styles';
import { type LinkedAnswer, linkedStyles, renderLinked } from './linked-answer';
import { type TodoTaskEntry, newTask } from './todo-tasks';

/** The answers to the form of a to-do, and its tasks. */
export interface TodoRecord extends LinkedAnswer {
  _id?: string;
  title?: string;
  duedate?: DateInput;
  values?: TodoTaskEntry[];
  /**
   * The pages of the form decide which other answers there are, so their names can't be listed
   * here.
   */
  [name: string]: unknown;
}

@customElement('zux-form-todo-dialog')
export class ZuxFormTodoDialogComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    todoDialogStyles,
    linkedStyles,
    css`
      main {
        position: relative;
        flex: 1;
        min-height: 0;
      }
      [slot] {
        padding-inline: var(--spacing-16);
      }
      :host(.web) [slot] {
        padding-inline: var(--spacing-24);
      }
      .new,
      .task {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
      }
      .new zux-form-input {
        flex: 1;
        min-width: 0;
      }
      h3 {
        margin: var(--spacing-16) 0 var(--spacing-04);
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
      }
      .task {
        min-height: var(--spacing-48);
        border-bottom: var(--border-width-01) solid var(--line);
      }
      .text {
        flex: 1;
        min-width: 0;
        overflow-wrap: anywhere;
      }
      .due {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
    `,
  ];

  /** The to-do. The dialog changes this object itself. */
  @property({ attribute: false }) todo: TodoRecord = {};
  /** Texts that are proposed for new tasks. */
  @property({ attribute: false }) values?: string[] | null;
  /**
   * This and `allowLibrary` are written into a task when it is added. Changing them later leaves
   * the tasks already in the list as they are.
   */
  @property({ type: Boolean }) allPhotosRequired = false;
  @property({ type: Boolean }) allowLibrary = false;
  @property({ attribute: false }) slidesTodo: FormPage[] = [];
  /**
   * The pages for editing a single task, in contrast to `slidesTodo` for the to-do around it.
   */
  @property({ attribute: false }) slidesTodoTask: FormPage[] = [];
  @query('zux-form-dynamic') private form!: ZuxFormDynamic;
  /**
   * Text that was typed but is not a task yet. It counts in `isValid`, and saving turns it into a
   * task.
   */
  @state() private currentTask = '';
  /**
   * Stays false until the form reports that it is valid, so nothing can be saved before that.
   */
  @state() private validity = false;
  /**
   * Remembers that the keyboard resize mode was inactive before this dialog switched it on, so
   * that it is put back on leaving.
   */
  private wasResizeOff = false;

  /**
   * Besides a valid form it takes at least one task, added or just typed. With an empty list,
   * "Paint" in the input is enough, but spaces alone are not.
   */
  isValid(): boolean {
    return this.validity && Boolean(this.todo.values?.length || this.currentTask.trim());
  }

  protected override componentWillLoad(): void {
    // This dialog is opened from a form, so the form's code is loaded already. With an import, the two modules would import each other.
    void loadElement('zux-form-dynamic');
    // The opener may have set the property to null or undefined, and the code below reads and
    // writes its fields without asking.
    this.todo ??= {};
    if (!isNativeShell()) return;
    // The mode must be read before the next line changes it. A host without this function counts
    // as not inactive, and then nothing is undone at the end.
    this.wasResizeOff = hostBridge().isKeyboardResizeModeInactive?.() ?? false;
    enableKeyboardResize();
  }

  /**
   * Runs however the dialog is closed, so the keyboard mode doesn't depend on saving or
   * cancelling.
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    if (this.wasResizeOff) disableKeyboardResize();
  }

  protected override render() {
    return html`
      <zux-header>
        <zux-navbar>
          ${closeButton(() => leaveModal(this), 'start')} ${translateKey('ZUVEXATODO')}
          <zux-button slot="end" color="app-color" ?disabled=${!this.isValid()} @click=${this.save}>
            ${translateKey('ZUVEXASAVE')}
          </zux-button>
        </zux-navbar>
      </zux-header>
      <main>
        <zux-form-dynamic
          .slides=${this.slidesTodo}
          .data=${this.todo}
          .showRecap=${false}
          .showTabs=${false}
          isKeyboardStateLocked
          @dataChanged=${this.onDataChanged}
          @formValidityChanged=${this.onValidityChanged}
        >
          <div slot="start">${isEmptyValue(this.todo.fieldValue) ? nothing : renderLinked(this.todo)}</div>
          <div slot="end">${this.renderAdding()} ${this.renderTasks()}</div>
        </zux-form-dynamic>
      </main>
    `;
  }

  /**
   * On the web the selection in the list of proposals is taken once, when that list closes, and
   * its `inputChanged` events are stopped. On other hosts each `inputChanged` adds the selected
   * texts at once. Without this difference the web would add tasks while the user is still
   * ticking.
   */
  private renderAdding() {
    const size = isWebHost(this) ? 'medium' : 'large';
    const { values } = this;
    return html`
      <zux-form-input-container hideOptional .field=${{ name: 'task', title: 'ACTIONS' }}>
        <div class="new">
          <zux-form-input
            size=${size}
            placeholder="TODOADDITEM"
            .hasIconPrefix=${false}
            .value=${this.currentTask}
            @inputChanged=${this.onTyped}
            @enterPressed=${this.onAddTask}
            @validityChanged=${stop}
          ></zux-form-input>
          <zux-icon-button icon="plus" color="app-color" text="TODOADDITEM" @click=${this.onAddTask}></zux-icon-button>
        </div>
      </zux-form-input-container>
      ${
        values?.length
          ? html`
              <zux-form-input-container hideOptional .field=${{ name: 'usual', title: 'ADDPREDEFINEDTASKS' }}>
                <zux-form-autocomplete
                  multiple
                  hideSelectionFromInput
                  displayType="card-list"
                  size=${size}
                  .isLocal=${true}
                  .values=${values.map((title) => ({ _id: title, title }))}
                  @inputChanged=${isWebHost(this) ? stop : this.onSelect}
                  @webAutocompleteClosed=${this.onSelect}
                  @validityChanged=${stop}
                ></zux-form-autocomplete>
              </zux-form-input-container>
            `
          : nothing
      }
    `;
  }

  /**
   * Texts are translated for display only; the stored text stays untouched. The menu of a row
   * holds on to the task object itself, by which `onEditTask` and `onRemoveTask` find it again, so
   * two tasks with the same text aren't confused.
   */
  private renderTasks() {
    const { values = [] } = this.todo;
    if (!values.length) return nothing;
    return html`
      <h3>${translateKey('LISTOFACTIONS')}</h3>
      ${values.map((task) => {
        const text = translateStoredText(task.text?.value ?? '');
        const due = task.duedate?.value;
        return html`
          <div class="task">
            <span class="text" dir="auto">${text}</span>
            ${
              due
                ? html`
                    <span class="due">${formatDate(due, 'L')}</span>
                  `
                : nothing
            }
            ${entryMenu(
              text,
              () => this.onEditTask(task),
              () => this.onRemoveTask(task),
            )}
          </div>
        `;
      })}
    `;
  }

  /**
   * Typed text counts as a change of the form, although it isn't one of its answers. Emptying the
   * input again doesn't take that back, since other answers may have changed too.
   */
  private readonly onTyped = (event: CustomEvent<string | null>): void => {
    stop(event);
    this.currentTask = event.detail ?? '';
    this.form.answers.isDirty ||= Boolean(this.currentTask);
  };

  private readonly onAddTask = (event: Event): void => {
    stop(event);
    this.addTyped();
    // The user can type the next task at once.
    void this.newInput?.setFocus();
  };

  /**
   * Looked up at each use, and null as long as nothing is rendered.
   */
  private get newInput(): ZuxFormInput | null {
    return this.renderRoot.querySelector<ZuxFormInput>('.new zux-form-input');
  }

  /**
   * "  Paint " is added as "Paint", while spaces alone add nothing. The input is emptied in both
   * cases.
   */
  private addTyped(): void {
    const text = this.currentTask.trim();
    if (text) this.add([text]);
    this.currentTask = '';
  }

  /**
   * The ids are the texts themselves, because the proposals are built with their title as `_id`.
   * Clearing the selection afterwards keeps the same texts from being added a second time with the
   * next choice.
   */
  private readonly onSelect = (event: CustomEvent<{ _id: string }[] | null>): void => {
    stop(event);
    if (!event.detail?.length) return;
    this.add(event.detail.map(({ _id }) => _id));
    (event.target as HTMLElement & { clear(): void }).clear();
  };

  /**
   * Puts new tasks at the end, in the order of `texts`. Each starts as an open task from
   * `newTask`, and the two settings are laid over it.
   */
  private add(texts: string[]): void {
    const settings = {
      isphotorequired: { value: this.allPhotosRequired },
      allowLibrary: { value: this.allowLibrary },
    };
    this.put([...(this.todo.values ?? []), ...texts.map((text) => ({ ...newTask(text), ...settings }))]);
  }

  private put(values: TodoTaskEntry[]): void {
    this.todo.values = values;
    this.form.answers.isDirty = true;
    this.requestUpdate();
  }

  /**
   * The suffix is needed because a task keeps its answers one level deeper, as in `text.value`.
   * The list is read again after the wait, so tasks that were added meanwhile are kept, and a
   * cancelled edit changes nothing.
   */
  private async onEditTask(task: TodoTaskEntry): Promise<void> {
    const edited = await askForEntry({
      header: translateKey('ZUVEXAEDIT'),
      slides: this.slidesTodoTask,
      data: task,
      suffix: '.value',
    });
    if (edited) this.put((this.todo.values ?? []).map((each) => (each === task ? (edited as TodoTaskEntry) : each)));
  }

  /**
   * The list is filtered only after the user has agreed, and from its state at that moment.
   */
  private async onRemoveTask(task: TodoTaskEntry): Promise<void> {
    if (await confirmRemoval(translateKey('DELETEACTIONCONFIRM')))
      this.put((this.todo.values ?? []).filter((each) => each !== task));
  }

  private readonly onDataChanged = (event: CustomEvent<object>): void => {
    stop(event);
    const { values } = this.todo;
    Object.assign(this.todo, event.detail, { values });
  };

  private readonly onValidityChanged = (event: CustomEvent<boolean>): void => {
    stop(event);
    this.validity = event.detail;
  };

  /**
   * Typed text is taken over first, because it may be the only task. Validity is checked again
   * after that, as the button shows only the state of the last rendering.
   */
  private readonly save = async (): Promise<void> => {
    await this.takeTyped();
    if (this.isValid()) await dismissTopModal(this.todo, this);
  };

  /**
   * Hands over the to-do even if it isn't valid yet, unlike `save`, but only if something was
   * changed. Without changes the dialog stays open.
   */
  async handOver(): Promise<void> {
    await this.takeTyped();
    if (this.form.hasChanges) await dismissTopModal(this.todo, this);
  }

  private async takeTyped(): Promise<void> {
    // The last task may have been typed without pressing the button that adds it.
    await this.newInput?.finishInput();
    this.addTyped();
    const data = await this.form.getData();
    if (data) Object.assign(this.todo, data, { values: this.todo.values });
  }
}

/**
 * The inputs stand in slots of the form, so without this their events could travel on through it
 * and be mixed up with events of the form itself.
 */
const stop = (event: Event): void => event.stopPropagation();
