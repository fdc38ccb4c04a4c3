/** The store's side of video calls with customers. There is only one call at a time. */
import { Injectable, inject } from '@angular/core';
import { CUSTOMER_CHAT, type QueueMessage, type Visit, queueChannel } from '@contract/waitlist';
import { LocationsService } from '@core/services/locations/locations.service';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { type CallUser, VideoCallService, VideoCallStatus, type VideoCodec } from '@core/ui/video-call.service';
import type { Location } from '@models/location.model';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import { UtilsService } from '@shell/utils/utils.service';
import { Subscription, firstValueFrom } from 'rxjs';

/**
 * Opens the video call window for a visit and keeps one record of the open call, on which the
 * other methods rely. `start` closes the former call, shows the window and then listens to the
 * store's queue channel, where a message about the same customer either closes the window or rings
 * him again. `end` tells the customer how the call is over and closes the window if it is his. The
 * record is dropped once the window is dismissed, whichever side causes that.
 */
type Modal = NonNullable<Awaited<ReturnType<UtilsService['showVideocall']>>>;

interface OpenCall {
  customer: CallUser;
  channelId: string;
  modal: Modal;
  listening: Subscription;
}

/**
 * A visit without `customerRef` gets the empty id here. `end` returns early for such visits.
 */
const customerOf = ({ customerRef, name }: Pick<WaitlistVisit, 'customerRef' | 'name'>): CallUser => ({
  _id: customerRef ?? '',
  username: name,
});

@Injectable({ providedIn: 'root' })
export class StoreCalls {
  private readonly utils = inject(UtilsService);
  private readonly locations = inject(LocationsService);
  private readonly videoCall = inject(VideoCallService);
  private readonly realtime = inject(RealtimeService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private call?: OpenCall;

  async start(visit: WaitlistVisit, location: Partial<Location>): Promise<void> {
    await this.close();
    // The customer may have put his phone away, so he also gets a text message.
    firstValueFrom(this.locations.alertWaitlistVisits([visit._id], 'SMS')).catch((error: unknown) =>
      this.log.error('The customer gets no message of the call.', error),
    );
    const customer = customerOf(visit);
    const me = this.session.user as CallUser;
    // With the user id `u1` and the customer id `c7`, the channel ends in `u1_c7`. It is kept with
    // the call, so that ringing again uses the same one.
    const channelId = `${CUSTOMER_CHAT}${me._id}_${customer._id}`;
    const { isShoppingEnabled } = this;
    const store = {
      isShoppingEnabled,
      channelId,
      waitlistVisit: visit as Visit,
      waitlistLocation: location,
      isStore: true,
    };
    const modal = await this.utils.showVideocall([me, customer], { store });
    // Without a window nothing is recorded and no subscription is opened, because its dismissal is
    // what ends them.
    if (!modal) return;
    const listening = this.realtime.join(queueChannel(visit.locationRef ?? location._id ?? '')).subscribe((message) => {
      void this.onMessage(message as QueueMessage);
    });
    const call = { customer, channelId, modal, listening };
    this.call = call;
    // The store had no connection for a while: its customer may be on hold, and needs the way back into the call.
    listening.add(this.realtime.missed$.subscribe(() => void this.callAgain(call)));
    // Not awaited, so `start` returns while the call goes on. The comparison protects the next
    // call: if it is already stored when this window reports its dismissal, it must stay.
    void modal.onDidDismiss().then(() => {
      listening.unsubscribe();
      if (this.call === call) this.call = undefined;
    });
  }

  /** Tells the customer that there will be no further call, or with `waits` that the store calls again later. */
  async end(visit: WaitlistVisit, waits = false): Promise<void> {
    if (visit.callType !== 'videocall' || !visit.customerRef) return;
    const channel = this.videoCall.getUserNotificationChannelId(customerOf(visit));
    const isInCall = this.call?.customer._id === visit.customerRef;
    // Has to come before `close`, which clears the record from which `page` reads the room. If
    // another customer is in the call, the id stays empty and his window stays open.
    this.videoCall.sendChatNotification(channel, waits ? VideoCallStatus.CANCEL : VideoCallStatus.END, {
      conferenceId: (isInCall && this.page.currentRoom) || '',
    });
    if (isInCall) await this.close();
  }

  private async close(): Promise<void> {
    const { call } = this;
    // Cleared before the wait, so messages that arrive during the dismissal find no call and are
    // ignored.
    this.call = undefined;
    await call?.modal.dismiss();
  }

  private get isShoppingEnabled(): boolean {
    return this.session.tenant?.['waitlistEnableShopping'] === true;
  }

  /** The call may have moved to another room, because it needed another codec. */
  private get page(): { currentRoom?: string; currentCodec?: VideoCodec } {
    return (this.call?.modal.componentInstance ?? {}) as { currentRoom?: string; currentCodec?: VideoCodec };
  }

  private async onMessage(message: QueueMessage): Promise<void> {
    const { call } = this;
    // Only messages without a `type` count, and only if their payload names the customer of the
    // open call.
    if (!call || message.type !== undefined || message.payload?._id !== call.customer._id) return;
    if (message.payload.type === 'videocall:end') return this.close();
    await this.callAgain(call);
  }

  private async callAgain({ customer, channelId }: OpenCall): Promise<void> {
    const { currentRoom: room, currentCodec: codec } = this.page;
    // Without an open call, or before the window has a room, there is nothing to ring him into.
    if (!room) return;
    const users = [this.session.user as CallUser, customer];
    await this.videoCall.callUser(users, room, null, false, {
      channelId,
      codec,
      isShoppingEnabled: this.isShoppingEnabled,
    });
  }
}
