/** Opens posts of the news, and events, which look like posts. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import type { EventAnswer } from '@helpers/event-answers';
import { type EventPost, FeedsService } from '@core/services/feeds/feeds.service';
import { DialogService } from '@core/ui/dialog.service';
import { BroadcastType } from '@design-system/chat/broadcast-params';
import { documentsOf } from '@design-system/cards/entries/feed-parts';
import { getFeedMedia } from '@helpers/feed-media';
import { modalAnimationName, modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { Feed } from '@models/feed.model';
import type { Photo } from '@models/photo.model';
import { EventActions } from '@shell/pages/event-actions';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { FeedUtilsService } from './feed-utils.service';
import { PostEditor } from './post-editor';
import { PostPolls } from './post-polls';

export interface FeedDialogRequest {
  feed?: EventPost | null;
  closeIcon?: string;
  host?: Element | null;
  /** Shows the preview of a post that is not published yet. */
  previewMode?: boolean;
  /** Shows the event of the post. */
  eventMode?: boolean;
  /** The pictures of the post fill the screen. */
  detailView?: boolean;
  /** The picture in front. */
  slide?: number;
  focusInputOnOpen?: boolean;
  scrollToCommentOnOpen?: boolean;
  /** Publishes the post, where a preview is shown. */
  postHandler?: () => Promise<unknown>;
  closeHandler?: () => unknown;
  modalCssClass?: string;
  extraClass?: string;
}

export interface FeedFilterPageOptions {
  subheadings?: string[];
  host?: Element | null;
  /** Opens the tab with the posts that are not featured. */
  focusGeneral?: boolean;
  /** Shows featured and other posts in one list. */
  ignoreType?: boolean;
}

@Injectable({ providedIn: 'root' })
export class FeedFlows {
  private readonly feedUtils = inject(FeedUtilsService);
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly broker = inject(BrokerService);
  private readonly utils = inject(UtilsService);
  private readonly eventTracking = inject(EventTrackingService);
  private readonly eventActions = inject(EventActions);
  private readonly feeds = inject(FeedsService);
  private readonly editor = inject(PostEditor);
  private readonly polls = inject(PostPolls);

  /** Lets the user write or change a post. Returns the saved post, or nothing if the user cancels. */
  /** With `isUnsaved`, the post begins with files that were just chosen, so that the author is asked before he leaves them. */
  showFeedUpsert = (post?: Partial<Feed> | null, isUnsaved?: boolean): Promise<Feed | null> =>
    this.editor.showFeedUpsert(post, isUnsaved);
  postAbout = (about: Pick<Feed, 'plan' | 'question'>): Promise<Feed | null> => this.editor.postAbout(about);
  sharePhotoToFeed = (photo: Photo, title?: string | null): Promise<Feed | null> => this.editor.sharePhotoToFeed(photo, title);
  showFeedPoll = (post: Feed): Promise<void> => this.polls.showFeedPoll(post);
  announceSentPosts = (): Promise<void> => this.editor.announceSentPosts();

  /** Shows a post. Photos and videos fill the screen if the post has nothing else but text. */
  async showFeedDetail(
    feed: EventPost,
    closeIcon = 'left',
    host?: Element | null,
    focusMediaOnOpen = false,
    slide = 0,
  ): Promise<DismissDetail | null> {
    if (feed.broadcast?._id) return this.utils.showBroadcast(BroadcastType.watcher, feed.broadcast, feed as Feed);
    const detailView = isAllMedia(feed);
    if (!detailView) return this.showFeedDialog({ feed, closeIcon, host, slide });
    if (this.coreConfig.isWeb()) return this.showFeedDialog({ feed, detailView, slide, extraClass: 'fullscreen' });
    this.eventTracking.trackNewsFeedEvent('newsfeedNews', feed);
    const { AppFeedDetailPageComponent: component } = await import('./feed-detail.page');
    return this.dialog.modal({
      component,
      data: { feed, focusMediaOnOpen, slide, isModal: true },
      cssClass: 'fullscreen',
      ...modalAnimations('X', true),
    });
  }

