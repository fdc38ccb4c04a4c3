/**
 * A task of a to-do list that somebody writes for others, as a row or as an editor. The editor works on a copy of the task.
 *
 * @fires editTask
 * @fires setTaskComplete
 * @fires saveTask
 * @fires cancelTask
 * @fires dataChanged
 * @fires validityChanged
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { inlineIcon, inlineIconStyles } from '@design-system/foundation/components/inline-icon';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/fields/zux-form-input-container';
import type { ZuxField } from '@design-system/foundation/fields/zux-field';
import type { ButtonConfig } from '@helpers/actions';
import { atTimeOf } from '@helpers/clock';
import { type DateInput, addToDate, parseDate } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { sendHostRequest } from '@helpers/host-bridge';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, openActionSheet, presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-tag';
import { pickDate } from '../dates/pick-date';
import '../inputs/zux-form-text-area';
import { type TodoPerson, type TodoTaskEntry, dueText, isBlankTask } from './todo-tasks';
import './zux-form-calendar-dialog';
import { END_OF_WORK, type ZuxFormCalendarDialogComponent } from './zux-form-calendar-dialog';
import { taskStyles } from './zux-form-todo-list-task.styles';

/**
 * `isOn` is set only for a tool that can be switched on and off. With a `person`, the tool shows
 * the avatar instead of its icon.
 */
interface EditorTool {
  icon: string;
  text: string;
  action: () => unknown;
  isOn?: boolean;
  person?: TodoPerson | null;
}

const ROWS = 3;
const stop = (event: Event): void => event.stopPropagation();

/**
 * Both faces read the same `value`. In the editor, typing, tags and tools all go through `change`,
 * which replaces `value` and emits `dataChanged`; `saveTask` and `cancelTask` then carry the
 * result. Storing the task is up to the listener. The row changes nothing but the tick by itself,
 * and asks for editing with `editTask`.
 */
@customElement('zux-form-todo-list-task')
export class ZuxFormTodoListTaskComponent extends ZuxElement {
  static override styles = [baseStyles, inlineIconStyles, taskStyles];

  /**
   * Never changed in place: each edit puts a new object here, so the object that was handed in
   * stays as it was.
   */
  @property({ attribute: false }) value: TodoTaskEntry = {};
  /** The entries of the row's menu. */
  @property({ attribute: false }) actions: ButtonConfig[] = [];
  @property() placeholder = 'TODOADDITEM';
  @property() saveBtnText = '';
  /**
   * Disables the tick and the text and leaves out the menu, while `isCompleteLocked` disables only
   * the tick.
   */
  @property({ type: Boolean }) readonly = false;
  @property({ type: Boolean }) isCompleteLocked = false;
  /** The stores of the to-do list. If there is only one, a task can be assigned to a person of this store. */
  @property({ attribute: false }) locations?: { _id: string }[] | null;
  @property({ type: Boolean }) isTaskEdited = false;
  /** The input for the description is open, although there is no description yet. */
  @state() private isEditedNoteState = false;
  /**
   * Exists only in the editor. The date picker of the web is opened at this input.
   */
  @query('.name zux-form-text-area') private nameField?: ZuxField;

  protected override hostClasses() {
    return { editor: this.isTaskEdited };
  }

  private get isValidState(): boolean {
    return !isBlankTask(this.value);
  }

  /**
   * Reports validity for the first value, and after that only when the text turns from blank to
   * filled or back. From "a" to "ab" nothing is sent, and from "a" to "" it sends false. A row
   * reports nothing.
   */
  protected override updated(changed: PropertyValues<this>): void {
    const before = changed.get('value');
    if (!this.isTaskEdited || !changed.has('value') || (before && isBlankTask(before) === isBlankTask(this.value))) return;
    this.emit('validityChanged', this.isValidState);
  }

  protected override render() {
    return this.isTaskEdited ? this.renderEditor() : this.renderRow();
  }

