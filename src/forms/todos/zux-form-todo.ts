/** A field whose answer is a whole to-do, which becomes a mission of its own when the form is sent. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { formatDate } from '@helpers/dates';
import { deepCopy } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { presentInTurn, presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/zux-avatar';
import type { FormPage } from '../engine/form-options';
import { confirmRemoval, entryMenu } from '../records/edited-list';
import type { TodoPerson } from './todo-tasks';
import type { TodoRecord } from './zux-form-todo-dialog';
import './zux-form-todo-single';

interface Slides {
  slidesTodo: FormPage[];
  slidesTodoTask: FormPage[];
}

/** @fires fetchCustomData */
@customElement('zux-form-todo')
export class ZuxFormTodoComponent extends ZuxField<TodoRecord> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .row,
      .about,
      .who {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
      }
      .row {
        font-size: var(--font-size-14);
      }
      .about {
        flex: 1;
        flex-wrap: wrap;
        min-width: 0;
      }
      .about b {
        flex: 1;
        min-width: 8rem;
        overflow-wrap: anywhere;
      }
      .who {
        color: var(--ink-soft);
      }
      ul {
        margin: var(--spacing-04) 0 0;
        padding-inline-start: var(--spacing-24);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
        overflow-wrap: anywhere;
      }
    `,
  ];

  /** Texts that are proposed for new tasks. */
  @property({ attribute: false }) values?: string[] | null;
  /** New tasks require a photo. */
  @property({ type: Boolean }) allPhotosRequired = false;
  @property({ type: Boolean }) allowLibrary = false;
  /**
   * Unset until `setSlides` is called. `edit` takes this as the sign that it has to wait.
   */
  private slides?: Slides;
  /**
   * Resolves the promise on which `edit` waits. It is set only if somebody wants to open the
   * dialog before the forms have come.
   */
  private tellSlides?: () => void;

  /** Takes the forms of a to-do and of a task from the application. */
  async setSlides(slides: Slides): Promise<void> {
    // Stored before `edit` is told, because `edit` reads the forms from this field once it goes
    // on.
    this.slides = slides;
    this.tellSlides?.();
  }

  /**
   * A to-do counts as complete with a title, a person and at least one task: a title and a person
   * with `values: []` give false. Without a to-do the answer depends on `required` alone, so an
   * empty optional field is valid.
   */
  async validate(): Promise<boolean> {
    const { title, user, values } = this.todo ?? {};
    // When the session ended, the dialog may have closed with half a to-do.
    const isGood = this.todo ? Boolean(title && user && values?.length) : !this.required;
    // A bad result is announced on every call, a good one only if `validity` held something else
    // before. Repeated checks of a complete to-do therefore stay silent.
    const isNews = !isGood || this.validity !== isGood;
    this.validity = isGood;
    if (isNews) this.emit('validityChanged', isGood);
    return isGood;
  }

  /**
   * Asks for the forms that `setSlides` takes. Only a field that already holds a to-do is checked
   * here, so an empty required field doesn't report itself as invalid on loading.
   */
  protected override componentDidLoad(): void {
    if (!this.isFixed) this.emit('fetchCustomData');
    if (!this.isFixed && this.todo) void this.validate();
  }

  /**
   * Turns a missing value into null, so that the other methods have one case for "no to-do".
   */
  private get todo(): TodoRecord | null {
    return (this.localValue as TodoRecord | null | undefined) ?? null;
  }

  /**
   * A to-do without tasks shows nothing here, even if it has a title.
   */
  protected override renderReadonly() {
    const { todo } = this;
    if (!todo?.values?.length) return nothing;
    return html`
      <div class="todo-container">
        ${this.renderHead(todo)}
        <zux-form-todo-single readonly .values=${todo.values}></zux-form-todo-single>
      </div>
    `;
  }

  /**
   * A to-do without tasks looks like none: the button to add one appears instead of the head.
   * `edit` still hands over what is there, so a half-finished to-do can be continued.
   */
  protected override renderEditable() {
    const { todo } = this;
    const tasks = todo?.values ?? [];
    return html`
      <div class=${tasks.length ? 'newtodo' : 'newtodo nomargin'}>
        ${
          todo && tasks.length
            ? html`
                ${this.renderHead(todo)}
                <ul>
                  ${tasks.map(
                    ({ text }) => html`
                      <li dir="auto">${translateStoredText(text?.value ?? '')}</li>
                    `,
                  )}
                </ul>
              `
            : html`
                <zux-button fill="transparent" color="app-color" ?disabled=${this.disabled} @click=${this.edit}>
                  <zux-icon slot="start" name="plus" size="small"></zux-icon>
                  ${translateKey('ADDNEWACTION')}
                </zux-button>
              `
        }
      </div>
    `;
  }

  /**
   * Serves both the readonly and the editable view. The menu to edit or remove is left out if the
   * field is fixed or disabled.
   */
  private renderHead(todo: TodoRecord) {
    const title = translateStoredText(todo.title ?? '');
    const person = todo['user'] as TodoPerson | undefined;
    return html`
      <div class="row">
        <div class="about">
          <b dir="auto">${title}</b>
          <span class="who">
            ${
              person
                ? html`
                    <zux-avatar size="small" .user=${person}></zux-avatar>
                    ${userDisplayName(person)}
                  `
                : nothing
            }
            ${todo.duedate ? formatDate(todo.duedate, 'L') : nothing}
          </span>
        </div>
        ${this.isFixed || this.disabled ? nothing : entryMenu(title, this.edit, () => this.drop())}
      </div>
    `;
  }

  /**
   * An arrow function, because `entryMenu` receives it as a bare callback and `this` must remain
   * the field.
   */
  private readonly edit = async (): Promise<void> => {
    // A click may come before the forms do. The dialog then opens as soon as `setSlides` resolves
    // this promise.
    if (!this.slides) await new Promise<void>((resolve) => (this.tellSlides = resolve));
    // Loads the dialog on first use, as the import at the top brings only a type. It must be
    // finished before `presentModal` names the element.
    await import('./zux-form-todo-dialog');
    // Read after both waits, so that the dialog gets the properties as they are now and not as
    // they were at the click.
    const { slides, values, allPhotosRequired, allowLibrary } = this;
    // The dialog works on a copy: what is changed there reaches the field only through the answer
    // below. Without a to-do it starts with an empty object.
    const properties = {
      ...slides,
      todo: deepCopy(this.todo ?? {}),
      values,
      allPhotosRequired,
      allowLibrary,
    };
    const answer = await this.askInDialog(() =>
      presentInTurn(() => presentModal<TodoRecord | null>('zux-form-todo-dialog', properties)),
    );
    // Closing without data keeps the present to-do. An answer can't clear the field; that is left
    // to `drop`.
    if (answer.data) await this.setValue(answer.data);
  };

  /**
   * Null is the value of an empty field, so after the confirmation the button to add a to-do shows
   * again.
   */
  private async drop(): Promise<void> {
    if (await confirmRemoval(translateKey('DELETETODOTASKCONFIRM'))) await this.setValue(null);
  }
}
