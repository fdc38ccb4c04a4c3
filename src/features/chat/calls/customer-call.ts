/** What a store and its customer have beside their call: the waiting room, their chat, and the shopping. */
import { inject, signal } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import { SharedBaskets } from '@core/services/commerce/basket-sync';
import { QueueApi } from '@core/services/locations/queue-api';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { type CallUser, VideoCallService } from '@core/ui/video-call.service';
import { userDisplayName } from '@helpers/text';
import type { Location } from '@models/location.model';
import { UtilsService } from '@shell/utils/utils.service';
import type { ChatPageOptions } from '../chat.page';
import { CallShopping } from './call-shopping';
import { WaitingRoom } from './waiting-room';

/**
 * The only way CustomerCall reaches its page: it reads the mode and the people through functions,
 * and asks here for changes of screen, chat and room.
 */
export interface CustomerPage {
  readonly isWeb: boolean;
  isStore(): boolean;
  sender(): CallUser | undefined;
  waitlistLocation(): Partial<Location> | undefined;
  isFullScreen(): boolean;
  onToggleFullscreen(): Promise<void>;
  onToggleChat(): Promise<void>;
  closeChat(): void;
  enterRoom(): Promise<void>;
  leaveRoom(): void;
  hide(): void;
  close(answer: object): unknown;
}

/** Made with the page of the call. */
export class CustomerCall {
  /** The waiting room, for the customer. */
  readonly waitingRoom = signal<WaitingRoom | undefined>(undefined);
  /**
   * Stays undefined until `shopTogether` runs; `makeRoomToWait` reads it to learn whether the
   * customer is busy ordering.
   */
  readonly shopping = signal<CallShopping | undefined>(undefined);
  private readonly translate = inject(TranslateService);
  private readonly queue = inject(QueueApi);
  private readonly log = inject(LogService);
  private readonly baskets = inject(SharedBaskets);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly videoCall = inject(VideoCallService);

  /**
   * The fields above call `inject()`, so an instance can only be made within an injection context,
   * such as a field initializer of the page's component.
   */
  constructor(private readonly page: CustomerPage) {}

  /** Opens the waiting room, in which the customer waits until the store calls. */
  openWaitingRoom(visit: Visit): void {
    // An empty `publicTitle` also falls back to `title`, because of the `||` below. Without a
    // location both are missing and the name becomes an empty string.
    const { publicTitle, title = '' } = this.page.waitlistLocation() ?? {};
    const { page, translate, queue, log } = this;
    const around = {
      visit,
      location: publicTitle || title,
      sender: this.page.sender(),
      askForCamera: () => this.askForCamera(),
      join: () => this.page.enterRoom(),
      openChat: () => this.page.onToggleChat(),
      tellFailure: () => this.videoCall.showFailedConnectAlert(),
      bookAgain: () => page.close({ type: 'end' }),
    };
    this.waitingRoom.set(new WaitingRoom(around, { translate, queue, log }));
  }

  shopTogether(visitId: string): void {
    // `isStore` and `isWeb` are read once, while the full screen is asked for through a function,
    // since it can change during the call.
    const call = {
      isStore: this.page.isStore(),
      isWeb: this.page.isWeb,
      isFullScreen: () => this.page.isFullScreen(),
      toggleFullScreen: () => this.page.onToggleFullscreen(),
    };
    this.shopping.set(new CallShopping(this.baskets.open(visitId), call, this.utils, this.log));
  }

  headOfChat(): ChatPageOptions {
    const { publicTitle, title = '' } = this.page.waitlistLocation() ?? {};
    const heading = this.translate.get('WAITLISTCALLCHATHEADING', {
      name: userDisplayName(this.page.sender()),
      location: publicTitle || title,
    });
    const subheading = this.translate.get('WAITLISTCALLCHATSUBHEADING');
    return { heading, subheading, user: this.page.sender() as ChatPageOptions['user'], canClose: true };
  }

  private async askForCamera(): Promise<void> {
    const { hasCam, hasMic } = await this.videoCall.getConstraint();
    // Only a device with a camera leads to the question, and any answer but `true` keeps the video
    // off. With a camera and a microphone, a declined dialog gives video false and audio true.
    const video = hasCam && (await this.dialog.confirm({ header: 'ACTIVECAMERA', icon: 'videocamera', pinned: true })) === true;
    this.videoCall.updateConstraint({ video, audio: hasMic });
  }

  async pause(isPaused: boolean): Promise<void> {
    // The screen is arranged before the room is left, and the text comes last. `WaitingRoom.pause`
    // saves the duration only if its `config` is still undefined at that moment, so an earlier
    // change of `config` would lose it.
    await this.makeRoomToWait();
    this.page.leaveRoom();
    this.waitingRoom()?.pause(isPaused);
  }

  async end(): Promise<void> {
    // Nobody in the store would read what the customer still writes.
    this.page.closeChat();
    await this.makeRoomToWait();
    this.page.leaveRoom();
    this.waitingRoom()?.end();
  }

  /** Shows the waiting room over the whole screen. A customer who is ordering something can finish that first. */
  private async makeRoomToWait(): Promise<void> {
    if (this.page.isFullScreen()) return;
    // While the customer is ordering, the page is hidden instead of enlarged. Otherwise, also
    // without any shopping, the toggle can only enlarge, because the line above has returned for a
    // full screen.
    if (this.shopping()?.isBehind()) this.page.hide();
    else await this.page.onToggleFullscreen();
  }
}
