/** The buttons of a call: at the edges of the screen, on the user's own picture, and those of the small window. */
import type { WritableSignal } from '@angular/core';
import type { TranslateService } from '@core/services/translate.service';
import type { CallAction, CallParticipant } from '@design-system/chat/call-participant';
import type { CallMedia } from './call-media';
import type { CallShopping } from './call-shopping';

export type CallView = 'default' | 'grid' | 'minimized';

/**
 * What the buttons read and change on the page. The writable signals are updated directly by
 * handlers; the methods are called anew whenever a button is drawn or pressed, so their results
 * must be current.
 */
export interface ButtonsPage {
  readonly currentView: WritableSignal<CallView>;
  readonly showLeftPanel: WritableSignal<boolean>;
  readonly hideFloatingList: WritableSignal<boolean>;
  readonly currentFloatingListPageIndex: WritableSignal<number>;
  readonly isScreenShareSupported: boolean;
  isFullScreen(): boolean;
  showChat(): boolean;
  unreadMessages(): number;
  /**
   * While this is undefined, the catalogue and basket buttons report themselves as not visible.
   */
  shopping(): CallShopping | undefined;
  /** The visit of the customer whom a store is calling. */
  waitlistVisit(): unknown;
  /** The waiting room of a customer whom a store serves. */
  waitingRoom(): object | undefined;
  others(): readonly CallParticipant[];
  /**
   * An index counted from zero, since it is compared with `currentFloatingListPageIndex`.
   */
  lastPage(): number;
  onToggleChat(): Promise<void>;
  onToggleFullscreen(): Promise<void>;
  onEndCallClicked(): Promise<void>;
}

/**
 * Builds the buttons once, as objects full of functions instead of values. Field initialisers only
 * create these functions; page, media and translations are read later, when a template calls them,
 * so one object stays right through all changes of state. The order of the fields matters:
 * `action` has to come before its callers, and single buttons before the lists that contain them.
 */
export class CallButtons {
  constructor(
    private readonly page: ButtonsPage,
    private readonly media: CallMedia,
    private readonly translate: Pick<TranslateService, 'get'>,
  ) {}

  /**
   * `title` yields a translation key, which is looked up at each call. `more` is spread last, so
   * it adds optional parts such as `badge`, `getMenu` or `isVisible` and would win over the
   * defaults. Passing `undefined` as `color` selects 'dark'.
   */
  private readonly action = (
    icon: () => string,
    title: () => string,
    handler: CallAction['handler'],
    color = (): string => 'dark',
    more: Partial<CallAction> = {},
  ): CallAction => ({ icon, title: () => this.translate.get(title()), handler, color, ...more });

  /**
   * Icon, title and colour follow `audioEnabled`, not the click, so the button changes when the
   * participant's state does. The title names what a click will do: 'MUTEMICROPHONE' while the
   * microphone is on. `true` asks for audio devices.
   */
  readonly microphone = this.action(
    () => (this.media.audioEnabled() ? 'microphone' : 'mute-microphone'),
    () => (this.media.audioEnabled() ? 'MUTEMICROPHONE' : 'UNMUTEMICROPHONE'),
    () => this.media.onToggleAudio(),
    () => (this.media.audioEnabled() ? 'anthracite' : 'light'),
    { getMenu: () => this.media.getDevicesList(true) },
  );
  /**
   * Same pattern as the microphone; `false` asks for video devices.
   */
  readonly camera = this.action(
    () => (this.media.videoEnabled() ? 'toggle-on-video' : 'toggle-off-video'),
    () => (this.media.videoEnabled() ? 'STOPCAMERA' : 'STARTCAMERA'),
    () => this.media.onToggleVideo(),
    () => (this.media.videoEnabled() ? 'anthracite' : 'light'),
    { getMenu: () => this.media.getDevicesList(false) },
  );
  readonly end = this.action(
    () => 'end-call',
    () => 'ENDMEETING',
    () => this.page.onEndCallClicked(),
    () => 'danger',
  );
  /**
   * Holds the same objects as the lists below, not copies. `end` is missing from `defaultActions`,
   * so that set depends on this list for ending the call.
   */
  readonly localActions = [this.microphone, this.camera, this.end];
  /**
   * `|| undefined` turns a count of 0 into no badge, while 3 unread messages show 3.
   */
  private readonly chatAction = this.action(
    () => 'chat',
    () => 'ZUVEXACHAT',
    () => this.page.onToggleChat(),
    () => (this.page.showChat() ? 'app-color' : 'light'),
    { badge: () => this.page.unreadMessages() || undefined },
  );
  /**
   * Catalogue and basket both compare their name with the one value of `shown()`, so at most one
   * of the two is highlighted. The optional chaining makes a press harmless if shopping ends while
   * the button is still drawn.
   */
  private readonly catalogueAction = this.action(
    () => 'fashion-t-shirt',
    () => 'CATALOG',
    () => this.page.shopping()?.toggle('catalogue'),
    () => (this.page.shopping()?.shown()?.name === 'catalogue' ? 'app-color' : 'light'),
    { isVisible: () => this.page.shopping() !== undefined },
  );
  /**
   * An empty basket has no badge, since a count of 0 becomes undefined.
   */
  private readonly basketAction = this.action(
    () => 'luxury-handbag',
    () => 'BASKET',
    () => this.page.shopping()?.toggle('basket'),
    () => (this.page.shopping()?.shown()?.name === 'basket' ? 'app-color' : 'light'),
    { badge: () => this.page.shopping()?.sync.count() || undefined, isVisible: () => this.page.shopping() !== undefined },
  );
  readonly size = this.action(
    () => (this.page.isFullScreen() ? 'minimize-web' : 'maximize-web'),
    () => (this.page.isFullScreen() ? 'MINIMISECALL' : 'MAXIMISECALL'),
    () => this.page.onToggleFullscreen(),
    () => 'anthracite',
  );

