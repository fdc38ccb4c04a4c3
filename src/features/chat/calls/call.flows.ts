/** Calls people, rings when somebody calls, and opens the page of a call or its recording. */
import { Injectable, type Type, inject } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import { CoreConfigService } from '@core/services/core-config.service';
import { BroadcastsService } from '@core/services/live/broadcasts.service';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService, type RawModalOptions } from '@core/ui/dialog.service';
import { type CallUser, type VideoCallNotification, VideoCallService, VideoCallStatus } from '@core/ui/video-call.service';
import { escapeMarkup } from '@helpers/escape-markup';
import { generateUniqueId } from '@helpers/ids';
import { modalAnimations } from '@helpers/modal-animation';
import { userDisplayName } from '@helpers/text';
import type { Overlay } from '@design-system/foundation/overlays/overlay';
import { showConfirm } from '@design-system/foundation/overlays/presenters';
import type { ToastExtraButton } from '@design-system/foundation/overlays/overlay-options';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { ChatChannel } from '@models/chat-channel.model';
import type { Location } from '@models/location.model';
import { UtilsService } from '@shell/utils/utils.service';
import type { Subscription } from 'rxjs';
import { ChannelService } from '../channel.service';
import { NearPeopleService } from '../near-people.service';

interface CallOptions {
  roomName?: string;
  /** The chat in which the call is started. It keeps a message by which others can join, and watch the recording later. */
  chat?: ChatChannel;
  /** For a call between a store and its customer. */
  store?: StoreCall;
}

/** What the page needs for a call between a store and its customer. */
export interface StoreCall {
  channelId: string;
  waitlistVisit: Visit;
  waitlistLocation: Partial<Location>;
  isStore: boolean;
  /** The customer can buy products during the call. */
  isShoppingEnabled?: boolean;
}

interface CallPage extends Partial<StoreCall> {
  users: readonly CallUser[];
  mode: VideoCallStatus;
  roomName: string;
  sender?: CallUser;
  chat?: ChatChannel;
  /** The chat in which somebody else has started the call. */
  chatName?: string;
}

const RINGING_MS = 300_000;
const ASKED_EVERY_MS = 10_000;
const LONGEST_MESSAGE = 50;

