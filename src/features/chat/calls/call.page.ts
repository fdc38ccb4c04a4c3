/** The page of a call: its people, what the user sends, and what is open beside it. The phone has the buttons of the small window. */
import { NgComponentOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import { keepAppAwake } from '@core/platform/wake-lock';
import { NOT_UNDERSTOOD } from '@core/services/calls/stream-link';
import { CALL_FULL, type Conference, type ConferenceListenerEvent, type Participant } from '@core/services/calls/conference';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { UnreadCountsService } from '@core/services/chat/unread-counts.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import {
  type CallUser,
  type VideoCallNotification,
  VideoCallService,
  VideoCallStatus,
  type VideoCodec,
} from '@core/ui/video-call.service';
import type { CallAction, CallParticipant } from '@design-system/chat/call-participant';
import { generateUniqueId } from '@helpers/ids';
import { userDisplayName } from '@helpers/text';
import type { LeaveReason } from '@design-system/foundation/overlays/overlay-options';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { ChatChannel } from '@models/chat-channel.model';
import type { Location } from '@models/location.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { AppChatPageComponent, type ChatPageOptions } from '../chat.page';
import { CallButtonComponent } from './call-button.component';
import { CallButtons, type CallView } from './call-buttons';
import { CallChatService } from './call-chat.service';
import { CallHeadingComponent } from './call-heading.component';
import { CallMedia } from './call-media';
import { CallPeopleComponent } from './call-people.component';
import { CallProposalsComponent } from './call-proposals.component';
import { CallSoundsComponent } from './call-sounds.component';
import { CodecChange } from './codec-change';
import { CustomerCall } from './customer-call';
import { STAMP, type TileSize, placeCall, placeTile, tileSize } from './floating-tile';
import { WaitingRoomComponent } from './waiting-room.component';

const PAGE_SIZE = 6;
/** In milliseconds: after this time, the call no longer rings for people who have not answered. */
const RINGING_MS = 300_000;
/** In milliseconds: people who are in the call are seen well within this time. Otherwise nobody is there. */
const ARRIVING_MS = 15_000;
const NOTICE_MS = 4_000;
/** In milliseconds: so long the call waits for somebody who has lost his network, as in a lift. */
const LOST_MS = 30_000;
/** In milliseconds: a customer who has only reloaded the page is back by then. */
const GONE_MS = 2_500;

