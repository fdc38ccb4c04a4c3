/** The chats that the user has open at the moment: their new messages need no toast. There may be several, such as one beside a call. */
import { Injectable, inject } from '@angular/core';
import { SessionService } from '@core/session/session.service';
import type { ChatChannel } from '@models/chat-channel.model';
import { UtilsService } from '@shell/utils/utils.service';

interface OpenChat {
  chat(): ChatChannel;
  isSeen(): boolean;
}

@Injectable({ providedIn: 'root' })
export class OpenChats {
  private readonly session = inject(SessionService);
  private readonly utils = inject(UtilsService);
  private readonly open = new Set<OpenChat>();

  add(page: OpenChat): void {
    this.open.add(page);
    this.tell();
  }

  remove(page: OpenChat): void {
    this.open.delete(page);
    this.tell();
  }

  private tell(): void {
    const { open } = this;
    this.session.openedChannels = [...open].map((page) => page.chat().channel);
    this.utils.chatToastVisibleFunction = open.size
      ? (id) => [...open].some((page) => [page.chat()._id, page.chat().channel].includes(id ?? '') && page.isSeen())
      : undefined;
  }
}
