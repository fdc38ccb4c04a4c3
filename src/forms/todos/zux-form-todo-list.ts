/**
 * A field for a to-do list: a title and tasks that somebody writes for others. On the desktop the tasks are written in the
 * list itself, on the phone each in a sheet.
 *
 * @fires delete
 * @fires fetchCustomData
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { guard } from 'lit/directives/guard.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { inputGroup } from '@design-system/foundation/fields/input-group';
import '@design-system/foundation/fields/zux-form-input';
import type { ButtonConfig } from '@helpers/actions';
import { isWebHost } from '@helpers/device';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, leaveModal, openActionSheet, presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import '@design-system/widgets/lists/zux-ion-item-options';
import '@design-system/widgets/lists/zux-ion-item-sliding';
import type { ZuxIonItemSliding } from '@design-system/widgets/lists/zux-ion-item-sliding';
import { confirmRemoval } from '../records/edited-list';
import { type TodoListValue, type TodoTaskEntry, isBlankTask, newTask, readTodoList } from './todo-tasks';
import { todoListStyles } from './zux-form-todo-list.styles';
import './zux-form-todo-list-task';
import type { ZuxFormTodoListTaskComponent } from './zux-form-todo-list-task';

/**
 * The same shape arrives by two routes, the extraData property and setContext. The locations
 * getter decides which one counts.
 */
interface Context {
  /** The stores in which the tasks have to be done. */
  locations?: { _id: string }[] | null;
}

/**
 * The value in localValue is read through the list getter and replaced as a whole through
 * setValue; tasks are not changed in place. One edit runs at a time, either of the title
 * (editedTitle) or of a task (editedIndex with editedTask), and validity depends on it. Tasks are
 * addressed by their index in the stored list.
 */
@customElement('zux-form-todo-list')
export class ZuxFormTodoListComponent extends ZuxCompositeField<TodoListValue> {
  /**
   * At equal specificity later sheets win, so the rules of the list itself come last.
   */
  static override styles = [baseStyles, fieldStyles, todoListStyles];

  /** "kanban" when the list is shown on a card of a kanban board. */
  @property() mode: 'none' | 'kanban' = 'none';
  /** Hides the title, which is then not required. */
  @property({ type: Boolean }) hideHeader = false;
  /**
   * Its locations go before those given through setContext. As long as it has none, opening a task
   * emits fetchCustomData.
   */
  @property({ attribute: false }) extraData?: Context | null;
  /**
   * Only handed on to the task rows. The list does not act on it.
   */
  @property({ type: Boolean }) isCompleteLocked = false;

  /**
   * Changes only what is rendered. Hidden tasks stay in the value and still count in the indexes.
   */
  @state() private areCompletedHidden = false;
  /** The title before the user has begun to change it. */
  @state() private editedTitle?: string;
  /** The index of the task that is being edited. For a new task this is the length of the list. */
  @state() private editedIndex?: number;
  /**
   * Not reactive, because it is set and cleared together with editedIndex, which triggers the
   * rendering. For a stored task it is a deep copy, so cancelling leaves the stored one as it was.
   */
  private editedTask?: TodoTaskEntry;
  /** A new task that was left without saving. It is there again when the user adds the next task. */
  private unsaved?: TodoTaskEntry;
  /**
   * A plain field, so Lit does not notice when it changes.
   */
  private context?: Context;

  /** Takes what the form around the list knows about its stores. */
  async setContext(context?: Context): Promise<void> {
    this.context = context;
    // Without this request an open editor would keep the former locations until something else
    // caused a rendering.
    this.requestUpdate();
  }

  /** Also saves a new task that was typed without pressing Enter. */
  override async finishInput(): Promise<void> {
    // Only the row edited on the desktop carries this attribute, so nothing is found while a sheet
    // is used. The task is saved before the inherited step, so that this step already meets the
    // new value. The false keeps saveTask from opening the next empty task. Changes to an existing
    // task are not saved here; validate reports the field as invalid while such a task is open.
    const editor = this.renderRoot?.querySelector<ZuxFormTodoListTaskComponent>('[isTaskEdited]');
    if (editor && this.isNew && !isBlankTask(editor.value)) await this.saveTask(editor.value, false);
    await super.finishInput();
  }

