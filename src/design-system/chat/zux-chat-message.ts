/**
 * One message: words, media, a file, a call, or a line that says what happened. The element only reports what is tapped or
 * held; the chat around it decides what follows.
 *
 * @fires clicked
 * @fires messageClick
 * @fires presshold
 * @fires mediaChatClicked
 * @fires conferenceMessageClicked
 * @fires repliedMessageClicked
 * @fires avatarClicked
 * @fires usernameClicked
 * @fires statusClicked
 * @fires retryClicked
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { replaceMentions } from '../cards/entries/mentions';
import { lateElement } from '../cards/late-element';
import '../foundation/components/zux-icon';
import '../foundation/components/zux-loader';
import { ChatMessageType, chatMessageMediaType, isMediaMessage, isNotificationMessage } from '@helpers/chat-media';
import { formatDate, formatMoment } from '@helpers/dates';
import { fileIconFromExtension, isAudioFile, isVideoFile } from '@helpers/file-types';
import { designSystemPipes } from '@helpers/format';
import { readSession } from '@helpers/host-bridge';
import { extractLinks } from '@helpers/links';
import { linkifyUrls } from '@helpers/markup';
import { isAnnotated } from '@helpers/stored-notes';
import { translateStoredText, writtenName } from '@helpers/text';
import { words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import { openFile } from '../foundation/open-file';
import { baseStyles } from '../foundation/theme/base-styles';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/audio/zux-audio-player';
import '../widgets/zux-avatar';
import '../widgets/zux-img';
import '../widgets/zux-tag';
import { type ChatMessageDisplay, type ChatUser, type PressHoldDetail, dateOfToken } from './chat-message-display';
import { onPressAndHold } from './press-and-hold';
import './zux-chat-message-preview';
import { chatMessageStyles } from './zux-chat-message.styles';
import './zux-text';

/**
 * Drawing goes from render to a notice or to renderInner, which puts the header, the avatar and
 * the content box around the words, the call or the media. Every tap inside the main block ends in
 * onClickMessage, while a hold and the menu button both end in tellHold. With asyncRender the
 * owner must call initMessage first and renderContent after it, as zux-chat does.
 */
@customElement('zux-chat-message')
export class ZuxChatMessage extends ZuxElement {
  static override styles = [baseStyles, chatMessageStyles];

  @property({ attribute: false }) message?: ChatMessageDisplay;
  /**
   * Set by the owner: a tap only emits the opposite value and leaves this one as it is. It shows
   * only while canSelect is true.
   */
  @property({ type: Boolean }) selected = false;
  /**
   * First of a run of messages; only then do messages from others get the header with name and
   * time.
   */
  @property({ type: Boolean }) isFirst = false;
  /**
   * Last of a run; only then is the avatar drawn, so it appears once beside several messages.
   */
  @property({ type: Boolean }) isLast = false;
  /** The next message holds media. */
  @property({ type: Boolean }) isNextImage = false;
  @property({ type: Boolean }) hasOptions = false;
  /**
   * Takes effect only on the user's own messages, and never on notices.
   */
  @property({ type: Boolean }) hasStatus = false;
  /** All others have read the message. */
  @property({ type: Boolean }) receivedByOthers = false;
  /** Nothing is drawn before `initMessage`, and no media before `renderContent`. */
  @property({ type: Boolean }) asyncRender = false;
  @property({ type: Boolean }) isGroup = false;
  /** The list shows the day above the message. */
  @property({ type: Boolean }) isUnderDay = false;
  /** The user may also choose messages that others have sent. */
  @property({ type: Boolean }) forceDelete = false;
  /** The share of the width that media take. */
  @property({ type: Number }) imageWidthRatio?: number;
  @property({ type: Boolean }) preventVideoPreloading = false;
  /**
   * Only the value 'loading' has an effect here: it sets the host class of that name.
   */
  @property() animation?: string;

  /**
   * Opens the way for images, videos and link previews when asyncRender is set. Nothing here sets
   * it back to false, so media once drawn stay.
   */
  @state() private isVisible = false;
  @state() private shouldRender = false;
  /**
   * Absent until the bubble is drawn, and absent for notices, which have no such box.
   */
  @query('.message-content') private content?: HTMLElement | null;
  @query('.more') private moreButton?: HTMLElement | null;
  /**
   * Becomes true once the hold handler is attached. Without it each later update would attach
   * another one, and a single hold would be reported several times.
   */
  private lockAssignPress = false;

