/** Shows the tasks of a to-do to the person who does them. He marks them as done or refused and can add photos and comments. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-icon';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { linkedMarkup } from '@design-system/foundation/fields/user-markup';
import { formatDate } from '@helpers/dates';
import { isIOSDevice, isNativeShell } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { readSession } from '@helpers/host-bridge';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-avatar';
import type { ZuxIonContent } from '@design-system/widgets/zux-ion-content';
import type { FormPage, FormQuestion } from '../engine/form-options';
import { linkedStyles, renderForm, renderLinked } from './linked-answer';
import { type TodoPerson, type TodoTaskEntry, dueText, isOfOthers, withState } from './todo-tasks';
import { todoStyles } from './zux-form-todo-single.styles';

/**
 * Delay given to the pending write of a typed comment. Leaving the box or removing the element
 * asks for it to be finished earlier.
 */
const BEFORE_SAVING = 500;
/**
 * Margin that makeRoom puts below a comment box while it has the focus.
 */
const KEYBOARD = '400px';
/** The fields that the row of a task shows itself, so that the form below it does not. */
const IN_ROW = ['allowLibrary', 'finished', 'hasphoto', 'isphotorequired', 'text'];

/** @fires update the whole list, and the index of the task that has changed */
@customElement('zux-form-todo-single')
export class ZuxFormTodoSingle extends ZuxElement {
  /**
   * The element's own rules come last, so they win over the shared ones at equal specificity.
   */
  static override styles = [baseStyles, linkedStyles, todoStyles];

