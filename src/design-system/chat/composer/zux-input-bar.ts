/**
 * Where people write to each other, in chats, comments and answers: a text that grows, with people named in it, and all
 * ways to add pictures, videos, sounds and documents. The composer stores and sends nothing: pages do, on its events
 * `sendText` and `mediaInput`.
 *
 * @fires sendText
 * @fires mediaInput
 * @fires sendAttachment
 * @fires urlPreviewAdded
 * @fires isTyping
 * @fires inputFocused
 * @fires inputBlurred
 * @fires mentionsChanged
 * @fires bottomDialogToggled
 * @fires browseLibrary
 * @fires iconClicked
 * @fires mediaLoading
 * @fires replyCancelled
 * @fires dismissReplyClicked
 */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import { lateElement } from '../../cards/late-element';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import { isIOSDevice, isNativeShell, isWebHost } from '@helpers/device';
import { escapeMarkup } from '@helpers/escape-markup';
import { followKeyboard } from '@helpers/keyboard';
import { extractLinks } from '@helpers/links';
import { loadAhead } from '@helpers/load-ahead';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { openActionSheet } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { type Raising, ZuxElement, type Watchers } from '../../foundation/zux-element';
import '../../widgets/tabs/zux-tabs';
import '../../widgets/zux-avatar';
import type { QuotedMessage } from '../zux-chat-message-preview';
import { attachmentOptions } from './attachment-menu';
import type { AttachmentSources } from './attachment-sources';
import {
  type CaptureIconSettings,
  DEFAULT_INPUTS,
  INPUT_ICONS,
  type InputBarAdvancedOptions,
  type InputBarInputType,
  type SecondaryActionSettings,
} from './composer-settings';
import { keepFocus, renderLinkPreview, renderQuickReactions, renderTopIndication, roundButton } from './composer-parts';
import { TypingSignal } from './typing-signal';
import { inputBarStyles } from './zux-input-bar.styles';

/** The element of the text field; its class belongs to a higher floor and can't be imported here. */
interface TextArea extends HTMLElement {
  value?: string | null;
  mentions?: unknown;
  updateComplete: Promise<unknown>;
  hasText(): Promise<boolean>;
  updateValueAndFocus(text: string): Promise<void>;
  resetValue(): Promise<void>;
  setFocus(): Promise<void>;
  setBlur(): Promise<void>;
}

const BEFORE_FOCUS = 500;
const DOUBLE_TAP = 600;
const BEFORE_MENU = 200;
const PANEL_MS = 250;
const PANEL_HEIGHT = { web: 408, phone: 500 };
const KEYBOARD_LEAVES = 500;
const loadSources = () => import('./attachment-sources');

@customElement('zux-input-bar')
export class ZuxInputBarComponent extends ZuxElement {
  static override styles = [baseStyles, inputBarStyles];
  static override watchers: Watchers<ZuxInputBarComponent> = { value: (bar, value) => bar.onValueGiven(value) };

  @property() value?: string | null;
  @property() placeholder = 'ADDCOMMENT';
  @property() actionText = 'ZUVEXASEND';
  @property({ attribute: false }) secondaryActionSettings: SecondaryActionSettings = DEFAULT_INPUTS;
  @property({ attribute: false }) captureIconSettings: CaptureIconSettings = { icon: 'plus' };
  @property({ attribute: false }) advancedOptions?: InputBarAdvancedOptions;
  /** The height of the panel below the text, in pixels. */
  @property({ type: Number }) bottomDialogHeight?: number;

  @state() private focused = false;
  @state() private hasTextInside = false;
  @state() private showBottomDialog = false;
  @state() private currentTabIndex = 0;
  @state() private linkPreviews: { url: string }[] = [];
  /** The address whose preview the user has closed. */
  private closedPreview = '';
  /** Whether the text that was sent last is to be shown without the page behind its address. */
  isSentWithoutPreview = false;
  @state() private replyMessage?: QuotedMessage | null;