  /** Draws the message; its media follow with `renderContent`. */
  async initMessage(): Promise<void> {
    // Waiting for the update lets the caller measure the finished frame: zux-chat sets its scroll
    // position after these promises resolve.
    this.shouldRender = true;
    await this.updateComplete;
  }

  /**
   * Call it after initMessage, since on its own it draws nothing while asyncRender is set. The
   * chat awaits it bubble by bubble, so the newest messages start their media first.
   */
  async renderContent(): Promise<void> {
    this.isVisible = true;
    await this.updateComplete;
  }

  protected override hostClasses() {
    const { isFirst, isLast, animation } = this;
    const isSelectable = this.canSelect();
    // An element without a message is not anonymous, only one whose message names no sender.
    const anonymous = Boolean(this.message) && !this.isKnown;
    return {
      anonymous,
      first: isFirst,
      last: isLast,
      choosing: this.message?.readonly === false,
      selectable: isSelectable,
      selected: isSelectable && this.selected,
      loading: animation === 'loading',
    };
  }

  /**
   * With asyncRender the first update has no content box yet, so this tries again after each
   * update until the box exists. The handler reads the message when the hold happens, so it also
   * reports a message that was replaced in the meantime.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    if (!this.content || this.lockAssignPress) return;
    this.lockAssignPress = true;
    onPressAndHold(this.content, () => this.tellHold());
  }

  protected override render() {
    const { message } = this;
    if (!message || (this.asyncRender && !this.shouldRender)) return nothing;
    // Compared with true, so a message without the flag counts as somebody else's.
    const isOwn = message.isAlternate === true;
    const isNotice = isNotificationMessage({ type: message.type });
    // The status stands outside the block that listens for taps, so a tap on retry or on the
    // status does not also emit messageClick or toggle the choice.
    return html`
      <div class=${isOwn ? 'user-message' : 'other-message'} @click=${this.onClickMessage}>
        ${isNotice ? this.renderNotification(message) : this.renderInner(message)}
      </div>
      ${this.hasStatus && isOwn && !isNotice ? this.renderMessageStatus(message) : nothing}
    `;
  }

  /**
   * A message without a known sender gets no avatar column at all, whereas a known one gets at
   * least the empty block from renderUser.
   */
  private renderInner(message: ChatMessageDisplay) {
    const isOwn = message.isAlternate === true;
    return html`
      ${this.isFirst && !isOwn ? this.renderHeader(message) : nothing}
      ${isOwn || !this.isKnown ? nothing : this.renderUser(message.author)}
      <div class="inner">${this.renderMessageContent(message)} ${this.hasOptions ? this.renderMore() : nothing}</div>
    `;
  }

  /** The time of the user's own messages stands below them. */
  private renderHeader({ time, author }: ChatMessageDisplay) {
    return html`
      <div class="head">
        ${
          this.isGroup
            ? html`
                <bdi class="name" @click=${() => this.emit('usernameClicked', author)}>${nameOf(author)}</bdi>
              `
            : nothing
        }
        ${time ? this.timeOf(time) : nothing}
      </div>
    `;
  }

  private renderUser(author: ChatUser | null | undefined) {
    if (!author || !this.isLast) {
      return html`
        <div class="empty-user"></div>
      `;
    }
    return html`
      <div class="user-container" @click=${() => this.emit('avatarClicked', author)}>
        <zux-avatar .user=${author} size="small"></zux-avatar>
      </div>
    `;
  }