  private renderRow() {
    const { value, readonly, isCompleteLocked, actions } = this;
    // Only true counts as done. A refused task, with false, gets the same empty circle as an open
    // one.
    const isDone = value.finished?.value === true;
    const title = translateStoredText(value.text?.value ?? '');
    return html`
      <div class="title">
        <button
          type="button"
          class=${readonly || isCompleteLocked ? 'tick strict' : 'tick'}
          role="checkbox"
          aria-checked=${isDone}
          aria-label=${title}
          ?disabled=${readonly || isCompleteLocked}
          @click=${this.toggleComplete}
        >
          ${inlineIcon(isDone ? 'check' : 'circle', 'medium')}
        </button>
        <button
          type="button"
          class=${isDone ? 'text done' : 'text'}
          dir="auto"
          ?disabled=${readonly}
          @click=${() => this.emit('editTask', value)}
        >
          ${title}
        </button>
        ${
          readonly || !actions.length
            ? nothing
            : html`
                <button
                  type="button"
                  class="more"
                  aria-label=${`${translateKey('MORE')} ${title}`}
                  aria-haspopup="menu"
                  @click=${this.showActions}
                >
                  ${inlineIcon('more')}
                </button>
              `
        }
      </div>
      ${
        this.hasDetails
          ? html`
              <div class="details">${this.renderNote()} ${this.renderTags()} ${this.renderPerson()}</div>
            `
          : nothing
      }
    `;
  }

  /**
   * Has to name the same parts that the three methods below render. Otherwise a row would get an
   * empty line of details, or a part of it would stay hidden.
   */
  private get hasDetails(): boolean {
    const { description, duedate, isphotorequired, user } = this.value;
    return Boolean(description?.value?.trim() || duedate?.value || isphotorequired?.value || user?.value);
  }

  /**
   * A description of spaces alone is treated as none.
   */
  private renderNote() {
    const note = this.value.description?.value?.trim();
    return note
      ? html`
          <zux-form-text-area readonly size="medium" .value=${note}></zux-form-text-area>
        `
      : nothing;
  }

  /**
   * Used by the row and the editor, but the tags can be closed only in the editor. Closing one
   * goes through `change`, like any other edit, so the list hears of it.
   */
  private renderTags() {
    const { duedate, isphotorequired } = this.value;
    const due = duedate?.value;
    const tag = (icon: string, text: string, remove: () => void) => html`
      <zux-tag color="stable-light-to-light-10" ?closable=${this.isTaskEdited} @closed=${remove}>
        <span slot="start" class="sign">${inlineIcon(icon)}</span>
        ${text}
      </zux-tag>
    `;
    return [
      due ? tag('calendar', dueText(due), () => this.change({ duedate: undefined })) : nothing,
      isphotorequired?.value ? tag('image', translateKey('MANDATORYPHOTO'), () => this.togglePhoto()) : nothing,
    ];
  }

  private renderPerson() {
    const person = this.value.user?.value;
    return person
      ? html`
          <span class="who">
            <zux-avatar size="small" .user=${person}></zux-avatar>
            ${userDisplayName(person)}
          </span>
        `
      : nothing;
  }

  private renderEditor() {
    const { text, description } = this.value;
    // The flag keeps a newly opened description on the screen while it is still empty. It also
    // decides about the focus: a description that was there from the start leaves the focus to the
    // title.
    const hasNote = this.isEditedNoteState || Boolean(description?.value?.trim());
    const size = isWebHost(this) ? 'medium' : 'large';
    return html`
      <div class="fields" @keydown=${this.onKeyDown}>
        <zux-form-input-container class="name" hideOptional .field=${{ name: 'text', title: 'TITLE' }}>
          <zux-form-text-area
            .initialRows=${1}
            .maxRows=${ROWS}
            resizable="none"
            disableEnter
            focusOnRendered
            size=${size}
            placeholder=${this.placeholder}
            .value=${text?.value}
            @inputChanged=${(event: CustomEvent<string>) => this.onTyped(event, 'text')}
            @enterPressed=${this.save}
            @validityChanged=${stop}
          ></zux-form-text-area>
        </zux-form-input-container>
        ${
          hasNote
            ? html`
                <zux-form-input-container hideOptional .field=${{ name: 'description', title: 'DESCRIPTION' }}>
                  <zux-form-text-area
                    class="note"
                    ?focusOnRendered=${this.isEditedNoteState}
                    size=${size}
                    .value=${description?.value}
                    @inputChanged=${(event: CustomEvent<string>) => this.onTyped(event, 'description')}
                    @validityChanged=${stop}
                  ></zux-form-text-area>
                </zux-form-input-container>
              `
            : nothing
        }
        <div class="tags">${this.renderTags()}</div>
      </div>
      ${this.renderBar(hasNote)}
    `;
  }