  async validate(): Promise<boolean> {
    const { title, values } = this.list;
    const isTitled = this.hideHeader || Boolean(title?.trim());
    // An open title or an open existing task blocks the field, an open new task does not. With
    // three tasks, editedIndex 1 makes it invalid, while 3 is the new task and is left to
    // finishInput.
    const isEditing = this.editedTitle !== undefined || (this.editedIndex !== undefined && !this.isNew);
    // An empty list is good unless the field is required. A blank task in the value is never good.
    const isGood = isTitled && !isEditing && !values.some(isBlankTask) && (!this.required || values.length > 0);
    // Has to be worked out before validity is overwritten. A bad result is emitted again on each
    // call, a good one only if validity was something else before.
    const isNews = !isGood || this.validity !== isGood;
    this.validity = isGood;
    if (isNews) this.emit('validityChanged', isGood);
    return isGood;
  }

  /**
   * Only a required list without tasks gets a message. Other causes, such as an open editor, leave
   * the text empty.
   */
  protected override invalidText(): string {
    const isMissing = this.required && !this.list.values.length;
    return isMissing ? translateKey('FIELDNEEDED') : '';
  }

  /**
   * Callers that go on after awaiting this can rely on the new list. saveTask does so when it
   * opens the next task by the new length.
   */
  protected override async setValue(value: TodoListValue | null): Promise<void> {
    await super.setValue(value);
    // After the validity was reported, the form may have set the former value again before it got the new one.
    this.localValue = value;
  }

  /**
   * Built anew on each read. A blank title becomes the translated default and missing values
   * become an empty array, so callers need no checks. Other properties are kept, because callers
   * spread this object into setValue and would otherwise lose them. A title with spaces around it
   * is returned as it is.
   */
  private get list(): TodoListValue {
    const { title, values, ...others } = readTodoList(this.localValue);
    return { ...others, title: title?.trim() ? title : translateKey('TODOLIST'), values: values ?? [] };
  }

  /**
   * Depends on the current length, so it has to be read before the value or the index changes.
   * With two tasks index 2 is new; once that task is stored the length is 3 and the same index is
   * an existing one.
   */
  private get isNew(): boolean {
    return this.editedIndex === this.list.values.length;
  }

  /**
   * Compares with undefined because an empty title and index 0 are both valid states of an edit
   * and both falsy.
   */
  private get isEditing(): boolean {
    return this.editedTitle !== undefined || this.editedIndex !== undefined;
  }

  /**
   * The fallback applies to null and undefined only. An empty array in extraData is taken as the
   * answer.
   */
  private get locations() {
    return this.extraData?.locations ?? this.context?.locations;
  }

  protected override renderReadonly() {
    return this.renderList(true);
  }

  /**
   * The add button is gone during an edit, when edit() would ignore the click anyway. It passes
   * the length of the list, which is the index that stands for a new task.
   */
  protected override renderEditable() {
    const { values } = this.list;
    return inputGroup(
      this,
      html`
        ${this.renderList(this.disabled)}
        ${
          this.disabled || this.isEditing
            ? nothing
            : html`
                <zux-button class="add" fill="transparent" color="app-color" @click=${() => this.edit(values.length)}>
                  <zux-icon slot="start" name="plus" size="small"></zux-icon>
                  ${translateKey(values.length ? 'TODOADDITEM' : 'TODOADDFIRSTITEM')}
                </zux-button>
              `
        }
      `,
    );
  }

  private renderList(readonly: boolean) {
    const { values } = this.list;
    const isDone = ({ finished }: TodoTaskEntry): boolean => finished?.value === true;
    // The check of the length is needed because every() is true for an empty array, which would
    // then be shown as completed. An open edit also keeps the rows, so that the editor does not
    // vanish.
    const areAllHidden = this.areCompletedHidden && values.length > 0 && values.every(isDone) && this.editedIndex === undefined;
    // A hidden task renders nothing but still takes its turn in map(), so the other rows keep
    // their index in the stored list. Editing, replacing and deleting depend on that. The edited
    // task stays visible even if it is done.
    const isHidden = (task: TodoTaskEntry, index: number): boolean =>
      this.areCompletedHidden && isDone(task) && index !== this.editedIndex;
    // The extra row at the end is the editor for a new task on the desktop. It can be given an
    // empty object, because renderTask shows editedTask instead.
    return html`
      ${this.renderTitle(readonly, values.some(isDone))}
      ${
        areAllHidden
          ? html`
              <p class="allDone">${translateKey('ALLCOMPLETED')}</p>
            `
          : values.map((task, index) => (isHidden(task, index) ? nothing : this.renderTask(task, index, readonly)))
      }
      ${this.isNew && isWebHost(this) ? this.renderTask({}, values.length, readonly) : nothing}
    `;
  }

