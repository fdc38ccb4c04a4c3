/**
 * A conversation: with whom it is, what was said, who is typing, and below it the place to write. The element stores
 * nothing itself: its page gives it the messages, and hears what the user does.
 *
 * @fires loadMoreClicked
 * @fires closePage
 * @fires showMore
 * @fires closeDeleteMode
 * @fires selected
 * @fires deleteMessages
 * @fires startVideocall
 * @fires chatFocused
 * @fires mediaInput
 * @fires showMessageInfo
 */
import type { Mention } from '@models/mention';
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { guard } from 'lit/directives/guard.js';
import { repeat } from 'lit/directives/repeat.js';
import '../foundation/components/zux-loader';
import type { ZuxIonScroll } from '../foundation/components/zux-ion-scroll';
import type { ButtonConfig } from '@helpers/actions';
import { dateDifference, formatDay, startOfUnit } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { readSession, sendHostRequest } from '@helpers/host-bridge';
import { enableKeyboardResize } from '@helpers/keyboard';
import { userDisplayName } from '@helpers/text';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { isSeen } from '../foundation/overlays/overlay-focus';
import { openActionSheet } from '../foundation/overlays/presenters';
import { baseStyles } from '../foundation/theme/base-styles';
import { type Raising, ZuxElement } from '../foundation/zux-element';
import '../widgets/lists/zux-ion-refresher';
import type { ZuxIonRefresher } from '../widgets/lists/zux-ion-refresher';
import '../widgets/zux-avatar';
import '../widgets/zux-ion-content';
import type { ZuxIonContent } from '../widgets/zux-ion-content';
import { type ChatAdvancedOptions, renderDeleteModeFooter, renderEditableHeader, renderReadOnlyHeader } from './chat-header';
import { type ChatMessageDisplay, type ChatUser, type PressHoldDetail, keyOf } from './chat-message-display';
import type { MediaInputDetail } from './composer/composer-settings';
import { placesInRuns } from './message-runs';
import './zux-chat-message';
import type { ZuxChatMessage } from './zux-chat-message';
import { chatStyles } from './zux-chat.styles';

/** An entry in the menu of a message. */
export interface ChatSecondaryAction {
  icon: string;
  text: string;
  /** Draws a line above the entry. */
  separator?: boolean;
  isVisible?(message: ChatMessageDisplay): boolean;
  handler(message: ChatMessageDisplay): unknown;
}

/** Pixels from the end within which the newest message counts as visible. */
const NEAR_END = 48;
const TO_QUOTED_MS = 300;
/** After these events, people may see a chat that they did not see before. */
const SEEN = ['visibilitychange', 'uncovered'];

@customElement('zux-chat')
export class ZuxChat extends ZuxElement {
  static override styles = [baseStyles, chatStyles];

  /** The oldest message comes first. */
  @property({ attribute: false }) messages: readonly ChatMessageDisplay[] = [];
  /** The people whom the header shows. */
  @property({ attribute: false }) users: readonly ChatUser[] = [];
  @property() heading?: string;
  @property() background?: string;
  @property({ type: Boolean }) isOnline = false;
  /** The other person has left the company. */
  @property({ type: Boolean }) isOver = false;
  @property({ type: Boolean }) isMultiple = false;
  @property() closeIcon?: string;
  @property({ type: Boolean }) disableHeader = false;
  @property({ type: Boolean }) canVideoCall = false;
  @property({ attribute: false }) advancedOptions?: ChatAdvancedOptions;
  @property({ type: Boolean }) deleteModeEnabled = false;
  @property({ type: Boolean }) forceDelete = false;
  @property({ attribute: false }) chatSecondaryActions: readonly ChatSecondaryAction[] = [];
  /** The ids of all others in the chat, who can read its messages. */
  @property({ attribute: false }) otherIds: readonly string[] = [];
  @property({ attribute: false }) usersTyping: ReadonlyMap<string, ChatUser> = new Map();
  @property({ type: Boolean }) enableKeyboardResizing = false;
  @property({ type: Boolean }) transparent = false;
  @property({ type: Boolean }) hideInputBar = false;
  @property({ type: Boolean }) disableLoadMore = false;
  @property({ type: Boolean }) preventVideoPreloading = false;

  @state() private selectedTimeTokens: readonly string[] = [];
  @state() private showLoader = false;
  @query('zux-ion-content') private content?: ZuxIonContent | null;
  @query('.messages') private list?: HTMLElement | null;
  @query('zux-ion-refresher') private refresher?: ZuxIonRefresher | null;