  @query('.capture') readonly captureIcon!: HTMLElement | null;
  @query('.panel') private panel?: HTMLElement | null;
  @query('zux-form-text-area') private textArea?: TextArea | null;
  /** What the user has written and not sent yet. */
  text = '';
  private sentAt = -Infinity;
  private sources?: Promise<AttachmentSources>;
  private readonly typing = new TypingSignal((isTyping) => this.emit('isTyping', isTyping));

  // What pages call

  /** Shows the message that the text answers above the text; without a message, removes it. */
  async updateReplyChatMessage(message?: QuotedMessage | null): Promise<void> {
    this.replyMessage = message;
  }

  /**
   * `atEnd` puts the caret behind the text, else it stays where it was. `now` leaves out the pause in which a menu or the
   * keyboard closes.
   */
  async focusInputField(atEnd = false, now = false): Promise<void> {
    if (!now) await new Promise((resolve) => setTimeout(resolve, BEFORE_MENU));
    if (atEnd && this.text) await this.textArea?.updateValueAndFocus(this.text);
    else await this.textArea?.setFocus();
  }

  async updateValueAndFocus(text: string): Promise<void> {
    this.takeText(text);
    await this.updateComplete;
    const { textArea } = this;
    if (!textArea) return;
    void textArea.resetValue();
    textArea.value = text;
    await textArea.updateComplete;
    await (text ? textArea.updateValueAndFocus(text) : textArea.setFocus());
  }

  /** Opens the panel below the text, or closes it. */
  async onToggleBottomDialog(callback?: () => unknown): Promise<void> {
    const { panel } = this;
    if (!panel) return;
    const isOpen = !this.showBottomDialog;
    panel.style.height = isOpen ? `${this.bottomDialogHeight}px` : '0';
    if (!animationsDisabled()) await new Promise((resolve) => setTimeout(resolve, PANEL_MS));
    this.showBottomDialog = isOpen;
    this.emit('bottomDialogToggled', isOpen);
    callback?.();
  }

  override connectedCallback(): void {
    super.connectedCallback();
    addEventListener('hideBottomDialog', this.onHideBottomDialog);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    removeEventListener('hideBottomDialog', this.onHideBottomDialog);
    this.typing.end();
  }

  protected override componentWillLoad(): void {
    this.bottomDialogHeight ??= isWebHost(this) ? PANEL_HEIGHT.web : PANEL_HEIGHT.phone;
    this.takeText(this.value ?? '');
  }

  protected override componentDidLoad(): void {
    // Photos are also added without a network, and browsers let people choose files only soon after a tap.
    loadAhead(loadSources);
    if (this.advancedOptions?.focusOnOpen) setTimeout(() => void this.textArea?.setFocus(), BEFORE_FOCUS);
  }

  protected override hostClasses() {
    return { expanded: this.showBottomDialog };
  }

  protected onValueGiven(value?: string | null): void {
    if ((value ?? '') === this.text) return;
    // What is shown is what is sent, also while somebody writes. He goes on at the end.
    if (this.focused) return void this.updateValueAndFocus(value ?? '');
    this.takeText(value ?? '');
    if (this.textArea) this.textArea.value = value;
  }

  // The text

  private takeText(text: string): void {
    this.text = text;
    this.hasTextInside = text !== '';
    this.setUrlPreview();
  }

  private onInput(event: CustomEvent<string | null>): void {
    event.stopPropagation();
    this.typing.go();
    this.takeText(event.detail ?? '');
  }

  /** The user has tapped on the conversation: the panel closes. */
  private readonly onHideBottomDialog = (): void => {
    if (this.showBottomDialog) void this.onToggleBottomDialog();
  };

  private onActionClick(event?: Event): void {
    const { text, advancedOptions = {} } = this;
    // After sending, the button for the library stands in the same place: the second tap of a double tap must not open it.
    if (!text && (event?.timeStamp ?? performance.now()) - this.sentAt < DOUBLE_TAP) return;
    impact();
    if (text) this.send(text);
    else void this.follow((sources) => sources.importFromLibrary());
    if (advancedOptions.keepFocusAfterAction) void this.textArea?.setFocus();
    if (advancedOptions.blurAfterAction) void this.textArea?.setBlur();
  }

