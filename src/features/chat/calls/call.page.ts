/** A call: who is in it, what the user sends, and what stands beside it. The phone has the buttons of the small call. */
import { NgComponentOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import { keepAppAwake } from '@core/platform/wake-lock';
import { NOT_UNDERSTOOD } from '@core/services/calls/stream-link';
import { CALL_FULL, type Conference, type ConferenceListenerEvent, type Participant } from '@core/services/calls/conference';
import { SharedBaskets } from '@core/services/commerce/basket-sync';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { QueueApi } from '@core/services/locations/queue-api';
import { TranslatePipe } from '@core/services/translate.pipe';
import {
  type CallUser,
  type VideoCallNotification,
  VideoCallService,
  VideoCallStatus,
  type VideoCodec,
} from '@core/ui/video-call.service';
import type { CallAction, CallParticipant } from '@design-system/chat/call-participant';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import type { ContextMenuButton, LeaveReason } from '@design-system/foundation/overlays/overlay-options';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { ChatChannel } from '@models/chat-channel.model';
import type { Location } from '@models/location.model';
import { AppGridComponent } from '@shell/grid/app-grid.component';
import type { GridSettings } from '@shell/grid/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { AppChatPageComponent, type ChatPageOptions } from '../chat.page';
import { CallButtonComponent } from './call-button.component';
import { CallChatService } from './call-chat.service';
import { CallHeadingComponent } from './call-heading.component';
import { CallPeopleComponent } from './call-people.component';
import { CallProposalsComponent } from './call-proposals.component';
import { CallShopping } from './call-shopping';
import { CallSoundsComponent } from './call-sounds.component';
import { CodecChange } from './codec-change';
import { deviceEntries, nextCamera } from './devices';
import { STAMP, type TileSize, placeCall, tileSize } from './floating-tile';
import { WaitingRoom } from './waiting-room';
import { WaitingRoomComponent } from './waiting-room.component';

type View = 'default' | 'grid' | 'minimized';

const PAGE_SIZE = 6;
/** Those who were called and do not answer no longer hear it. */
const RINGING_MS = 300_000;
/** Whoever is in a call greets those who come long before. */
const ARRIVING_MS = 15_000;
const NOTICE_MS = 4_000;
/** A customer who loads the page anew is back by then. */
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
  host: { '[class.minimized]': '!isFullScreen()', '[class.stamp]': 'isStamp()' },
  templateUrl: './call.page.html',
  styles: `
    :host {
      display: flex;
      min-height: 0;
      background: var(--dark);
      color: var(--light);
    }
    .panel {
      display: flex;
      flex-direction: column;
      flex: 0 0 min(20rem, 40%);
      min-height: 0;
      background: var(--surface);
      color: var(--ink);
    }
    .panel > :last-child {
      flex: 1;
      min-height: 0;
    }
    main {
      display: grid;
      grid-template: auto minmax(0, 1fr) auto / minmax(0, 1fr);
      gap: var(--spacing-08);
      flex: 1;
      min-width: 0;
      background: var(--dark);
      padding: max(var(--safe-area-inset-top), var(--spacing-08)) var(--spacing-16)
        max(var(--safe-area-inset-bottom), var(--spacing-16));
    }
    header,
    nav,
    footer {
      display: flex;
      gap: var(--spacing-16);
    }
    header {
      justify-content: space-between;
      align-items: center;
    }
    footer {
      justify-content: center;
      gap: var(--spacing-24);
    }
    [role='alert'] {
      grid-row: 2;
      grid-column: 1;
      z-index: 1;
      place-self: start center;
      margin: 0;
      padding: var(--spacing-08) var(--spacing-16);
      border-radius: var(--border-radius-08);
      background: var(--danger);
    }
    app-call-proposals {
      grid-row: 2;
      grid-column: 1;
      align-self: end;
    }
    app-call-people {
      grid-row: 2;
      grid-column: 1;
    }
    footer {
      grid-row: 3;
    }
    :host(.minimized) main {
      padding: 0;
      gap: 0;
    }
    :host(.minimized) header {
      padding: var(--spacing-08) var(--spacing-16);
    }
    :host(.stamp) header {
      display: none;
    }
    :host(.stamp) footer {
      position: absolute;
      inset: 0 0 auto auto;
    }
    :host(.minimized) footer {
      gap: var(--spacing-08);
      padding: var(--spacing-08);
    }
  `,
})
export class AppVideocallPageComponent extends BasePage {
  /** Everybody of the call, the user included. */
  readonly users = input<readonly CallUser[]>([]);
  readonly mode = input(VideoCallStatus.CALLING);
  readonly roomName = input<string>();
  readonly sender = input<CallUser>();
  /** Where it was started; whoever joins later knows only its channel. */
  readonly chat = input<ChatChannel>();
  readonly chatName = input<string>();
  /** Of a store with its customer: their chat, his visit, and on which side this is. */
  readonly channelId = input<string>();
  readonly waitlistVisit = input<Visit>();
  readonly waitlistLocation = input<Partial<Location>>();
  readonly isStore = input(false);
  readonly isShoppingEnabled = input(false);

