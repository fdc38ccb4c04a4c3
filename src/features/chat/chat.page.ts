/** One chat: in a dialog, on the page of chats, or beside a call. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { isRefused } from '@core/data/failures';
import { type ChatMessage, type ReplyMessage, typeOfText } from '@core/services/chat/chat-message';
import { ChatMessagesService } from '@core/services/chat/chat-messages.service';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { ReadMarksService } from '@core/services/chat/read-marks.service';
import { UnreadCountsService } from '@core/services/chat/unread-counts.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { RealtimeService } from '@core/services/realtime.service';
import { UsersService } from '@core/services/users.service';
import type { CallUser } from '@core/ui/video-call.service';
import type { ChatAdvancedOptions } from '@design-system/chat/chat-header';
import { addressOfMedium, downloadMedium } from '@design-system/chat/chat-media';
import type { ChatMessageDisplay } from '@design-system/chat/chat-message-display';
import type { MediaInputDetail } from '@design-system/chat/composer/composer-settings';
import '@design-system/chat/zux-chat';
import type { ZuxChat } from '@design-system/chat/zux-chat';
import '@design-system/foundation/components/zux-loader';
import { focusedElement } from '@helpers/page-focus';
import { ChatMessageType, isWordsMessageType } from '@helpers/chat-media';
import { userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import { isSeen } from '@design-system/foundation/overlays/overlay-focus';
import { copyTextToClipboard, openActionSheet } from '@design-system/foundation/overlays/presenters';
import type { ChatChannel } from '@models/chat-channel.model';
import type { Mention } from '@models/mention';
import type { User } from '@models/user.model';
import { AppInputBarComponent, type InputBarConfig } from '@shell/comments/input-bar.component';
import { KeptText } from '@shell/comments/kept-text';
import { BasePage } from '@shell/pages/base.page';
import { firstValueFrom } from 'rxjs';
import { ChannelService, isListedAsDeleted } from './channel.service';
import { type ChatMenuLimits, ChatMenus } from './chat-menus';
import { Conversation } from './conversation';
import { messageActions } from './message-actions';
import { MessageDisplays } from './message-display';
import { CHANNEL_GONE, ChannelNotificationKind } from './chat-utils.service';
import { OpenChats } from './open-chats';
import type { ChatQueueItem, SendQueue } from './send-queue';
import { SendQueuesService } from './send-queues.service';

/** Options of the page that shows the chat. */
export interface ChatPageOptions extends ChatAdvancedOptions, ChatMenuLimits {
  /**
   * Leaving out any of these three allows that kind of medium, as inputConfig takes true as the
   * default.
   */
  allowAudio?: boolean;
  allowVideo?: boolean;
  allowDocument?: boolean;
  /** The icon of the input bar. */
  inputIcon?: string;
  /**
   * Takes away the video call even from users who have the permission.
   */
  preventVideoCall?: boolean;
  /**
   * Leaves both the read mark and the unread count of the chat untouched.
   */
  preventLastRead?: boolean;
  /** Set for the chat of a call: people who join its channel have joined the call, so the chat announces who comes and goes. */
  notifyOnOtherActions?: boolean;
}

/**
 * What callers hand to write, which adds the mentions and the reply itself.
 */
type Written = Omit<ChatQueueItem, 'queueId' | 'time' | 'mentions' | 'replyMessage'>;

/**
 * Handed to the input bar as its limit; onHandleMediaInput does not count again.
 */
const MOST_MEDIA = 10;
/** In seconds: the longest recorded sound. */
const LONGEST_SOUND = 18_000;
/**
 * One shared map, so that usersTyping keeps the same value while there is no conversation and does
 * not cause needless updates.
 */
const NOBODY: ReadonlyMap<string, User> = new Map();
const { RENAME, NOMINATEADMIN, REMOVEADMIN } = ChannelNotificationKind;

/**
 * The page ties a Conversation to the view. Messages come from the conversation, pass through
 * displays and reach the view as messages; what the user writes goes through write into the send
 * queue of the chat. A change of the channel id runs init, which ends one conversation and starts
 * the next within the same component. Notices in the chat keep its members up to date, and one
 * event, channelsDeleted$, closes the page.
 */
