/**
 * A field for several lines of text, such as long answers, comments and remarks. It is a `<textarea>`, or an editable
 * paragraph where people can be mentioned with "@" or the application adds things to the text.
 *
 * @fires enterPressed
 * @fires enterMentionPressed
 * @fires tabPressed
 * @fires mentionsChanged
 * @fires linkPreviewChanged
 */
import type { Raising } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { tabStop } from '@design-system/foundation/fields/tab-stop';
import { guard } from 'lit/directives/guard.js';
import { nativeBridge } from '@core/platform/native-bridge';
import type { Mention } from '@models/mention';
import { mentionTag, splitByMentions } from '@design-system/cards/entries/mentions';
import { lateElement } from '@design-system/cards/late-element';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-icon';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { setInputValue } from '@design-system/foundation/fields/form-input-helpers';
import { iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { type CaretPoint, focusContentEditableEnd, setCaret } from '@helpers/caret';
import { isIOSDevice, isNativeShell, isWebHost } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { escapeMarkup } from '@helpers/escape-markup';
import { hostBridge, sendHostRequest } from '@helpers/host-bridge';
import { keepTyped } from '@helpers/typed-ahead';
import { disableKeyboardResize, enableKeyboardResize, isInForm } from '@helpers/keyboard';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { LinkFinder, type LinkPreview } from './link-preview';
import { MentionEditor, type NamedUser } from './mention-editor';

interface InlineAction {
  text: string;
  icon: string;
  iconColor?: string;
  handler?: (event: Event) => unknown;
}

/** Looks for the names in the text as it was typed, before its special characters are escaped. */
const withTags = (text: string, mentions: readonly Mention[]): string =>
  splitByMentions(text, mentions)
    .map((piece) => (typeof piece === 'string' ? escapeMarkup(piece) : (mentionTag(piece) ?? escapeMarkup(piece.content ?? ''))))
    .join('');

const COUNT_PAUSE = 2000;
const PREVIEW_PAUSE = 1000;

@customElement('zux-form-text-area')
export class ZuxFormTextArea extends ZuxField<string> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    css`
      textarea.input-container {
        display: block;
        width: 100%;
        max-width: 100%;
        padding-block: calc((var(--field-height) - 1.5em) / 2 - var(--border-width-01));
        font: inherit;
        color: inherit;
        caret-color: var(--app-color);
        outline: none;
      }
      /* Whoever lays a button over the end of the field says how wide it is. A placeholder keeps its one line. */
      .mention-container:not(:empty),
      textarea:not(:placeholder-shown) {
        padding-inline-end: var(--button-width, var(--field-padding));
      }
      textarea.grows {
        field-sizing: content;
        max-height: calc(var(--rows) * 1lh + var(--field-height) - 1lh);
      }
      .mention-container.input-container {
        display: block;
        min-height: calc(2lh + var(--field-height) - 1lh);
        margin: 0;
        padding-block: calc((var(--field-height) - 1.5em) / 2 - var(--border-width-01));
        overflow-wrap: anywhere;
        caret-color: var(--app-color);
        outline: none;
      }
      .mention-container.fit-max-rows {
        max-height: calc(var(--rows) * 1lh + var(--field-height) - 1lh);
        min-height: 0;
        overflow: auto;
      }
      .mention-container:empty::before {
        content: attr(data-placeholder);
        color: var(--ink-soft);
        pointer-events: none;
      }
      .previews {
        display: block;
        margin-top: var(--spacing-08);
      }
      p {
        white-space: pre-wrap;
      }
      .box {
        position: relative;
      }
      .box:has(.actions) textarea {
        padding-inline-end: 3rem;
      }
      .actions {
        position: absolute;
        top: 0;
        inset-inline-end: var(--spacing-16);
        display: grid;
        gap: var(--spacing-16);
        padding-block: calc((var(--field-height) - 1rem) / 2);
      }
      .segments {
        margin-top: var(--spacing-04);
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
    `,
  ];

  @property() placeholder?: string;
  @property({ attribute: false }) validateInput = true;
  @property({ type: Number }) initialRows = 2;
  /** Sets the number of rows by the text that the field has at the start. */
  @property({ type: Boolean }) autoInitialRows = false;
  @property() resizable = 'both';
  @property({ type: Boolean }) disableEnter = false;
  @property({ type: Boolean }) disableTab = false;
  @property({ type: Boolean }) focusOnRendered = false;
  @property({ type: Boolean }) scrollIntoViewOnFocus = false;
  @property({ type: Number }) inputTabIndex?: number;
  @property({ type: Number }) maxCharacters?: number;
  @property({ reflect: true }) size = 'large';

  /** An "@" at the beginning of a word opens a choice of people to mention. */
  @property({ type: Boolean }) allowMention = false;
  @property({ type: Boolean }) allowCustomInput = false;
  /** The people who are mentioned in the stored text. */
  @property({ attribute: false }) mentions?: Mention[] | null;
  /** Sent to the application when it lets the user choose people to mention. */
  @property({ attribute: false }) otherIds?: string[];
  /** The box grows with its text up to this number of rows. */
  @property({ type: Number }) maxRows?: number;
  /** Limits the height of the editable paragraph to `maxRows`. */
  @property({ type: Boolean }) mentionFitMaxRows = false;
  @property({ type: Boolean }) disableEnterOnMention = false;
  /** Shows previews of the pages that the text links to. */
  @property({ type: Boolean }) allowLinkPreview = false;
  @property({ attribute: false }) linkPreviews: LinkPreview[] = [];

  /** Icon buttons at the end of the box that do something with the text. */
  @property({ attribute: false }) inlineActions?: InlineAction[];
  /** Shows how many SMS messages the text needs. */
  @property({ type: Boolean }) displaySegmentsCount = false;
  @state() private segmentsCount?: number;

  private readonly counting = new DelayedTask();
  private readonly linking = new DelayedTask();
  private readonly links = new LinkFinder();
  private wasResizeOff = false;
  private editor?: MentionEditor;
  private named = '';
  private typed?: string;

  override get inputElement(): HTMLElement | null {
    return this.box ?? this.paragraph;
  }

  private get box(): HTMLTextAreaElement | null {
    return this.renderRoot?.querySelector('textarea') ?? null;
  }

  private get paragraph(): HTMLElement | null {
    return this.renderRoot?.querySelector('.mention-container') ?? null;
  }

  private get isParagraph(): boolean {
    return this.allowMention || this.allowCustomInput;
  }

  /** Whether there is any text to send. */
  async hasText(): Promise<boolean> {
    return Boolean(this.editor?.text.trim());
  }

  /** Inserts the text at the caret, or replaces the whole text. */
  async updateValueAndFocus(text: string, isAtCaret = false): Promise<void> {
    const { editor, paragraph } = this;
    if (!editor || !paragraph) return;
    if (isAtCaret) {
      editor.insert(text);
      await this.saveParagraph();
      return;
    }
    editor.fill(text, this.mentions);
    focusContentEditableEnd(paragraph);
  }

  async getCaretPosition(): Promise<CaretPoint | undefined> {
    return this.editor?.caret;
  }

  async setCaretPosition(point: CaretPoint): Promise<void> {
    setCaret(point);
  }

  async setBlur(): Promise<void> {
    this.inputElement?.blur();
  }

  async resetValue(): Promise<void> {
    this.clear();
    if (this.box) this.box.rows = this.initialRows;
  }

  /** Empties the paragraph at once: the end of a word that is being composed would report the old text again. */
  override clear(): void {
    super.clear();
    if (this.box) this.box.value = '';
    this.typed = '';
    this.editor?.fill('', []);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.counting.drop();
    this.linking.drop();
    if (this.wasResizeOff) disableKeyboardResize();
  }

  protected override updated(changed: Map<PropertyKey, unknown>): void {
    super.updated(changed);
    const { paragraph } = this;
    // It may also appear later: forms can change from reading to editing.
    if (!paragraph || paragraph === this.editor?.paragraph) return;
    this.editor = new MentionEditor(paragraph);
    this.editor.fill(String(this.localValue ?? ''), this.mentions);
    this.named = JSON.stringify(this.editor.mentions);
    if (this.focusOnRendered) void this.setFocus();
  }

  protected override componentDidLoad(): void {
    void this.countSegments();
    if (isIOSDevice() && !isInForm(this)) {
      this.wasResizeOff = hostBridge().isKeyboardResizeModeInactive?.() ?? false;
      enableKeyboardResize();
    }
    if (this.autoInitialRows) this.fitRows();
    this.grow();
    if (this.focusOnRendered) void this.setFocus();
  }

  /** Safari before 26.2 and Firefox leave that to the page. */
  private grow(): void {
    if (this.maxRows && !CSS.supports('field-sizing', 'content') && this.box?.clientHeight) this.fitRows();
  }

  private fitRows(): void {
    const { box } = this;
    if (!box) return;
    box.rows = 1;
    const { lineHeight, paddingTop, paddingBottom } = getComputedStyle(box);
    const height = box.scrollHeight - parseFloat(paddingTop) - parseFloat(paddingBottom);
    box.rows = Math.max(1, Math.round(height / parseFloat(lineHeight)));
  }

  protected override onValueSet(value: unknown): void {
    super.onValueSet(value);
    const { box, editor } = this;
    const text = String(this.localValue ?? '');
    if (box && box.value !== text) {
      box.value = text;
      this.grow();
    }
    // Text that the user has typed is in the paragraph already. Filling it in again would remove what he has typed since.
    if (editor && text !== this.typed) editor.fill(text, this.mentions);
  }

  protected override renderReadonly() {
    const text = String(this.localValue ?? '');
    return html`
      <p>${this.mentions?.length ? userMarkup(withTags(text, this.mentions)) : text}</p>
    `;
  }

  protected override hostClasses() {
    return { 'swiper-no-swiping': true, 'inline-actions': Boolean(this.inlineActions?.length) };
  }

  protected override renderEditable() {
    return html`
      <div class="box">
        ${this.isParagraph ? this.renderMentionContainer() : this.renderBox()}
        <slot name="right"></slot>
        ${this.inlineActions?.length ? this.renderActions(this.inlineActions) : nothing}
      </div>
      ${
        this.displaySegmentsCount && this.segmentsCount !== undefined
          ? html`
              <div class="segments">
                ${translateKey('SEGMENTSCOUNT', { smart_count: this.segmentsCount, n: this.segmentsCount })}
              </div>
            `
          : nothing
      }
      ${this.allowLinkPreview && this.linkPreviews.length ? this.renderLinkPreviews() : nothing}
    `;
  }

  private renderActions(actions: InlineAction[]) {
    // Only few text areas have such buttons, so their tooltips are loaded when needed.
    void loadElement('zux-tooltip');
    return html`
      <div class="actions">
        ${actions.map(
          ({ text, icon, iconColor, handler }) => html`
            <zux-tooltip content=${translateKey(text)} placement="top" hoverable>
              <button type="button" aria-label=${translateKey(text)} ?disabled=${this.disabled} @click=${handler}>
                <zux-icon name=${icon} size="small" color=${iconColor ?? nothing}></zux-icon>
              </button>
            </zux-tooltip>
          `,
        )}
      </div>
    `;
  }

  /**
   * Asks the application for the number of SMS messages. It also gets the answers of the form around the field, because it
   * needs them to count.
   */
  private async countSegments(): Promise<void> {
    const form = closestElement<HTMLElement & { getData?(): Promise<object> }>(this, 'zux-form-dynamic');
    if (!this.displaySegmentsCount || !form?.getData) return;
    const params = { value: this.localValue, data: await form.getData() };
    const count = await sendHostRequest<number>({ type: 'sms-segments-count', params }).catch(() => undefined);
    if (typeof count === 'number') this.segmentsCount = count;
  }

  /** The editable paragraph. Only `MentionEditor` changes its content. */
  private renderMentionContainer() {
    return html`
      <p
        class="input-container mention-container ${this.mentionFitMaxRows ? 'fit-max-rows' : ''}"
        style=${this.maxRows ? `--rows:${this.maxRows}` : nothing}
        role="textbox"
        aria-multiline="true"
        aria-label=${this.ariaLabel ?? (translateKey(this.placeholder ?? '') || nothing)}
        aria-description=${this.ariaDescription || nothing}
        aria-required=${this.required}
        aria-invalid=${this.showsError}
        aria-describedby="error"
        data-placeholder=${translateKey(this.placeholder ?? '')}
        tabindex=${tabStop(this.inputTabIndex, 0)}
        contenteditable=${this.disabled ? 'false' : 'plaintext-only'}
        @input=${this.onParagraphInputChanged}
        @compositionend=${({ data }: CompositionEvent) => data.endsWith('@') && this.takeParagraph()}
        @keydown=${this.onKeyDown}
        @focus=${this.onFocus}
        @blur=${this.onBlur}
      ></p>
      <slot name="placeholder"></slot>
    `;
  }

  private renderLinkPreviews() {
    const properties = { readonly: true, canCloseLinkPreviews: true, linkPreviews: this.linkPreviews, className: 'previews' };
    const take = ({ detail }: CustomEvent<{ linkPreviews: LinkPreview[] }>): void => {
      this.links.close(this.linkPreviews, detail.linkPreviews);
      this.linkPreviews = detail.linkPreviews;
    };
    return lateElement('zux-form-url', properties, { listeners: { linkPreviewChanged: take } });
  }

  private async onParagraphInputChanged({ inputType, data }: InputEvent): Promise<void> {
    // The choice of people waits until the word has been composed, as it would end it.
    await this.takeParagraph(!inputType.includes('Composition') && Boolean(data?.endsWith('@')));
  }

  private async takeParagraph(mayBeMention = true): Promise<void> {
    const { editor } = this;
    if (!editor) return;
    this.beginUse();
    const start = this.allowMention && mayBeMention ? editor.mentionStart() : undefined;
    // Whoever types "@" goes on with the name. On a phone, the list opens without the keyboard.
    const endTyping = start && isWebHost(this) ? keepTyped() : undefined;
    await this.saveParagraph();
    if (this.allowLinkPreview) this.linking.put(async () => this.findLinks(), PREVIEW_PAUSE);
    if (start) await this.onHandleMentionInput(editor, start).finally(endTyping);
  }

  /** Asks the application to let the user choose people. If he chooses nobody, the "@" stays in the text. */
  private async onHandleMentionInput(editor: MentionEditor, start: CaretPoint): Promise<void> {
    const hideKeyboard = (): unknown => isNativeShell() && nativeBridge().keyboard.hide();
    // After the "@" was typed the browser moves the caret once more.
    await new Promise((resolve) => setTimeout(resolve));
    await this.askInDialog(async () => {
      this.paragraph?.blur();
      hideKeyboard();
      const request = { type: 'mention', params: { otherIds: this.otherIds } };
      const answer = await sendHostRequest<{ data?: NamedUser | NamedUser[] } | null>(request).catch(() => undefined);
      const users = [answer?.data ?? []].flat();
      this.paragraph?.focus();
      setCaret(start);
      if (!users.length) return;
      editor.name(users, start);
      await this.saveParagraph();
    });
  }

  private async saveParagraph(): Promise<void> {
    const { editor } = this;
    if (!editor) return;
    const { text, mentions } = editor;
    const named = JSON.stringify(mentions);
    if (named !== this.named) {
      this.named = named;
      this.mentions = mentions;
      this.emit('mentionsChanged', { mentions });
    }
    this.typed = text;
    await setInputValue(text, this, false, this.validateInput);
    if (this.displaySegmentsCount) this.counting.put(() => this.countSegments(), COUNT_PAUSE);
  }

  /** Updates the previews when the links in the text have changed. */
  private findLinks(): void {
    const found = this.links.find(this.editor?.text ?? String(this.localValue ?? ''), this.linkPreviews);
    if (!found) return;
    this.linkPreviews = found;
    this.emit('linkPreviewChanged', { linkPreviews: found });
  }

  private renderBox() {
    return html`
      <textarea
        class=${this.maxRows ? 'input-container grows' : 'input-container'}
        name=${this.name ?? nothing}
        rows=${this.initialRows}
        .value=${guard([], () => String(this.localValue ?? ''))}
        placeholder=${translateKey(this.placeholder ?? '')}
        maxlength=${this.maxCharacters ?? nothing}
        tabindex=${tabStop(this.inputTabIndex)}
        style=${[this.resizable === 'both' ? '' : `resize:${this.resizable}`, this.maxRows ? `--rows:${this.maxRows}` : ''].join(
          ';',
        )}
        ?disabled=${this.disabled}
        aria-label=${this.ariaLabel ?? (translateKey(this.placeholder ?? '') || nothing)}
        aria-description=${this.ariaDescription || nothing}
        aria-required=${this.required}
        aria-invalid=${this.showsError}
        aria-describedby="error"
        @input=${this.onInput}
        @keydown=${this.onKeyDown}
        @focus=${this.onFocus}
        @blur=${this.onBlur}
      ></textarea>
    `;
  }

  protected override onFocus(): void {
    super.onFocus();
    this.grow();
    if (this.scrollIntoViewOnFocus) this.scrollIntoView({ block: 'nearest' });
  }

  private onInput(): void {
    this.beginUse();
    this.grow();
    void setInputValue(this.box?.value ?? '', this, false, this.validateInput);
    if (this.allowLinkPreview) this.linking.put(async () => this.findLinks(), PREVIEW_PAUSE);
    if (this.displaySegmentsCount) this.counting.put(() => this.countSegments(), COUNT_PAUSE);
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Enter') {
      const isBehindMention = Boolean(this.editor?.isBehindMention);
      if (this.disableEnter || (isBehindMention && this.disableEnterOnMention)) event.preventDefault();
      // Where Enter begins no new line, it ends the text.
      if (this.disableEnter) this.endUse();
      if (isBehindMention) this.emit('enterMentionPressed', true);
      this.emit('enterPressed', true);
    }
    if (event.key === 'Tab') {
      if (this.disableTab) event.preventDefault();
      this.emit('tabPressed', true);
    }
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-text-area': Raising<
      ZuxFormTextArea,
      {
        inputChanged?: string | null;
      }
    >;
  }
}
