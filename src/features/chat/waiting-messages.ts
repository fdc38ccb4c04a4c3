/** Finds messages that wait on this device. The client asks at each start, and only loads the code that sends them if there are any. */
import { Injectable, inject } from '@angular/core';
import { ConfigService } from '@core/services/config.service';
import { LocalForageService } from '@core/services/local-forage.service';
import { SessionService } from '@core/session/session.service';
import type { ChatChannel } from '@models/chat-channel.model';
import type { ChatQueueItem } from './send-queue';

export interface KeptMessage {
  channel: ChatChannel;
  item: ChatQueueItem;
}

@Injectable({ providedIn: 'root' })
export class WaitingMessages {
  private readonly store = inject(LocalForageService);
  private readonly session = inject(SessionService);
  private readonly config = inject(ConfigService);

  /** The key of a waiting message on this device. Without `queueId` it is what the keys of all the user's messages begin with. */
  keyOf(queueId = ''): string {
    return `chat.waiting.${this.config.ownerOfWork}.${queueId}`;
  }

  /** The keys of the user's messages. */
  async findKeys(): Promise<string[]> {
    const own = this.keyOf();
    return this.session.userId ? (await this.store.getKeys()).filter((key) => key.startsWith(own)) : [];
  }

  async countWaitingMessages(withRefused = false): Promise<number> {
    const keys = await this.findKeys();
    if (withRefused) return keys.length;
    const kept = await Promise.all(keys.map((key) => this.store.get<KeptMessage>(key)));
    return kept.filter((message) => message && !message.item.hasFailed).length;
  }
}
