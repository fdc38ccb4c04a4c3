/** Waits for a call from the store, and leads the customer into the room of the call. */
import { Injectable, inject } from '@angular/core';
import { type CustomerSignal, CUSTOMER_CHAT, type Visit, queueChannel } from '@contract/waitlist';
import { QueueApi } from '@core/services/locations/queue-api';
import { LogService } from '@core/services/log.service';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { type VideoCallNotification, VideoCallService, VideoCallStatus, type VideoCodec } from '@core/ui/video-call.service';
import type { Location } from '@models/location.model';
import { UtilsService } from '@shell/utils/utils.service';
import { Subscription, firstValueFrom } from 'rxjs';

export interface WatchedVisit {
  store: Location;
  visitId: string;
  loadAll(): Promise<unknown>;
  onVisit(visit: Visit): void;
  /** The customer wants to register again. */
  onEnd(): void;
}

interface CallPage {
  currentRoom: string;
  /** Its texts are there while the customer is not in the call. */
  waitingRoom(): { config(): object | undefined } | undefined;
  shopping(): { checkout(): object | undefined } | undefined;
  onResumeCall(room: string, codec?: VideoCodec): void;
  onShowPauseAction(isPaused: boolean): Promise<void>;
  onEndCallForCustomer(): Promise<void>;
}
type Modal = NonNullable<Awaited<ReturnType<UtilsService['showWaitingRoom']>>>;

@Injectable({ providedIn: 'root' })
export class CallWatch {
  private readonly api = inject(QueueApi);
  private readonly pubnub = inject(PubnubService);
  private readonly realtime = inject(RealtimeService);
  private readonly videoCall = inject(VideoCallService);
  private readonly session = inject(SessionService);
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);
  private watched?: WatchedVisit;
  private listening = new Subscription();
  private modal?: Modal;
  /** Who has called from the store: the room has a chat with this person. */
  private callerId?: string;
  private opening?: Promise<void>;

  start(watched: WatchedVisit): void {
    this.stop();
    this.watched = watched;
    const { listening } = this;
    const { videoCall } = this;
    const me = { _id: this.session.userId ?? '' };
    videoCall.notificationChannelId = videoCall.getUserNotificationChannelId(me);
    const calls = videoCall.getCallNotificationChannelId(me);
    listening.add(
      this.pubnub.join<VideoCallNotification>(calls).subscribe((notice) => {
        if (notice.type === VideoCallStatus.CALLING) void this.openCallAndCollect(notice);
      }),
    );
    listening.add(videoCall.onInitNotification().subscribe((notice) => void this.onNotification(notice)));
    listening.add(this.realtime.missed$.subscribe(() => this.reportBack()));
    void this.comeBack(calls);
  }

  stop(): void {
    this.listening.unsubscribe();
    this.listening = new Subscription();
    this.watched = undefined;
    void this.closeRoom();
  }

  /**
   * The visit has changed. Its end may not have been heard, and a customer who is back in the queue sees his place there, unless
   * he still has a basket to order.
   */
  follow({ state }: Visit): void {
    if (state === 'COMPLETE') return void this.page?.onEndCallForCustomer();
    if (state === 'SERVING' || this.page?.shopping()?.checkout()) return;
    void this.closeRoom();
  }

  private async closeRoom(): Promise<void> {
    const { modal } = this;
    this.modal = undefined;
    await modal?.dismiss();
  }

  /**
   * Messages of the store that were missed are not sent again. So the customer tells it that he is back, and the store calls
   * again if it is still in the call.
   */
  private reportBack(): void {
    if (this.page?.waitingRoom()?.config()) void this.page.onShowPauseAction(true);
    this.say('videocall:available');
  }

  async sayGoodbye(): Promise<void> {
    await this.realtime.deliver(this.channel, this.signal('videocall:end')).catch(() => undefined);
  }

  /** Opens the waiting room if the store has called before this was loaded. */
  private async comeBack(calls: string): Promise<void> {
    const { watched } = this;
    if (!watched) return;
    try {
      const visit = await firstValueFrom(this.api.getWaitlistVisitState(watched.visitId));
      if (visit.state === 'SERVING') {
        const history = await firstValueFrom(this.pubnub.getBatchHistory([calls], 1));
        const last = history[calls]?.at(-1)?.message as VideoCallNotification | undefined;
        // When the store hears that the customer is back, it says itself whether it is still in the call.
        if (last && watched === this.watched) await this.openRoom(watched, last);
      }
    } catch (error) {
      this.log.error('Whether the store has called is not known.', error);
    }
    if (watched === this.watched) this.say('videocall:available');
  }

  private async openCallAndCollect(notice: VideoCallNotification): Promise<void> {
    const { watched } = this;
    if (!watched) return;
    await this.openRoom(watched, notice);
    if (watched === this.watched) this.page?.onResumeCall(notice.params.conferenceId, notice.params.codec);
  }

  private async openRoom(watched: WatchedVisit, notice: VideoCallNotification): Promise<void> {
    await this.opening;
    if (this.modal && this.callerId !== notice.params.sender?._id) await this.closeRoom();
    this.opening ??= this.modal ? undefined : this.open(watched, notice).finally(() => (this.opening = undefined));
    await this.opening;
  }

  private async open(watched: WatchedVisit, notice: VideoCallNotification): Promise<void> {
    try {
      const [visit] = await Promise.all([firstValueFrom(this.api.getWaitlistVisitState(watched.visitId)), watched.loadAll()]);
      watched.onVisit(visit);
      const modal = await this.utils.showWaitingRoom(notice, {
        channelId: `${CUSTOMER_CHAT}${notice.params.sender?._id}_${this.session.userId}`,
        waitlistVisit: visit,
        waitlistLocation: watched.store,
        isStore: false,
        isShoppingEnabled: notice.params.isShoppingEnabled === true,
      });
      if (!modal) return;
      if (watched !== this.watched) return void (await modal.dismiss());
      this.modal = modal;
      this.callerId = notice.params.sender?._id;
      void modal.onDidDismiss().then((detail) => {
        if (this.modal !== modal) return;
        this.modal = undefined;
        if ((detail?.data as { type?: string } | undefined)?.type === 'end') watched.onEnd();
      });
    } catch (error) {
      this.log.error('The call of the store does not open.', error);
    }
  }

  private async onNotification({ type, params }: VideoCallNotification): Promise<void> {
    const { page } = this;
    // Somebody who gives up his call must not end that of the colleague who has taken over.
    const isOther = !!params.conferenceId && params.conferenceId !== page?.currentRoom;
    if (type === VideoCallStatus.END) await page?.onEndCallForCustomer();
    else if (type === VideoCallStatus.CANCEL && !isOther) await page?.onShowPauseAction(true);
  }

  private get page(): CallPage | undefined {
    return this.modal?.componentInstance as CallPage | undefined;
  }

  private get channel(): string {
    return queueChannel(this.watched?.store._id ?? '');
  }

  private signal(type: CustomerSignal['payload']['type']): CustomerSignal {
    return { payload: { _id: this.session.userId ?? '', type } };
  }

  /** Sends a message to the staff who serve the customer. */
  private say(type: CustomerSignal['payload']['type']): void {
    this.realtime.publish(this.channel, this.signal(type));
  }
}
