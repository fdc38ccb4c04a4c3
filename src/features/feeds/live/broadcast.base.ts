/** The base of the pages for filming and for watching: the picture, with the comments over it. */
import { Directive, type ElementRef, computed, inject, signal, viewChild } from '@angular/core';
import { ChatMessagesService } from '@core/services/chat/chat-messages.service';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { BroadcastsService } from '@core/services/live/broadcasts.service';
import { RealtimeService } from '@core/services/realtime.service';
import { type BroadcastAction, type BroadcastParams } from '@design-system/chat/broadcast-params';
import type { ZuxBroadcastChat } from '@design-system/chat/zux-broadcast-chat';
import { saveFileToDevice } from '@design-system/foundation/documents';
import { getFileExtension } from '@helpers/file-types';
import { userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import type { Broadcast } from '@models/broadcast.model';
import type { User } from '@models/user.model';
import { AppInputBarComponent, type InputBarConfig } from '@shell/comments/input-bar.component';
import { BasePage } from '@shell/pages/base.page';
import { FeedUtilsService } from '../feed-utils.service';
import { BroadcastTalk } from './broadcast-talk';

/**
 * The chat and the iframe share one grid cell, so they overlap, and the z-index keeps the chat
 * above the picture. On the web the column is at most 23.4375rem wide, which is 375 pixels at a
 * root size of 16. The input bar gets light text on dark, half-transparent surfaces because it
 * lies over the picture.
 */
export const broadcastPageStyles = `
  :host {
    display: grid;
    grid-template: minmax(0, 1fr) / minmax(0, 1fr);
    height: 100%;
    min-height: 0;
  }
  :host(.web) {
    grid-template-columns: min(23.4375rem, 100%);
    justify-content: center;
    background: #000;
  }
  zux-broadcast-chat, iframe {
    grid-area: 1 / 1;
  }
  iframe {
    width: 100%;
    height: 100%;
    border: 0;
  }
  zux-broadcast-chat {
    z-index: 1;
  }
  app-input-bar {
    --surface: rgb(17 17 17 / 0.8);
    --sunken: rgb(17 17 17 / 0.7);
    --line: rgb(255 255 255 / 0.6);
    --ink: #fff;
    --ink-soft: #fff;
    --dark-to-light: #fff;
    color: #fff;
  }
`;

@Directive({ host: { '[class.web]': 'isWeb' } })
export abstract class BroadcastPage extends BasePage {
  protected readonly broadcasts = inject(BroadcastsService);
  protected readonly feedUtils = inject(FeedUtilsService);
  private readonly pubnub = inject(PubnubService);
  protected readonly realtime = inject(RealtimeService);
  private readonly history = inject(ChatMessagesService);
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly isLive = signal(false);
  protected readonly talk = signal<BroadcastTalk | undefined>(undefined);
  protected readonly view = viewChild<ElementRef<ZuxBroadcastChat>>('view');
  private readonly bar = viewChild(AppInputBarComponent);
  /**
   * Shows nothing until isLive is set. The number leaves out the user who films, as BroadcastTalk
   * does not count the host among the viewers, and it is 0 while there is no talk.
   */
  protected readonly badges = computed((): BroadcastAction[] =>
    this.isLive()
      ? [
          { actionType: 'badge', text: this.translate.get('LIVE2'), color: 'danger' },
          { actionType: 'badge', icon: 'eye', text: String(this.talk()?.viewers().length ?? 0), color: 'dark' },
        ]
      : [],
  );
  protected abstract readonly params: () => BroadcastParams;

  /**
   * The session's id is written last, so it wins over the one in the user object. BroadcastTalk
   * needs it to tell the user's own comments from those of others.
   */
  protected get me(): User {
    return { ...this.session.user, _id: this.session.userId } as User;
  }

  protected titleOf(host: User | undefined): string {
    return host?._id === this.session.userId ? this.translate.get('ZUVEXAYOU') : userDisplayName(host);
  }

  /**
   * Creates the talk but does not start it: the caller has to call join() to receive anything, and
   * leave() to end the subscriptions. The user's details are copied at this moment.
   */
  protected openTalk({ channelId = '' }: Broadcast, hostId: string): BroadcastTalk {
    const { pubnub, realtime, history } = this;
    const services = { pubnub, realtime, history, user: this.me };
    const talk = new BroadcastTalk(channelId, hostId, services, {
      // The view is looked up for each heart, so one that arrives before the chat is drawn is
      // dropped without an error.
      heart: (icon) => void this.view()?.nativeElement.showReaction(icon),
      end: () => this.onEndNotice(),
    });
    this.talk.set(talk);
    return talk;
  }

  /**
   * Does nothing by default; a page overrides it to react. BroadcastTalk calls it just for a
   * notice that the host has sent.
   */
  protected onEndNotice(): void {}

  /**
   * Without an action the list of extra buttons is empty. With one, its icon colour is set to
   * light whatever the action itself says.
   */
  protected inputConfig(action?: { icon: string; text: string; handler(event?: Event): unknown }): InputBarConfig {
    return {
      cssClass: 'simple',
      placeholder: 'SENDMESSAGE',
      secondaryActionSettings: { allowInput: {}, secondaryActions: action ? [{ ...action, iconColor: 'light' }] : [] },
      advancedOptions: {
        showQuickReaction: true,
        // The field closes after sending, because the comments are hidden while the user writes.
        blurAfterAction: true,
        origin: 'feed',
      },
    };
  }

  protected async onSendText(text: string): Promise<void> {
    if (!text.trim()) return;
    try {
      await this.talk()?.say(text);
    } catch {
      // The text goes back into the field after the user has closed the alert, so the focus is not
      // set behind it.
      await this.dialog.alert('ERROR', 'MESSAGENOTSENT');
      const bar = this.bar();
      await bar?.updateValueAndFocus(bar.withSince(words(text)));
    }
  }

  protected async download({ _id, title }: Broadcast): Promise<void> {
    const address = await this.broadcasts.getBroadcastDownloadLink(_id);
    // The extension comes from the address, not from the title. A title "Talk" and the extension
    // "mp4" give "Talk.mp4"; an empty title gives "broadcast.mp4".
    await saveFileToDevice(address, `${title || 'broadcast'}.${getFileExtension(address)}`);
  }

  protected async leave(): Promise<void> {
    // Dismisses without a role. A series of stories goes on just for the role STORY_ENDED, so
    // leaving this way also ends the series.
    await this.modalElement?.dismiss();
  }
}
