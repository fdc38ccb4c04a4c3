/** The frame around a form field: the question, how to answer it, help, comments and what else belongs to it. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { loadElement } from '../../element-registry';
import '../components/zux-icon';
import type { DateInput } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { hostBridge, isAppOffline } from '@helpers/host-bridge';
import { observeResize } from '@helpers/observers';
import { isSecuredDocTenant } from '@helpers/secured-media';
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../theme/base-styles';
import { ZuxElement, type Watchers } from '../zux-element';
import { DelayedTask } from './delayed-task';
import { type FramedField, fieldText, isMediaField, isSwitchField, titleOf } from './field-titles';
import { replayAnimation } from './frame-animations';
import { type TitledFrame, renderTitles } from './frame-titles';
import { iconButton, iconButtonStyles } from './icon-button';
import { userMarkup } from './user-markup';
import { ZuxField } from './zux-field';
import { frameStyles } from './zux-form-input-container.styles';

/**
 * Delay given along with each edit of the comment. Leaving the text area doesn't wait for it, as
 * `onCommentLeft` finishes the task at once.
 */
const COMMENT_PAUSE = 500;
const RESIZE_PAUSE = 200;
/** Lets a field draw the title block within itself instead of above. */
export interface SlotInputConfig {
  /**
   * Receives the title block as a template with `slot="image-title"`; what it returns is drawn
   * before the slotted fields. While a config is set, the usual titles above the content are left
   * out.
   */
  inputFn: (title: unknown) => unknown;
  slideTitle?: string;
}

/**
 * The frame holds the comment but not the answer, which stays with the slotted fields. It writes
 * `invalid`, `ariaLabel` and `ariaDescription` into these fields, and tells the page by events
 * what happens around them.
 */
@customElement('zux-form-input-container')
export class ZuxFormInputContainer extends ZuxElement implements TitledFrame {
  static override styles = [baseStyles, iconButtonStyles, frameStyles];
  static override watchers: Watchers<ZuxFormInputContainer> = {
    field: (container) => container.onFieldSet(),
    invalid: (container) => container.onInvalidSet(),
  };

  @property({ attribute: false }) field?: FramedField;
  @property({ type: Boolean }) readonly = false;
  /** Marks the question as required. Needed where a condition requires the answer, which the field definition itself does not say. */
  @property({ type: Boolean }) required?: boolean;
  @property({ attribute: false }) animated = true;
  @property({ type: Boolean }) showComments = false;
  /** The question stands in a stored form. */
  @property({ type: Boolean }) isAuthored = false;
  /** The question belongs to a record, which has no place for comments and tasks. */
  @property({ type: Boolean }) isOfRecord = false;
  @property() comments?: string;
  @property({ attribute: false }) time?: DateInput | null;
  @property({ type: Boolean }) isLesson = false;
  @property({ type: Boolean }) isPreview = false;
  @property({ type: Boolean }) invalid = false;
  @property({ type: Boolean }) showDescriptionAndTitle = false;
  /** Shows the description also with readonly questions. */
  @property({ type: Boolean }) forceDescription = false;
  @property({ type: Boolean }) hideOptional = false;
  @property({ type: Boolean }) forceReadonly = false;
  @property({ attribute: false }) slotInputConfig?: SlotInputConfig;
  /** The description, with addresses of files that can be opened now. */
  @state() private description?: string;

  private readonly comment = new DelayedTask();
  private readonly resized = new DelayedTask();
  private resizing?: ResizeObserver;