  /**
   * `hasNote` is passed in so that the bar and the fields agree on whether the description is
   * open.
   */
  private renderBar(hasNote: boolean) {
    const isWeb = isWebHost(this);
    const { isphotorequired, user } = this.value;
    // The tool for a description goes away once its field is shown. Assigning needs exactly one
    // store: with two stores, or none, the tool is left out.
    const tools: EditorTool[] = [
      { icon: 'calendar', text: 'DUEDATE', action: () => this.askForDate() },
      ...(hasNote ? [] : [{ icon: 'align-left', text: 'ADDDESCRIPTION', action: () => (this.isEditedNoteState = true) }]),
      { icon: 'image', text: 'MANDATORYPHOTO', action: () => this.togglePhoto(), isOn: isphotorequired?.value === true },
      ...(this.locations?.length === 1
        ? [{ icon: 'assign', text: 'ASSIGN', action: () => this.assign(), person: user?.value }]
        : []),
    ];
    // The cancel button is only for the web, since on the phone the dialog around the editor has a
    // close button in its heading.
    return html`
      <div class="bar">
        <zux-button
          class="save"
          color="app-color"
          size=${isWeb ? 'medium' : 'large'}
          ?disabled=${!this.isValidState}
          @click=${this.save}
        >
          ${this.saveBtnText || translateKey('ZUVEXASAVE')}
        </zux-button>
        ${
          isWeb
            ? html`
                <zux-icon-button icon="close" icon-size="small" text="CANCEL" @click=${this.cancel}></zux-icon-button>
              `
            : nothing
        }
        <div class="tools">${tools.map((tool) => this.renderTool(tool, isWeb))}</div>
      </div>
    `;
  }

  /**
   * `aria-pressed` is left out for tools without `isOn`, because `false` would announce them as
   * switches that are off.
   */
  private renderTool({ icon, text, action, isOn, person }: EditorTool, isWeb: boolean) {
    // The label is all that a screen reader gets from a button with only a picture. With a person
    // it reads like "Assign: Ann", and without one the empty part is dropped, so no colon is left
    // over.
    const label = [translateKey(text), person ? userDisplayName(person) : ''].filter(Boolean).join(': ');
    return html`
      <zux-button
        shape="square"
        color=${isWeb ? 'light' : 'transparent'}
        size=${isWeb ? 'medium' : 'large'}
        title=${label}
        aria-label=${label}
        aria-pressed=${isOn ?? nothing}
        @click=${action}
      >
        ${
          person
            ? html`
                <zux-avatar size="small" .user=${person}></zux-avatar>
              `
            : html`
                <zux-icon name=${icon} size=${isWeb ? 'small' : 'medium'} color=${isOn ? 'app-color' : nothing}></zux-icon>
              `
        }
      </zux-button>
    `;
  }

  /**
   * `currentTarget` is read at once, because the browser empties it when the event has been
   * dispatched.
   */
  private readonly showActions = (event: Event): void => {
    void openActionSheet(this.actions, undefined, {}, event.currentTarget as Element, event, 'below');
  };

  /**
   * Switches between done and open; a refused task becomes done. The event carries no task, so
   * `value` must be set before it, and a listener reads it from this element. `dataChanged` isn't
   * sent here.
   */
  private toggleComplete(): void {
    const isDone = this.value.finished?.value === true;
    this.value = { ...this.value, finished: isDone ? { value: null, date: null } : { value: true, date: new Date() } };
    this.emit('setTaskComplete');
  }

  /**
   * Merges only at the top level: a part replaces the whole entry of that name, with all that was
   * in it. A part set to undefined empties the entry, as the tag of the due date does.
   */
  private change(parts: Partial<TodoTaskEntry>): void {
    this.value = { ...this.value, ...parts };
    this.emit('dataChanged', this.value);
  }

