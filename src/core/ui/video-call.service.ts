/** Calls: tells the user who is calling, and does everything for the page of a call. */
import { Injectable, Injector, inject } from '@angular/core';
import { CALL_NOTIFICATION_CHANNEL, recordingRoutes } from '@contract/calls';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import {
  type CallMediaConstraints,
  type Conference,
  type ConferenceClient,
  type ConferenceListenerEvent,
  type ConferenceUserInfo,
  type Participant,
  ParticipantStatus,
  type SentMedia,
} from '@core/services/calls/conference';
import { ChatMessagesService } from '@core/services/chat/chat-messages.service';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import type { CallParticipant } from '@design-system/chat/call-participant';
import { ChatMessageType } from '@helpers/chat-media';
import { userDisplayName } from '@helpers/text';
import type { Overlay } from '@design-system/foundation/overlays/overlay';
import type { User } from '@models/user.model';
import { type Observable, Subject, filter, firstValueFrom, from, map, switchMap, takeUntil } from 'rxjs';
import { DialogService } from './dialog.service';

export type CallUser = Pick<User, '_id'> & Partial<User>;

/** The states of a call, which the clients also tell each other. */
export enum VideoCallStatus {
  CALLING = 'CALLING',
  WAITING = 'WAITING',
  ANSWERING = 'ANSWERING',
  END = 'END',
  CANCEL = 'CANCEL',
  DECLINE = 'DECLINE',
}

export type VideoCodec = 'H264' | 'VP8';

export interface CallExtra {
  /** The channel of the store's chat with its customer. */
  channelId?: string;
  /** The codec to continue with when others did not work. */
  codec?: VideoCodec;
  isShoppingEnabled?: boolean;
  /** The channel of the chat from which the call was started. */
  chat?: string;
}

export interface VideoCallNotification {
  type: VideoCallStatus;
  params: CallExtra & { conferenceId: string; users?: CallUser[]; sender?: CallUser };
  sender_id?: string;
  /** The client that sends this. The user's other clients stop ringing. */
  syncId?: string;
}

export interface ParticipantEventInfo {
  userId?: string;
  stream?: Participant['streams'][number];
  voxeetId?: string;
  status?: ParticipantStatus;
  name?: string;
}

/** A device is chosen by its id. Several ids in one group are the same device. */
type Device = Pick<MediaDeviceInfo, 'deviceId' | 'groupId' | 'label'>;

const END_TOLD_MS = 4_000;
const BEST_PICTURE = { width: { ideal: 4096 }, height: { ideal: 2160 } };
/** In larger calls the notification has no pictures of the people, as it would be too long. */
const MOST_WITH_PICTURES = 60;
/** In the call of a large team, the notification names only the first people, for the same reason. */
const MOST_NAMED = 100;
const MOST_NOTICES = 100;

@Injectable({ providedIn: 'root' })
export class VideoCallService {
  isInit = false;
  notificationChannelId = '';
  readonly voxeetEvents = [
    ...['streamAdded', 'participantUpdated', 'participantAdded', 'participantJoined', 'streamRemoved', 'streamUpdated', 'joined'],
    ...['messageReceived', 'conferenceStatusUpdated', 'screenShareStarted', 'screenShareStopped', 'participantLeft'],
    ...['participantStatusUpdated', 'left', 'error'],
  ];
  constraints: CallMediaConstraints = { audio: true, video: BEST_PICTURE };

  private readonly injector = inject(Injector);
  private readonly pubnub = inject(PubnubService);
  private readonly messages = inject(ChatMessagesService);
  private readonly procedures = inject(ProceduresService);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly log = inject(LogService);
  private readonly listenersRemoved$ = new Subject<void>();
  private client?: Promise<ConferenceClient>;
  /** The toasts that ring at present, by the names of their calls. */
  private readonly toasts = new Map<string, Overlay>();
  /** Calls that the caller has ended before they began to ring here. */
  private readonly silenced = new Set<string>();
  private readonly declines$ = new Subject<VideoCallNotification>();
  /** A call that was joined before its page was opened. */
  private ahead?: { alias: string; conference: Promise<Conference>; media: Promise<SentMedia | undefined> };

  /** May be called again, for instance when the first call was made without a network. */
  async init(): Promise<void> {
    this.notificationChannelId = this.getUserNotificationChannelId(this.me);
    this.isInit ||= !(await this.isRestricted());
  }

  async isRestricted(): Promise<boolean> {
    return this.network.isOffline() || !('RTCPeerConnection' in window) || !('mediaDevices' in navigator);
  }

  getVoxeet(): Promise<ConferenceClient> {
    this.client ??= this.loadClient().catch((error: unknown) => {
      this.client = undefined;
      throw error;
    });
    return this.client;
  }