  private send(text: string): void {
    this.typing.end();
    this.sentAt = performance.now();
    this.isSentWithoutPreview = Boolean(this.closedPreview);
    this.value = '';
    this.takeText('');
    void this.textArea?.resetValue();
    if (this.showBottomDialog) void this.onToggleBottomDialog();
    // The page may put the text back, so it is cleared before this event.
    this.emit('sendText', escapeMarkup(text));
  }

  /** On the desktop Enter sends the text, and Shift+Enter begins a new line; on phones Enter always begins a new line. */
  private onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Enter' && event.shiftKey) event.stopPropagation();
  }

  private onEnter(event: Event): void {
    event.stopPropagation();
    if (isWebHost(this) && this.text) this.onActionClick();
  }

  /** Only the first address in the text gets a preview. */
  private setUrlPreview(): void {
    if (!this.advancedOptions?.allowUrlPreview) return;
    const { links } = extractLinks(this.text);
    if (!links.includes(this.closedPreview)) this.closedPreview = '';
    const [url] = links.filter((link, index) => !index && link !== this.closedPreview);
    const [shown] = this.linkPreviews;
    if (url && url !== shown?.url) {
      this.linkPreviews = [{ url }];
      this.emit('urlPreviewAdded', true);
    } else if (!url && shown) this.dropPreview();
  }

  /** The user has closed the preview: it stays away until its address leaves the text. */
  private closePreview(): void {
    this.closedPreview = this.linkPreviews[0]?.url ?? '';
    this.dropPreview();
  }

  private dropPreview(): void {
    this.linkPreviews = [];
    this.emit('urlPreviewAdded', false);
  }

  // Attachments

  private async follow(way: (sources: AttachmentSources) => Promise<unknown>): Promise<void> {
    this.sources ??= loadSources().then((m) => new m.AttachmentSources(this));
    try {
      await way(await this.sources);
    } catch (error) {
      this.sources = undefined;
      this.emit('mediaLoading', false);
      reportError(error);
      const { presentToast } = await import('../../foundation/overlays/presenters');
      const message = translateKey('ATTACHMENTFAILED');
      await presentToast({ message, duration: 4000, icon: 'warning', iconColor: 'danger', position: 'top', closable: true });
    }
  }

  private async onCaptureIcon(event: Event): Promise<void> {
    event.stopPropagation();
    impact();
    if (this.focused && isNativeShell() && isIOSDevice()) await this.hideKeyboard();
    if (this.showBottomDialog) await this.onToggleBottomDialog();
    this.emit('iconClicked', true);
    const options = attachmentOptions(this.secondaryActionSettings, isWebHost(this));
    if (options.length === 1) return this.follow((sources) => sources.follow(options[0].way));
    const buttons = options.map(({ way, text, description, icon }) => ({
      text: translateKey(text),
      description: translateKey(description),
      icon,
      iconColor: 'app-color',
      handler: () => void this.follow((sources) => sources.follow(way)),
    }));
    await new Promise((resolve) => setTimeout(resolve, BEFORE_MENU));
    await openActionSheet(buttons, '', {}, this.captureIcon, null, 'above');
  }

  private async hideKeyboard(): Promise<void> {
    await new Promise<void>((resolve) => {
      const end = followKeyboard((height) => height || finish());
      const finish = (): void => {
        end();
        resolve();
      };
      setTimeout(finish, KEYBOARD_LEAVES);
      void this.textArea?.setBlur();
    });
  }

  private readonly dismissReply = (event: Event): void => {
    // The event that closes the quote must not reach the page, which would close the chat.
    event.stopPropagation();
    this.emit('dismissReplyClicked');
  };

  // What is drawn

  protected override render() {
    const { advancedOptions = {}, secondaryActionSettings } = this;
    const { allowInput = {} } = secondaryActionSettings;
    return html`
      ${this.linkPreviews.length ? renderLinkPreview(this.linkPreviews, () => this.closePreview()) : nothing}
      ${
        this.replyMessage
          ? lateElement(
              'zux-chat-message-preview',
              { message: this.replyMessage, className: 'input-bar' },
              { listeners: { closed: this.dismissReply } },
            )
          : nothing
      }
      <div
        class="outer ${this.focused ? 'focused' : ''} ${this.hasTextInside ? 'has-text' : ''} ${this.replyMessage ? 'replying' : ''}"
      >
        ${renderTopIndication(advancedOptions, () => this.emit('replyCancelled'))}
        <div class="row">
          ${this.renderCaptureIcon()} ${this.renderTextarea()} ${this.renderInputBarIcons()} ${this.renderAction()}
        </div>
        ${allowInput.gif ? this.renderBottomDialog() : nothing}
      </div>
      ${advancedOptions.showQuickReaction && this.focused ? renderQuickReactions((reaction) => this.emit('sendText', reaction)) : nothing}
    `;
  }

  /** While somebody writes, only the "+" stays, with all ways in its menu: the text gets the room. */
  private get isWriting(): boolean {
    return this.hasTextInside || (this.focused && !isWebHost(this) && this.isFoldable);
  }

  private get isFoldable(): boolean {
    const { secondaryActionSettings: settings, captureIconSettings } = this;
    return !captureIconSettings.avatar && attachmentOptions(settings, false).length > 1;
  }

  private renderCaptureIcon() {
    const { avatar, icon = 'plus', iconSize } = this.captureIconSettings;
    const { allowInput = {}, secondaryIconSize } = this.secondaryActionSettings;
    if (avatar) {
      return html`
        <zux-avatar .user=${avatar} size="medium"></zux-avatar>
      `;
    }
    if (!Object.values(allowInput).some(Boolean)) return nothing;
    const size = iconSize ?? (secondaryIconSize === 'extra-extra-extra-large' ? 'extra-extra-large' : secondaryIconSize);
    return html`
      <button
        type="button"
        class="icon capture ${this.showBottomDialog || this.focused ? '' : 'on'}"
        aria-label=${translateKey('ATTACH')}
        aria-haspopup="true"
        @mousedown=${keepFocus}
        @click=${this.onCaptureIcon}
      >
        <zux-icon name=${icon} size=${size ?? 'medium'}></zux-icon>
      </button>
    `;
  }

  private renderTextarea() {
    const { allowMention = false, otherIds, mentions } = this.advancedOptions ?? {};
    const isWeb = isWebHost(this);
    const hasGif = this.secondaryActionSettings.allowInput?.gif === true;
    const properties = {
      value: this.value,
      className: 'input-bar',
      resizable: 'both',
      initialRows: 1,
      maxRows: 5,
      mentionFitMaxRows: true,
      size: 'medium',
      allowCustomInput: true,
      allowMention,
      otherIds,
      mentions,
      disableEnter: isWeb,
      validateInput: false,
      placeholder: this.placeholder,
    };
    const listeners = {
      inputChanged: (event: CustomEvent<string | null>) => this.onInput(event),
      enterPressed: (event: Event) => this.onEnter(event),
      inputFocused: () => (this.focused = true),
      inputBlurred: () => (this.focused = false),
      // A text that is there already is edited in place.
      click: () => isWeb && !this.text && this.emit('sendAttachment', ''),
    };
    const placeholder = html`
      <div class="awaited"></div>
    `;
    return html`
      <div
        class="text ${hasGif ? 'with-gif' : ''}"
        @keydown=${{ handleEvent: (event: KeyboardEvent) => this.onKeyDown(event), capture: true }}
      >
        ${lateElement('zux-form-text-area', properties, { listeners, placeholder })}
        ${hasGif ? this.renderIcon('gif', 'gif-icon') : nothing}
      </div>
    `;
  }

  private renderInputBarIcons() {
    const { allowInput = {}, showAsSecondaryIcon = [], secondaryActions = [] } = this.secondaryActionSettings;
    const types: InputBarInputType[] = ['audio', ...(isWebHost(this) ? [] : (['camera'] as const)), ...showAsSecondaryIcon];
    return [
      ...[...new Set(this.isWriting ? [] : types)].filter((type) => allowInput[type]).map((type) => this.renderIcon(type)),
      ...(this.focused ? [] : secondaryActions).map(({ icon, iconColor, text, handler }) =>
        roundButton({ icon, color: iconColor, label: text ? translateKey(text) : icon, act: handler }),
      ),
    ];
  }

  private renderIcon(type: InputBarInputType, cssClass = '') {
    const { allowInputSettings = {}, secondaryIconSize = 'medium' } = this.secondaryActionSettings;
    const icon = INPUT_ICONS[type];
    if (!icon) return nothing;
    const act = (): void => {
      impact();
      void this.follow((sources) => sources.followIcon(type));
    };
    const color = allowInputSettings[type]?.cssClass;
    return roundButton({ icon, label: translateKey(INPUT_TEXTS[type]), act, cssClass, size: secondaryIconSize, color });
  }

  /** The button that sends; while there is no text, the button for the photo library. */
  private renderAction() {
    const { allowInput, showAsSecondaryIcon } = this.secondaryActionSettings;
    const hasLibrary = allowInput?.gallery === true;
    if (!this.hasTextInside && showAsSecondaryIcon?.includes('gallery')) return nothing;
    const isSending = this.hasTextInside || !hasLibrary;
    const isWeb = isWebHost(this);
    if (!isSending) {
      const { secondaryIconSize: size } = this.secondaryActionSettings;
      return roundButton({
        icon: 'photo-library',
        label: translateKey('PICKFROMLIBRARY'),
        act: (event) => this.onActionClick(event),
        size,
      });
    }
    const label = translateKey(this.actionText);
    return html`
      <zux-button
        class="send"
        size="medium"
        color="app-color"
        shape=${isWeb ? 'rectangular' : 'circular'}
        aria-label=${isWeb ? nothing : label}
        ?disabled=${!this.hasTextInside}
        @mousedown=${keepFocus}
        @click=${this.onActionClick}
      >
        ${
          isWeb
            ? label
            : html`
                <zux-icon name="send"></zux-icon>
              `
        }
      </zux-button>
    `;
  }

  private renderBottomDialog() {
    const tabs = (this.advancedOptions?.extraBottomDialogTab ?? []).map((tab) => ({
      ...tab,
      title: translateKey(tab.title ?? ''),
    }));
    const change = (event: CustomEvent<{ nextIndex: number }>): void => {
      event.stopPropagation();
      this.currentTabIndex = event.detail.nextIndex;
    };
    return html`
      <div class="panel" ?inert=${!this.showBottomDialog}>
        <div>
          <zux-tabs .tabs=${tabs} @tabSelected=${change}></zux-tabs>
          ${tabs.map(
            ({ value }, index) => html`
              <div class="tab" ?hidden=${index !== this.currentTabIndex}><slot name=${value}></slot></div>
            `,
          )}
        </div>
      </div>
    `;
  }
}

const INPUT_TEXTS: Record<InputBarInputType, string> = {
  audio: 'TAKEANEWAUDIO',
  video: 'VIDEO',
  gif: 'SELECTGIF',
  gallery: 'PICKFROMLIBRARY',
  camera: 'TAKEANEWPHOTO',
  document: 'ADDAFILE',
  emoji: '',
};

const impact = (): unknown => isNativeShell() && nativeBridge().haptics.impact('medium');

declare global {
  interface HTMLElementTagNameMap {
    'zux-input-bar': Raising<
      ZuxInputBarComponent,
      {
        bottomDialogToggled: boolean;
      }
    >;
  }
}