  private scrollArea?: ZuxIonScroll;
  /** The newest message is visible. The view then follows new messages, until the user scrolls up. */
  private isAtEnd = true;
  /** The last place of the view and its sizes, to tell the user's scrolling from moves that a change of size causes. */
  private stood = { top: 0, height: 0, room: 0 };
  /** Older messages have been asked for and have not arrived yet. */
  private scrollLocker = false;
  /** The distance between the view and the end before older messages were added above. */
  private fromEnd?: number;
  private readonly prepared = new WeakSet<ZuxChatMessage>();
  private readonly sizes = new ResizeObserver(() => {
    this.stay();
    this.tellFocus();
  });
  private readonly onSeen = (): void => this.tellFocus();

  // What pages call

  /** The page calls this when older messages have arrived; `isNothingNew` says that there were none, or that no more exist. */
  onLoadMoreCompleted(isNothingNew: boolean): void {
    this.refresher?.complete();
    this.showLoader = false;
    if (isNothingNew) this.endPaging();
  }

  async scrollToBottom(animated = false): Promise<void> {
    this.isAtEnd = true;
    await this.scrollArea?.scrollToBottom(animated ? 150 : 0);
  }

  /** Tells the page that the newest messages are on the screen, and so have been read. */
  tellFocus(): void {
    if (this.isAtEnd && this.isEndSeen() && isSeen(this)) this.emit('chatFocused', true);
  }

  showUser(user: ChatUser | null | undefined): void {
    if (user) void sendHostRequest({ type: 'user-detail', params: { user } });
  }

  selectAll(): void {
    const me = readSession<{ userId?: string }>()?.userId;
    const own = this.messages.filter(({ author, deleted }) => !deleted && (this.forceDelete || author?._id === me));
    this.select(own.flatMap(({ timetoken }) => timetoken ?? []));
  }

  override connectedCallback(): void {
    super.connectedCallback();
    for (const name of SEEN) document.addEventListener(name, this.onSeen);
    addEventListener('focus', this.onSeen);
    if (this.list) this.watchSizes();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    for (const name of SEEN) document.removeEventListener(name, this.onSeen);
    removeEventListener('focus', this.onSeen);
    this.sizes.disconnect();
  }

  protected override hostClasses() {
    return { popup: this.advancedOptions?.popupMode, transparent: this.transparent };
  }

  protected override componentDidLoad(): void {
    if (this.enableKeyboardResizing) enableKeyboardResize();
    void this.content?.getScrollElement().then((scroll) => {
      this.scrollArea = scroll;
      this.watchSizes();
    });
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    if (changed.has('deleteModeEnabled')) this.selectedTimeTokens = [];
    const { scrollArea: scroll, scrollLocker } = this;
    const [first] = changed.get('messages') ?? [];
    // Somebody may also write or read while older messages load.
    const isOlderThere = first && this.messages[0] && keyOf(first) !== keyOf(this.messages[0]);
    if (scrollLocker && scroll && isOlderThere) this.fromEnd = scroll.scrollHeight - scroll.scrollTop;
  }

  protected override updated(changed: PropertyValues<this>): void {
    super.updated(changed);
    if (!changed.has('messages')) return;
    const before = changed.get('messages') ?? [];
    const [last, former] = [this.messages.at(-1), before.at(-1)];
    if (last?.isAlternate && (!former || keyOf(last) !== keyOf(former))) this.isAtEnd = true;
    void this.initMessages();
  }

  /** Draws the new messages: first their frames, so that the view finds its place, then their media, the newest first. */
  private async initMessages(): Promise<void> {
    const all = [...(this.list?.querySelectorAll<ZuxChatMessage>('zux-chat-message') ?? [])].reverse();
    const added = all.filter((bubble) => !this.prepared.has(bubble));
    for (const bubble of added) this.prepared.add(bubble);
    await Promise.all(added.map((bubble) => bubble.initMessage()));
    this.stay();
    if (this.fromEnd !== undefined) this.endPaging();
    this.tellFocus();
    for (const bubble of added) await bubble.renderContent();
    if (this.asksByScrolling) this.fillScreen();
  }

  private endPaging(): void {
    this.fromEnd = undefined;
    this.scrollLocker = false;
  }

  /** When something grows, the view stays at the end, or at the message that was in view. */
  private stay(): void {
    const { scrollArea: scroll, fromEnd } = this;
    if (!scroll) return;
    if (fromEnd !== undefined) scroll.scrollTop = scroll.scrollHeight - fromEnd;
    else if (this.isAtEnd) scroll.scrollTop = scroll.scrollHeight;
    this.stood = placeOf(scroll);
  }