  protected readonly currentView = signal<View>('default');
  protected readonly showChat = signal(false);
  protected readonly showLeftPanel = signal(false);
  protected readonly hideFloatingList = signal(false);
  protected readonly currentFloatingListPageIndex = signal(0);
  protected readonly sessionTimerStartTime = signal<number | undefined>(undefined);
  protected readonly recordTimerStartTime = signal<number | undefined>(undefined);
  protected readonly localParticipant = signal<CallParticipant | undefined>(undefined);
  /** Everybody else who has come, by his user id. */
  protected readonly participants = signal<ReadonlyMap<string, CallParticipant>>(new Map());
  /** People are heard whether they are shown or not. */
  protected readonly sounds = signal<readonly MediaStream[]>([]);
  protected readonly unreadMessages = signal(0);
  protected readonly chatChannel = signal<ChatChannel | undefined>(undefined);
  /** Who was called and has not answered yet. */
  private readonly called = signal<ReadonlyMap<string, CallParticipant>>(new Map());

  protected readonly isFullScreen = computed(() => this.currentView() !== 'minimized');
  /** The smallest: nothing but the picture, and the way back. */
  protected readonly isStamp = computed(() => !this.isFullScreen() && this.shopping()?.isBehind() === true);
  protected readonly isMultipleUsers = computed(() => this.others().length > 1);
  protected readonly videoEnabled = computed(() => this.localParticipant()?.hasPicture === true);
  protected readonly audioEnabled = computed(() => this.localParticipant()?.isMuted === false);
  protected readonly isRecording = signal(false);
  protected readonly otherUsers = computed(() => this.videoCall.withoutMe(this.users()));
  /** Before anybody has come, the one who is called stands for himself. */
  protected readonly others = computed(() => {
    const here = [...this.participants().values()];
    const called = [...this.called().values()];
    return here.length || called.length !== 1 ? here : called;
  });
  protected readonly sharer = computed(() => [this.localParticipant(), ...this.others()].find((person) => person?.isScreen));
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
    const here = this.otherUsers().filter(({ _id }) => this.participants().has(_id));
    return here.length ? here : this.otherUsers();
  });
  protected readonly isWaitingForOthers = computed(() => !this.participants().size && this.called().size > 0);

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly peopleSettings = computed((): GridSettings => ({
    items: [this.session.user, ...this.faces()] as GridSettings['items'],
    forceLocal: true,
    displayType: 'card-list',
    entityType: 'videocallusers',
    showSearch: false,
    showFilters: false,
  }));
  protected readonly chatOptions = computed((): ChatPageOptions => ({
    preventVideoCall: true,
    // Nobody leaves the chat of the call that he is in.
    preventArchive: true,
    preventViewUsers: true,
    preventMute: true,
    ...(this.channelId() && { allowAudio: false, allowVideo: false, allowDocument: false, waitlist: this.waitlistVisit() }),
    ...(this.waitingRoom() && this.headOfStoreChat()),
  }));
  /** Of a customer, who has no call but that of the store. */
  protected readonly waitingRoom = signal<WaitingRoom | undefined>(undefined);
  protected readonly isScreenShareSupported = 'getDisplayMedia' in navigator.mediaDevices;

  protected readonly videoCall = inject(VideoCallService);
  private readonly callChat = inject(CallChatService);
  private readonly queue = inject(QueueApi);
  private readonly baskets = inject(SharedBaskets);
  protected readonly shopping = signal<CallShopping | undefined>(undefined);
  private codecChange?: CodecChange;
  private readonly pubnub = inject(PubnubService);
  private room = '';
  private conference?: Conference;
  private isToggling = false;
  private isOver = false;
  /** Another one makes what is still on its way void. */
  private attempt = {};
  private isFull = false;
  private readonly timers: ReturnType<typeof setTimeout>[] = [];
  /** The tab is closed or loads anew. */
  private readonly onPageHide = () => this.stopRinging();
  /** The browser's way back. */
  private readonly onPopState = () => {
    if (this.isFullScreen()) void this.onEndCallClicked();
  };

  override ngOnInit(): void {
    super.ngOnInit();
    this.room = this.roomName() ?? generateUniqueId();
    addEventListener('pagehide', this.onPageHide);
    addEventListener('popstate', this.onPopState);
    this.initParticipants();
    this.addSubscription(this.videoCall.createListeners(this.videoCall.voxeetEvents), (event) => this.onEvent(event));
    this.addSubscription(this.videoCall.declinesOf(this.room), (notice) => this.onDeclined(notice));
    void keepAppAwake(true);
    const visit = this.waitlistVisit();
    if (visit) this.codecChange = this.followCodecs(visit._id);
    if (visit && this.isShoppingEnabled()) this.shopping.set(this.shopTogether(visit._id));
    if (visit && this.mode() === VideoCallStatus.WAITING) this.waitingRoom.set(this.openWaitingRoom(visit));
    else void this.initRoom();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    removeEventListener('pagehide', this.onPageHide);
    removeEventListener('popstate', this.onPopState);
    void keepAppAwake(false);
    this.codecChange?.stop();
    this.shopping()?.sync.stop();
    this.cleanUpVoxeetSession();
  }

  /** Escape and the way back make it small, and so does another page. Whoever signs out hangs up. */
  async beforeDismiss(why: LeaveReason = 'back'): Promise<void> {
    if (why === 'logout') {
      this.cleanUpVoxeetSession();
      return this.onCloseModal();
    }
    if (why === 'page') return this.isFullScreen() ? this.onToggleFullscreen() : undefined;
    if (this.waitingRoom()?.config()) return this.onCloseModal();
    if (!this.isFullScreen()) return this.closeBehind();
    await (this.isWeb ? this.onToggleFullscreen() : this.onEndCallClicked());
  }

  // The call

  async initRoom(): Promise<void> {
    if (await this.onCreateConference()) return;
    this.cleanUpVoxeetSession();
    if (this.isDestroyed) return;
    await (this.isFull ? this.videoCall.showFullAlert() : this.videoCall.showFailedConnectAlert());
    if (this.waitingRoom()) return this.waitingRoom()?.pause(true);
    await this.onCloseModal();
  }

  private async onCreateConference(): Promise<boolean> {
    const { videoCall } = this;
    const isCaller = this.mode() === VideoCallStatus.CALLING;
    const attempt = (this.attempt = {});
    const isPast = (): boolean => this.isOver || attempt !== this.attempt;
    try {
      this.conference = await videoCall.createConference(this.room, this.codecChange?.codec);
      this.hearEverybody();
      const media = await videoCall.joinConference(this.conference, isCaller ? this.users() : []);
      // Somebody has hung up meanwhile.
      if (isPast()) return true;
      if (!media) return false;
      this.sessionTimerStartTime.set(Date.now());
      if (!this.isCounting) this.countMessages();
      // Who follows to another codec has been called already.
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
    this.timers.push(setTimeout(() => this.onNoAnswer(), RINGING_MS));
  }

  /** The last one may have left while the user came. */
  private onNobodyThere(): void {
    this.called.set(new Map());
    void this.endWhenAlone(() => this.videoCall.showCallerLeftAlert());
  }

  private isCounting = false;
  private countMessages(): void {
    this.isCounting = true;
    this.addSubscription(this.pubnub.join<{ sender_id?: string }>(this.chatNameOfCall), ({ sender_id: sender }) => {
      if (!this.isChatOpen() && sender !== this.session.userId) this.unreadMessages.update((count) => count + 1);
    });
  }

  /** What the device has, but its owner did not allow. */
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

  /** Without camera and microphone. */
  private initLocalParticipant(): void {
    this.localParticipant.set(this.videoCall.convertUserToParticipant(this.session.user as unknown as CallUser));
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
    if (type === 'participantLeft') this.onParticipantLeft(userId);
    else this.onUpdateParticipantInformation(response, userId);
    if (extraOptions?.type === 'ScreenShare') this.currentFloatingListPageIndex.set(0);
    this.hearEverybody(response);
  }

  private hearEverybody(changed?: Participant): void {
    const people = [...(this.conference?.participants.values() ?? [])];
    this.sounds.set(people.flatMap(({ streams }) => streams));
    const isRecorded = [...people, changed].some((person) => person?.media.isRecording && person.status !== 'Left');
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
      this.isRecording.set(media.isRecording === true);
      return;
    }
    this.called.update((called) => without(called, userId));
    if (this.isGoneTold) void this.dialog.alertDismiss();
    this.participants.update((people) => new Map(people).set(userId, shown));
  }

  private onParticipantLeft(userId: string): void {
    this.participants.update((people) => without(people, userId));
    this.currentFloatingListPageIndex.update((page) => Math.min(page, this.lastPage()));
    if (this.codecChange?.isRunning) return;
    if (this.isStore()) return void this.tellCustomerLeft();
    void this.endWhenAlone(() =>
      this.mode() === VideoCallStatus.ANSWERING ? this.videoCall.showCallerLeftAlert() : this.videoCall.showReceiverLeft(),
    );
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
    void this.endWhenAlone(() => this.videoCall.say('CALLENDED', 'NOANSWER'));
  }

  /** The camera goes off at once, not when somebody has read why. */
  private async endWhenAlone(tell?: () => Promise<unknown>): Promise<void> {
    if (this.isOver || this.participants().size || this.called().size) return;
    if (this.waitingRoom()) return this.onShowPauseAction(true);
    this.cleanUpVoxeetSession();
    await tell?.();
    await this.onCloseModal();
  }

  private async leaveForOtherDevice(): Promise<void> {
    this.cleanUpVoxeetSession();
    await this.videoCall.say('CALLENDED', 'CALLONOTHERDEVICE');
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

  /** However the call ends. */
  private cleanUpVoxeetSession(): void {
    if (this.isOver) return;
    this.isOver = true;
    for (const timer of this.timers) clearTimeout(timer);
    this.stopRinging();
    this.sounds.set([]);
    this.isRecording.set(false);
    this.recordTimerStartTime.set(undefined);
    this.initLocalParticipant();
    this.videoCall.leaveConference().catch((error: unknown) => this.log.error('The call does not end.', error));
  }

  private stopRinging(): void {
    if (this.mode() !== VideoCallStatus.CALLING || !this.called().size) return;
    const channels = [...this.called().keys()].map((_id) => this.videoCall.getUserNotificationChannelId({ _id }));
    this.videoCall.sendChatNotification(channels, VideoCallStatus.CANCEL, { conferenceId: this.room });
  }

  // Of a store with its customer

  /** Where the others find this call; another codec has led it elsewhere. */
  get currentRoom(): string {
    return this.room;
  }
  get currentCodec(): VideoCodec | undefined {
    return this.codecChange?.codec;
  }

  private openWaitingRoom(visit: Visit): WaitingRoom {
    const { publicTitle, title = '' } = this.waitlistLocation() ?? {};
    const { translate, queue, log } = this;
    const page = {
      visit,
      location: publicTitle || title,
      sender: this.sender(),
      join: () => this.onJoinWaitlistConference(),
      openChat: () => this.onToggleChat(),
      bookAgain: () => this.modalElement?.dismiss({ type: 'end' }),
    };
    return new WaitingRoom(page, { translate, queue, log });
  }

  private shopTogether(visitId: string): CallShopping {
    const call = {
      isStore: this.isStore(),
      isWeb: this.isWeb,
      isFullScreen: this.isFullScreen,
      toggleFullScreen: () => this.onToggleFullscreen(),
    };
    return new CallShopping(this.baskets.open(visitId), call, this.utils, this.log);
  }

  private headOfStoreChat(): ChatPageOptions {
    const { publicTitle, title = '' } = this.waitlistLocation() ?? {};
    const heading = this.translate.get('WAITLISTCALLCHATHEADING', {
      name: userDisplayName(this.sender()),
      location: publicTitle || title,
    });
    const subheading = this.translate.get('WAITLISTCALLCHATSUBHEADING');
    return { heading, subheading, user: this.sender() as ChatPageOptions['user'], canClose: true };
  }

  /** The store calls its customer, who comes when he is ready. */
  onResumeCall(roomName: string, codec?: VideoCodec): void {
    const isInCall = !this.waitingRoom()?.config();
    // Called again, because his page has said that it is there.
    if (isInCall && roomName === this.room) return;
    if (isInCall) this.leaveRoom();
    this.room = roomName;
    this.codecChange?.reset(codec);
    this.waitingRoom()?.resume();
  }

  private async onJoinWaitlistConference(): Promise<void> {
    const { hasCam, hasMic } = await this.videoCall.getConstraint();
    const video = hasCam && (await this.dialog.confirm({ header: 'ACTIVECAMERA', icon: 'videocamera', pinned: true })) === true;
    this.videoCall.updateConstraint({ video, audio: hasMic });
    await this.enterRoom();
  }

  private async enterRoom(): Promise<void> {
    this.isOver = false;
    this.initParticipants();
    this.waitingRoom()?.leave();
    await this.initRoom();
  }

  async onShowPauseAction(isPaused = false): Promise<void> {
    await this.makeRoomToWait();
    this.leaveRoom();
    this.waitingRoom()?.pause(isPaused);
  }

  async onEndCallForCustomer(): Promise<void> {
    await this.makeRoomToWait();
    this.leaveRoom();
    this.waitingRoom()?.end();
  }

  /** Whoever is about to order goes on, and waits afterwards. */
  private async makeRoomToWait(): Promise<void> {
    if (this.isFullScreen()) return;
    if (this.shopping()?.isBehind()) this.modalElement?.style.setProperty('display', 'none');
    else await this.onToggleFullscreen();
  }

  private leaveRoom(): void {
    this.cleanUpVoxeetSession();
    this.participants.set(new Map());
    this.sessionTimerStartTime.set(undefined);
  }

  private isGoneTold = false;
  /** He may come back, so the store stays. */
  private async tellCustomerLeft(): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, GONE_MS));
    if (this.isOver || this.participants().size || this.codecChange?.isRunning || this.isGoneTold) return;
    this.isGoneTold = true;
    await this.videoCall.say('THEUSERHASLEFT', '');
    this.isGoneTold = false;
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
        // Also for somebody who waits outside and comes back later.
        this.room = roomName;
        if (this.isOver || this.isDestroyed) return undefined;
        await this.initRoom();
        return this.isOver ? undefined : roomName;
      },
      giveUp: () => {
        if (!this.isOver) void this.videoCall.showFailedConnectAlert().then(() => this.onEndCallClicked());
      },
    });
  }

  // What the user sends

  async onToggleVideo(): Promise<void> {
    const isOn = this.videoEnabled();
    try {
      await (isOn ? this.videoCall.stopVideo() : this.videoCall.startVideo());
    } catch (error) {
      this.log.error(isOn ? 'stopVideo error' : 'startVideo error', error);
      if (!isOn) await this.videoCall.showNoWebCamAlert();
    }
  }

  async onToggleAudio(): Promise<void> {
    const isOn = this.audioEnabled();
    try {
      await (isOn ? this.videoCall.stopAudio() : this.videoCall.startAudio());
    } catch (error) {
      this.log.error(isOn ? 'stopAudio error' : 'startAudio error', error);
      if (!isOn) await this.videoCall.showNoMicAlert();
    }
  }

  /** One screen at a time. */
  async onToggleSharescreen(): Promise<void> {
    const sharer = this.sharer();
    const isOwn = sharer?.userInfo.userId === this.videoCall.getUserId();
    if (sharer && !isOwn) return;
    try {
      await (sharer ? this.videoCall.stopScreenShare() : this.videoCall.startScreenShare());
    } catch (error) {
      // Mostly somebody who has thought better of it.
      this.log.error(sharer ? 'stopScreenShareError' : 'startScreenShare', error);
    }
  }

  async onToggleRecording(): Promise<void> {
    if (!this.isRecording()) {
      try {
        await this.videoCall.startRecording();
      } catch (error) {
        this.log.error('startRecordingError', error);
        await this.videoCall.showRecordFailedAlert();
      }
      return;
    }
    const isKept = await this.videoCall.stopRecording().catch((error: unknown) => {
      this.log.error('stopRecordingError', error);
      return false;
    });
    await (isKept ? this.videoCall.showRecordCompleteAlert() : this.videoCall.showRecordFailedAlert());
  }

  async onRotateCamera(): Promise<void> {
    if (!this.videoEnabled()) return;
    try {
      const current = this.localParticipant()?.stream?.getVideoTracks()[0]?.label;
      const next = nextCamera(await this.videoCall.getEnumerateVideoDevices(), current);
      if (next) await this.videoCall.selectVideoInput(next.deviceId);
    } catch (error) {
      this.log.error('startVideo error', error);
      await this.videoCall.showNoWebCamAlert();
    }
  }

  async getDevicesList(isAudio: boolean): Promise<ContextMenuButton[]> {
    const { videoCall } = this;
    try {
      const devices = await (isAudio ? videoCall.getEnumerateAudioDevices() : videoCall.getEnumerateVideoDevices());
      return deviceEntries(devices, isAudio).map(({ text, device: { deviceId } }) => ({
        text,
        handler: () => void (isAudio ? this.selectMicrophone(deviceId) : this.selectCamera(deviceId)),
      }));
    } catch {
      await videoCall.say(isAudio ? 'GETAUDIODEVICESERROR' : 'GETVIDEODEVICESERROR', '');
      return [];
    }
  }

  private selectMicrophone(deviceId: string): Promise<unknown> {
    return this.videoCall.selectAudioInput(deviceId).catch(() => this.videoCall.showNoMicAlert());
  }

  private selectCamera(deviceId: string): Promise<unknown> {
    return this.videoCall.selectVideoInput(deviceId).catch(() => this.videoCall.showNoWebCamAlert());
  }

  // What is shown

  /** The user first, then all who are not shown large. */
  getFloatingParticipants(isPaged: boolean, pageIndex = this.currentFloatingListPageIndex()): CallParticipant[] {
    const local = this.localParticipant();
    const main = this.mainParticipants();
    const others = this.currentView() === 'default' ? this.others().filter((person) => !main.includes(person)) : [];
    const all = [...(local && !(main.includes(local) && !others.length) ? [local] : []), ...others];
    return isPaged ? all.slice(pageIndex * PAGE_SIZE, (pageIndex + 1) * PAGE_SIZE) : all;
  }

  protected lastPage(): number {
    return Math.max(0, Math.ceil(this.getFloatingParticipants(false).length / PAGE_SIZE) - 1);
  }

  protected isLocal({ userInfo }: CallParticipant): boolean {
    return userInfo.userId === this.videoCall.getUserId();
  }

  readonly getActions = (participant: CallParticipant): CallAction[] => (this.isLocal(participant) ? this.localActions : []);

  private readonly action = (
    icon: () => string,
    title: () => string,
    handler: CallAction['handler'],
    color = (): string => 'dark',
    more: Partial<CallAction> = {},
  ): CallAction => ({ icon, title: () => this.translate.get(title()), handler, color, ...more });

  protected readonly microphone = this.action(
    () => (this.audioEnabled() ? 'microphone' : 'mute-microphone'),
    () => (this.audioEnabled() ? 'MUTEMICROPHONE' : 'UNMUTEMICROPHONE'),
    () => this.onToggleAudio(),
    () => (this.audioEnabled() ? 'anthracite' : 'light'),
    { getMenu: () => this.getDevicesList(true) },
  );
  protected readonly camera = this.action(
    () => (this.videoEnabled() ? 'toggle-on-video' : 'toggle-off-video'),
    () => (this.videoEnabled() ? 'STOPCAMERA' : 'STARTCAMERA'),
    () => this.onToggleVideo(),
    () => (this.videoEnabled() ? 'anthracite' : 'light'),
    { getMenu: () => this.getDevicesList(false) },
  );
  protected readonly end = this.action(
    () => 'end-call',
    () => 'ENDMEETING',
    () => this.onEndCallClicked(),
    () => 'danger',
  );
  private readonly localActions = [this.microphone, this.camera, this.end];
  private readonly chatAction = this.action(
    () => 'chat',
    () => 'ZUVEXACHAT',
    () => this.onToggleChat(),
    () => (this.showChat() ? 'app-color' : 'light'),
    { badge: () => this.unreadMessages() || undefined },
  );
  private readonly catalogueAction = this.action(
    () => 'fashion-t-shirt',
    () => 'CATALOG',
    () => this.shopping()?.toggle('catalogue'),
    () => (this.shopping()?.shown()?.name === 'catalogue' ? 'app-color' : 'light'),
    { isVisible: () => this.shopping() !== undefined },
  );
  private readonly basketAction = this.action(
    () => 'luxury-handbag',
    () => 'BASKET',
    () => this.shopping()?.toggle('basket'),
    () => (this.shopping()?.shown()?.name === 'basket' ? 'app-color' : 'light'),
    { badge: () => this.shopping()?.sync.count() || undefined, isVisible: () => this.shopping() !== undefined },
  );
  private readonly size = this.action(
    () => (this.isFullScreen() ? 'minimize-web' : 'maximize-web'),
    () => (this.isFullScreen() ? 'MINIMISECALL' : 'MAXIMISECALL'),
    () => this.onToggleFullscreen(),
    () => 'anthracite',
  );

  protected readonly defaultActions = {
    top: [
      this.chatAction,
      this.action(
        () => 'group',
        () => 'PEOPLE',
        () => this.showLeftPanel.update((isShown) => !isShown),
        () => (this.showLeftPanel() ? 'app-color' : 'light'),
      ),
      this.action(
        () => 'grid-view',
        () => 'GRIDVIEW',
        () => this.currentView.update((view) => (view === 'grid' ? 'default' : 'grid')),
        () => (this.currentView() === 'grid' ? 'app-color' : 'light'),
      ),
      this.catalogueAction,
      this.basketAction,
      this.action(
        () => 'record',
        () => (this.isRecording() ? 'STOPRECORDING' : 'STARTRECORDING'),
        () => this.onToggleRecording(),
        () => (this.isRecording() ? 'danger' : 'light'),
      ),
      { ...this.size, color: () => 'light' },
    ],
    bottom: [
      this.microphone,
      this.camera,
      this.action(
        () => 'share',
        () => (this.isSharing() ? 'STOPSHARING' : 'SHARESCREEN'),
        () => this.onToggleSharescreen(),
        () => (this.isSharing() ? 'light' : 'anthracite'),
        { isVisible: () => this.isScreenShareSupported },
      ),
    ],
  };
  protected readonly minimizedActions = {
    top: [this.chatAction, this.catalogueAction, this.basketAction],
    bottom: [
      this.microphone,
      this.camera,
      this.action(
        () => 'rotate-camera',
        () => 'ROTATECAMERA',
        () => this.onRotateCamera(),
        () => 'anthracite',
      ),
      this.size,
      this.end,
    ],
  };
  protected readonly videoCallActions = {
    toggleFloatingList: this.action(
      () => (this.hideFloatingList() ? 'arrow-down' : 'arrow-up'),
      () => (this.hideFloatingList() ? 'SHOWPEOPLE' : 'HIDEPEOPLE'),
      () => this.hideFloatingList.update((isHidden) => !isHidden),
      undefined,
      { isVisible: () => this.currentView() === 'default' && this.others().length > 0 },
    ),
    showLessUser: this.action(
      () => 'left',
      () => 'FORMERPEOPLE',
      () => this.currentFloatingListPageIndex.update((page) => page - 1),
      undefined,
      { isVisible: () => !this.hideFloatingList() && this.currentFloatingListPageIndex() > 0 },
    ),
    showMoreUser: this.action(
      () => 'right',
      () => 'MOREPEOPLE',
      () => this.currentFloatingListPageIndex.update((page) => page + 1),
      undefined,
      { isVisible: () => !this.hideFloatingList() && this.currentFloatingListPageIndex() < this.lastPage() },
    ),
  };

  private isSharing(): boolean {
    return this.localParticipant()?.isScreen === true;
  }

  protected readonly smallActions = computed(() => (this.isStamp() ? [this.size] : this.minimizedActions.bottom));
  protected readonly topActions = this.isWeb ? this.defaultActions.top : this.minimizedActions.top;

  // Beside the call

  async onToggleChat(): Promise<void> {
    this.unreadMessages.set(0);
    if (this.showChat()) return this.showChat.set(false);
    try {
      this.chatChannel.set(this.chatChannel() ?? this.chat() ?? (await this.callChat.open(this.chatNameOfCall, this.users())));
      await this.openChat();
    } catch (error) {
      await this.utils.showGenericError(error);
    }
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
    await this.utils.showChatModal({ data, ignoreLoading: true });
    this.showChat.set(false);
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

  /** What is opened while the call is small does not cover it. */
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
