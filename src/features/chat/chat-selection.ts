/** The chat that was chosen last, on the web: the page of chats and the box both show it. */
import { Injectable, inject } from '@angular/core';
import type { ChatChannel } from '@models/chat-channel.model';
import { UtilsService } from '@shell/utils/utils.service';
import type { Observable } from 'rxjs';

export interface ChosenChat {
  channel?: ChatChannel;
  multiple?: boolean;
}

@Injectable({ providedIn: 'root' })
export class ChatSelection {
  private readonly utils = inject(UtilsService);

  get latest(): ChosenChat {
    return this.register().state as ChosenChat;
  }

  get changes$(): Observable<ChosenChat> {
    return this.register().notifier as Observable<ChosenChat>;
  }

  /** The page of chats, or the box, may come only then. */
  choose(chosen: ChosenChat): void {
    this.register();
    void this.utils.updateState('chat.select', { name: 'select_chat', params: chosen });
  }

  private register() {
    return this.utils.registerState('chat.select', 'select_chat', (_, chosen: ChosenChat) => chosen);
  }
}