@Component({
  selector: 'app-videocall-page',
  imports: [
    AppChatPageComponent,
    AppGridComponent,
    CallButtonComponent,
    CallHeadingComponent,
    CallPeopleComponent,
    CallProposalsComponent,
    CallSoundsComponent,
    NgComponentOutlet,
    PageHeaderComponent,
    TranslatePipe,
    WaitingRoomComponent,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  host: { '[class.minimized]': '!isFullScreen()', '[class.stamp]': 'isStamp()', '[class.over]': 'isOver()' },
  templateUrl: './call.page.html',
  styleUrl: './call.page.css',
})
export class AppVideocallPageComponent extends BasePage {
  /** All people of the call, including the user. */
  readonly users = input<readonly CallUser[]>([]);
  readonly mode = input(VideoCallStatus.CALLING);
  readonly roomName = input<string>();
  readonly sender = input<CallUser>();
  /** The chat in which the call was started. Somebody who joins later knows only the name of its channel. */
  readonly chat = input<ChatChannel>();
  readonly chatName = input<string>();
  /** For a call between a store and its customer: their chat, his visit, and whether this side is the store. */
  readonly channelId = input<string>();
  readonly waitlistVisit = input<Visit>();
  readonly waitlistLocation = input<Partial<Location>>();
  readonly isStore = input(false);
  readonly isShoppingEnabled = input(false);

  readonly currentView = signal<CallView>('default');
  readonly showChat = signal(false);
  readonly showLeftPanel = signal(false);
  readonly hideFloatingList = signal(false);
  readonly currentFloatingListPageIndex = signal(0);
  protected readonly sessionTimerStartTime = signal<number | undefined>(undefined);
  protected readonly recordTimerStartTime = signal<number | undefined>(undefined);
  readonly localParticipant = signal<CallParticipant | undefined>(undefined);
  /** The other people who have joined, by their ids. */
  protected readonly participants = signal<ReadonlyMap<string, CallParticipant>>(new Map());
  /** The sounds of all people, since they are heard whether they are shown or not. */
  protected readonly sounds = signal<readonly MediaStream[]>([]);
  readonly unreadMessages = signal(0);
  /** The call is over; the page may still say why. */
  protected readonly isOver = signal(false);
  protected readonly chatChannel = signal<ChatChannel | undefined>(undefined);
  /** People who were called and have not answered yet. */
  private readonly called = signal<ReadonlyMap<string, CallParticipant>>(new Map());

  readonly isFullScreen = computed(() => this.currentView() !== 'minimized');
  /** The smallest window: only the picture, and the way back to the call. */
  protected readonly isStamp = computed(() => !this.isFullScreen() && this.shopping()?.isBehind() === true);
  protected readonly isMultipleUsers = computed(() => this.others().length > 1);
  protected readonly otherUsers = computed(() => this.videoCall.withoutMe(this.users()));
  /** Before anybody has joined, the one person who was called is shown. */
  readonly others = computed(() => {
    const here = [...this.participants().values()];
    const called = [...this.called().values()];
    return here.length || called.length !== 1 ? here : called;
  });
  readonly sharer = computed(() => [this.localParticipant(), ...this.others()].find((person) => person?.isScreen));
  protected readonly mainParticipants = computed(() => {
    const everybody = this.others();
    const main = this.sharer() ?? everybody[0] ?? this.localParticipant();
    return this.currentView() === 'grid' && everybody.length ? everybody : main ? [main] : [];
  });
  protected readonly floatingParticipants = computed(() => this.getFloatingParticipants(true));
  protected readonly title = computed(() => {
    const here = [...this.participants().values()].map(({ userInfo }) => userInfo.name);
    const team = here.length ? undefined : this.chat()?.name;
    return team ?? (here.length ? here : this.otherUsers().map((user) => userDisplayName(user))).join(', ');
  });
  protected readonly faces = computed(() => {
    const known = new Map(this.otherUsers().map((user) => [user._id, user]));
    // The call of a large team names only some of its people, and comes without their pictures.
    const here = [...this.participants().values()].map(({ userInfo: { userId, name, avatarUrl } }): CallUser => {
      return { _id: userId, username: name, imageData: avatarUrl, ...known.get(userId) };
    });
    return here.length ? here : this.otherUsers();
  });
  protected readonly isWaitingForOthers = computed(() => !this.participants().size && this.called().size > 0);

  readonly isWeb = this.coreConfig.isWeb();
  protected readonly peopleSettings = computed((): GridSettings => ({
    items: [this.session.user, ...this.faces()] as GridSettings['items'],
    forceLocal: true,
    displayType: 'card-list',
    entityType: 'videocallusers',
    showSearch: false,
  }));
  protected readonly chatOptions = computed((): ChatPageOptions => ({
    preventVideoCall: true,
    // The chat of the call cannot be archived while the user is in the call.
    preventArchive: true,
    preventViewUsers: true,
    preventMute: true,
    notifyOnOtherActions: this.callChat.isOfCallAlone(this.chatNameOfCall),
    ...(this.channelId() && { allowAudio: false, allowVideo: false, allowDocument: false, waitlist: this.waitlistVisit() }),
    ...(this.waitingRoom() && this.customer.headOfChat()),
  }));
  readonly isScreenShareSupported = 'getDisplayMedia' in navigator.mediaDevices;

  protected readonly videoCall = inject(VideoCallService);
  private readonly customer = new CustomerCall(this);
  readonly waitingRoom = this.customer.waitingRoom;
  readonly shopping = this.customer.shopping;
  private readonly media = new CallMedia(this, this.videoCall, this.log);
  protected readonly callButtons = new CallButtons(this, this.media, this.translate);
  private readonly callChat = inject(CallChatService);
  private codecChange?: CodecChange;
  private readonly pubnub = inject(PubnubService);
  private readonly unreadCounts = inject(UnreadCountsService);
  private room = '';
  private conference?: Conference;
  private isToggling = false;
  private letSleep?: () => void;
  /** Replaced when the user joins again, so that a former attempt that is still under way is given up. */
  private attempt = {};
  private isFull = false;
  private readonly timers: ReturnType<typeof setTimeout>[] = [];
  private ringing?: ReturnType<typeof setTimeout>;
  /** The tab is being closed or reloaded. */
  private readonly onPageHide = () => this.stopRinging();
  /** The user has pressed the browser's back button. */
  private readonly onPopState = () => {
    if (this.isFullScreen() && !this.isInWaitingRoom())
      void (this.isWeb && !this.waitingRoom() ? this.onToggleFullscreen() : this.onEndCallClicked());
  };

  private readonly onResize = () => {
    if (this.modalElement && !this.isFullScreen()) void placeTile(this.modalElement, this.getMinimizedWidthAndHeight());
  };

  override ngOnInit(): void {
    super.ngOnInit();
    this.room = this.roomName() ?? generateUniqueId();
    addEventListener('pagehide', this.onPageHide);
    addEventListener('popstate', this.onPopState);
    addEventListener('resize', this.onResize);
    this.initParticipants();
    this.addSubscription(this.videoCall.createListeners(this.videoCall.voxeetEvents), (event) => this.onEvent(event));
    this.addSubscription(this.videoCall.declinesOf(this.room), (notice) => this.onDeclined(notice));
    this.letSleep = keepAppAwake();
    const visit = this.waitlistVisit();
    if (visit) this.codecChange = this.followCodecs(visit._id);
    if (visit && this.isShoppingEnabled()) this.customer.shopTogether(visit._id);
    if (visit && this.mode() === VideoCallStatus.WAITING) this.customer.openWaitingRoom(visit);
    else void this.initRoom();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    removeEventListener('pagehide', this.onPageHide);
    removeEventListener('popstate', this.onPopState);
    removeEventListener('resize', this.onResize);
    this.letSleep?.();
    this.codecChange?.stop();
    this.shopping()?.sync.stop();
    this.cleanUpVoxeetSession();
  }

  /** Going back, Escape or another page make the call small. Signing out ends it. */
  async beforeDismiss(why: LeaveReason = 'back'): Promise<void> {
    if (why === 'logout') {
      this.cleanUpVoxeetSession();
      return this.onCloseModal();
    }
    if (why === 'page') return this.isFullScreen() ? this.onToggleFullscreen() : undefined;
    if (this.isInWaitingRoom()) return;
    if (this.waitingRoom()?.config()) return this.onCloseModal();
    if (!this.isFullScreen()) return this.closeBehind();
    await (this.isWeb ? this.onToggleFullscreen() : this.onEndCallClicked());
  }

  /** Whether the customer waits for the store. He could not come back by himself. */
  private isInWaitingRoom(): boolean {
    const room = this.waitingRoom();
    return !!room?.config() && !room.isOver;
  }

  // Joining and leaving

  async initRoom(): Promise<void> {
    if (await this.onCreateConference()) return;
    this.cleanUpVoxeetSession();
    if (this.isDestroyed) return;
    await (this.isFull ? this.videoCall.showFullAlert() : this.videoCall.showFailedConnectAlert());
    if (this.waitingRoom()) return this.waitingRoom()?.pause();
    await this.onCloseModal();
  }

  private async onCreateConference(): Promise<boolean> {
    const { videoCall } = this;
    const isCaller = this.mode() === VideoCallStatus.CALLING;
    const attempt = (this.attempt = {});
    const isPast = (): boolean => this.isOver() || attempt !== this.attempt;
    try {
      this.conference = await videoCall.createConference(this.room, this.codecChange?.codec);
      this.hearEverybody();
      const media = await videoCall.joinConference(this.conference, isCaller ? this.users() : []);
      // The call has ended while it was being joined.
      if (isPast()) return true;
      if (!media) return false;
      this.sessionTimerStartTime.set(Date.now());
      if (!this.isCounting) this.countMessages();
      // After a change of the codec, the others have been called already.
      if (isCaller && !this.codecChange?.isRunning) await this.callOthers();
      else if (!isCaller) this.timers.push(setTimeout(() => this.onNobodyThere(), ARRIVING_MS));
      void this.tellMissingDevices(media);
      return true;
    } catch (error) {
      if (!isPast()) this.log.error('Conference creation error', error);
      this.isFull = error instanceof Error && error.name === CALL_FULL;
      return isPast();
    }
  }

  private async callOthers(): Promise<void> {
    const chat = this.chat();
    await this.videoCall.callUser(this.users(), this.room, this.conference ?? null, false, {
      chat: chat?.channel,
      channelId: this.channelId(),
      isShoppingEnabled: this.isShoppingEnabled(),
    });
    if (chat) await this.callChat.announce(chat, this.room);
    else if (!this.waitlistVisit()) {
      const call = { users: this.videoCall.reduce(this.users()), chat: this.chatNameOfCall };
      await this.callChat.announceToEach(this.otherUsers(), this.room, call);
    }
    this.timers.push((this.ringing = setTimeout(() => this.onNoAnswer(), RINGING_MS)));
  }

  /** The last person may have left while the user was joining. */
  private onNobodyThere(): void {
    this.called.set(new Map());
    void this.endWhenAlone(() => this.videoCall.showCallerLeftAlert());
  }

  private isCounting = false;
  private countMessages(): void {
    this.isCounting = true;
    if (this.isStore()) void this.countEarlierWords();
    this.addSubscription(this.pubnub.join<{ sender_id?: string }>(this.chatNameOfCall), ({ sender_id: sender }) => {
      if (!this.isChatOpen() && sender !== this.session.userId) this.unreadMessages.update((count) => count + 1);
    });
  }

  /** Adds what the customer has written since the last call to the number on the chat's button: no list of chats shows it. */
  private async countEarlierWords(): Promise<void> {
    try {
      const earlier = await this.unreadCounts.countUnread(this.chatNameOfCall);
      if (!this.isChatOpen()) this.unreadMessages.update((count) => count + earlier);
    } catch (error) {
      this.log.error('Whether the customer has written is not known.', error);
    }
  }

  /** Tells the user about devices that exist but are not allowed. */
  private async tellMissingDevices({ audio, video }: { audio: boolean; video: boolean }): Promise<void> {
    const { constraints } = this.videoCall;
    if (constraints.video && !video) await this.videoCall.showNoWebCamAlert();
    if (constraints.audio && !audio) await this.videoCall.showNoMicAlert();
  }

  private initParticipants(): void {
    this.initLocalParticipant();
    const people = this.otherUsers().map((user) => [user._id, this.videoCall.convertUserToParticipant(user)] as const);
    const isCaller = this.mode() === VideoCallStatus.CALLING;
    this.called.set(new Map(people.filter(([id]) => isCaller || id === this.sender()?._id)));
  }

  /** Shows the user without camera and microphone. */
  private initLocalParticipant(): void {
    this.localParticipant.set(this.videoCall.convertUserToParticipant(this.session.user as CallUser));
  }

  private onEvent({ type, response, extraOptions }: ConferenceListenerEvent): void {
    if (response instanceof Error) {
      if (response.name === 'RecordingError') void this.videoCall.showRecordFailedAlert();
      if (response.name === NOT_UNDERSTOOD) void this.codecChange?.onError();
      return;
    }
    const { userId } = this.videoCall.parseVoxeetEventResponse(response);
    if (!response || !userId) return;
    if (type === 'left') return void this.leaveForOtherDevice();
    if (type === 'participantLeft') this.onParticipantLeft(userId, extraOptions?.isLost);
    else this.onUpdateParticipantInformation(response, userId);
    if (extraOptions?.type === 'ScreenShare') this.currentFloatingListPageIndex.set(0);
    this.hearEverybody(response);
  }

  private hearEverybody(changed?: Participant): void {
    const people = [...(this.conference?.participants.values() ?? [])];
    this.sounds.set(people.flatMap(({ streams }) => streams));
    const isRecorded =
      this.media.isRecording() || [...people, changed].some((person) => person?.media.isRecording && person.status !== 'Left');
    this.recordTimerStartTime.update((since) => (isRecorded ? (since ?? Date.now()) : undefined));
  }

  private onUpdateParticipantInformation(person: Participant, userId: string): void {
    const { info, media } = person;
    const { stream, voxeetId } = this.videoCall.parseVoxeetEventResponse(person);
    const { name, avatarUrl } = info;
    const shown: CallParticipant = {
      userInfo: { userId, name, avatarUrl },
      voxeetId,
      stream,
      isScreen: stream?.type === 'ScreenShare',
      hasPicture: media.video,
      isMuted: !media.audio,
    };
    if (userId === this.videoCall.getUserId()) {
      this.localParticipant.set(shown);
      this.media.isRecording.set(media.isRecording === true);
      return;
    }
    this.called.update((called) => without(called, userId));
    // A customer who has answered may leave for a moment: the store stays.
    if (this.isStore()) clearTimeout(this.ringing);
    this.giveUpWaiting(userId);
    this.goneTold?.abort();
    this.participants.update((people) => new Map(people).set(userId, shown));
  }

  private onParticipantLeft(userId: string, isLost = false): void {
    const name = this.participants().get(userId)?.userInfo.name ?? '';
    this.participants.update((people) => without(people, userId));
    this.currentFloatingListPageIndex.update((page) => Math.min(page, this.lastPage()));
    if (this.codecChange?.isRunning) return;
    if (this.isStore()) return void this.tellCustomerLeft();
    const end = () =>
      this.endWhenAlone(() =>
        this.mode() === VideoCallStatus.ANSWERING ? this.videoCall.showCallerLeftAlert() : this.videoCall.showReceiverLeft(),
      );
    if (!isLost) return void end();
    const timer = setTimeout(() => {
      this.giveUpWaiting(userId);
      void end();
    }, LOST_MS);
    this.lost.set(userId, timer);
    if (this.participants().size) return;
    const message = this.translate.get('CALLWAITSFOR', { name });
    void this.dialog.createToast({ message, duration: NOTICE_MS, icon: 'warning', closable: false });
  }

  /** People who have lost their network and may come back. */
  private readonly lost = new Map<string, ReturnType<typeof setTimeout>>();
  private giveUpWaiting(userId: string): void {
    clearTimeout(this.lost.get(userId));
    this.lost.delete(userId);
  }

  private onDeclined({ sender_id: userId }: VideoCallNotification): void {
    const person = userId && this.called().get(userId);
    if (!person) return;
    this.called.update((called) => without(called, userId));
    const message = this.translate.get('DECLINEDCALL', { name: person.userInfo.name });
    void this.dialog.createToast({ message, duration: NOTICE_MS, icon: 'end-call', closable: false });
    void this.endWhenAlone();
  }

  private onNoAnswer(): void {
    this.called.set(new Map());
    void this.endWhenAlone(() => this.videoCall.tellEnd('NOANSWER'));
  }

  /** Ends the call when nobody else is in it. The camera goes off at once, and not only after the user has read why. */
  private async endWhenAlone(tell?: () => Promise<unknown>): Promise<void> {
    if (this.isOver() || this.participants().size || this.called().size || this.lost.size) return;
    if (this.waitingRoom()) return this.onShowPauseAction(true);
    this.cleanUpVoxeetSession();
    await tell?.();
    await this.onCloseModal();
  }

  private async leaveForOtherDevice(): Promise<void> {
    this.cleanUpVoxeetSession();
    await this.videoCall.tellEnd('CALLONOTHERDEVICE');
    await this.onCloseModal();
  }

  async onEndCallClicked(): Promise<void> {
    if (this.waitingRoom()) return this.onShowPauseAction();
    this.cleanUpVoxeetSession();
    await this.onCloseModal();
  }

  private async onCloseModal(): Promise<void> {
    if (!this.isDestroyed) await this.modalElement?.dismiss();
  }

  /** Cleans up, however the call has ended. */
  private cleanUpVoxeetSession(): void {
    if (this.isOver()) return;
    this.isOver.set(true);
    for (const timer of this.timers) clearTimeout(timer);
    for (const userId of [...this.lost.keys()]) this.giveUpWaiting(userId);
    this.stopRinging();
    this.sounds.set([]);
    this.media.isRecording.set(false);
    this.recordTimerStartTime.set(undefined);
    this.initLocalParticipant();
    this.videoCall.leaveConference().catch((error: unknown) => this.log.error('The call does not end.', error));
  }

  /** Tells those who have not answered, and a customer who has left the call for a moment, that the caller is gone. */
  private stopRinging(): void {
    if (this.mode() !== VideoCallStatus.CALLING) return;
    const outside = this.otherUsers().filter(({ _id }) => !this.participants().has(_id));
    const waiting = this.isStore() ? outside.map(({ _id }) => _id) : [...this.called().keys()];
    if (!waiting.length) return;
    const channels = waiting.map((_id) => this.videoCall.getUserNotificationChannelId({ _id }));
    this.videoCall.sendChatNotification(channels, VideoCallStatus.CANCEL, { conferenceId: this.room });
  }

  // Between a store and its customer

  leaveRoom(): void {
    this.cleanUpVoxeetSession();
    this.participants.set(new Map());
    this.sessionTimerStartTime.set(undefined);
  }

  /** The room in which others find this call; it changes with the codec. */
  get currentRoom(): string {
    return this.room;
  }
  get currentCodec(): VideoCodec | undefined {
    return this.codecChange?.codec;
  }

  /** The store calls its customer, who joins when he is ready. */
  onResumeCall(roomName: string, codec?: VideoCodec): void {
    const isInCall = !this.waitingRoom()?.config();
    // The store has called again because the customer's page has just reported itself.
    if (isInCall && roomName === this.room) return;
    if (isInCall) this.leaveRoom();
    this.room = roomName;
    this.codecChange?.reset(codec);
    this.waitingRoom()?.resume();
  }

  async enterRoom(): Promise<void> {
    this.isOver.set(false);
    this.initParticipants();
    this.waitingRoom()?.leave();
    await this.initRoom();
  }

  hide(): void {
    this.modalElement?.style.setProperty('display', 'none');
  }

  close(answer: object): unknown {
    return this.modalElement?.dismiss(answer);
  }

  onShowPauseAction(isPaused = false): Promise<void> {
    return this.customer.pause(isPaused);
  }

  onEndCallForCustomer(): Promise<void> {
    return this.customer.end();
  }

  private goneTold?: AbortController;
  /** Tells the store that the customer has left, until he is back. The store stays in the call. */
  private async tellCustomerLeft(): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, GONE_MS));
    if (this.isOver() || this.participants().size || this.codecChange?.isRunning || this.goneTold) return;
    this.goneTold = new AbortController();
    await this.dialog.alert('THEUSERHASLEFT', '', null, null, null, false, this.goneTold.signal);
    this.goneTold = undefined;
  }

  private followCodecs(visitId: string): CodecChange {
    const leave = async (): Promise<void> => {
      this.attempt = {};
      for (const timer of this.timers) clearTimeout(timer);
      this.participants.set(new Map());
      await this.videoCall.leaveConference();
    };
    return new CodecChange(visitId, this.pubnub, {
      userId: this.videoCall.getUserId(),
      isCaller: this.isStore(),
      leave,
      enter: async (_codec, roomName = generateUniqueId()) => {
        // Noted first, also for somebody who is waiting outside and comes back later.
        this.room = roomName;
        if (this.isOver() || this.isDestroyed) return undefined;
        await this.initRoom();
        return this.isOver() ? undefined : roomName;
      },
      giveUp: () => {
        if (!this.isOver()) void this.videoCall.showFailedConnectAlert().then(() => this.onEndCallClicked());
      },
    });
  }

  // What is shown

  /** The small pictures: the user first, then everybody who is not shown large. */
  getFloatingParticipants(isPaged: boolean, pageIndex = this.currentFloatingListPageIndex()): CallParticipant[] {
    const local = this.localParticipant();
    const main = this.mainParticipants();
    const others = this.currentView() === 'default' ? this.others().filter((person) => !main.includes(person)) : [];
    const all = [...(local && !(main.includes(local) && !others.length) ? [local] : []), ...others];
    return isPaged ? all.slice(pageIndex * PAGE_SIZE, (pageIndex + 1) * PAGE_SIZE) : all;
  }

  lastPage(): number {
    return Math.max(0, Math.ceil(this.getFloatingParticipants(false).length / PAGE_SIZE) - 1);
  }

  protected isLocal({ userInfo }: CallParticipant): boolean {
    return userInfo.userId === this.videoCall.getUserId();
  }

  readonly getActions = (participant: CallParticipant): CallAction[] =>
    this.isLocal(participant) && !this.isOver() ? this.callButtons.localActions : [];

  protected readonly smallActions = computed(() =>
    this.isStamp() ? [this.callButtons.size] : this.callButtons.minimizedActions.bottom,
  );
  protected readonly topActions = this.isWeb ? this.callButtons.defaultActions.top : this.callButtons.minimizedActions.top;

  // Beside the call

  async onToggleChat(): Promise<void> {
    this.unreadMessages.set(0);
    if (this.showChat()) return this.showChat.set(false);
    await this.utils.attempt(async () => {
      this.chatChannel.set(this.chatChannel() ?? this.chat() ?? (await this.callChat.open(this.chatNameOfCall, this.users())));
      await this.openChat();
    });
  }

  private async openChat(): Promise<void> {
    if (this.isWeb) {
      if (!this.isFullScreen()) await this.onToggleFullscreen();
      return this.showChat.set(true);
    }
    const channel = this.chatChannel();
    const data = {
      channel,
      isMultiple: this.users().length > 2,
      advancedOptions: this.chatOptions(),
      enableKeyboardResizing: true,
    };
    this.showChat.set(true);
    this.chatModal = (await this.utils.showChatModal({ data, raw: true, ignoreLoading: true })) as ZuxIonModal | null;
    await this.chatModal?.onDidDismiss();
    this.chatModal = undefined;
    this.showChat.set(false);
  }

  /** The dialog of the chat on the phone. */
  private chatModal?: ZuxIonModal | null;
  closeChat(): void {
    this.showChat.set(false);
    void this.chatModal?.dismiss();
  }

  protected isChatOpen(): boolean {
    return this.showChat() && this.isFullScreen();
  }

  private get chatNameOfCall(): string {
    return this.callChat.nameOf(this.room, this.users(), this.channelId() ?? this.chat()?.channel ?? this.chatName());
  }

  override async onToggleFullscreen(): Promise<void> {
    const { modalElement: modal } = this;
    if (!modal || this.isToggling) return;
    this.isToggling = true;
    const isFullScreen = !this.isFullScreen();
    modal.style.removeProperty('display');
    try {
      this.currentView.set(isFullScreen ? 'default' : 'minimized');
      await placeCall(modal, this.dialog, isFullScreen, this.getMinimizedWidthAndHeight());
    } finally {
      this.isToggling = false;
    }
  }

  getMinimizedWidthAndHeight(): TileSize {
    if (this.shopping()?.isBehind()) return STAMP;
    return tileSize(this.mainParticipants()[0]?.stream?.getVideoTracks()[0]);
  }

  /** Keeps the small call above whatever opens meanwhile. */
  protected override onModalToggled(opened: ZuxIonModal, isOpen: boolean): void {
    const { modalElement: modal } = this;
    if (!isOpen || !modal || opened === modal || this.isFullScreen() || opened.overlayId < modal.overlayId) return;
    this.dialog.updateOverlayId(opened.overlayId + 1000, modal.overlayId);
  }

  private async closeBehind(): Promise<void> {
    const open = [...(await this.dialog.modalGetOpened()).values()].filter((modal) => modal !== this.modalElement);
    const top = open.sort((one, other) => other.overlayId - one.overlayId)[0];
    await top?.closeModal();
  }
}

function without<Value>(map: ReadonlyMap<string, Value>, key: string): ReadonlyMap<string, Value> {
  const rest = new Map(map);
  rest.delete(key);
  return rest;
}