@Component({
  selector: 'app-chat-page',
  imports: [AppInputBarComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './chat.page.html',
  styles: `
    :host {
      display: block;
      position: relative;
      height: 100%;
      min-height: 0;
    }
    p {
      position: absolute;
      inset: 40% 0 auto;
      text-align: center;
      color: var(--ink-soft);
      pointer-events: none;
    }
  `,
})
export class AppChatPageComponent extends BasePage {
  readonly channel = input.required<ChatChannel>();
  readonly isMultiple = input(false);
  readonly closable = input(false);
  readonly disableHeader = input(false);
  readonly enableKeyboardResizing = input(false);
  readonly advancedOptions = input<ChatPageOptions>({});
  /** A photo that is sent as soon as the page opens. */
  readonly photo = input<string | null>();
  /** Whether a call is open beside the chat. */
  readonly hasVideoCall = input(false);

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly isDeleteModeEnabled = signal(false);
  /**
   * Tells whether the other person of a direct chat is online, not whether this device has a
   * network. It stays false for teams and for external users.
   */
  protected readonly isOnline = signal(false);
  /** The chat, whose members may change while it is open. */
  protected readonly chat = linkedSignal(() => this.channels.hydrateOthers(this.channel()));
  /**
   * Undefined until the first init, which is why readers of it have a fallback.
   */
  protected readonly conversation = signal<Conversation | undefined>(undefined);
  /**
   * Either the opener or the channel itself can say so; one of the two is enough.
   */
  protected readonly isTeam = computed(() => this.isMultiple() || this.pubnub.isGroupChannel(this.chat().channel));
  protected readonly otherIds = computed(() => (this.chat().others ?? []).map(({ _id }) => _id));
  protected readonly people = computed(() => (this.isTeam() ? this.channels.membersOf(this.chat()) : (this.chat().others ?? [])));
  /** The name of the team, or of the people: the chat of a call has no name. */
  protected readonly heading = computed(() => {
    // A team called 'Sales' is headed 'Sales'. A team without a name, like a direct chat, shows
    // the names of the others, joined by commas.
    const { name, others = [] } = this.chat();
    return (this.isTeam() && name) || others.map((user) => userDisplayName(user)).join(', ');
  });
  protected readonly usersTyping = computed(() => this.conversation()?.usersTyping() ?? NOBODY);
  /**
   * Allows deleting messages of other people: admins may do so in any chat, admins of the channel
   * in their team.
   */
  protected readonly forceDelete = computed(
    () => this.isAdmin || (this.isTeam() && this.channels.isChannelAdmin(this.chat(), this.me)),
  );
  protected readonly canVideoCall = computed(
    () => Boolean(this.permissions.canVideoCall) && !this.advancedOptions().preventVideoCall && !this.isOver(),
  );

  /**
   * Ids of the others whom the last lookup found archived. It is empty before the lookup and when
   * that fails, so the chat then stays open for writing.
   */
  private readonly formerColleagues = signal<readonly string[]>([]);
  /** Whether the other person has left the company: nobody would read what is written here. */
  protected readonly isOver = computed(
    () => !this.isTeam() && !this.isOnline() && this.otherIds().some((id) => this.formerColleagues().includes(id)),
  );
  /** People who have written in this team and are no longer members. */
  private readonly formerMembers = signal<readonly User[]>([]);
  /**
   * Rebuilt when the chat, the former members or the delete mode changes. Former members are added
   * to the users so that their messages can still be matched with a person.
   */
  private readonly displays = computed(() => {
    const chat = this.chat();
    const users = [...(chat.users ?? []), ...this.formerMembers()];
    return new MessageDisplays({ ...chat, users }, this.me, !this.isDeleteModeEnabled());
  });
  /**
   * The displays are read once for the whole list, so all messages are made by the same object.
   */
  protected readonly messages = computed(() => {
    const displays = this.displays();
    return (this.conversation()?.messages() ?? []).map((message) => displays.of(message));
  });

  /**
   * Depends on the draft signal, which is set when a chat starts or a kept text arrives, and not
   * while the user types. Typing therefore does not rebuild the settings or put an old value back.
   */
  protected readonly inputConfig = computed<InputBarConfig>(() => {
    const { popupMode, allowAudio = true, allowVideo = true, allowDocument = true, inputIcon } = this.advancedOptions();
    const isOpenInput = { camera: true, gif: true, gallery: true, emoji: true };
    return {
      cssClass: `footer ${popupMode ? 'small' : ''}`,
      placeholder: `${this.translate.get('MESSAGE')}...`,
      value: this.draft()?.text,
      ...(inputIcon && { captureIconSettings: { icon: inputIcon } }),
      ...(popupMode && { extraClass: 'medium' }),
      secondaryActionSettings: {
        allowInput: { ...isOpenInput, audio: allowAudio, video: allowVideo, document: allowDocument },
        maxMediaLimit: MOST_MEDIA,
        secondaryIconSize: popupMode ? 'small' : 'medium',
      },
      advancedOptions: {
        allowMention: this.isTeam(),
        mentions: this.draft()?.mentions,
        otherIds: this.otherIds(),
        allowUrlPreview: true,
        allowAnnotation: true,
        origin: 'chat',
        showCaptureOption: true,
        duration: LONGEST_SOUND,
        // At a desk, the user can go on writing. On a phone, the keyboard closes to show the chat.
        keepFocusAfterAction: this.isWeb,
        blurAfterAction: !this.isWeb,
      },
    };
  });

  /**
   * The callbacks read the state when they are called, so one object serves all chats that the
   * page shows.
   */
  protected readonly actions = messageActions({
    forward: (message, collectionName) => this.onForward(message, collectionName),
    reply: (message) => this.replyToMessage(message),
    // The content has markup, and the clipboard gets its words.
    copy: ({ content }) => copyTextToClipboard(words(content)),
    download: (message) =>
      downloadMedium(addressOfMedium(message), (message.payload as { _filename?: string } | null)?._filename),
    showInfo: (message) => this.showInfo(message),
    remove: (message) => this.onDelete(message),
    // When the other person has left, a reply would reach nobody, just like a new message.
    mayReply: () => !this.isOver(),
    mayRemoveAll: () => this.forceDelete(),
    translate: (key) => this.translate.get(key),
  });

  /**
   * The signals above use these services although the fields come later: a computed value runs
   * when it is first read, and not while the fields are set up.
   */
  private readonly channels = inject(ChannelService);
  private readonly history = inject(ChatMessagesService);
  private readonly readMarks = inject(ReadMarksService);
  private readonly pubnub = inject(PubnubService);
  private readonly realtime = inject(RealtimeService);
  private readonly unreadCounts = inject(UnreadCountsService);
  private readonly queues = inject(SendQueuesService);
  private readonly colleagues = inject(UsersService);
  /**
   * Ids that were looked up already, whether found or not. Without it, a writer who cannot be
   * found would be asked for again with each new message. It is a plain set, so adding to it does
   * not run the effect again.
   */
  private readonly soughtWriters = new Set<string>();
  private readonly openChats = inject(OpenChats);
  private readonly menus = inject(ChatMenus);
  /**
   * Required, so reading it before the view exists throws an error.
   */
  private readonly view = viewChild.required<ElementRef<ZuxChat>>('view');
  /**
   * Optional, unlike the view: its uses have to cope with a missing bar.
   */
  private readonly inputBar = viewChild(AppInputBarComponent);
  /**
   * One object for the whole life of the page, so that what init adds can be removed at the end.
   * Its functions answer for the present moment, also after the chat has changed.
   */
  private readonly place = { chat: () => this.chat(), isSeen: () => isSeen(this.el.nativeElement) };

  // The draft
  private readonly draft = signal<SendQueue['draft']>(undefined);
  /**
   * The queue of the chat for which the text in the bar was written. When the channel changes,
   * chat() already names the new chat while the bar still holds the old text, so the draft has to
   * be stored through this field and not through queue.
   */
  private writtenIn?: SendQueue;
  /**
   * The first function hands over the current draft, the second takes in a draft that was kept
   * earlier.
   */
  private readonly kept = new KeptText<NonNullable<SendQueue['draft']>>(
    () => {
      // Brings the draft in the queue up to date with the bar before it is handed over.
      this.keepDraft();
      return this.writtenIn?.draft;
    },
    (draft) => {
      // This page has the draft already.
      if (this.writtenIn?.draft) return;
      // The mentions of the kept draft go before those made since the chat was opened.
      this.mentions = [...(draft.mentions ?? []), ...this.mentions];
      // The user may have begun to write before the kept draft arrived, so the bar combines both
      // texts. Without a bar, the kept text is taken as it is.
      this.draft.set({ text: this.inputBar()?.withSince(draft.text) ?? draft.text, mentions: this.mentions });
    },
  );
  /**
   * People mentioned in the text that is being written. The next message of words takes them along
   * and empties the list.
   */
  private mentions: Mention[] = [];
  protected reply?: ReplyMessage;
  /**
   * Timetokens of the messages that were picked for deletion.
   */
  protected selectedMessages: readonly string[] = [];

  constructor() {
    super();
    // Narrows the channel to its id. A new object for the same chat leaves this value equal, so
    // the conversation is not restarted.
    const id = computed(() => this.channel().channel);
    effect((onCleanup) => {
      // Kept in a constant, because by the time of the cleanup the input already names the next
      // channel.
      const channel = id();
      untracked(() => this.init());
      // The list of chats stays in the channel, with this state.
      onCleanup(() => this.pubnub.setIsTyping(channel, false));
    });
    // The online state is followed only in direct chats and not for external users. For others
    // this is undefined, which stops the following.
    const other = computed(() => (this.isTeam() || this.session.isExternal ? undefined : this.otherIds()[0]));
    effect((onCleanup) => {
      const userId = other();
      // Reset first, so that the state of the previous person does not show for the next one.
      this.isOnline.set(false);
      if (!userId) return;
      // The change itself is ignored, and the service is asked for the state of this person.
      const check = (): void => this.isOnline.set(this.pubnub.isOnline(userId));
      const following = this.pubnub.getOnlineStatusChanges([userId]).subscribe(check);
      onCleanup(() => following.unsubscribe());
    });
    effect(() => {
      if (!this.isTeam() || this.session.isExternal) return;
      // The user is added, as the list of members need not contain them.
      const members = new Set([this.me, ...(this.chat().users ?? [])].map(({ _id }) => _id));
      const writers = new Set((this.conversation()?.messages() ?? []).map(({ sender_id }) => sender_id));
      // With members a and b and messages from a, c and c, the writers are a and c, and only c is
      // looked up, once.
      const unknown = [...writers].filter((id) => !members.has(id) && !this.soughtWriters.has(id));
      // The result goes to formerMembers, which this effect does not read, so it does not set
      // itself off.
      if (unknown.length) void this.findWriters(unknown);
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.utils.channelsDeleted$, (channel) => {
      // Other methods here also emit this event, when the user is no longer a member or the chat
      // is gone. Closing is therefore done in this one place for them.
      if (channel === this.chat().channel) void this.close();
    });
    this.addSubscription(this.utils.channelUpdated$, (changed) => {
      // The change may hold only some fields, so it is laid over the known chat. The others are
      // then worked out again, as the members may differ.
      if (changed.channel === this.chat().channel)
        this.chat.update((chat) => this.channels.hydrateOthers({ ...chat, ...changed }));
    });
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.conversation()?.end();
    // Has to be the same object that init added.
    this.openChats.remove(this.place);
  }

  protected override onSeen(isOnScreen: boolean): void {
    // Waits for the next task, so the required view is not read in the middle of the current
    // update.
    if (isOnScreen) setTimeout(() => this.view().nativeElement.tellFocus());
  }

  private get me(): User {
    return (this.session.user ?? { _id: this.session.userId }) as User;
  }

  /**
   * Looked up for the present chat at each use; writtenIn may still point to the previous one.
   */
  private get queue() {
    return this.queues.of(this.chat());
  }

  /**
   * Starts the page on the current channel, at first and after each change of the channel. The
   * order matters: the old text is put away and the old conversation ended before the fields are
   * set for the new chat.
   */
  private init(): void {
    // Stands before writtenIn changes, as keepDraft stores the text through that field. On the
    // first run it is unset and there is nothing to store.
    void this.kept.keep();
    this.conversation()?.end();
    this.isDeleteModeEnabled.set(false);
    this.writtenIn = this.queue;
    // Restores what was left in this chat. An undefined draft clears the text of the previous one.
    this.draft.set(this.queue.draft);
    this.mentions = this.queue.draft?.mentions ?? [];
    // The key contains the channel, so kept texts of different chats do not mix.
    void this.kept.startAt(`chats/${this.chat().channel}`);
    this.reply = undefined;
    // The queue is read once here, so the conversation keeps that of its own chat.
    const { history: messages, readMarks, pubnub, realtime, queue, session } = this;
    // The chat is passed as a function, because its members and name may change while the
    // conversation runs.
    const conversation = new Conversation(() => this.chat(), {
      userId: session.userId ?? '',
      messages,
      readMarks,
      pubnub,
      realtime,
      queue,
      onMessage: (message) => this.onNotice(message),
      // Whoever was removed from a team is refused.
      onFailed: (error) => (this.isTeam() && isRefused(error) ? this.readMembers() : this.utils.showGenericError(error)),
    });
    queue.srcTarget = this.advancedOptions().popupMode ? 'popup' : '';
    this.conversation.set(conversation);
    if (this.isTeam()) void this.readMembers();
    if (this.advancedOptions().notifyOnOtherActions) conversation.tellPresence();
    this.isLoading.set(true);
    this.openChats.add(this.place);
    this.utils.channelSelected$.emit({ item: this.chat(), multiple: this.isTeam() });
    void this.findOutWhoHasLeft();
    void conversation.start().then(() => {
      // The user may have moved from chat A to chat B while A was loading. The late answer for A
      // must then neither end the loading state of B nor take the focus.
      if (conversation !== this.conversation()) return;
      this.isLoading.set(false);
      // At a desk, the user can write at once. On a phone, the keyboard would cover the messages.
      if (this.isWeb && !focusedElement()?.matches('input, textarea, [contenteditable]'))
        void this.inputBar()?.focusInputField(true);
    });
    this.pubnub.setIsTyping(this.chat().channel, false);
    const photo = this.photo();
    // Goes through write like any other message. The input is read untracked, so a new photo alone
    // sends nothing.
    if (photo) this.write({ type: ChatMessageType.photo, payload: photo });
  }

  /** Keeps the unfinished text with the chat until the user comes back. */
  private keepDraft(): void {
    const text = this.inputBar()?.text;
    // An empty bar removes the draft together with its mentions, so old text does not come back.
    if (this.writtenIn) this.writtenIn.draft = text ? { text, mentions: this.mentions } : undefined;
  }

  private async findWriters(ids: string[]): Promise<void> {
    // Marked before the request, so that messages arriving meanwhile do not start a second one for
    // the same people.
    for (const id of ids) this.soughtWriters.add(id);
    // People who are not found have left the company, or are looked up when the chat opens again.
    const found = await firstValueFrom(this.colleagues.getUsersByIds(ids)).catch(() => []);
    this.formerMembers.update((known) => [...known, ...found]);
  }

  private async findOutWhoHasLeft(): Promise<void> {
    // Chats of calls have no record.
    if (this.isTeam() || this.isOnline() || !this.chat()._id) return;
    // Replaces the former list. A failed lookup counts as nobody having left, so the user can
    // still write.
    this.formerColleagues.set(await firstValueFrom(this.colleagues.getArchivedUsers(this.otherIds())).catch(() => []));
  }

  /** A notice: somebody has joined or left, or the chat was renamed or deleted. It may have been missed at first, without a network. */
  private onNotice(message: ChatMessage): void {
    // Compares the notice with one kind of notification.
    const tells = (key: string): boolean => this.channels.isNotificationMessage(message, key);
    if (tells(CHANNEL_GONE)) return void this.onGone(message);
    // These notices lead to a fresh read of the whole chat, and the text of the notice is not
    // relied on for the new name or admins.
    if ([RENAME, NOMINATEADMIN, REMOVEADMIN].some(tells)) return void this.readMembers();
    const isLeaving = this.channels.isLeavingMessage(message);
    const person = message.options?.notificationParams?.notificationAvatar as User | undefined;
    // Ordinary messages and other notices end here, as do notices without a person.
    if (!person || !(isLeaving || tells(ChannelNotificationKind.JOIN))) return;
    // A count means that the notice speaks for several people but carries just one of them, so the
    // members are read as a whole.
    if (message.options?.notificationParams?.notificationTranslation?.keyParams?.['smart_count']) return void this.readMembers();
    // The user has left, perhaps on another device, and the page closes without asking.
    if (isLeaving && person._id === this.session.userId) return void this.close();
    this.chat.update((chat) => {
      // The person is taken out first in both cases, so a repeated notice does no harm. With
      // members a and b, a second notice that b has joined gives a, b again, and not b twice.
      const users = (chat.users ?? []).filter(({ _id }) => _id !== person._id);
      const usersRef = (chat.usersRef ?? []).filter((id) => id !== person._id);
      // Both lists change together, because readMembers and others look at the ids and the display
      // looks at the records.
      const now = isLeaving ? { users, usersRef } : { users: [...users, person], usersRef: [...usersRef, person._id] };
      return this.channels.hydrateOthers({ ...chat, ...now });
    });
  }

  /** The chat may have been kept open for days, or many have joined or left at once. */
  private async readMembers(): Promise<void> {
    // Remembered to notice below that the page has moved to another chat during the request.
    const { channel } = this.chat();
    // A failure becomes undefined and changes nothing. It must stay distinct from an empty answer,
    // which means that the chat was not found.
    const found = await this.channels.getByChannel(channel).catch(() => undefined);
    if (found === undefined || channel !== this.chat().channel) return;
    // Whoever was removed does not find the chat any more. Chats of calls have no record.
    if (!found && !this.chat()._id) return;
    // Covers a chat that is gone as well as one that no longer lists the user. The event makes the
    // subscription in ngOnInit close the page.
    if (!found?.usersRef?.includes(this.session.userId ?? '')) return this.utils.channelsDeleted$.emit(channel);
    this.chat.update((chat) => this.channels.hydrateOthers({ ...chat, ...found }));
  }

  /** The chat was deleted. Anybody could send such a notice, so this is checked first. */
  private async onGone({ sender_id, options }: ChatMessage): Promise<void> {
    const { channel, name } = this.chat();
    // Ignores a notice from the user's own account and one for a chat that still exists. A failed
    // check counts as existing, so a lost connection does not close the chat.
    if (sender_id === this.session.userId || (await this.channels.getByChannel(channel).catch(() => true))) return;
    const params = options?.notificationParams?.notificationTranslation?.keyParams;
    // The page closes through this event before the alert explains why. Channel and name were read
    // before the wait, so they still belong to the deleted chat.
    this.utils.channelsDeleted$.emit(channel);
    await this.dialog.alert(name ? [name] : 'GROUPCHAT', [this.translate.get(CHANNEL_GONE, params)]);
  }

  // Reading

  protected async loadMore(): Promise<void> {
    // Without a conversation, this counts as nothing new.
    const isNothingNew = (await this.conversation()?.loadMore()) ?? true;
    this.view().nativeElement.onLoadMoreCompleted(isNothingNew);
  }

  /** The view reports that the newest message is visible. */
  protected onUpdateLastRead(): void {
    const { preventLastRead, waitlist } = this.advancedOptions();
    // Customers have no list of chats that counts for them.
    if (preventLastRead || (waitlist && this.session.isExternal) || this.authentication.isImpersonating()) return;
    const { channel } = this.chat();
    // Kept in a constant, because marking the chat as read may change what counts as unread, and
    // the token is needed again below.
    const token = this.conversation()?.unreadToken();
    if (token) this.conversation()?.markRead(token);
    // The count is also reset when unread messages were deleted before the user has read them.
    if (token || this.unreadCounts.getUnreadCounts()[channel]) this.unreadCounts.resetUnreadCount(channel);
  }

  // Writing

  protected setIsTyping(isTyping: boolean): void {
    this.pubnub.setIsTyping(this.chat().channel, isTyping);
  }

  protected onMentionsChanged(detail?: { mentions?: Mention[] } | null): void {
    // An event without a list leaves the mentions as they are; an empty list clears them.
    if (detail?.mentions) this.mentions = detail.mentions;
  }

  protected async onSendText(text: string): Promise<void> {
    if (!text) return;
    const { channel } = this.chat();
    // The mentions and the quoted message travel with the text, so they count towards its size.
    if (this.history.isTooLong({ channel, text, mentions: this.mentions, replyMessage: this.reply })) {
      // Puts the words back, so that the user can shorten them. The reply and the mentions are
      // still there too, as write has not run.
      await this.inputBar()?.updateValueAndFocus(words(text));
      await this.dialog.alert('MESSAGETOOLONG', 'MESSAGETOOLONGTEXT');
      return;
    }
    // If the user has declined the preview, the text goes out as plain text; otherwise its type is
    // worked out from its content.
    this.write({ type: this.inputBar()?.isSentWithoutPreview ? ChatMessageType.text : typeOfText(text), payload: text });
  }

  protected onHandleMediaInput({ type, payload, options }: MediaInputDetail): void {
    const { annotationData, dimensionData } = options;
    // The payload may be one medium or a list. Two pictures become two messages, and a reply is
    // attached to the first only, as write clears it.
    for (const medium of [payload].flat()) {
      if (medium) this.write({ type, payload: medium, options: { annotationData, dimensionData } });
    }
  }

  /** Sends what the user has written. People who are mentioned are notified with the text, even when a picture is sent before it. */
  private write(written: Written): void {
    const isText = isWordsMessageType(written.type);
    this.queue.add({ ...written, mentions: isText ? this.mentions : [], replyMessage: this.reply });
    // Emptied only after words. With a picture and a text in a row, the mentions wait for the
    // text.
    if (isText) this.mentions = [];
    // The field is cleared before onReply first waits, so a message written right after this one
    // no longer quotes anything.
    if (this.reply) void this.onReply(undefined);
  }

  protected retry({ options }: ChatMessageDisplay): void {
    // Only messages from the queue have this id; for others there is nothing to repeat.
    if (options?.queueId) this.queue.retry(options.queueId);
  }

  private async replyToMessage({ author, timetoken, content, payload, type, options }: ChatMessageDisplay): Promise<void> {
    // Picks the few fields that identify the author, so the rest of the user record is not sent
    // along in the quote.
    const { _id, firstName, lastName, username, imageData } = (author ?? {}) as Partial<User>;
    const { dimensionData, duration } = options ?? {};
    await this.onReply({
      channel: this.chat().channel,
      timetoken,
      content,
      payload,
      type: type ?? undefined,
      author: { _id, firstName, lastName, username, imageData },
      options: { dimensionData, duration },
    });
    // Comes after the bar has taken in the quote.
    await this.inputBar()?.focusInputField(false, true);
  }

  /**
   * Undefined ends the reply. The field has to be set before the wait, since write relies on it
   * being cleared at once.
   */
  private async onReply(reply: ReplyMessage | undefined): Promise<void> {
    this.reply = reply;
    await this.inputBar()?.updateReplyToChatMessage(reply);
  }

  // Actions on messages

  private onForward({ type, payload, content, options }: ChatMessageDisplay, collectionName: 'channel' | 'channels'): unknown {
    const isTeam = collectionName === 'channels';
    // A file goes with its type and options, anything else as text. sendToChat tells the two apart
    // in the same way, by the payload.
    const message = payload ? { payload, type: type as ChatMessageType, options } : { text: content ?? '' };
    const texts = { title: isTeam ? 'FORWARDGROUP' : 'FORWARDDIRECT', toastMessage: 'FORWARDSUCCESS' };
    return this.utils.showChatCreateAdvance({ collectionName, ...texts, ...message });
  }

  protected async showInfo(message: ChatMessageDisplay): Promise<void> {
    // A message that still waits in the queue has no timetoken, so nobody can have read it.
    if (!message.timetoken) return;
    const { timetoken } = message;
    const readers = await this.conversation()?.readersOf({ timetoken } as ChatMessage);
    const { showChatMessageInfo } = await import('@design-system/chat/zux-chat-message-dialog');
    const receipts = (readers ?? []).map(({ reader, upTo }) => ({ recievedBy: reader, readTime: upTo }));
    const shown = { ...message, options: { ...message.options, messageRecievedInfo: receipts } };
    // The last argument says whether everybody has read it: with 3 others, 3 receipts give true
    // and 2 give false.
    await showChatMessageInfo(shown, this.isTeam(), receipts.length === this.otherIds().length);
  }

  private async onDelete({ timetoken, options }: ChatMessageDisplay): Promise<void> {
    // A message with a timetoken has been sent and is deleted from the chat. One that still waits
    // is dropped from the queue.
    if (timetoken) await this.delete([timetoken]);
    else if (options?.queueId) this.queue.drop(options.queueId);
  }

  protected async onDeleteMessages(): Promise<void> {
    // The messages that the chat lists as deleted are included only if the user may remove them:
    // their own, or all with forceDelete.
    const isOpen = ({ sender_id }: ChatMessage): boolean => this.forceDelete() || sender_id === this.session.userId;
    const hidden = (this.conversation()?.messages() ?? []).filter(
      (message) => isListedAsDeleted(this.chat(), message) && isOpen(message),
    );
    // Messages without a timetoken add nothing to the list.
    const timetokens = [...hidden.flatMap(({ timetoken }) => timetoken ?? []), ...this.selectedMessages];
    // A message can be both hidden and selected, so duplicates are removed. After a failure the
    // delete mode stays on, and the user can try again.
    if (await this.delete([...new Set(timetokens)].sort())) this.isDeleteModeEnabled.set(false);
  }

  /** Deletes messages. Lists then show the one before as the last. */
  private async delete(timetokens: readonly string[]): Promise<boolean> {
    const conversation = this.conversation();
    if (!conversation) return false;
    try {
      // Has to finish before the history is read, or the deleted message could come back as the
      // last one.
      await conversation.delete(timetokens);
      // In an emptied chat, last is undefined. That is still saved with the chat, but no event is
      // sent for it.
      const [[last]] = await firstValueFrom(this.history.getHistory({ channel: this.chat().channel, count: 1 }));
      await this.channels.saveLastMessage(this.chat(), last);
      if (last as ChatMessage | undefined) this.utils.channelMessageSent$.emit(last);
      return true;
    } catch (error) {
      // Tells the user here, so callers need only look at the boolean.
      await this.utils.showGenericError(error);
      return false;
    }
  }

  // The header

  protected async onShowMore({ host, ev }: { host: Element; ev: Event }): Promise<void> {
    const select = () => this.isDeleteModeEnabled.set(true);
    // The entry for selecting comes first, followed by those that depend on the chat and the
    // options of the page.
    const buttons = [
      { text: this.translate.get('SELECTMESSAGES'), icon: 'check', handler: select },
      ...this.menus.menuOf(this.chat(), this.advancedOptions()),
    ];
    await openActionSheet(buttons, '', {}, host, ev);
  }

  protected async onStartVideocall(): Promise<void> {
    const users = this.channels.membersOf(this.chat());
    // The confirmation comes first; if it is declined, no call is opened.
    if (await this.utils.confirmVideocall(users)) await this.utils.showVideocall(users, { chat: this.chat() });
  }

  protected async onConferenceMessageClicked(conferenceId: string): Promise<void> {
    if (!this.permissions.canVideoCall) return;
    const messages = this.conversation()?.messages();
    // A call that was not started here has its own people and its own chat.
    const { users, chat } = messages?.find(({ options }) => options?.conferenceId === conferenceId)?.options ?? {};
    const { users: here, channel } = this.chat();
    // A message that brings its own people or chat has priority. If it has neither, or is not
    // among the loaded messages, the members and the channel of this chat are used.
    await this.utils.openVideocall(conferenceId, (users as CallUser[] | undefined) ?? here, chat ?? channel);
  }

  protected async onCloseModal(): Promise<void> {
    // Asks about an upload first and about the call second. Declining either one leaves the page
    // open.
    if (!(await this.mayLeaveUpload())) return;
    const question = { header: 'ENDMEETING', message: 'ENDINGCALLCONFIRMATION', acceptText: 'ZUVEXAOK', cancelText: 'CANCEL' };
    if (this.hasVideoCall() && !(await this.dialog.confirm(question))) return;
    await this.close();
  }

  /**
   * A dialog and a page beside others are closed in different ways. This asks nothing; the
   * questions belong to onCloseModal.
   */
  private async close(): Promise<void> {
    if (this.isModal()) await this.closeModal();
    else this.onCloseQuickview();
  }

  private async mayLeaveUpload(): Promise<boolean> {
    const { queue } = this;
    if (!queue.isUploading) return true;
    const question = { message: 'MEDIAUPLOADINGINPROGRESS', cancelText: 'CANCEL', acceptText: 'ZUVEXAOK', cssClass: 'danger' };
    // Only an explicit yes counts. Dismissing the question keeps the chat open and the upload
    // running.
    const isLeft = (await this.dialog.confirm(question)) === true;
    // Given up only after the consent, and before the page closes.
    if (isLeft) queue.abandonUpload();
    return isLeft;
  }
}
