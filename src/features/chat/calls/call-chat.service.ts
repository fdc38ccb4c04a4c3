/** Finds the chat beside a call: the one in which the call was started, the direct chat of two people, or one for this call only. */
import { Injectable, inject } from '@angular/core';
import { CALL_CHAT } from '@contract/calls';
import { CUSTOMER_CHAT } from '@contract/waitlist';
import { ChatMessagesService } from '@core/services/chat/chat-messages.service';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import type { CallUser } from '@core/ui/video-call.service';
import { ChatMessageType } from '@helpers/chat-media';
import type { ChatChannel } from '@models/chat-channel.model';
import type { ChatMessageOptions } from '@models/chat-message-options';
import type { User } from '@models/user.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { ChannelService } from '../channel.service';

@Injectable({ providedIn: 'root' })
export class CallChatService {
  private readonly channels = inject(ChannelService);
  private readonly messages = inject(ChatMessagesService);
  private readonly pubnub = inject(PubnubService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);
  private readonly session = inject(SessionService);

  /** The name of the chat, which is the same for all people in the call. */
  nameOf(room: string, users: readonly CallUser[], startedIn?: string): string {
    const [one, other] = users;
    const isDirect = users.length === 2 && one && other;
    return startedIn ?? (isDirect ? this.pubnub.getChannelId(one._id, other._id) : CALL_CHAT + room);
  }

  /** Whether only people in this call can read the chat. */
  isOfCallAlone(name: string): boolean {
    return name.startsWith(CALL_CHAT) || name.startsWith(CUSTOMER_CHAT);
  }

  async open(name: string, users: readonly CallUser[]): Promise<ChatChannel> {
    const own = { channel: name, users, usersRef: users.map(({ _id }) => _id) } as ChatChannel;
    if (this.isOfCallAlone(name)) return this.channels.hydrateOthers(own);
    const known = await this.channels.getByChannel(name);
    const [one, other] = users as User[];
    return (
      known ?? (users.length === 2 ? firstValueFrom(this.channels.getByUsers(one, other)) : this.channels.hydrateOthers(own))
    );
  }

  /**
   * For a call that was not started in a chat: announces it in the direct chat with each person. `call` contains all its people
   * and its own chat.
   */
  async announceToEach(others: readonly CallUser[], conferenceId: string, call: ChatMessageOptions): Promise<void> {
    const me = this.session.user as User;
    for (const other of others as User[]) {
      const chat = await firstValueFrom(this.channels.getByUsers(me, other)).catch((error: unknown) =>
        this.log.error('A chat', error),
      );
      if (chat) await this.announce(chat, conferenceId, call);
    }
  }

  /** Writes a message by which others can join the call, and watch its recording later. It notifies nobody, since the call itself does. */
  async announce(chat: ChatChannel, conferenceId: string, call: ChatMessageOptions = {}): Promise<void> {
    try {
      const { others = [] } = this.channels.hydrateOthers(chat);
      const message = await this.messages.sendChatMessage({
        channel: chat.channel,
        channels: { ...chat, others },
        receiverId: others[0]?._id,
        entityId: chat._id,
        text: this.translate.get('VIDEOCALL'),
        type: ChatMessageType.videocall,
        options: { ...call, conferenceId },
        preventNotification: true,
      });
      if (!message) return;
      this.utils.channelMessageSent$.emit(message);
      await this.channels.saveLastMessage(chat, message);
    } catch (error) {
      this.log.error('The chat does not show the call.', error);
    }
  }
}
