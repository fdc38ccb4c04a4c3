/** Opens live broadcasts, and lets the user prepare new ones. */
import { Injectable, type Type, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { type BroadcastPage, BroadcastsService } from '@core/services/live/broadcasts.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { type ModalOptions, DialogService } from '@core/ui/dialog.service';
import { BroadcastType } from '@design-system/chat/broadcast-params';
import { FormFieldType } from '@helpers/field-types';
import { modalAnimations } from '@helpers/modal-animation';
import { userDisplayName } from '@helpers/text';
import type { DismissDetail, Overlay } from '@design-system/foundation/overlays/overlay';
import type { ToastOptions } from '@design-system/foundation/overlays/overlay-options';
import { probeUserMedia } from '@design-system/foundation/overlays/media-viewers';
import type { FormPage } from '@forms/engine/form-options';
import type { Broadcast } from '@models/broadcast.model';
import type { Feed } from '@models/feed.model';
import type { FormField } from '@models';
import { UtilsService } from '@shell/utils/utils.service';
import { STORY_ENDED, storyOf } from './story-item';

const TIPS = [
  { icon: 'hourglass', text: 'BROADCASTTIPONE' },
  { icon: 'webcam', text: 'BROADCASTTIPTWO' },
  { icon: 'play', text: 'BROADCASTTIPTHREE' },
];

/**
 * The ways to open a broadcast meet in showBroadcast(). The grid of all broadcasts leads there
 * through showStories(), a link through showBroadcastById(), and a new broadcast through the form
 * in createBroadcast().
 */
@Injectable({ providedIn: 'root' })
export class BroadcastFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly broadcasts = inject(BroadcastsService);
  private readonly session = inject(SessionService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);

  /**
   * Resolves when the page has been closed, with the role and data that it was closed with.
   * showStories() depends on this wait to show one broadcast at a time. The page for filming or
   * watching is imported on demand, so neither is loaded before it is needed.
   */
  async showBroadcast(
    type: BroadcastType,
    broadcast: Partial<Broadcast>,
    feed?: Feed,
    hasNext = false,
  ): Promise<DismissDetail | null> {
    const isOwn = type === BroadcastType.broadcaster;
    const component: Type<object> = isOwn
      ? (await import('./broadcaster.page')).BroadcasterPageComponent
      : (await import('./watcher.page')).WatcherPageComponent;
    // On phones the camera's picture lies behind the page, so the page is transparent.
    const isSeenThrough = isOwn && !this.coreConfig.isWeb();
    // Marks the broadcast as being watched for as long as its page is open; the mark is removed
    // once the modal has answered.
    this.utils.watchedBroadcastId = broadcast._id;
    await this.clearPicture();
    const answer = await this.dialog.modal({
      component,
      data: { broadcast, feed, ...(!isOwn && { hasNext }) },
      enableBackdropDismiss: false,
      cssClass: `fullscreen camera-preview-visible ${isSeenThrough ? 'transparent' : ''}`,
      ...modalAnimations('X'),
    });
    this.utils.watchedBroadcastId = undefined;
    return answer;
  }

  /** Shows the broadcasts one after the other, until the user closes one. */
  async showStories(stories: readonly Broadcast[], first: Broadcast): Promise<void> {
    const start = stories.findIndex(({ _id }) => _id === first._id);
    // If the first story is not in the list, it is shown alone. For the stories A, B, C and a
    // start at B, this gives B and C.
    const following = start < 0 ? [first] : stories.slice(start);
    for (const [index, story] of following.entries()) {
      // hasNext is true for each story but the last: with B and C it is true for B and false for
      // C.
      const answer = await this.showBroadcast(BroadcastType.watcher, story, undefined, index < following.length - 1);
      // Any other role, or no answer at all, counts as closing by the user and stops the series.
      if (answer?.role !== STORY_ENDED) return;
    }
  }

  /**
   * Closes notices, which would cover the picture, such as the one that this broadcast has started. Questions stay, and notices
   * that show progress.
   */
  private async clearPicture(): Promise<void> {
    for (const toast of (await this.dialog.toastGetOpened()).values() as Iterable<Overlay & ToastOptions>)
      if (!toast.progressEvent && !toast.extraButtons) void toast.dismiss();
  }

  /** Opens a broadcast from a notification or a link. */
  async showBroadcastById(id: string): Promise<DismissDetail | null> {
    return this.showBroadcast(BroadcastType.watcher, { _id: id });
  }

  async createBroadcast(): Promise<void> {
    const { userId, user } = this.session;
    const roles = new Set<unknown>(this.session.allRoles.map(({ _id }) => _id));
    // Removes the user's own id and the ids of roles from the preset audience. For user u1 with
    // role r1, the groups u1, r1 and g1 leave g1.
    const group = this.session.getCreationGroups().filter((id) => id !== userId && !roles.has(id));
    // These values fill the form and are also the base of the broadcast after it. The channel id
    // is thus fixed before the user starts to write.
    const data = { date: new Date(), userRef: userId ?? undefined, group, channelId: this.broadcasts.createBroadcastChannelId() };
    const result = await this.utils.showFormDynamic({
      data,
      options: {
        collectionName: 'Broadcast',
        title: 'NEWBROADCAST',
        saveText: 'CONTINUE',
        slidesTransform: (pages: FormPage[]) => this.withTips(pages),
      },
      formExtraOptions: {
        // The permission is checked when the user saves, before anything is stored. If it is
        // refused, save() is not called, and checkBroadcastPermission() has already told the user
        // why.
        saveValidateFn: async (save) => ((await this.checkBroadcastPermission()) ? save() : undefined),
      },
    });
    const filled = result?.data as Partial<Broadcast> | undefined;
    // Filming starts neither after a cancelled form nor after one that was kept as a draft.
    if (!filled || result?.role === 'draft') return;
    // A title of nothing but spaces becomes empty after trimming, so the user's name takes its
    // place.
    const title = filled.title?.trim() || userDisplayName(user);
    // The order decides which value wins: the form overrides the presets, and the cleaned title
    // overrides the one from the form.
    await this.showBroadcast(BroadcastType.broadcaster, { ...data, ...filled, title });
  }

  /** Shows all broadcasts that the user may watch, live and recorded. */
  async showBroadcastAll(showCreate = false, modalContext?: ModalOptions['currentModalContext']): Promise<void> {
    await this.utils.showEntityGrid({
      title: 'BROADCASTS',
      collectionName: 'broadcasts',
      entityType: 'broadcasts',
      displayType: 'card-cell',
      sorts: this.utils.getDefaultSorts(),
      mapTransformAsync: true,
      // Returns a promise, which is why mapTransformAsync is set above.
      mapTransform: (page: BroadcastPage) => this.asStories(page),
      multiple: false,
      readonly: true,
      showSearch: true,
      hideTags: true,
      editable: false,
      saveText: 'ZUVEXAOK',
      hideSave: true,
      required: false,
      hideTotal: true,
      closeIcon: 'left',
      modalContext,
      customTag: { innerHTML: this.translate.get('BETA'), color: 'energized', size: 'small' },
      closeOnSelection: false,
      // Receives the chosen broadcast with the list around it, so watching goes on from there to
      // the ones that follow.
      itemHandler: (broadcast: Broadcast, all: Broadcast[]) => this.showStories(all, broadcast),
      showCreate,
      ...(showCreate && { createFn: () => this.createBroadcast() }),
    });
  }

  /** Says so if the camera may not be used. On phones the system may still have to ask the user: that counts as allowed. */
  async checkBroadcastPermission(): Promise<boolean> {
    // Phones are asked for the state of the permission without starting the camera. Elsewhere the
    // devices are really probed.
    const isAllowed = this.coreConfig.isNativeMobile() ? await isNotDenied() : await canFilm();
    if (!isAllowed) await this.dialog.alert('BROADCAST', 'BROADCASTMEDIAERROR');
    return isAllowed;
  }

  private async asStories(page: BroadcastPage): Promise<BroadcastPage> {
    const { data, ...others } = await this.broadcasts.addDetails(page);
    // The story's fields are spread last and replace fields of the same name in the broadcast. The
    // other properties of the page are kept as they are.
    return { ...others, data: data.map((broadcast) => ({ ...broadcast, ...storyOf(broadcast, this.session.userId) })) };
  }

  private withTips(pages: FormPage[]): FormPage[] {
    // Fields of this type show no title, so it is part of the text.
    const value = `**${this.translate.get('FEWTIPS')}**`;
    const tips = { name: 'tips', type: FormFieldType.information, value, lines: TIPS } as FormField;
    // Adds the tips to the end of the first page alone, index 0. It builds new objects, so the
    // pages passed in stay unchanged.
    return pages.map((page, index) => (index ? page : { ...page, items: [...page.items, tips] as FormPage['items'] }));
  }
}

async function isNotDenied(): Promise<boolean> {
  // A browser that does not know a permission name rejects the query. This is read as 'prompt', so
  // it does not block the user. 'granted' with 'prompt' gives true, 'granted' with 'denied' gives
  // false.
  const states = await Promise.all(
    ['camera', 'microphone'].map((name) =>
      navigator.permissions.query({ name: name as PermissionName }).then(
        ({ state }) => state,
        () => 'prompt',
      ),
    ),
  );
  return !states.includes('denied');
}

/**
 * Probes one after the other: if the camera fails, the microphone is not tried.
 */
const canFilm = async (): Promise<boolean> => (await probeUserMedia({ video: true })) && probeUserMedia({ audio: true });