  /**
   * The cases exclude each other in this order: a call, then media, then words. A link preview
   * comes in addition, above the words, and waits for isShown like the media do. A quoted message
   * goes on top in every case.
   */
  private renderMessageContent(message: ChatMessageDisplay) {
    const { options = {}, replyMessage } = message;
    const type = typeOf(message);
    const hasMedia = isMediaMessage(flat(message));
    const classes = [
      type,
      hasMedia && 'img',
      this.isNextImage && 'next-img',
      this.hasOptions && 'has-more',
      replyMessage && 'reply',
    ];
    // The owner can suppress the loader: isLoading with hideLoading gives false, isLoading alone
    // gives true. Only media show it.
    const isWaiting = options.isLoading && !options.hideLoading;
    return html`
      <div class="message-content ${classes.filter(Boolean).join(' ')}">
        ${
          replyMessage
            ? html`
                <zux-chat-message-preview
                  class="sent"
                  .message=${replyMessage}
                  @click=${() => this.emit('repliedMessageClicked', replyMessage.timetoken)}
                ></zux-chat-message-preview>
              `
            : nothing
        }
        ${type === ChatMessageType.texturlpreview && this.isShown ? this.renderLinkPreview(message) : nothing}
        ${type === ChatMessageType.videocall ? this.renderCall() : hasMedia ? nothing : this.renderInnerMessage(message)}
        ${hasMedia ? this.renderRichContentMessage(message, type, isWaiting) : nothing}
      </div>
    `;
  }

  /**
   * The content is handed over as it is stored, together with the functions that turn it into what
   * is shown. Links take a light colour in the user's own messages and the app colour in others.
   */
  private renderInnerMessage({ content, mentions, isAlternate }: ChatMessageDisplay) {
    const colour = isAlternate ? 'light' : 'app-color';
    const conversions = [
      (text: string) => translateStoredText(text),
      // Before the links, as texts with links are left alone here.
      (text: string) => (mentions?.length ? replaceMentions(text, mentions, false) : text),
      (text: string) => linkifyUrls(text, false, colour),
    ];
    return html`
      <zux-text .content=${content} .extraConversion=${conversions}></zux-text>
    `;
  }

  private renderLinkPreview({ content }: ChatMessageDisplay) {
    // Only the first link gets a preview. Where the words hold none, url is undefined and the
    // method draws nothing.
    const [url] = extractLinks(words(content)).links;
    const properties = {
      readonly: true,
      className: 'chat-preview sent',
      displayAllPreviews: false,
      displayErrorPreviews: false,
      linkPreviews: this.previewsOf(url),
      linkPreviewImgType: 'background',
    };
    return url ? lateElement('zux-form-url', properties) : nothing;
  }

  /** Keeps the same list while the address stays the same, as a new list would load the page behind the address again. */
  private linkPreviews: { url: string }[] = [];
  /**
   * Compares addresses, not lists: two draws with the same address return the identical array, and
   * a different address replaces it. Without an address the old list stays untouched.
   */
  private previewsOf(url: string | undefined): { url: string }[] {
    if (url && this.linkPreviews[0]?.url !== url) this.linkPreviews = [{ url }];
    return this.linkPreviews;
  }

  /**
   * Has no tap handler of its own; the tap bubbles up to onClickMessage, which emits
   * conferenceMessageClicked.
   */
  private renderCall() {
    return html`
      <div class="row">
        <span class="sign"><zux-icon name="videocamera"></zux-icon></span>
        <span>
          ${translateKey('VIDEOCALL')}
          <small>${translateKey('JOINORWATCH')}</small>
        </span>
        <zux-icon name="arrow-right" size="small"></zux-icon>
      </div>
    `;
  }