  /** Ends the present call when the user logs out. */
  async disconnect(): Promise<void> {
    for (const room of [...this.toasts.keys()]) await this.silence(room);
    this.removeAllListeners();
    await this.leaveConference();
    this.isInit = false;
  }

  // Calling

  /** Calls all given people except the user himself. Those whose client is closed get a push. */
  async callUser(
    users: readonly CallUser[],
    conferenceId: string,
    conference: Conference | null,
    waiting = false,
    extra: CallExtra = {},
  ): Promise<void> {
    const callees = this.withoutMe(users);
    if (!callees.length) return;
    if (conference && !waiting) await this.inviteParticipants(conference, callees);
    const params = { users: this.reduce(users), conferenceId, sender: this.reduce([this.me])[0], ...extra };
    const channels = callees.map((user) =>
      extra.channelId ? this.getCallNotificationChannelId(user) : this.getUserNotificationChannelId(user),
    );
    this.sendChatNotification(channels, waiting ? VideoCallStatus.WAITING : VideoCallStatus.CALLING, params);
    if (!waiting && !extra.channelId) await this.sendChatMessage(users, conferenceId, extra.chat);
  }

  private async sendChatMessage(users: readonly CallUser[], conferenceId: string, chat?: string): Promise<void> {
    const callees = this.withoutMe(users);
    const text = this.translate.get('VIDEOCALLCALLING', { user: userDisplayName(this.me) });
    const options = { conferenceId, user: this.reduce([this.me])[0], users: this.reduce(users), chat };
    const sending = callees.map(({ _id }) =>
      this.messages.sendChatMessage({
        channel: _id,
        receiverId: _id,
        text,
        type: ChatMessageType.videocall,
        options,
        entityId: conferenceId,
        isCounted: false,
      }),
    );
    for (const sent of await Promise.allSettled(sending)) {
      if (sent.status === 'rejected') this.log.error('Somebody gets no notification of a call.', sent.reason);
    }
  }

  private async inviteParticipants(conference: Conference, users: readonly CallUser[]): Promise<void> {
    if (!this.isInit) return;
    const client = await this.getVoxeet();
    await client.conference.invite(
      conference,
      users.map((user) => this.convertUserInfo(user)),
    );
  }

  /** Messages to the user about calls, except those that this client has sent itself. */
  onInitNotification(): Observable<VideoCallNotification> {
    return this.pubnub
      .join<VideoCallNotification>(this.notificationChannelId)
      .pipe(filter(({ syncId }) => syncId !== this.pubnub.syncId));
  }

  /**
   * Calls of the last minutes in which the caller is still waiting and that the user has neither answered nor refused. This
   * client may have been closed when they came.
   */
  async getOpenCalls(since: number): Promise<VideoCallNotification[]> {
    const { notificationChannelId: channel } = this;
    const history = await firstValueFrom(this.pubnub.getBatchHistory([channel], MOST_NOTICES, String(since * 10_000)));
    const calls = new Map<string, VideoCallNotification>();
    for (const { message } of history[channel] ?? []) {
      const notice = message as VideoCallNotification;
      if (notice.type === VideoCallStatus.CALLING) calls.set(notice.params.conferenceId, notice);
      else calls.delete(notice.params.conferenceId);
    }
    const states = await Promise.all([...calls.keys()].map((room) => this.callState(room)));
    return [...calls.values()].filter((_, at) => states[at]?.people.length);
  }

  sendChatNotification(channel: string | string[], type: VideoCallStatus, params: VideoCallNotification['params']): void {
    const news: VideoCallNotification = { type, params, sender_id: this.getUserId(), syncId: this.pubnub.syncId };
    this.pubnub.publish(channel, news);
  }

  getUserNotificationChannelId({ _id }: CallUser): string {
    return CALL_NOTIFICATION_CHANNEL + _id;
  }

  /** The channel for calls to a customer, who has no account. */
  getCallNotificationChannelId({ _id }: CallUser): string {
    return `waitlistcall_${_id}`;
  }

  /** Notes the toast that rings for a call. It is closed when the caller gives up, or when the user answers on another device. */
  setVideoToast(toast: Overlay, conferenceId: string): void {
    this.toasts.set(conferenceId, toast);
    if (this.silenced.has(conferenceId)) void this.silence(conferenceId);
    void toast.onDidDismiss(() => {
      if (this.toasts.get(conferenceId) === toast) this.toasts.delete(conferenceId);
    });
  }

  async silence(conferenceId: string): Promise<void> {
    const toast = this.toasts.get(conferenceId);
    this.silenced.add(conferenceId);
    this.toasts.delete(conferenceId);
    await toast?.dismiss();
  }

