/**
 * A field for formatted text: with bold words, lists, people mentioned with "@", and below it previews of the pages that the
 * text links to. The editor's code is not loaded where the text is only read.
 *
 * @fires mentionsChanged
 * @fires linkPreviewChanged
 */
import type { Watchers } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { setInputValue } from '@design-system/foundation/fields/form-input-helpers';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { linkedMarkup } from '@design-system/foundation/fields/user-markup';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { sendHostRequest } from '@helpers/host-bridge';
import { nextTry } from '@helpers/next-try';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import type { Mention } from '@models/mention';
import { LinkFinder, type LinkPreview } from './link-preview';
import type { NamedUser } from './mention-editor';
import type { MentionPlace, RichText, TextCommand } from './rich-text';

const SAVE_PAUSE = 250;
const LINK_PAUSE = 1000;
const BACK_AFTER = 200;
/**
 * The toolbar waits this long after a movement of the caret: asking the browser what is bold there takes longer than typing
 * a letter.
 */
const MOVE_PAUSE = 150;

const COMMANDS: [TextCommand, icon: string, label: string][] = [
  ['bold', 'bold', 'TEXTBOLD'],
  ['italic', 'italic', 'TEXTITALIC'],
  ['underline', 'underline', 'TEXTUNDERLINE'],
  ['insertUnorderedList', 'bullets', 'TEXTLIST'],
  ['insertOrderedList', 'ranking', 'TEXTNUMBERS'],
  ['undo', 'undo', 'UNDO'],
  ['redo', 'redo', 'REDO'],
];
const SWITCHES = COMMANDS.slice(0, 5).map(([command]) => command);