  /**
   * The grid button leads from 'grid' to 'default' and from any other view to 'grid'. `size` is
   * spread into a new object because its colour differs here; changing the shared object would
   * recolour the minimized set as well.
   */
  readonly defaultActions = {
    top: [
      this.chatAction,
      this.action(
        () => 'group',
        () => 'PEOPLE',
        () => this.page.showLeftPanel.update((isShown) => !isShown),
        () => (this.page.showLeftPanel() ? 'app-color' : 'light'),
      ),
      this.action(
        () => 'grid-view',
        () => 'GRIDVIEW',
        () => this.page.currentView.update((view) => (view === 'grid' ? 'default' : 'grid')),
        () => (this.page.currentView() === 'grid' ? 'app-color' : 'light'),
      ),
      this.catalogueAction,
      this.basketAction,
      this.action(
        () => 'record',
        () => (this.media.isRecording() ? 'STOPRECORDING' : 'STARTRECORDING'),
        () => this.media.onToggleRecording(),
        () => (this.media.isRecording() ? 'danger' : 'light'),
        // Calls with customers cannot be recorded: nobody would find the recording.
        { isVisible: () => !this.page.waitingRoom() && !this.page.waitlistVisit() },
      ),
      { ...this.size, color: () => 'light' },
    ],
    bottom: [
      this.microphone,
      this.camera,
      this.action(
        () => 'share',
        () => (this.media.isSharing() ? 'STOPSHARING' : 'SHARESCREEN'),
        () => this.media.onToggleSharescreen(),
        () => (this.media.isSharing() ? 'light' : 'anthracite'),
        { isVisible: () => this.page.isScreenShareSupported },
      ),
    ],
  };
  /**
   * Reuses the shared objects, so microphone, camera and badges agree with the large view. `size`
   * keeps its own 'anthracite' here.
   */
  readonly minimizedActions = {
    top: [this.chatAction, this.catalogueAction, this.basketAction],
    bottom: [
      this.microphone,
      this.camera,
      this.action(
        () => 'rotate-camera',
        () => 'ROTATECAMERA',
        () => this.media.onRotateCamera(),
        () => 'anthracite',
      ),
      this.size,
      this.end,
    ],
  };
  /**
   * The paging handlers do not check bounds; `isVisible` keeps the index between 0 and
   * `lastPage()`. With a last page of 2, index 0 offers only `showMoreUser`, index 1 both and
   * index 2 only `showLessUser`. A hidden list offers neither, so the index stays where it was
   * until the list is shown again. Code that calls these handlers elsewhere must check `isVisible`
   * first.
   */
  readonly videoCallActions = {
    toggleFloatingList: this.action(
      () => (this.page.hideFloatingList() ? 'arrow-down' : 'arrow-up'),
      () => (this.page.hideFloatingList() ? 'SHOWPEOPLE' : 'HIDEPEOPLE'),
      () => this.page.hideFloatingList.update((isHidden) => !isHidden),
      undefined,
      { isVisible: () => this.page.currentView() === 'default' && this.page.others().length > 0 },
    ),
    showLessUser: this.action(
      () => 'left',
      () => 'FORMERPEOPLE',
      () => this.page.currentFloatingListPageIndex.update((page) => page - 1),
      undefined,
      { isVisible: () => !this.page.hideFloatingList() && this.page.currentFloatingListPageIndex() > 0 },
    ),
    showMoreUser: this.action(
      () => 'right',
      () => 'MOREPEOPLE',
      () => this.page.currentFloatingListPageIndex.update((page) => page + 1),
      undefined,
      { isVisible: () => !this.page.hideFloatingList() && this.page.currentFloatingListPageIndex() < this.page.lastPage() },
    ),
  };
}