  private isEndSeen(): boolean {
    const { scrollArea: scroll } = this;
    return !scroll || scroll.scrollHeight - scroll.clientHeight - scroll.scrollTop < NEAR_END;
  }

  private watchSizes(): void {
    if (this.list) this.sizes.observe(this.list);
    if (this.scrollArea) this.sizes.observe(this.scrollArea);
    this.stay();
  }

  private onIonScroll(): void {
    const { scrollArea: scroll } = this;
    if (!scroll) return;
    const { stood } = this;
    const now = (this.stood = placeOf(scroll));
    if (this.isEndSeen()) this.isAtEnd = true;
    else if (now.height === stood.height && now.room === stood.room && now.top < stood.top) this.isAtEnd = false;
    if (this.asksByScrolling && scroll.scrollTop <= 2 && !this.isAtEnd) this.askForOlder();
  }

  private onScrollEnd(): void {
    this.onIonScroll();
    this.tellFocus();
  }

  /** Where the first messages don't fill the window, nobody can scroll up: older ones are asked for at once. */
  private fillScreen(): void {
    const { scrollArea: scroll } = this;
    if (scroll && this.messages.length && scroll.scrollHeight <= scroll.clientHeight) this.askForOlder();
  }

  /** Phones ask for older messages by a pull, which a mouse cannot do. */
  private get asksByScrolling(): boolean {
    return isWebHost(this) || !navigator.maxTouchPoints;
  }

  private askForOlder(): void {
    if (this.scrollLocker || this.disableLoadMore || this.deleteModeEnabled) return;
    this.showLoader = true;
    this.onPullToRefresh();
  }

  private onPullToRefresh(): void {
    this.scrollLocker = true;
    this.emit('loadMoreClicked', true);
  }

  protected override render() {
    return html`
      ${this.disableHeader ? nothing : this.deleteModeEnabled ? renderEditableHeader(this) : renderReadOnlyHeader(this)}
      <zux-ion-content .scrollEvents=${true} @ionScroll=${this.onIonScroll} @ionScrollEnd=${this.onScrollEnd}>
        <zux-ion-refresher
          slot="fixed"
          ?disabled=${this.deleteModeEnabled}
          @ionRefresh=${this.onPullToRefresh}
        ></zux-ion-refresher>
        <div class="messages" role="log" @click=${this.onTap}>
          ${
            this.showLoader
              ? html`
                  <zux-loader class="loader transparent" size="small"></zux-loader>
                `
              : nothing
          }
          ${guard(this.drawnWith(), () => this.renderChatMessages())} ${this.usersTyping.size ? this.renderTyping() : nothing}
        </div>
      </zux-ion-content>
      ${this.renderFooter()}
    `;
  }

  private renderFooter() {
    if (this.hideInputBar) return nothing;
    if (this.deleteModeEnabled) return renderDeleteModeFooter(this, this.selectedTimeTokens.length);
    return html`
      <div class="input-container"><slot name="input-bar"></slot></div>
    `;
  }

  /** Everything that messages are drawn with. Who is typing is left out, so that it does not draw them anew. */
  private drawnWith(): unknown[] {
    const { messages, deleteModeEnabled, forceDelete, otherIds, isMultiple, chatSecondaryActions, advancedOptions } = this;
    return [
      this.selectedTimeTokens,
      messages,
      deleteModeEnabled,
      forceDelete,
      otherIds,
      isMultiple,
      chatSecondaryActions,
      advancedOptions,
      // The headings between the days name them.
      new Date().toDateString(),
      currentLanguageCode(),
    ];
  }

  private renderChatMessages() {
    const shown = this.messages.filter(({ deleted }) => !deleted);
    const places = placesInRuns(shown);
    const hasOptions = isWebHost(this) && this.chatSecondaryActions.length > 0 && !this.deleteModeEnabled;
    const width = this.advancedOptions?.popupMode ? 0.65 : undefined;
    return repeat(
      shown,
      keyOf,
      (message, index) => html`
        ${
          places[index].isNewDay
            ? html`
                <div class="day">${dayName(message.time)}</div>
              `
            : nothing
        }
        <zux-chat-message
          id=${message.timetoken ?? nothing}
          .message=${message}
          .selected=${this.selectedTimeTokens.includes(message.timetoken ?? '')}
          .isFirst=${places[index].isFirst}
          .isLast=${places[index].isLast}
          .isNextImage=${places[index].isNextImage}
          .hasOptions=${hasOptions}
          .hasStatus=${true}
          .receivedByOthers=${this.isReadByAll(message)}
          .asyncRender=${true}
          .isGroup=${this.isMultiple}
          .isUnderDay=${true}
          .forceDelete=${this.forceDelete}
          .imageWidthRatio=${width}
          .preventVideoPreloading=${this.preventVideoPreloading}
          @clicked=${() => this.toggle(message)}
          @presshold=${(event: CustomEvent<PressHoldDetail>) => this.onHighlightMessage(event.detail)}
          @repliedMessageClicked=${(event: CustomEvent<string>) => this.onRepliedMessageClicked(event.detail)}
          @usernameClicked=${(event: CustomEvent<ChatUser>) => this.showUser(event.detail)}
          @avatarClicked=${(event: CustomEvent<ChatUser>) => this.showUser(event.detail)}
          @mediaChatClicked=${() => this.onMediaChatClicked(message)}
        ></zux-chat-message>
      `,
    );
  }