@customElement('zux-form-text-editor')
export class ZuxFormTextEditorComponent extends ZuxField<string> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    css`
      .input-container {
        display: block;
        padding: 0;
        overflow: hidden;
      }
      .tools {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-24);
        padding: 0.75rem var(--spacing-16);
        border-bottom: var(--border-width-01) solid var(--line);
      }
      button[aria-pressed='true'] {
        color: var(--app-color);
      }
      button:disabled {
        opacity: 0.4;
      }
      /* Bold is what somebody has made bold, also beside a bold title. */
      .text {
        min-height: 6rem;
        font-weight: var(--font-weight-400);
      }
      .text :is(.jodit-container, .jodit-workplace, iframe) {
        width: 100% !important;
        border: 0;
        /* Else browsers paint a frame white that does not say that it is dark, too. */
        color-scheme: light;
      }
      .text :is(textarea, .jodit-status-bar, .jodit-source) {
        display: none !important;
      }
      .previews {
        display: block;
        margin-top: var(--spacing-08);
      }
    `,
  ];
  static override watchers: Watchers<ZuxFormTextEditorComponent> = {
    ...ZuxField.watchers,
    disabled: (editor) => editor.onDisabled(),
  };

  @property() placeholder?: string;
  /** An "@" at the beginning of a word opens a choice of people to mention. */
  @property({ type: Boolean }) allowMention = false;
  /** Sent to the application when it lets the user choose people to mention. */
  @property({ attribute: false }) otherIds?: string[];
  /** Shows previews of the pages that the text links to. */
  @property({ type: Boolean }) allowLinkPreview = false;
  @property({ attribute: false }) linkPreviews: LinkPreview[] = [];
  /** Reports the sign "&" as it is, not as "&amp;". */
  @property({ type: Boolean }) formatAmpersandSymbol = false;
  @property({ type: Number }) customZIndex = 20000;

  @state() private active: readonly TextCommand[] = [];
  mentionedUsers: NamedUser[] = [];

  private readonly saving = new DelayedTask();
  private readonly linking = new DelayedTask();
  private readonly links = new LinkFinder();
  private readonly moving = new DelayedTask();
  private editor?: RichText;
  private starting?: Promise<void>;
  private named = '[]';
  /** The editor's text when it was last filled in or reported. */
  private told = '';
  private hasFocus = false;

  override get inputElement(): HTMLElement | null {
    return this.renderRoot?.querySelector('iframe') ?? null;
  }

  override async setFocus(): Promise<void> {
    await this.updateComplete;
    await this.starting;
    if (!this.disabled) this.editor?.focus();
  }

  override blur(): void {
    this.editor?.blur();
    super.blur();
    // When the page takes the focus away from an iframe, browsers do not tell the iframe.
    if (this.hasFocus) this.onLeft();
  }

  /** Adapts the height of the editor after the layout around it has changed. */
  updateSizing(): void {
    this.editor?.resize();
  }

  override async finishInput(): Promise<void> {
    await this.save();
    await super.finishInput();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.saving.drop();
    this.linking.drop();
    this.moving.drop();
    this.stopEditor();
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // An iframe that is moved within the page loses its document, so the editor has to start again.
    if (this.hasUpdated) this.requestUpdate();
  }

  protected override updated(changed: Map<PropertyKey, unknown>): void {
    super.updated(changed);
    const place = this.renderRoot.querySelector<HTMLElement>('.text');
    if (!place) this.stopEditor();
    else this.starting ??= this.startEditor(place).catch(() => void this.startLater());
  }

  /** The editor's code could not be loaded. */
  private async startLater(): Promise<void> {
    await nextTry();
    if (!this.isConnected || this.editor) return;
    this.starting = undefined;
    this.requestUpdate();
  }

  private async startEditor(place: HTMLElement): Promise<void> {
    const { RichText } = await import('./rich-text');
    if (!place.isConnected || !this.starting || this.editor) return;
    const look = {
      label: this.ariaLabel ?? translateKey(this.placeholder || 'TEXT'),
      placeholder: translateKey(this.placeholder ?? ''),
      zIndex: this.customZIndex,
    };
    this.editor = new RichText(place, look, {
      onChange: () => this.onChange(),
      onInput: (event) => this.onTyped(event),
      onFocus: () => this.onEntered(),
      onBlur: () => this.onLeft(),
      onMove: () => this.moving.put(async () => this.showActive(), MOVE_PAUSE),
    });
    this.fill(this.editor, this.localValue);
    this.named = JSON.stringify(this.editor.mentions);
    this.onDisabled();
  }

  private fill(editor: RichText, value: unknown): void {
    editor.value = String(value ?? '');
    this.told = editor.value;
    this.reported = undefined;
  }

  private stopEditor(): void {
    this.editor?.destroy();
    this.editor = this.starting = undefined;
  }

  protected onDisabled(): void {
    if (this.editor) this.editor.isDisabled = this.disabled;
  }

  /** Does not replace a text that the user is just writing. */
  protected override onValueSet(value: unknown): void {
    super.onValueSet(value);
    const { editor } = this;
    if (editor && !this.hasFocus && editor.value === this.told && value !== this.reported) this.fill(editor, value);
  }
  private reported?: string;

  override clear(): void {
    super.clear();
    if (this.editor) this.fill(this.editor, '');
  }

  private onEntered(): void {
    this.hasFocus = true;
    this.onFocus();
  }

  private onLeft(): void {
    this.hasFocus = false;
    void this.save();
    this.onBlur(new Event('blur'));
  }

  private showActive(): void {
    const { editor } = this;
    const active = editor ? SWITCHES.filter((command) => editor.isOn(command)) : [];
    if (active.join() !== this.active.join()) this.active = active;
  }

  private onChange(): void {
    // Waits for a pause in typing, because the form computes a lot after each change.
    this.saving.put(() => this.save(), SAVE_PAUSE);
    if (this.allowLinkPreview) this.linking.put(async () => this.findLinks(), LINK_PAUSE);
  }

  private onTyped(event: InputEvent): void {
    const start = this.allowMention && event.data?.endsWith('@') ? this.editor?.mentionStart() : undefined;
    if (start) void this.askForPeople(start);
  }

  private async save(): Promise<void> {
    const { editor } = this;
    this.saving.drop();
    if (!editor) return;
    const { value, mentions } = editor;
    if (value === this.told) return;
    this.told = value;
    const named = JSON.stringify(mentions);
    if (named !== this.named) {
      this.named = named;
      this.emit('mentionsChanged', { mentions } satisfies { mentions: Mention[] });
    }
    const text = this.formatAmpersandSymbol ? value.replaceAll('&amp;', '&') : value;
    this.reported = text;
    await setInputValue(text, this);
  }

  /** Asks the application to let the user choose people. If he chooses nobody, the "@" stays in the text. */
  private async askForPeople(start: MentionPlace): Promise<void> {
    await this.askInDialog(async () => {
      this.editor?.blur();
      const request = { type: 'mention', params: { otherIds: this.otherIds } };
      const answer = await sendHostRequest<{ data?: NamedUser | NamedUser[] } | null>(request).catch(() => undefined);
      const users = [answer?.data ?? []].flat();
      if (users.length) {
        this.mentionedUsers = users;
        this.editor?.name(users, start);
        await this.save();
      }
      await new Promise((resolve) => setTimeout(resolve, BACK_AFTER));
      this.editor?.focus();
    });
  }

  private findLinks(): void {
    const found = this.links.find(this.editor?.body.innerText.replaceAll('\u00a0', ' '), this.linkPreviews);
    if (found) this.takePreviews(found);
  }

  private takePreviews(linkPreviews: LinkPreview[]): void {
    this.linkPreviews = linkPreviews;
    this.emit('linkPreviewChanged', { linkPreviews });
  }

  protected override renderReadonly() {
    return html`
      <div dir="auto">${linkedMarkup(String(this.localValue ?? ''))}</div>
    `;
  }

  protected override renderEditable() {
    return html`
      <div class="input-container">
        <div class="tools" role="toolbar">
          ${COMMANDS.map(([command, icon, label]) =>
            iconButton({
              icon,
              label: translateKey(label),
              disabled: this.disabled,
              action: () => this.run(command),
              pressed: SWITCHES.includes(command) ? this.active.includes(command) : undefined,
            }),
          )}
        </div>
        <div class="text"></div>
      </div>
      ${this.allowLinkPreview && this.linkPreviews.length ? this.renderLinkPreviews() : nothing}
    `;
  }

  private run(command: TextCommand): void {
    this.editor?.run(command);
    this.showActive();
    void this.save();
  }

  private renderLinkPreviews() {
    const properties = { readonly: true, canCloseLinkPreviews: true, linkPreviews: this.linkPreviews, className: 'previews' };
    const take = (event: CustomEvent<{ linkPreviews: LinkPreview[] }>): void => {
      event.stopPropagation();
      this.links.close(this.linkPreviews, event.detail.linkPreviews);
      this.takePreviews(event.detail.linkPreviews);
    };
    return lateElement('zux-form-url', properties, { listeners: { linkPreviewChanged: take } });
  }
}