  /**
   * Not changed by the element, which works on valuesState. Setting another array replaces what
   * the user has done so far; changing the same array in place is not noticed.
   */
  @property({ attribute: false }) values?: TodoTaskEntry[] | null;
  /** Whose to-do it is. */
  @property() ownerRef?: string | null;
  /** In a form, tasks are ticked. In a mission, they are marked as done or refused. */
  @property() type: 'mission' | 'form' = 'mission';
  /**
   * Fixes the whole list. The date then stands beside the title instead of in a line of its own.
   */
  @property({ type: Boolean }) readonly = false;
  /**
   * The buttons stay visible, but marking, commenting and other changes have no effect.
   */
  @property({ type: Boolean }) isPreview = false;
  /**
   * Read only for fixed tasks, to show answers that their row does not show.
   */
  @property({ attribute: false }) slidesTodoTask?: FormPage[] | null;
  /** The tasks with the changes that the user has made. */
  @state() private valuesState: TodoTaskEntry[] = [];
  /** The indexes of tasks whose comment box is open although they have no comment yet. */
  @state() private showComments: readonly number[] = [];
  /**
   * Holds back the change of a comment while the user types, so that not each key press emits an
   * update.
   */
  private readonly writing = new DelayedTask();

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // The default comes before the spread, so a state in the task wins: true stays true, and a
    // task without the entry gets null. Doing this before rendering means that the new tasks are
    // shown without a second update.
    if (changed.has('values')) this.valuesState = (this.values ?? []).map((task) => ({ finished: { value: null }, ...task }));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // A comment typed just before the element goes away may still be waiting for its delay.
    void this.writing.finish();
  }

  protected override render() {
    return html`
      <h3>${translateKey('ACTIONS')}</h3>
      ${this.valuesState.map((task, index) => this.renderTask(task, index))}
    `;
  }

  private renderTask(task: TodoTaskEntry, index: number) {
    const { description, duedate, user, comments, hasphoto, isphotorequired, imageData, userComments } = task;
    // Fixed means no buttons, a photo only if one exists, and the other answers shown below. It
    // can differ between the tasks of one list, since it also depends on the person each is meant
    // for.
    const isFixed = this.readonly || isOfOthers(task, this.me?._id, this.ownerRef);
    const due = duedate?.value;
    const isWriting = this.showComments.includes(index);
    // The comment box appears for a written comment or an open index. The button that opens it
    // goes away as soon as there is a comment. The line with the due date is left out for readers,
    // because renderTitle prints the date for them.
    return html`
      <section class=${isFixed ? 'readonly' : ''}>
        ${renderLinked(task)}
        <div class="title">${this.renderTitle(task, index, isFixed)}</div>
        ${
          description?.value
            ? html`
                <div class="note" dir="auto">${linkedMarkup(description.value)}</div>
              `
            : nothing
        }
        ${
          due && !this.readonly
            ? html`
                <div class="due">
                  <zux-icon name="calendar" size="small"></zux-icon>
                  ${dueText(due)}
                </div>
              `
            : nothing
        }
        ${
          user?.value
            ? html`
                <div class="who">
                  <zux-avatar size="small" .user=${user.value}></zux-avatar>
                  ${userDisplayName(user.value)}
                </div>
              `
            : nothing
        }
        ${
          comments?.value
            ? html`
                <div class="note" dir="auto">${linkedMarkup(comments.value)}</div>
              `
            : nothing
        }
        ${(hasphoto?.value || isphotorequired?.value) && (!isFixed || imageData) ? this.renderPhoto(task, index, isFixed) : nothing}
        ${userComments || isWriting ? this.renderComment(task, index, isFixed) : nothing}
        ${
          isFixed || userComments
            ? nothing
            : html`
                <button class="comment" aria-expanded=${isWriting} @click=${() => this.toggleComment(index)}>
                  <zux-icon name="comment" size="small"></zux-icon>
                  ${translateKey('ADDCOMMENT')}
                </button>
              `
        }
        ${isFixed ? this.renderMore(task) : nothing}
      </section>
    `;
  }

  private renderTitle(task: TodoTaskEntry, index: number, isFixed: boolean) {
    // There are three states: true is done, false is refused and null is undecided. A missing
    // value has to become null, since the checks below compare with null exactly. Both true and
    // false strike the title out.
    const finished = task.finished?.value ?? null;
    const title = translateStoredText(task.text?.value ?? '');
    const text = html`
      <span class=${finished === null ? 'text' : 'text break-line'} dir="auto">${title}</span>
    `;
    if (isFixed) {
      // For example, false gives the cross in the danger colour with the label for refused. The
      // label is needed because the icon is the only sign of the state.
      const [icon, colour, state] =
        finished === null
          ? ['lock', 'stable', 'TASKNOTDONE']
          : finished
            ? ['check', 'app-color', 'TASKDONE']
            : ['cross', 'danger', 'TASKREFUSED'];
      return html`
        <zux-icon name=${icon} color=${colour} role="img" aria-label=${translateKey(state)}></zux-icon>
        ${text} ${this.readonly && task.duedate?.value ? formatDate(task.duedate.value, 'L') : nothing}
      `;
    }
    // With the state false the refuse button is checked and the done button is not; with null
    // neither is. The label contains the title, so that the buttons of different tasks can be told
    // apart by a screen reader.
    const choice = (to: boolean, icon: string, colour: string, label: string) => html`
      <button
        class="choice"
        role="checkbox"
        aria-checked=${finished === to}
        aria-label=${`${translateKey(label)}: ${title}`}
        @click=${() => this.mark(index, to)}
      >
        <zux-icon name=${icon} color=${finished === to ? colour : 'stable'}></zux-icon>
      </button>
    `;
    return html`
      ${choice(true, 'check', 'app-color', 'TASKDONE')}
      ${this.type === 'form' ? nothing : choice(false, 'cross', 'danger', 'TASKREFUSED')} ${text}
    `;
  }

  private renderPhoto({ imageData, isphotorequired, allowLibrary }: TodoTaskEntry, index: number, isFixed: boolean) {
    // The photo field fires the same events as a form field. They are stopped here, so a form
    // around this element hears only update and does not take the photo for an answer of its own.
    const listeners = {
      inputChanged: (event: CustomEvent) => {
        event.stopPropagation();
        this.change(index, { imageData: event.detail as unknown });
      },
      validityChanged: (event: CustomEvent) => event.stopPropagation(),
    };
    // Only a value of exactly true makes the photo required or opens the library; a missing entry
    // counts as false.
    const properties = {
      type: 'photo',
      value: imageData,
      required: isphotorequired?.value === true,
      readonly: isFixed,
      // A preview opens no camera.
      disabled: this.isPreview,
      allowLibrary: allowLibrary?.value === true,
    };
    return html`
      <div class="photo">${lateElement('zux-form-capture', properties, { listeners })}</div>
    `;
  }

  private renderComment({ userComments = '' }: TodoTaskEntry, index: number, isFixed: boolean) {
    const listeners = {
      inputChanged: (event: CustomEvent) => {
        event.stopPropagation();
        const written = event.detail as string | null;
        // change() reads the task when the delay is over, not now, so a mark set in the meantime
        // is kept. A cleared box is stored as an empty text instead of null.
        this.writing.put(async () => this.change(index, { userComments: written ?? '' }), BEFORE_SAVING);
      },
      // Does not wait for the rest of the delay once the user leaves the box.
      inputBlurred: () => this.writing.finish(),
      validityChanged: (event: CustomEvent) => event.stopPropagation(),
    };
    // Only an empty box takes the focus, as it has just been opened by the button. Boxes with a
    // comment would otherwise grab it when the list is shown.
    const properties = { value: userComments, readonly: isFixed, size: 'medium', ariaLabel: translateKey('ADDCOMMENT') };
    return html`
      <div
        class=${`index${index}`}
        @focusin=${(event: Event) => this.makeRoom(event, true)}
        @focusout=${(event: Event) => this.makeRoom(event, false)}
      >
        ${lateElement('zux-form-text-area', { ...properties, focusOnRendered: !userComments }, { listeners })}
      </div>
    `;
  }

  /** Shows the other answers to the form of a task. */
  private renderMore(task: TodoTaskEntry) {
    // Looks up the answer by the name of the question. Fields already in the row and empty answers
    // do not count.
    const isTold = ({ name }: FormQuestion): boolean =>
      !IN_ROW.includes(name) && !isEmptyValue((task as Record<string, { value?: unknown } | undefined>)[name]?.value);
    // Without this check a form with nothing to tell would still be rendered.
    if (!this.slidesTodoTask?.some(({ items }) => items.some(isTold))) return nothing;
    // Pages and fields are copied because they belong to whoever set the property. Fields of the
    // row are marked as hidden and stay in their page.
    const pages = this.slidesTodoTask.map((page) => ({
      ...page,
      items: page.items.map((field) => (IN_ROW.includes(field.name) ? { ...field, forceHidden: true } : field)),
    }));
    return renderForm(pages, task);
  }

  /**
   * Read from the session on each access. Without a session it is undefined.
   */
  private get me(): TodoPerson | undefined {
    return readSession<{ user?: TodoPerson }>()?.user;
  }

  private async mark(index: number, to: boolean): Promise<void> {
    const task = this.valuesState[index];
    if (this.isPreview || !task) return;
    const marked = withState(task, to, this.me);
    const isPhotoMissing = task.isphotorequired?.value === true && !task.imageData;
    // The missing photo cancels the state for both buttons, done and refused. It has to happen
    // before change(), so that the update reports null and the task stays undecided.
    if (isPhotoMissing) marked.finished = { value: null, date: null };
    this.change(index, marked);
    // Comes after the change, so the update does not wait for the user to close the message, and
    // the answer has no effect on the task.
    if (isPhotoMissing)
      await showConfirm(
        translateKey('ZUVEXATASK'),
        [translateKey('CANCEL'), translateKey('CONFIRM')],
        translateKey('MANDATORYPHOTO'),
      );
  }

  private toggleComment(index: number): void {
    if (this.isPreview) return;
    // A new array is assigned because Lit compares by identity. With 0 and 2 open, toggling 2
    // leaves 0, and toggling 1 gives 0, 2, 1.
    const { showComments: open } = this;
    this.showComments = open.includes(index) ? open.filter((other) => other !== index) : [...open, index];
  }

  /** The keyboard of iPhones covers the end of the page. Makes room below a comment there while it is written. */
  private async makeRoom({ currentTarget }: Event, isTyping: boolean): Promise<void> {
    if (!isNativeShell() || !isIOSDevice()) return;
    // currentTarget is used before the first await, since it is null once the event is over. The
    // empty string removes the margin again.
    (currentTarget as HTMLElement).style.marginBottom = isTyping ? KEYBOARD : '';
    // False when the focus leaves, so the page scrolls only when typing begins.
    const page = isTyping && closestElement<ZuxIonContent>(this, 'zux-ion-content');
    if (page) await (await page.getScrollElement())?.scrollToBottom(100);
  }

  /**
   * Marks, photos and comments all pass through here. The changes are laid over the current task,
   * so a new comment leaves its photo alone. with() makes a new array, which triggers the
   * rendering and leaves lists from earlier updates untouched.
   */
  private change(index: number, changes: Partial<TodoTaskEntry>): void {
    const task = this.valuesState[index];
    if (this.isPreview || !task) return;
    this.valuesState = this.valuesState.with(index, { ...task, ...changes });
    this.emit('update', { values: this.valuesState, index });
  }
}