  private renderTitle(readonly: boolean, hasCompleted: boolean) {
    const isWeb = isWebHost(this);
    const { title = '' } = this.list;
    if (this.editedTitle !== undefined) return this.renderTitleEditor();
    // Without a pressed state the attribute is left out, so the menu button is not announced as a
    // toggle. A pressed value of false is still written as "false".
    const button = (icon: string, label: string, action: (event: Event) => unknown, pressed?: boolean) => html`
      <zux-button
        shape="circular"
        fill="transparent"
        color="stable"
        size=${isWeb ? 'small' : 'medium'}
        aria-label=${translateKey(label)}
        title=${translateKey(label)}
        aria-pressed=${pressed ?? nothing}
        @click=${action}
      >
        <zux-icon name=${icon} size="small" color="ink-soft"></zux-icon>
      </zux-button>
    `;
    const hide = (): unknown => (this.areCompletedHidden = !this.areCompletedHidden);
    const isFixed = readonly || this.isEditing;
    // Offered to readers too, since hiding does not touch the value. It needs at least one
    // completed task and no open edit.
    const hideCompleted =
      hasCompleted && !this.isEditing
        ? button(this.areCompletedHidden ? 'show' : 'hide', 'HIDECOMPLETED', hide, this.areCompletedHidden)
        : nothing;
    // Without the header there is neither a heading to click nor a menu, so only the toggle is
    // left.
    if (this.hideHeader) return hideCompleted;
    return html`
      <header>
        ${
          isWeb && !isFixed
            ? html`
                <button type="button" class="heading editable" @click=${this.editTitle}>${translateStoredText(title)}</button>
              `
            : html`
                <span class="heading">${translateStoredText(title)}</span>
              `
        }
        ${hideCompleted} ${isFixed ? nothing : button('more', 'MORE', (event) => this.openMenu(this.mainMenuActions(), event))}
      </header>
    `;
  }

  /**
   * Enter, leaving the input and the button all lead to saveTitle. The first call clears
   * editedTitle, so a blur that follows Enter finds nothing more to save. The close button
   * prevents the default of mousedown to keep the focus in the input; otherwise the blur would
   * save the title before the click could drop it.
   */
  private renderTitleEditor() {
    return html`
      <header>
        <zux-form-input
          size="medium"
          focusOnRendered
          aria-label=${translateKey('TITLE')}
          .hasIconPrefix=${false}
          .value=${this.editedTitle}
          @inputChanged=${({ detail }: CustomEvent<string | null>) => (this.editedTitle = detail ?? '')}
          @enterPressed=${this.saveTitle}
          @inputBlurred=${this.saveTitle}
          @keydown=${this.onTitleKey}
        ></zux-form-input>
        <zux-button color="app-color" @click=${this.saveTitle}>${translateKey('ZUVEXASAVE')}</zux-button>
        <zux-icon-button
          icon="close"
          icon-size="small"
          text="CANCEL"
          @mousedown=${(event: Event) => event.preventDefault()}
          @click=${this.dropTitle}
        ></zux-icon-button>
      </header>
    `;
  }

  private renderTask(task: TodoTaskEntry, index: number, readonly: boolean) {
    const isWeb = isWebHost(this);
    // On the phone this is never true, since the sheet holds the editor and the row goes on
    // showing the stored task.
    const isEdited = isWeb && index === this.editedIndex;
    // While one task or the title is edited, the other rows are fixed, so no second edit can begin
    // and no index can shift.
    const isFixed = readonly || (this.isEditing && !isEdited);
    const shown = isEdited ? (this.editedTask ?? task) : task;
    // The task is only set when it has changed. Setting the same one again would undo what the user has typed since.
    const value = guard([shown], () => shown);
    // The row reports what happens and the list changes the value. A completed mark is stored at
    // once, typed text only on saveTask. dataChanged is stopped here, so listeners around the list
    // do not take unsaved typing for a change.
    const row = html`
      <zux-form-todo-list-task
        class=${index ? '' : 'isFirstItem'}
        placeholder=${this.placeholderOf(index)}
        .value=${value}
        .saveBtnText=${isEdited ? this.saveTextOf(index) : ''}
        .actions=${isFixed || isEdited ? [] : this.actionsOf(index)}
        .locations=${isEdited ? this.locations : undefined}
        ?readonly=${isFixed}
        ?isCompleteLocked=${this.isCompleteLocked}
        ?isTaskEdited=${isEdited}
        @editTask=${() => this.edit(index)}
        @setTaskComplete=${({ target }: Event) => this.replace(index, (target as ZuxFormTodoListTaskComponent).value)}
        @saveTask=${({ detail }: CustomEvent<TodoTaskEntry>) => this.saveTask(detail)}
        @cancelTask=${({ detail }: CustomEvent<TodoTaskEntry>) => this.leaveTask(detail)}
        @dataChanged=${(event: Event) => event.stopPropagation()}
      ></zux-form-todo-list-task>
    `;
    // Only a phone row that can be changed gets the swipe wrapper. Its button opens the same
    // actions that the row receives.
    if (isWeb || isFixed) return row;
    return html`
      <zux-ion-item-sliding>
        <div class="row">${row}</div>
        <zux-ion-item-options side="end">
          <button type="button" @click=${(event: Event) => this.openRowMenu(index, event)}>
            <zux-icon name="more" color="light"></zux-icon>
            ${translateKey('MORE')}
          </button>
        </zux-ion-item-options>
      </zux-ion-item-sliding>
    `;
  }