  async showFeedDialog(request: FeedDialogRequest): Promise<DismissDetail | null> {
    const { feed, host, modalCssClass = '', extraClass = 'large', closeIcon = 'left', ...data } = request;
    if (!feed) return null;
    this.eventTracking.trackNewsFeedEvent('newsfeedNews', feed);
    const { AppFeedDialogPageComponent: component } = await import('./feed-dialog.page');
    const isWeb = this.coreConfig.isWeb();
    const animation = (kind: 'Enter' | 'Leave') => (isWeb ? undefined : modalAnimationName(kind, 'X', true));
    return this.dialog.modal({
      component,
      data: { ...data, feed, closeIcon },
      cssClass: `${modalCssClass} ${extraClass}`.trim(),
      enterAnimation: animation('Enter'),
      leaveAnimation: animation('Leave'),
      ...(host && { host: host as HTMLElement }),
    });
  }

  /** Shows the comments on a post. Lists get the new number of comments. */
  async showFeedComments(feed: EventPost, focusInputOnOpen = false): Promise<DismissDetail | null> {
    const { AppFeedCommentsPageComponent: component } = await import('./feed-comments.page');
    const animation = (kind: 'Enter' | 'Leave') => (this.coreConfig.isWeb() ? undefined : modalAnimationName(kind, 'X', true));
    return this.dialog.modal({
      component,
      data: { feed, focusInputOnOpen, isModal: true },
      cssClass: 'large',
      enterAnimation: animation('Enter'),
      leaveAnimation: animation('Leave'),
    });
  }

  /** Shows all posts of a user that the signed-in user may read. */
  showUserFeed(userId: string): Promise<unknown> {
    return this.utils.showEntityGrid({
      title: 'ZUVEXAFEED',
      entityType: 'feeds',
      collectionName: 'feeds',
      displayType: 'card-feed',
      emptyState: 'feed',
      filters: this.feeds.getFeedFilters({ ignoreType: true, userId }),
      sorts: [{ colId: '_ect', sort: 'desc' }],
      hideSave: true,
      closeOnSelection: false,
      itemHandler: (post: Feed) => this.showFeedDetail(post),
    });
  }

  /** Shows the posts that the user has to read, or his scheduled posts. Returns the open page. */
  async showFeedFilterPage(kind: 'unread' | 'schedule', options: FeedFilterPageOptions = {}): Promise<ZuxIonModal | null> {
    const { subheadings, host, focusGeneral = false, ignoreType } = options;
    const { AppFeedsFilterPageComponent: component } = await import('./feeds-filter.page');
    const { getFeedUnreadPageConfig, getFeedUScheduledPageConfig } = this.feedUtils;
    const config = kind === 'unread' ? getFeedUnreadPageConfig(ignoreType) : getFeedUScheduledPageConfig();
    const hideTabs = kind === 'unread' && ignoreType === true;
    return this.dialog.modalRaw({
      component,
      data: { config, subheadings, focusGeneral, hideTabs, isModal: true },
      showBackdrop: false,
      ...(host && { host: host as HTMLElement }),
      ...(this.coreConfig.isWeb()
        ? { cssClass: 'fullscreen', enterAnimation: 'scaleEnterAnimation', leaveAnimation: 'fadeLeaveAnimation' }
        : modalAnimations('X', true)),
    });
  }

  /** Stores the user's answer to an invitation on a card. */
  answerEvent(event: CalendarEvent, answer: EventAnswer): Promise<void> {
    return this.eventActions.onUpdateEventActionState(event, answer);
  }

  /** Says so if the post was deleted. */
  async showFeedById(id: string, host?: Element | null): Promise<DismissDetail | null> {
    try {
      const feed = await firstValueFrom(this.broker.getById<EventPost & { _id: string }>('feeds', id));
      if (feed) return await this.showFeedDetail(feed, undefined, host);
      await this.dialog.alert('ERROR', 'POSTGONE');
    } catch (error) {
      await this.utils.showGenericError(error);
    }
    return null;
  }
}

function isAllMedia(post: EventPost): boolean {
  const { pollRef, eventRef, event, documentsRef, planRef, questionRef, sharedFeedRef, sharedFeed } = post;
  const others = [
    pollRef,
    eventRef,
    event,
    documentsRef?.length,
    // Also a film beside photos
    documentsOf(post).length,
    planRef,
    questionRef,
    sharedFeedRef,
    sharedFeed,
  ];
  return !others.some(Boolean) && ['photo', 'video'].includes(getFeedMedia(post).type);
}