  /**
   * The input's own event ends here, and the owner gets `dataChanged` with the whole task instead.
   * A cleared input may give null, which is stored as an empty text.
   */
  private onTyped(event: CustomEvent<string | null>, name: 'text' | 'description'): void {
    stop(event);
    this.change({ [name]: { value: event.detail ?? '' } });
  }

  /**
   * A required photo must also be possible, so switching this on sets `hasphoto` to true as well.
   * Switching it off leaves `hasphoto` alone, because spreading `false` adds nothing, and a photo
   * can then still be added by choice.
   */
  private togglePhoto(): void {
    const value = !this.value.isphotorequired?.value;
    this.change({ isphotorequired: { value }, ...(value && { hasphoto: { value } }) });
  }

  /**
   * The Enter key gets here without passing the disabled button, so a blank title has to be
   * refused here too.
   */
  private readonly save = (event: Event): void => {
    stop(event);
    if (this.isValidState) this.emit('saveTask', this.value);
  };

  /**
   * The task goes out as edited so far. The listener has to keep the earlier one if the changes
   * should be dropped.
   */
  private readonly cancel = (): void => void this.emit('cancelTask', this.value);

  /** Escape closes the editor of the task, but not the dialog around the list. */
  private onKeyDown(event: KeyboardEvent): void {
    // Only keys pressed within the fields arrive here, as the listener stands on them and not on
    // the bar. On other hosts the key is left to the surroundings.
    if (event.key !== 'Escape' || !isWebHost(this)) return;
    event.stopPropagation();
    event.preventDefault();
    this.cancel();
  }

  /**
   * Both ways end in `take`, so the date becomes part of the task only when one was chosen.
   */
  private async askForDate(): Promise<void> {
    const due = this.value.duedate?.value;
    // Tomorrow at 18:00: opened on a Monday at 10:15, it proposes Tuesday 18:00.
    const start = atTimeOf(addToDate(new Date(), 'day', 1), END_OF_WORK);
    const take = (value: DateInput): void => this.change({ duedate: { value } });
    // The web gets a picker at the title input, to which the present date and the proposal are
    // given separately. Other hosts get the dialog over the whole screen.
    if (isWebHost(this) && this.nameField) {
      await pickDate(this.nameField, { type: 'datetime-local', value: due, start }, (date) => take(date as DateInput));
      return;
    }
    const dialog = document.createElement('zux-form-calendar-dialog') as ZuxFormCalendarDialogComponent;
    // A stored date may have another form than `Date`, which the dialog expects. Without a stored
    // date the proposal itself becomes the value, so it can be saved at once.
    dialog.value = due ? parseDate(due) : start;
    // The listeners are set before the dialog is shown. On saving, `dateChanged` comes first and
    // `close` second; on leaving only `close` comes, and the task keeps its date.
    dialog.addEventListener('dateChanged', (event) => take((event as CustomEvent<Date>).detail));
    dialog.addEventListener('close', () => void dismissTopModal(undefined, dialog));
    await presentModal(dialog);
  }

  /**
   * The host answers in several ways. A list gives its first person, an empty list or null removes
   * the person, a single person is taken if it has an `_id`, and no answer leaves the task alone.
   * The new `user` entry has no `selfAssigned`, so this person counts as chosen and stays when a
   * mark is undone later.
   */
  private async assign(): Promise<void> {
    const person = this.value.user?.value;
    // `required: false` lets the user untick the present person, which is how an assignment is
    // taken back.
    const params = { initialSelection: person ? [person] : [], required: false, multiple: false, locations: this.locations };
    const answer = await sendHostRequest<{ data?: TodoPerson | TodoPerson[] | null } | null>({ type: 'user-selection', params });
    const data = answer?.data;
    // Null when nobody is ticked any more; a dialog that was closed answers nothing.
    if (data === null || Array.isArray(data)) this.change({ user: data?.[0] ? { value: data[0] } : undefined });
    else if (data?._id) this.change({ user: { value: data } });
  }
}