  /** Passes a refusal to the page of the call, which decides what happens; any other message stops the ringing. */
  onReceiveDeclineMessage(notification: VideoCallNotification): void {
    if (notification.type === VideoCallStatus.DECLINE) this.declines$.next(notification);
    else void this.silence(notification.params.conferenceId);
  }

  declinesOf(conferenceId: string): Observable<VideoCallNotification> {
    return this.declines$.pipe(filter(({ params }) => params.conferenceId === conferenceId));
  }

  onSendDeclineMessage(sender: CallUser, conferenceId: string): void {
    this.sendChatNotification(this.getUserNotificationChannelId(sender), VideoCallStatus.DECLINE, { conferenceId });
    this.silenceOwnClients(conferenceId);
  }

  /** Stops the ringing on all devices of the user, as he has answered. */
  silenceOwnClients(conferenceId: string): void {
    this.sendChatNotification(this.getUserNotificationChannelId(this.me), VideoCallStatus.CANCEL, { conferenceId });
  }

  // The conference

  async createConference(alias: string, codec?: VideoCodec): Promise<Conference> {
    if (this.ahead?.alias === alias) return this.ahead.conference;
    return (await this.getVoxeet()).conference.create(alias, codec);
  }

  /** Joins a call while its page is still loading, so that others see the user sooner. `joinConference` then takes over. */
  joinAhead(alias: string): void {
    const conference = this.createConference(alias);
    const media = conference.then((created) => this.join(created, []));
    media.catch(() => undefined);
    this.ahead = { alias, conference, media };
  }

  /** Undefined before `init`. */
  joinConference(conference: Conference, users: readonly CallUser[] = []): Promise<SentMedia | undefined> {
    const { ahead } = this;
    this.ahead = undefined;
    return ahead?.alias === conference.alias ? ahead.media : this.join(conference, users);
  }

  private async join(conference: Conference, users: readonly CallUser[]): Promise<SentMedia | undefined> {
    if (!this.isInit) return undefined;
    const client = await this.getVoxeet();
    const called = users.map(({ _id }) => _id);
    return client.conference.join(conference, {
      constraints: this.constraints,
      simulcast: false,
      user: this.convertUserInfo(this.me),
      called,
    });
  }

  async leaveConference(): Promise<void> {
    this.ahead = undefined;
    await (await this.client)?.conference.leave();
  }

  createListeners(types: readonly string[]): Observable<ConferenceListenerEvent> {
    return from(this.getVoxeet()).pipe(
      switchMap((client) => client.events$),
      filter(({ type }) => types.includes(type)),
      takeUntil(this.listenersRemoved$),
    );
  }

  removeAllListeners(): void {
    this.listenersRemoved$.next();
  }

  parseVoxeetEventResponse(event?: Partial<Participant> | null): ParticipantEventInfo {
    const { info, streams = [], id, status } = event ?? {};
    const stream = streams[1]?.type === 'ScreenShare' ? streams[1] : streams[0];
    return { userId: info?.externalId, stream, voxeetId: id, status, name: info?.name };
  }

  /** Who is in a call now, and whether it has a recording. */
  callState(room: string): Promise<{ people: string[]; isRecorded: boolean }> {
    return firstValueFrom(this.procedures.call('callState', { room }));
  }

  // People

  getUserId(): string {
    return this.session.userId ?? '';
  }

  convertUserInfo(user: CallUser): ConferenceUserInfo {
    return { externalId: user._id, name: userDisplayName(user), avatarUrl: user.imageData as string | undefined };
  }

  convertUserToParticipant(user: CallUser): CallParticipant {
    const { externalId: userId, name, avatarUrl } = this.convertUserInfo(user);
    return { userInfo: { userId, name, avatarUrl } };
  }

  /** The facts about people that others in the call may see. */
  reduce(users: readonly CallUser[]): CallUser[] {
    const hasPictures = users.length <= MOST_WITH_PICTURES;
    return users.slice(0, MOST_NAMED).map(({ _id, firstName, lastName, username, imageData }) => ({
      _id,
      firstName,
      lastName,
      username,
      ...(hasPictures && { imageData }),
    }));
  }

  withoutMe<Person extends { _id: string }>(users: readonly Person[]): Person[] {
    return users.filter(({ _id }) => _id !== this.session.userId);
  }

  // Devices

  async getConstraint(): Promise<{ hasCam: boolean; hasMic: boolean }> {
    const devices = await navigator.mediaDevices.enumerateDevices().catch(() => []);
    const has = (wanted: MediaDeviceKind): boolean => devices.some(({ kind }) => kind === wanted);
    return { hasCam: has('videoinput'), hasMic: has('audioinput') };
  }

  /** Sets camera and microphone for the next call that is joined. */
  updateConstraint({ audio, video }: { audio?: boolean; video?: boolean }): void {
    this.constraints = {
      audio: audio ?? this.constraints.audio,
      video: video === undefined ? this.constraints.video : video && BEST_PICTURE,
    };
  }