  private renderTyping() {
    const people = [...this.usersTyping.values()];
    const names = people.map((user) => userDisplayName(user)).join(', ');
    return html`
      <div class="typing" role="status" aria-label=${translateKey('ISTYPINGUSER', { name: names, smart_count: people.length })}>
        ${people.slice(0, 3).map(
          (user) => html`
            <zux-avatar .user=${user} size="small"></zux-avatar>
          `,
        )}
        <span class="dots">
          <i></i>
          <i></i>
          <i></i>
        </span>
      </div>
    `;
  }

  private isReadByAll({ options }: ChatMessageDisplay): boolean {
    const count = this.otherIds.length;
    return count > 0 && (options?.messageRecievedInfo?.length ?? 0) >= count;
  }

  /** A tap on the conversation closes the panel of the composer. */
  private onTap(): void {
    dispatchEvent(new CustomEvent('hideBottomDialog'));
    this.tellFocus();
  }

  private toggle({ timetoken = '' }: ChatMessageDisplay): void {
    const known = this.selectedTimeTokens;
    this.select(known.includes(timetoken) ? known.filter((token) => token !== timetoken) : [...known, timetoken]);
  }

  private select(timetokens: readonly string[]): void {
    this.selectedTimeTokens = timetokens;
    this.emit('selected', timetokens);
  }

  private async onHighlightMessage({ message, host }: PressHoldDetail): Promise<void> {
    if (this.deleteModeEnabled) return;
    const buttons = this.chatSecondaryActions
      .filter(({ isVisible }) => !isVisible || isVisible(message))
      .map(({ icon, text, separator, handler }): ButtonConfig => ({
        icon,
        text,
        separator,
        cssClass: icon === 'delete' ? 'danger' : '',
        handler: () => void handler(message),
      }));
    if (buttons.length) await openActionSheet(buttons, 'danger', {}, host);
  }

  private async onRepliedMessageClicked(timetoken: string): Promise<void> {
    const bubble = this.list?.querySelector<HTMLElement>(`[id="${CSS.escape(timetoken)}"]`);
    const { scrollArea: scroll } = this;
    if (!bubble || !scroll) return;
    const { top, height } = bubble.getBoundingClientRect();
    const area = scroll.getBoundingClientRect();
    await scroll.scrollByPoint(0, top - area.top - (area.height - height) / 2, TO_QUOTED_MS);
    bubble.classList.remove('found');
    requestAnimationFrame(() => bubble.classList.add('found'));
  }

  private async onMediaChatClicked(message: ChatMessageDisplay): Promise<void> {
    if (this.deleteModeEnabled) return;
    const { openChatMedia } = await import('./chat-media');
    const shown = this.messages.filter(({ deleted }) => !deleted);
    await openChatMedia(shown, message, (photo) => this.emit('mediaInput', photo));
  }
}

function dayName(time = new Date()): string {
  const today = startOfUnit(new Date(), 'day') ?? new Date();
  const days = dateDifference(today, startOfUnit(time, 'day') ?? time, 'day');
  return days > 1 || days < 0 ? formatDay(time) : translateKey(days ? 'YESTERDAY' : 'TODAY');
}

const placeOf = ({ scrollTop: top, scrollHeight: height, clientHeight: room }: HTMLElement) => ({ top, height, room });

declare global {
  interface HTMLElementTagNameMap {
    'zux-chat': Raising<
      ZuxChat,
      {
        conferenceMessageClicked: string;
        isTyping: boolean;
        mediaInput: MediaInputDetail;
        mentionsChanged: { mentions: Mention[] };
        retryClicked: ChatMessageDisplay;
        selected: readonly string[];
        sendText: string;
        showMore: { host: Element; ev: Event };
        statusClicked: ChatMessageDisplay;
      }
    >;
  }
}