@Injectable({ providedIn: 'root' })
export class CallFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly videoCall = inject(VideoCallService);
  private readonly channels = inject(ChannelService);
  private readonly session = inject(SessionService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly realtime = inject(RealtimeService);
  private readonly broadcasts = inject(BroadcastsService);
  private readonly people = inject(NearPeopleService);
  private readonly log = inject(LogService);
  private listening?: Subscription;
  /** Calls that have rung already: each rings only once. */
  private readonly heard = new Set<string>();
  /** The call that is open now. */
  private call?: { modal: ZuxIonModal; roomName: string };

  /** Called when a user has signed in who may call. */
  async initVideocalls(): Promise<void> {
    if (!this.utils.getPermissions().canVideoCall) return;
    await this.videoCall.init();
    this.listening?.unsubscribe();
    this.listening = this.videoCall.onInitNotification().subscribe((notice) => void this.onVideoCallNotification(notice));
    this.listening.add(this.realtime.connected$.subscribe(() => void this.ringForOpenCalls()));
    if (this.realtime.isConnected()) await this.ringForOpenCalls();
  }

  /** Rings for calls that began while the client was loading, or had no network. */
  private async ringForOpenCalls(): Promise<void> {
    try {
      const calls = await this.videoCall.getOpenCalls(this.realtime.now() - RINGING_MS);
      await Promise.all(calls.map((notice) => this.onNewVideocall(notice)));
    } catch (error) {
      this.log.error('Whether somebody is calling is not known.', error);
    }
  }

  async endVideocalls(): Promise<void> {
    this.listening?.unsubscribe();
    // When the page of the call closes, it stops the ringing for the others.
    await this.closeVideocall();
    await this.videoCall.disconnect();
  }

  /** Asks before calling, where a call is only one tap away from other actions. The question names the person. */
  async confirmVideocall(users: readonly CallUser[]): Promise<boolean> {
    if (!(await this.canCall())) return false;
    const others = this.videoCall.withoutMe(users);
    const name = escapeMarkup(userDisplayName(others[0]));
    const question = this.translate.get('VIDEOCALLBETA', { name, smart_count: others.length });
    const texts = [this.translate.get('CANCEL'), this.translate.get('ZUVEXACALL')];
    const badge = { text: this.translate.get('ZUVEXABETA'), cssClass: 'energized' };
    return Boolean(await showConfirm(null, texts, question, null, null, false, badge));
  }

  /** Calls people. `users` are all people of the call. */
  async showVideocall(users: readonly CallUser[], { roomName, chat, store }: CallOptions = {}): Promise<ZuxIonModal | null> {
    if (!(await this.prepare())) return null;
    return this.showVideocallBase({
      users,
      mode: VideoCallStatus.CALLING,
      roomName: roomName ?? generateUniqueId(),
      chat,
      ...store,
    });
  }

  /** Opens the waiting room for a customer: the store calls, and he joins when he is ready. */
  async showWaitingRoom({ params }: VideoCallNotification, store: StoreCall): Promise<ZuxIonModal | null> {
    await this.videoCall.init();
    const { users = [], sender, conferenceId: roomName } = params;
    return this.showVideocallBase({ users, sender, roomName, mode: VideoCallStatus.WAITING, ...store });
  }

  /** Lets the user choose whom to call. */
  async showVideocallCreate(location?: Partial<Location> | null, title = 'NEWVIDEOCALL'): Promise<ZuxIonModal | null> {
    if (!(await this.canCall())) return null;
    const filters = this.channels.getChatCreateUserFilters(location);
    const customDataLoader = this.people.nearFirst();
    const picked = await this.utils.showUsersSelection({ title, saveText: 'ZUVEXACALL', filters, customDataLoader });
    const users = [picked?.data ?? []].flat();
    return users.length ? this.showVideocall([...users, this.session.user as CallUser]) : null;
  }

  async onVideoCallNotification(notice: VideoCallNotification): Promise<void> {
    const { type, params } = notice;
    if (type === VideoCallStatus.CALLING) await this.onNewVideocall(notice);
    else if (type === VideoCallStatus.CANCEL || type === VideoCallStatus.DECLINE) this.videoCall.onReceiveDeclineMessage(notice);
    else if (type === VideoCallStatus.END && params.conferenceId === this.call?.roomName) await this.closeVideocall();
  }

  /** Rings until the user answers, here or on another device, or until the caller gives up. */
  async onNewVideocall({ params }: VideoCallNotification): Promise<void> {
    const { conferenceId, sender, users = [], chat } = params;
    if (!sender || this.heard.has(conferenceId) || conferenceId === this.call?.roomName) return;
    this.heard.add(conferenceId);
    // Loaded ahead, so that the page opens at once when the user answers.
    void this.utils.lazyLoadFromModule('@chat');
    void this.videoCall.getVoxeet().catch(() => undefined);
    const button = (name: string, icon: string, color: string, act: () => Promise<unknown>): ToastExtraButton => ({
      icon: () => icon,
      text: () => this.translate.get(name),
      color: () => 'light',
      cssClass: () => `extra-button bg-${color} flex light`,
      handler: () => void act(),
    });
    const decline = async (): Promise<void> => {
      await this.videoCall.silence(conferenceId);
      this.videoCall.onSendDeclineMessage(sender, conferenceId);
    };
    const accept = async (): Promise<void> => {
      const question = { message: 'ANSWERWHILELIVE', acceptText: 'ACCEPTCALL', cancelText: 'CANCEL' };
      if (this.broadcasts.isOnAir() && !(await this.dialog.confirm(question))) return;
      void this.videoCall.silence(conferenceId);
      await this.answerVideocall(conferenceId, users, sender, chat);
    };
    const toast: Overlay = await this.dialog.createToast({
      message: this.translate.get('VIDEOCALLCALLING', { user: userDisplayName(sender) }),
      image: sender.imageData as string | undefined,
      icon: 'videocamera',
      cssClass: 'bg-stable-light',
      duration: RINGING_MS,
      closable: false,
      maxLength: LONGEST_MESSAGE,
      // On the phone at the top, so that the user can go on with what he was doing.
      ...(!this.coreConfig.isWeb() && { position: 'top' }),
      extraButtons: [button('DECLINECALL', 'end-call', 'danger', decline), button('ACCEPTCALL', 'phone', 'success', accept)],
    });
    this.videoCall.setVideoToast(toast, conferenceId);
    void this.ringWhileCalled(toast, conferenceId);
  }

  /** The caller's browser may have ended without a word. He may also have lost his network for a moment, so it is asked twice. */
  private async ringWhileCalled(toast: Overlay, conferenceId: string): Promise<void> {
    for (let empty = 0; toast.presented;) {
      await new Promise((resolve) => setTimeout(resolve, ASKED_EVERY_MS));
      const state = await this.videoCall.callState(conferenceId).catch(() => undefined);
      empty = state?.people.length === 0 ? empty + 1 : 0;
      if (empty === 2) return this.videoCall.silence(conferenceId);
    }
  }

  async answerVideocall(
    conferenceId: string,
    users: readonly CallUser[],
    sender?: CallUser,
    chatName?: string,
  ): Promise<ZuxIonModal | null> {
    const asking = this.videoCall.callState(conferenceId).catch(() => undefined);
    if (!(await this.prepare())) return null;
    // Begins to join before the page has loaded, unless another call has to end first.
    if (!this.call) this.videoCall.joinAhead(conferenceId);
    // When the question who is there stays without an answer, joining will show it.
    const { people } = (await asking) ?? {};
    if (people && !people.some((id) => id !== this.session.userId)) {
      // A call that the user is in goes on.
      if (!this.call) await this.videoCall.leaveConference();
      await this.videoCall.showOverAlert();
      return null;
    }
    const page = { users, mode: VideoCallStatus.ANSWERING, roomName: conferenceId, sender, chatName };
    const modal = await this.showVideocallBase(page);
    if (!modal) await this.videoCall.leaveConference();
    return modal;
  }

  /** Opens a call from its message in a chat: joins while somebody is in it, and otherwise shows the recording. */
  async openVideocall(conferenceId: string, users: readonly CallUser[] = [], chatName?: string): Promise<void> {
    if (conferenceId === this.call?.roomName) return;
    if (!(await this.canCall())) return;
    await this.utils.attempt(async () => {
      const { people, isRecorded } = await this.videoCall.callState(conferenceId);
      if (people.length) await this.answerVideocall(conferenceId, users, undefined, chatName);
      else if (isRecorded) await this.showReplayVideoCallModal(conferenceId);
      else await this.videoCall.showOverAlert();
    });
  }

  async showReplayVideoCallModal(conferenceId: string): Promise<ZuxIonModal | null> {
    return this.open('AppReplayVideocallPageComponent', { conferenceId });
  }

  /** Closes the page, which ends the call, however it is closed. */
  async closeVideocall(): Promise<void> {
    const { call } = this;
    this.call = undefined;
    await call?.modal.dismiss();
  }

  async showVideocallBase(page: CallPage): Promise<ZuxIonModal | null> {
    await this.closeVideocall();
    // Joining from the message in the chat counts as answering, too.
    void this.videoCall.silence(page.roomName);
    if (page.mode === VideoCallStatus.ANSWERING) this.videoCall.silenceOwnClients(page.roomName);
    const sender = page.sender ?? this.session.user;
    const modal = await this.open(
      'AppVideocallPageComponent',
      { ...page, sender },
      { cssClass: 'fullscreen no-overlay', pinned: true },
    );
    if (!modal) return null;
    const call = { modal, roomName: page.roomName };
    this.call = call;
    void modal.onDidDismiss(() => {
      if (this.call === call) this.call = undefined;
    });
    return modal;
  }

  /** False where no call is possible, after the user was told. */
  private async canCall(): Promise<boolean> {
    const isRestricted = await this.videoCall.isRestricted();
    if (isRestricted) await this.videoCall.showRestrictedAlert();
    return !isRestricted;
  }

  private async prepare(): Promise<boolean> {
    if (!(await this.canCall())) return false;
    const [{ hasCam, hasMic }] = await Promise.all([this.videoCall.getConstraint(), this.videoCall.init()]);
    this.videoCall.updateConstraint({ video: hasCam, audio: hasMic });
    return true;
  }

  private async open(
    name: string,
    data: object,
    options: Pick<RawModalOptions, 'cssClass' | 'pinned'> = {},
  ): Promise<ZuxIonModal | null> {
    await this.utils.lazyLoadFromModule('@chat');
    return this.dialog.modalRaw({
      component: UtilsService.getComponent(name) as Type<object>,
      data,
      ...options,
      ignoreLoading: true,
      ...modalAnimations('X'),
    });
  }
}