  /**
   * Only index 0 of an empty list asks for a first item. Index 0 with tasks in the list, or a
   * higher index, gives the general text.
   */
  private placeholderOf(index: number): string {
    return index || this.list.values.length ? 'TODOADDITEM' : 'TODOADDFIRSTITEM';
  }

  /**
   * With two tasks, index 2 gives the text for adding, 0 and 1 the one for saving.
   */
  private saveTextOf(index: number): string {
    return translateKey(index === this.list.values.length ? 'ZUVEXAADD' : 'ZUVEXASAVE');
  }

  /**
   * editTitle can be passed without a wrapper because it is an arrow function field and keeps its
   * this.
   */
  private mainMenuActions(): ButtonConfig[] {
    return [
      { type: 'edit', icon: 'edit', text: translateKey('ZUVEXAEDIT'), handler: this.editTitle },
      { type: 'delete', icon: 'delete', cssClass: 'danger', text: translateKey('DELETE'), handler: () => this.deleteList() },
    ];
  }

  /**
   * The handlers hold the index from the time of rendering, and after a deletion the same number
   * means the following task. So the actions are built anew instead of being kept.
   */
  private actionsOf(index: number): ButtonConfig[] {
    return [
      { type: 'edit', icon: 'edit', text: translateKey('ZUVEXAEDIT'), handler: () => this.edit(index) },
      { type: 'delete', icon: 'delete', cssClass: 'danger', text: translateKey('DELETE'), handler: () => this.deleteTask(index) },
    ];
  }

  /**
   * Has to be called while the event is being dispatched, because the browser resets currentTarget
   * to null afterwards. An await before this call would lose the element at which the menu opens.
   */
  private openMenu(actions: ButtonConfig[], event: Event): void {
    void openActionSheet(actions, undefined, {}, event.currentTarget as Element, event, 'below');
  }

  private openRowMenu(index: number, event: Event): void {
    (event.currentTarget as Element).closest<ZuxIonItemSliding>('zux-ion-item-sliding')?.close();
    this.openMenu(this.actionsOf(index), event);
  }

  // The title

  private readonly editTitle = (): void => {
    // Also reached from the menu, so it checks for itself that no other edit is open.
    if (this.isEditing) return;
    this.editedTitle = this.list.title ?? '';
    void this.validate();
  };

  private readonly saveTitle = async (): Promise<void> => {
    // The text is read before dropTitle clears it. An empty or unchanged title only closes the
    // editor: " Shop " is stored as "Shop", and "  " leaves the former title.
    const title = this.editedTitle?.trim();
    this.dropTitle();
    if (title && title !== this.list.title) await this.setValue({ ...this.list, title });
  };

  private readonly dropTitle = (): void => {
    // Makes a second call harmless, for instance when the blur comes after Escape.
    if (this.editedTitle === undefined) return;
    this.editedTitle = undefined;
    void this.validate();
  };

  private onTitleKey(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return;
    // The key is used up here, so an element around the list does not react to the same Escape.
    event.stopPropagation();
    event.preventDefault();
    this.dropTitle();
  }

  // The tasks

  private edit(index: number): void {
    // Stops a second edit from replacing the working copy of the first.
    if (this.isEditing || this.isFixed) return;
    const task = this.list.values[index];
    // No task at the index means a new one, which takes up the unsaved draft if there is one. The
    // draft is then cleared below, so that it lives in one place only; leaveTask puts it back if
    // it is left again.
    this.editedTask = task ? deepCopy(task) : (this.unsaved ?? newTask());
    if (!task) this.unsaved = undefined;
    this.editedIndex = index;
    if (!this.extraData?.locations) this.emit('fetchCustomData');
    // An existing task makes the field invalid from now on, until stopEditing checks again.
    void this.validate();
    if (!isWebHost(this)) void this.editInSheet(this.editedTask, !task);
  }