  private renderRichContentMessage(message: ChatMessageDisplay, type: string, isWaiting?: boolean) {
    const { payload, img, options = {} } = message;
    // The payload's address wins over img, and the empty string keeps the file type checks below
    // supplied with a string.
    const address = addressOf(payload) ?? img ?? '';
    // Must come before the checks by address, or a document that is a sound or video file would be
    // drawn as a player.
    if (type === ChatMessageType.document) return this.renderDocument(message);
    if (type === ChatMessageType.audio || isAudioFile(address)) {
      return html`
        <zux-audio-player .src=${address}></zux-audio-player>
      `;
    }
    // Either the type or the address is enough to make it a video; everything left over is drawn
    // as an image.
    const isVideo = type === ChatMessageType.video || isVideoFile(address);
    const { width, height } = options.dimensionData ?? {};
    // Keeps very wide or tall media within bounds: 1600 by 400 gives 4 and becomes 2.4, 300 by 900
    // gives 0.33 and becomes 0.6, 800 by 600 stays 1.33. A missing or zero side gives no ratio,
    // which also avoids a division by zero.
    const ratio = width && height ? Math.min(Math.max(width / height, 0.6), 2.4) : undefined;
    // A ratio of 0.65, which the chat passes in its popup, becomes max-width:65%; without one no
    // limit is written.
    const share = this.imageWidthRatio ? `max-width:${this.imageWidthRatio * 100}%;` : '';
    // The frame is drawn with its ratio even while isShown is false, so the chat can settle its
    // scroll position before the media arrive.
    return html`
      <div
        class="image-container"
        style="${share}${ratio ? `--ratio:${ratio}` : ''}"
        role="button"
        tabindex="0"
        aria-label=${translateKey(isVideo ? 'VIDEO' : 'PHOTO')}
        @click=${() => this.emit('mediaChatClicked', message)}
        @keydown=${(event: KeyboardEvent) => event.key === 'Enter' && this.emit('mediaChatClicked', message)}
      >
        ${this.isShown ? (isVideo ? this.renderVideo(address) : this.renderImage(address, options.annotationData)) : nothing}
        ${
          isWaiting
            ? html`
                <zux-loader class="absolute backdrop"></zux-loader>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderImage(address: string, notes: unknown) {
    return html`
      <zux-img type="background" .src=${address} .instant=${true} .ignoreHeight=${true}></zux-img>
      ${
        isAnnotated(notes)
          ? html`
              <zux-tag icon="photo-annotated" color="accent" .darkTheme=${false} iconOnlyColor="dark-40"></zux-tag>
            `
          : nothing
      }
    `;
  }

  private renderVideo(source: string) {
    // A blob address carries no file extension, so the player is told mp4. For other addresses the
    // spread of false adds nothing.
    const videoPlayerCoreParameters = {
      source,
      controls: false,
      cover: true,
      preventAutoResume: true,
      preload: this.preventVideoPreloading ? 'none' : 'auto',
      ...(source.startsWith('blob:') && { extension: 'mp4' }),
    };
    return lateElement('zux-videoplayer-core', { videoPlayerCoreParameters, blockControlAndAutoPlayOnTap: true, readonly: true });
  }

  private renderDocument({ payload }: ChatMessageDisplay) {
    // The payload may be a plain address, null or undefined; all of these give an empty object
    // here, so name and size are simply missing.
    const { _filename, size, _downloadURL } = typeof payload === 'object' && payload ? payload : {};
    // The second part matters when the payload is a string, which is then the address itself. With
    // no address the button stays but a tap opens nothing.
    const address = _downloadURL ?? addressOf(payload);
    return html`
      <button type="button" class="row" @click=${() => address && openFile(address, _filename)}>
        <span class="sign"><zux-icon name=${fileIconFromExtension(_filename ?? address)}></zux-icon></span>
        <span>
          <bdi>${_filename ?? translateKey('DOCUMENT')}</bdi>
          ${
            size
              ? html`
                  <small>${designSystemPipes.fileSize.transform(size)}</small>
                `
              : nothing
          }
        </span>
      </button>
    `;
  }

  /**
   * The tap must not bubble, or onClickMessage would report it as a tap on the message too. It
   * takes the same way as a hold, but passes the button as host, which the chat hands on to the
   * action sheet.
   */
  private renderMore() {
    return html`
      <button
        type="button"
        class="more"
        aria-label=${translateKey('MORE')}
        aria-haspopup="true"
        @click=${(event: Event) => {
          event.stopPropagation();
          this.tellHold(this.moreButton);
        }}
      >
        <zux-icon name="more" size="small"></zux-icon>
      </button>
    `;
  }

  /**
   * The states have a fixed rank: failed, waiting, read, sent. A message that is still waiting
   * shows a single tick even if receivedByOthers is true, and a failed one shows the retry button
   * in place of time and ticks.
   */
  private renderMessageStatus(message: ChatMessageDisplay) {
    const { options = {}, timetoken, time } = message;
    if (options.hasFailed) {
      return html`
        <div class="status-container">
          <button type="button" class="failed" @click=${() => this.emit('retryClicked', message)}>
            ${translateKey('NOTSENTTAPTORETRY')}
            <zux-icon name="alert" size="small"></zux-icon>
          </button>
        </div>
      `;
    }
    const isPending = options.sentButNotPropagated === true;
    const state = isPending ? 'MESSAGEWAITS' : this.receivedByOthers ? 'MESSAGEREAD' : 'MESSAGESENT';
    // The time in the token takes precedence; a message that has no token yet falls back to its
    // own time.
    const sent = timetoken ? dateOfToken(timetoken) : time;
    return html`
      <div class="status-container">
        <button
          type="button"
          aria-label=${[sent && this.timeOf(sent), translateKey(state)].filter(Boolean).join(', ')}
          @click=${() => this.emit('statusClicked', message)}
        >
          ${sent ? this.timeOf(sent) : nothing}
          <zux-icon
            name=${isPending ? 'tick' : 'double-tick'}
            size="small"
            color=${!isPending && this.receivedByOthers ? 'app-color' : 'stable'}
          ></zux-icon>
        </button>
      </div>
    `;
  }

  /**
   * A translation key takes precedence over the stored words. A hidden notice leaves its outer
   * block in place but empty.
   */
  private renderNotification({ options = {}, content }: ChatMessageDisplay) {
    const { hidden, notificationAvatar, notificationTranslation: notice } = options.notificationParams ?? {};
    if (hidden) return nothing;
    return html`
      <div class="notification-container">
        ${
          notificationAvatar
            ? html`
                <zux-avatar .user=${notificationAvatar} size="extra-small"></zux-avatar>
              `
            : nothing
        }
        <bdi>${notice ? translateKey(notice.key, notice.keyParams) : words(content)}</bdi>
      </div>
    `;
  }

  /**
   * Under a day heading the clock time is enough; elsewhere the helper formats the whole moment.
   */
  private timeOf(time: Date): string {
    return this.isUnderDay ? formatDate(time, 'LT') : formatMoment(time);
  }

  /**
   * Takes the first of the three values that is neither null nor undefined. The user's own message
   * without author and sender_id therefore still counts as known through isAlternate.
   */
  private get isKnown(): boolean {
    const { author, sender_id, isAlternate } = this.message ?? {};
    return Boolean(author ?? sender_id ?? isAlternate);
  }

  /**
   * Without asyncRender media are drawn at once, and renderContent is not needed.
   */
  private get isShown(): boolean {
    return this.isVisible || !this.asyncRender;
  }

  /**
   * Choosing is on only when readonly is exactly false; undefined means an ordinary message. The
   * token is required because the chat keeps its selection as a list of tokens.
   */
  private canSelect(): boolean {
    const { message } = this;
    if (message?.readonly !== false || !message.timetoken) return false;
    return this.forceDelete || message.author?._id === readSession<{ userId?: string }>()?.userId;
  }

  /**
   * Taps on the name, the avatar, a quote or media bubble up to here, so their own event comes
   * first and this one follows.
   */
  private onClickMessage(): void {
    const { message } = this;
    if (!message) return;
    // While choosing, the tap ends here, even on a message that cannot be chosen. The event
    // carries the wanted state: true if the message was not selected.
    if (message.readonly === false) return void (this.canSelect() && this.emit('clicked', !this.selected));
    // A call is identified by its conferenceId, or by the content where that is missing. It emits
    // its own event and then messageClick as well.
    const call = typeOf(message) === ChatMessageType.videocall && (message.options?.conferenceId ?? message.content);
    if (call) this.emit('conferenceMessageClicked', call);
    this.emit('messageClick', message.content);
  }

  /**
   * A hold passes no host; only the menu button does.
   */
  private tellHold(host?: Element | null): void {
    const { message } = this;
    if (message) this.emit<PressHoldDetail>('presshold', { message, content: words(message.content), host });
  }
}

/**
 * Covers all forms of the payload: a string is returned as it is, an object gives its
 * _downloadURL, and null or undefined give undefined.
 */
const addressOf = (payload: ChatMessageDisplay['payload']): string | undefined =>
  typeof payload === 'object' ? payload?._downloadURL : payload;

/**
 * Renames content to message and reduces the payload to its address, the shape that the media
 * helpers are given. Type and media check both use it, so they judge the same data.
 */
const flat = ({ type, img, payload, content }: ChatMessageDisplay) => ({
  type,
  img,
  payload: addressOf(payload),
  message: content,
});
const typeOf = (message: ChatMessageDisplay): ChatMessageType => chatMessageMediaType(flat(message));

/**
 * An empty name falls back to the translated text too, not only a missing author.
 */
const nameOf = (author: ChatUser | null | undefined): string => writtenName(author) || translateKey('USERDEACTIVATED');