  getEnumerateVideoDevices(): Promise<Device[]> {
    return this.devices('videoinput');
  }
  getEnumerateAudioDevices(): Promise<Device[]> {
    return this.devices('audioinput');
  }
  async selectVideoInput(deviceId: string): Promise<void> {
    await (await this.getVoxeet()).conference.selectDevice('video', deviceId);
  }
  async selectAudioInput(deviceId: string): Promise<void> {
    await (await this.getVoxeet()).conference.selectDevice('audio', deviceId);
  }
  async startVideo(): Promise<void> {
    await (await this.getVoxeet()).conference.startVideo();
  }
  async stopVideo(): Promise<void> {
    await (await this.getVoxeet()).conference.stopVideo();
  }
  async startAudio(): Promise<void> {
    await (await this.getVoxeet()).conference.startAudio();
  }
  async stopAudio(): Promise<void> {
    await (await this.getVoxeet()).conference.stopAudio();
  }
  async startScreenShare(): Promise<void> {
    await (await this.getVoxeet()).conference.startScreenShare();
  }
  async stopScreenShare(): Promise<void> {
    await (await this.getVoxeet()).conference.stopScreenShare();
  }

  // Recordings

  async startRecording(): Promise<void> {
    await (await this.getVoxeet()).conference.startRecording();
  }

  /** Resolves when the recording can be watched; false when nothing was recorded. */
  async stopRecording(): Promise<boolean> {
    return (await this.getVoxeet()).conference.stopRecording();
  }

  /** The addresses of a call's recordings, in their order. Only people of that call can open them. */
  async replayRecording(conferenceId: string): Promise<string[]> {
    const recordings = this.procedures
      .call('callRecordings', { room: conferenceId })
      .pipe(map((ids) => ids.map((id) => this.config.serverUrl + recordingRoutes.recording.path.replace(':id', id))));
    const [addresses] = await Promise.all([firstValueFrom(recordings), this.rq.updateCookie()]);
    if (!addresses.length) throw new Error('Nothing was recorded');
    return addresses;
  }

  // Messages to the user

  showFailedConnectAlert(): Promise<unknown> {
    return this.say('CALLFAILED', 'CALLFAILEDTEXT');
  }
  showFullAlert(): Promise<unknown> {
    return this.say('CALLFAILED', 'CALLFULL');
  }
  showNoWebCamAlert(): Promise<unknown> {
    return this.say('NOWEBCAMALERT', 'NOWEBCAMALERTTEXT');
  }
  showNoMicAlert(): Promise<unknown> {
    return this.say('NOMICALERT', 'NOMICALERTTEXT');
  }
  showRecordCompleteAlert(): Promise<unknown> {
    return this.say('RECORDCOMPLETE', 'RECORDCOMPLETETEXT');
  }
  showRecordFailedAlert(): Promise<unknown> {
    return this.say('RECORDFAILED', 'RECORDFAILEDTEXT');
  }
  showCallerLeftAlert(): Promise<unknown> {
    return this.tellEnd('CALLERLEFT');
  }
  showReceiverLeft(): Promise<unknown> {
    return this.tellEnd('RECEIVERLEFT');
  }
  showRestrictedAlert(): Promise<unknown> {
    return this.say(null, 'VIDEOCALLRESTRICTED');
  }
  showOverAlert(): Promise<unknown> {
    return this.tellEnd('CALLISOVER');
  }

  /** Tells that the call has ended, in a toast that disappears by itself. Resolves when it is gone. */
  async tellEnd(reason: string): Promise<unknown> {
    const toast = await this.dialog.createToast({
      message: this.translate.get('CALLENDED'),
      subMessages: [this.translate.get(reason)],
      duration: END_TOLD_MS,
      icon: 'end-call',
      closable: true,
      closeButtonText: this.translate.get('ZUVEXAOK'),
    });
    return toast.onDidDismiss();
  }

  /** Shows an alert. When another overlay is being opened, it waits, so that the alert is not lost. */
  async say(header: string | null, message: string): Promise<unknown> {
    return this.dialog.alert(header, message);
  }

  private get me(): CallUser {
    return (this.session.user ?? { _id: this.session.userId }) as CallUser;
  }

  private async loadClient(): Promise<ConferenceClient> {
    const { BrowserConference } = await import('@core/services/calls/browser-conference');
    const client: ConferenceClient = this.injector.get(BrowserConference);
    const token = (): Promise<string> => Promise.resolve(this.session.token ?? '');
    void client.initializeToken?.(await token(), token);
    return client;
  }

  private async devices(wanted: MediaDeviceKind): Promise<Device[]> {
    return (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === wanted);
  }
}