  /**
   * Loads the dialog on first use, shows it and ends the edit once it is closed. The sheet works
   * on the same object as editedTask.
   */
  private async editInSheet(value: TodoTaskEntry, isNew: boolean): Promise<void> {
    const { ZuxFormTodoListDialogComponent } = await import('./zux-form-todo-list-dialog');
    const dialog = Object.assign(new ZuxFormTodoListDialogComponent(), {
      value,
      locations: this.locations,
      saveBtnText: this.saveTextOf(this.editedIndex ?? 0),
      header: translateKey(isNew ? 'NEWTASK' : 'EDITTASK'),
      placeholder: isNew ? 'TODOADDITEM' : 'EDITTASK',
      // Runs only after dialog has been assigned. A new task never counts as dirty, because
      // leaveTask keeps its text. For an existing one the comparison works only if the dialog
      // replaces its value instead of changing the object it was given.
      isDirty: () => !isNew && !isDeepEqual(dialog.value, value),
    });
    // Tells after closing whether the task was saved or left, and lets only the first saveTask
    // event store it.
    let isSaved = false;
    dialog.addEventListener('saveTask', ({ detail }: CustomEventInit<TodoTaskEntry>) => {
      if (!isSaved && detail) void this.saveTask(detail);
      isSaved = true;
      void dismissTopModal(undefined, dialog);
    });
    dialog.addEventListener('cancelTask', () => void leaveModal(dialog));
    await this.askInDialog(() => presentModal(dialog, { half: true, coeffHalf: 0.8 }, null, undefined, undefined, true, false));
    // After a save the index is already cleared. The call still matters when the event brought no
    // task, since nothing has ended the edit then.
    if (isSaved) this.stopEditing();
    else this.leaveTask(dialog.value);
  }

  /** Whoever then leaves the whole form is asked, as for any other change. */
  private leaveTask(task: TodoTaskEntry): void {
    // Read before stopEditing, which clears the index that isNew depends on. Changes to an
    // existing task are dropped, a new task with content is kept.
    this.unsaved = this.isNew && !isBlankTask(task) ? task : undefined;
    this.stopEditing();
    // The draft is not part of the value passed on; the tasks in it are the same as before.
    if (this.unsaved) void this.setValue(this.list);
  }

  private stopEditing(): void {
    this.editedIndex = undefined;
    this.editedTask = undefined;
    void this.validate();
  }

  /** Saves the edited task. On the desktop a new one can then be typed at once. */
  private async saveTask(task: TodoTaskEntry, goesOn = isWebHost(this)): Promise<void> {
    // Taken together before stopEditing and setValue, because both change what these getters
    // return.
    const { editedIndex: index, isNew, list } = this;
    if (index === undefined) return;
    const text = { ...task.text, value: task.text?.value?.trim() };
    // In a list of two, index 1 replaces the second task, while index 2 appends, as there is
    // nothing to remove there. A task that counts as blank is filtered out, so emptying an
    // existing one can remove it.
    const values = list.values.toSpliced(index, 1, { ...task, text }).filter((each) => !isBlankTask(each));
    this.stopEditing();
    await this.setValue({ ...list, values });
    // Uses the length after filtering. Saving a third task gives 3, which edit() takes as the next
    // new one.
    if (isNew && goesOn) this.edit(values.length);
  }

  /**
   * with() copies the array and throws a RangeError for an index outside it, so the task has to be
   * stored already.
   */
  private replace(index: number, task: TodoTaskEntry): void {
    void this.setValue({ ...this.list, values: this.list.values.with(index, task) });
  }

  private async deleteTask(index: number): Promise<void> {
    if (!(await confirmRemoval(translateKey('DELETETODOTASKCONFIRM')))) return;
    // The list is read after the question was answered, so changes made in the meantime are kept.
    await this.setValue({ ...this.list, values: this.list.values.toSpliced(index, 1) });
  }

  /** The page around the list can remove it when it reports `delete`. Otherwise its title and tasks are removed. */
  private async deleteList(): Promise<void> {
    if (!(await confirmRemoval(translateKey('DELETETODOTASKCONFIRM')))) return;
    // A listener that prevents the default of the event keeps this reset from happening. Unlike
    // the other changes, the reset does not carry over further properties of the value.
    if (!this.emit('delete').defaultPrevented) await this.setValue({ title: translateKey('TODOLIST'), values: [] });
  }
}
