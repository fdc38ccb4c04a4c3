/** The chat that was chosen last, on the web. Both the page of chats and the box of chats show it. */
import { Injectable, inject } from '@angular/core';
import type { ChatChannel } from '@models/chat-channel.model';
import { UtilsService } from '@shell/utils/utils.service';
import type { Observable } from 'rxjs';

/** The path of the page of chats. */
export const CHATS = '/menu/chats';

export interface ChosenChat {
  channel?: ChatChannel;
  multiple?: boolean;
}

@Injectable({ providedIn: 'root' })
export class ChatSelection {
  private readonly utils = inject(UtilsService);

  constructor() {
    // The user has left or archived the chat, or somebody has deleted it.
    this.utils.channelsDeleted$.subscribe((gone) => this.latest.channel?.channel === gone && this.choose({}));
  }

  get latest(): ChosenChat {
    return this.register().state as ChosenChat;
  }

  get changes$(): Observable<ChosenChat> {
    return this.register().notifier as Observable<ChosenChat>;
  }

  /** Kept for the page or the box of chats, which may load only after this. */
  choose(chosen: ChosenChat): void {
    this.register();
    void this.utils.updateState('chat.select', { name: 'select_chat', params: chosen });
  }

  private register() {
    return this.utils.registerState('chat.select', 'select_chat', (_, chosen: ChosenChat) => chosen);
  }
}