  /**
   * Before the first render there are no titles to observe, so `componentDidLoad` starts the
   * watching then. This branch serves a frame that is attached again after `disconnectedCallback`
   * took its observer away.
   */
  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated) this.watchSize();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // A comment still waiting for its pause is reported now instead of being lost. A waiting
    // replay is merely dropped.
    void this.comment.finish();
    this.resized.drop();
    this.resizing?.disconnect();
    // `watchSize` returns early while an observer is set, so without this reset a frame attached
    // again would no longer notice changes of its size.
    this.resizing = undefined;
  }

  /**
   * `line` draws the border beneath a switch that is forced to be readonly, and `media` keeps the
   * side-by-side rules away from pictures.
   */
  protected override hostClasses() {
    const { field } = this;
    return {
      readonly: this.readonly,
      line: field && isSwitchField(field) && this.forceReadonly,
      media: field && isMediaField(field),
    };
  }

  protected override componentWillLoad(): void {
    this.onFieldSet();
  }

  protected override componentDidLoad(): void {
    this.watchSize();
  }

  /**
   * Shows the description as it stands first, then replaces it once the addresses of its files are
   * resolved, which is tried only offline or for tenants with secured documents.
   */
  protected async onFieldSet(): Promise<void> {
    const { field } = this;
    this.description = field?.description;
    this.markForTests();
    if (!field?.description || !(isAppOffline() || isSecuredDocTenant())) return;
    // In a dead spot this code may be missing, too. Then the text stands without its kept pictures.
    const code = await import('./stored-files').catch(() => undefined);
    const description = await code?.withStoredFiles(field.description);
    // The field may have been replaced during the waiting. If the text of question A arrives after
    // B was set, the comparison fails and B keeps its own description.
    if (description && field === this.field) this.description = description;
  }

  /**
   * Copies the flag in both directions: when the frame becomes valid again, its fields do, too.
   */
  protected onInvalidSet(): void {
    for (const field of this.fields) field.invalid = this.invalid;
  }

  /**
   * Runs after each render, since the field or its resolved description may have changed. Fields
   * that arrive later without a render are named by `onSlotChange`.
   */
  protected override updated(): void {
    this.nameFields();
  }

  protected override render() {
    const { field } = this;
    // Without a field not even the slot is drawn, so slotted inputs stay invisible and `fields` is
    // empty.
    if (!field) return nothing;
    const isSwitch = isSwitchField(field);
    const content = ['content-container'];
    if (this.readonly) content.push('readonly');
    // The stylesheet finds switches by this class through `.top-container:has(> .full-width) +
    // .hint`, so the hint has to remain the next sibling of the top container.
    if (isSwitch) content.push('full-width');
    if (field.allowTask) content.push('no-margin');
    if (field.type === FormFieldType.multiinput) content.push('no-padding');
    return html`
      <div class="top-container ${isSwitch && this.readonly ? 'column' : ''}">
        ${this.slotInputConfig ? nothing : renderTitles(this, field, this.description)}
        <div class=${content.join(' ')}>
          ${this.slotInputConfig?.inputFn(this.renderSlottedTitles(field, this.slotInputConfig))}
          <slot @slotchange=${this.onSlotChange}></slot>
          ${
            field.removable && !this.readonly
              ? iconButton({ icon: 'cross', label: translateKey('REMOVE'), action: () => this.emit('removed', field) })
              : nothing
          }
        </div>
      </div>
      ${
        field.helpBeneath
          ? html`
              <div class="hint">${userMarkup(fieldText(field.helpBeneath, this.isAuthored))}</div>
            `
          : nothing
      }
      ${this.renderFooter(field)} ${this.renderComments()}
    `;
  }

  private renderSlottedTitles(field: FramedField, { slideTitle }: SlotInputConfig) {
    return html`
      <div slot="image-title">
        ${
          slideTitle
            ? html`
                <div class="slide-title">${userMarkup(translateStoredText(slideTitle))}</div>
              `
            : nothing
        }
        ${renderTitles(this, field, this.description)}
      </div>
    `;
  }

  private renderFooter(field: FramedField) {
    const { allowComments, allowTask } = field;
    if (this.readonly || this.isOfRecord || !(allowComments || allowTask)) return nothing;
    return html`
      <div class="footer">
        ${
          allowComments
            ? html`
                <button type="button" aria-expanded=${this.showComments} @click=${() => (this.showComments = !this.showComments)}>
                  <zux-icon name="comment" size="small"></zux-icon>
                  ${translateKey('COMMENT')}
                </button>
              `
            : nothing
        }
        ${
          allowTask
            ? html`
                <button type="button" @click=${() => this.emit('taskClicked', field.name)}>
                  <zux-icon name="circle-plus" size="small"></zux-icon>
                  ${translateKey('ADDNEWACTION')}
                </button>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderComments() {
    // Readonly, the text decides; otherwise the toggle does. A comment with `showComments` off is
    // thus visible in a readonly frame and hidden in an editable one, while an empty comment can
    // be opened only for editing.
    if (this.readonly ? !this.comments : !this.showComments) return nothing;
    void loadElement('zux-form-text-area');
    return html`
      <zux-form-text-area
        class="comments"
        placeholder="COMMENT"
        aria-label=${translateKey('COMMENT')}
        .value=${this.comments}
        ?readonly=${this.readonly}
        @inputChanged=${this.onCommentChanged}
        @validityChanged=${stop}
        @inputBlurred=${this.onCommentLeft}
        @inputFocused=${this.onCommentFocused}
      ></zux-form-text-area>
    `;
  }

  // A comment is no answer: its events must not leave the frame.
  private onCommentChanged(event: CustomEvent<string>): void {
    event.stopPropagation();
    // Kept at once, so that a render during the pause writes the newest text back into the text
    // area and not an older one.
    this.comments = event.detail;
    this.comment.put(async () => void this.emit('commented', event.detail), COMMENT_PAUSE);
  }

  /** Resolves when the comment has been reported as it stands there. */
  async finishInput(): Promise<void> {
    // The text area goes first: finishing its input may still raise `inputChanged`, which puts a
    // new task. In the reverse order that last text would be left waiting. The optional calls
    // cover a closed comment and an element whose code hasn't loaded yet.
    await this.renderRoot.querySelector<ZuxField>('.comments')?.finishInput?.();
    await this.comment.finish();
  }

  private onCommentFocused(event: Event): void {
    event.stopPropagation();
    this.emit('commentFocused');
  }

  private onCommentLeft(event: Event): void {
    event.stopPropagation();
    void this.comment.finish();
  }

  /**
   * An arrow function, so that `this` holds when it is passed on as a handler. The page can stop
   * the focus by calling `preventDefault` on `headerClicked`. Only the first field is considered,
   * and a checkbox gets no focus from its title.
   */
  onHeaderClick = (): void => {
    if (this.emit('headerClicked').defaultPrevented) return;
    const [field] = this.fields;
    if (field?.inputElement instanceof HTMLInputElement && field.inputElement.type !== 'checkbox') void field.setFocus();
  };

  /**
   * Finds only fields assigned to the slot directly or through nested slots; one wrapped in
   * another element is missed. Before the first render the list is empty.
   */
  private get fields(): ZuxField[] {
    const slot = this.renderRoot?.querySelector<HTMLSlotElement>('slot:not([name])');
    return (slot?.assignedElements({ flatten: true }) ?? []).filter((element) => element instanceof ZuxField);
  }

  private onSlotChange(): void {
    // Only `true` is passed on here, so a field that arrives with its own `invalid` keeps it in a
    // valid frame.
    if (this.invalid) this.onInvalidSet();
    this.nameFields();
  }

  /** The labels here can't refer to inputs in other shadow roots, so the fields get their names as `ariaLabel`. */
  private nameFields(): void {
    const { field } = this;
    if (!field) return;
    const { hideLabel, placeholder } = field;
    const named = hideLabel && placeholder ? { title: placeholder } : field;
    // The name falls back to the description when there is no title. A hint equal to the name is
    // then left out below, so that it isn't read twice: without a title, "Seen from the street"
    // becomes the name and only the help beneath remains as description.
    const title = words(titleOf(named, this.isAuthored)).trim() || words(this.description).trim();
    const hints = [this.description, field.helpBeneath].map((text) => words(fieldText(text, this.isAuthored)).trim());
    const description = hints.filter((hint) => hint && hint !== title).join(' ');
    for (const element of this.fields) Object.assign(element, { ariaLabel: title, ariaDescription: description || null });
  }

  /**
   * Replays animations in lessons when the size changes: for text sequences in any case, for
   * numbers and image choices only if `animated`. In a preview of a text sequence the titles are
   * observed as well, so a change of their size counts even if the frame keeps its own.
   */
  private watchSize(): void {
    if (!this.isLesson || this.resizing || !this.field) return;
    const { type } = this.field;
    const isText = type === FormFieldType.textsequence;
    if (!isText && !(this.animated && (type === FormFieldType.number || type === FormFieldType.selectimage))) return;
    const replay = async (): Promise<void> => replayAnimation(this, type);
    this.resizing = observeResize(this, () => this.resized.put(replay, RESIZE_PAUSE));
    if (!isText || !this.isPreview) return;
    for (const title of this.renderRoot.querySelectorAll('.description, .label')) this.resizing.observe(title);
  }

  /** Tests in the browser find the fields by these attributes. */
  private markForTests(): void {
    const config = hostBridge().getConfig?.() as { isE2E?: boolean } | undefined;
    if (!this.field || !config?.isE2E) return;
    const { title, name, type, language } = this.field;
    // A field without a title is found by its name in capitals, so `poster` becomes `POSTER`.
    this.dataset['title'] = title ? translateKey(title) : (name ?? '').toUpperCase();
    this.dataset['type'] = type ?? '';
    this.dataset['language'] = language ?? '';
  }
}

/**
 * Keeps the validity of the comment from passing for that of the answer. It may stand below the
 * class because it is read only when comments are rendered.
 */
const stop = (event: Event): void => event.stopPropagation();
