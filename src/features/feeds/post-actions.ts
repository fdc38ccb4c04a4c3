/**
 * What a user can do with a post. Cards, dialogs and the full-screen view take their buttons from these tables: each row has a text, an
 * icon, who may use it, and what it does. Every change of a post is announced with `tell`, so that all lists and dialogs show it.
 */
import { Injectable, inject } from '@angular/core';
import { ActivityService } from '@core/services/activity.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { BrokerService } from '@core/data/broker.service';
import { type EntityAction, menuEntry } from '@helpers/actions';
import { copyTextToClipboard } from '@design-system/foundation/overlays/presenters';
import type { Feed } from '@models/feed.model';
import { ActionToggle } from '@shell/pages/toggle-action';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { PostEditor } from './post-editor';
import { PostPolls } from './post-polls';
import { PostRelease } from './post-release';
import { PostSharing, deepLinkOf } from './post-sharing';

type PostAction = EntityAction<Feed>;

/**
 * Only an explicit `true` lets a user answer again; a post without a loaded poll counts as false.
 */
const takesMore = ({ poll }: Feed): boolean => (poll as { allowMultiple?: boolean } | null)?.allowMultiple === true;

/** Whether a post can be copied to other groups. A copy would lack the poll, the live video, the course or the article. */
const isWhole = ({ pollRef, broadcastRef, planRef, questionRef }: Feed): boolean =>
  !pollRef && !broadcastRef && !planRef && !questionRef;

/**
 * The tables are built once, with the service, but their functions get the post on each call, so
 * texts and visibility follow its current state. `rowActions` must stay above `stickyActions`,
 * which spreads it while the fields are being initialised.
 */
@Injectable({ providedIn: 'root' })
export class PostActions {
  private readonly utils = inject(UtilsService);
  private readonly feeds = inject(FeedsService);
  private readonly activity = inject(ActivityService);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly translate = inject(TranslateService);
  private readonly eventTracking = inject(EventTrackingService);
  private readonly toggle = inject(ActionToggle);
  private readonly log = inject(LogService);
  private readonly sharing = inject(PostSharing);
  private readonly editor = inject(PostEditor);
  private readonly release = inject(PostRelease);
  private readonly polls = inject(PostPolls);

  /** Icons below the post. Those with "right" stand at the end of the row. */
  readonly icons: PostAction[] = [
    {
      icon: 'heart',
      // The colour depends on `isLikedByMe` of the post passed in, so it changes once a list holds
      // the updated copy.
      color: ({ isLikedByMe }) => (isLikedByMe ? 'danger' : 'stable-alt'),
      isVisible: (post) => this.isOpen(post) && !post.disableLikes,
      handler: (post) => this.onLike(post),
    },
    {
      icon: 'comment',
      isVisible: (post) => this.isOpen(post) && !post.disableComments,
      handler: (post) => this.utils.showFeedComments(post, true),
    },
    {
      icon: 'share',
      color: 'stable-alt',
      // This row needs `canShareFeed` to be off and the next one needs it to be on, so a post
      // never shows two share icons.
      isVisible: (post) => this.isShared(post) && !this.can.canShareFeed && this.can.canSocialShare,
      handler: (post) => this.sharing.socialShareFeed(post),
    },
    {
      icon: 'share',
      color: 'stable-alt',
      // A post that cannot be copied to groups keeps the icon only if social sharing is allowed. A
      // poll post without `canSocialShare` has no share icon.
      isVisible: (post) => this.isShared(post) && this.can.canShareFeed && (isWhole(post) || this.can.canSocialShare),
      // Only a post that can be copied leads to the question. For others `isVisible` has already
      // made sure that social sharing is allowed.
      handler: (post) => (isWhole(post) ? this.askHowToShare(post) : this.sharing.socialShareFeed(post)),
    },
    {
      icon: 'read',
      cssClass: 'right',
      // A post whose number was not loaded shows 0 and not "undefined".
      text: ({ readsCount = 0 }) => String(readsCount),
      isVisible: (post) => this.isOpen(post) && this.feeds.canAccessReadReceipt(post),
      handler: (post) => this.sharing.showFeedReadReceiptsUsers(post),
    },
    {
      icon: 'eye',
      cssClass: 'right',
      text: ({ viewsCount = 0 }) => String(viewsCount),
      // The number of views is for the author and administrators only, while the number of readers
      // follows the rule for read receipts.
      isVisible: (post) => this.isOpen(post) && this.isPrivileged(post),
      handler: (post) => this.showPeople(post, 'view', 'VIEWS'),
    },
  ];

  /** How many users like the post. Pressing it shows who. */
  readonly topActions: PostAction[] = [
    {
      // The plural starts at two: 1 takes `ZUVEXALIKE`, 2 takes `ZUVEXALIKES`. Zero does not
      // appear, because `isVisible` asks for a count that is not zero.
      text: ({ likesCount = 0 }) => `${likesCount} ${this.translate.get(likesCount > 1 ? 'ZUVEXALIKES' : 'ZUVEXALIKE')}`,
      isVisible: (post) => this.isOpen(post) && !!post.likesCount,
      handler: (post) => this.showPeople(post, 'like', 'ZUVEXALIKES'),
    },
  ];

  /** What the post asks its readers to do. */
  readonly bottomActions: PostAction[] = [
    {
      color: 'app-color',
      size: 'medium',
      cssClass: 'button middle',
      text: () => this.translate.get('ANSWERPOLL'),
      // A poll that is over hides the button in every case. Otherwise it shows until the user has
      // answered, and after that only if the poll takes several answers.
      isVisible: (post) => this.isOpen(post) && !!post.pollRef && !post.pollIsOver && (!post.pollIsAnswered || takesMore(post)),
      handler: (post) => this.polls.showFeedPoll(post),
    },
    {
      color: 'app-color',
      size: 'medium',
      cssClass: 'button middle',
      text: () => this.translate.get('CONFIRMREADINGPOST'),
      // Unlike the other rows for readers, this one does not ask `isOpen`; the decision is left to
      // `FeedsService`.
      isVisible: (post) => this.feeds.canConfirmReadReceipt(post),
      handler: (post) => this.confirmReading(post),
    },
    // Users who may approve the post get a button that opens it. Its author only sees that it waits.
    ...[true, false].map((decides): PostAction => ({
      actionType: 'open',
      ...(decides && { color: 'app-color', fill: 'outline', size: 'medium', cssClass: 'button middle' }),
      text: () => this.translate.get('PENDINGVALIDATION'),
      // Comparing with `decides` picks one of the two rows: the outlined button if the user may
      // decide, the plain one if not. A post whose `validated` is undefined counts as published
      // and gets neither.
      isVisible: (post) => post.validated === false && post._id !== 'draft' && this.release.mayDecide(post) === decides,
      handler: (post) => this.utils.showFeedDialog({ feed: post }),
    })),
  ];

  /** Buttons to approve or decline on the card, in the list of posts that wait for a decision. */
  readonly decisions: PostAction[] = [
    {
      color: 'light',
      size: 'medium',
      cssClass: 'button middle',
      text: () => this.translate.get('DECLINE'),
      // The same condition as for approving, so both buttons appear and disappear together.
      isVisible: (post) => this.release.mayDecide(post),
      handler: (post) => this.release.declineFeed(post),
    },
    {
      color: 'app-color',
      size: 'medium',
      cssClass: 'button middle',
      text: () => this.translate.get('APPROVE'),
      isVisible: (post) => this.release.mayDecide(post),
      handler: (post) => this.release.feedValidate(post),
    },
  ];

  /** The menu of a post. */
  readonly rowActions: PostAction[] = [
    {
      icon: 'link',
      text: () => this.translate.get('COPYLINK'),
      isVisible: (post) => this.isPrivileged(post),
      handler: (post) => this.copyFeedDeeplink(post),
    },
    {
      icon: 'move-down',
      text: () => this.translate.get('UNFEATURE'),
      // Posts with a `missiondescriptionRef` cannot be unfeatured from this menu, even by their
      // author.
      isVisible: (post) => post.sticky === true && this.isPrivileged(post) && !post.missiondescriptionRef,
      handler: (post) => this.unfeatureFeed(post),
    },
    {
      icon: 'pen',
      text: () => this.translate.get('ZUVEXAEDIT'),
      // Posts that belong to an event are left out here as well, though they can still be
      // unfeatured or deleted.
      isVisible: (post) => this.isPrivileged(post) && !post.missiondescriptionRef && !post.eventRef,
      handler: (post) => this.utils.showFeedUpsert(post),
    },
    {
      icon: 'delete',
      actionType: 'delete',
      text: () => this.translate.get('ZUVEXADELETEPOST'),
      // Narrower than `isPrivileged`: a user for whom only `isRoleAdmin` is true may edit the post
      // of somebody else but not delete it.
      isVisible: (post) => this.isOwn(post) || this.isAdministrator,
      // `OpenPostPage` recognises this row by its `actionType` and notes before the handler runs
      // that the user deletes the post himself. Without that value he would also be told that the
      // post is gone.
      handler: (post) => this.utils.onUpdateEntity({ item: post, collectionName: 'feeds', type: 'delete' }),
    },
  ];

  /** The menu of a featured post, which also has what other posts show as icons. */
  readonly stickyActions: PostAction[] = [
    {
      // Shows what pressing will do, not the present state: a post that is liked gets the icon for
      // taking the like back.
      icon: ({ isLikedByMe }) => (isLikedByMe ? 'dislike' : 'like'),
      text: ({ isLikedByMe }) => this.translate.get(isLikedByMe ? 'UNLIKE' : 'LIKEPOST'),
      isVisible: (post) => this.isOpen(post) && !post.disableLikes,
      handler: (post) => this.onLike(post),
    },
    {
      icon: 'comment',
      text: () => this.translate.get('COMMENT'),
      isVisible: (post) => this.isOpen(post) && !post.disableComments,
      handler: (post) => this.utils.showFeedComments(post, true),
    },
    {
      icon: 'facebook',
      color: 'stable-alt',
      text: () => this.translate.get('SOCIALMEDIA'),
      // Here each way of sharing is an entry of its own with its own permission, so the question
      // of `askHowToShare` is not needed.
      isVisible: (post) => this.isShared(post) && this.can.canSocialShare,
      handler: (post) => this.sharing.socialShareFeed(post),
    },
    {
      icon: 'group',
      color: 'stable-alt',
      text: () => this.translate.get('OTHERGROUPS'),
      isVisible: (post) => this.isShared(post) && this.can.canShareFeed && isWhole(post),
      handler: (post) => this.editor.shareFeedToGroups(post),
    },
    ...this.rowActions,
  ];

  async onLike(post: Feed): Promise<void> {
    // Only a new like is tracked, not taking one back. This has to be checked before the toggle,
    // which is what changes the like.
    if (!post.isLikedByMe) this.eventTracking.trackNewsFeedEvent('newsfeedLike', { ...post });
    // Passing `tell` as `show` makes each state that the toggle shows reach all lists and dialogs,
    // not only the card that was pressed.
    await this.toggle.toggleAction(post, 'like', { entityName: 'feeds', show: (item) => this.tell(item) });
  }

  /** Counts each user once, however often he opens the post. */
  onView(post: Feed): void {
    // The flag is set on the announced copy and not on `post` itself. A caller that passes the old
    // object again would count a second view.
    if (post.isViewedByMe || this.network.isOffline()) return;
    // Announced before the request, so the number changes at once: 41 becomes 42, and a missing
    // number becomes 1. If the request fails, the number shown is not taken back.
    this.tell({ ...post, viewsCount: (post.viewsCount ?? 0) + 1, isViewedByMe: true });
    const action = { actionType: 'view', entityRef: post._id, entityName: 'feeds' };
    const failed = (error: unknown): void => this.log.error('That a post was seen is not kept.', error);
    // Nobody waits for this request, so its error is caught here and only logged; opening a post
    // is not disturbed by it.
    this.activity.performEntityAction(action).subscribe({ error: failed });
  }

  /** Asks the user before it stores that he has read the post. */
  async confirmReading(post: Feed): Promise<void> {
    const question = { header: 'READRECEIPT', message: 'READRECEIPTCONFIRM' };
    if (!(await this.dialog.confirm(question))) return;
    const action = { actionType: 'read', entityRef: post._id, entityName: 'feeds', lastread: new Date().toISOString() };
    await this.utils.attempt(async () => {
      // The new number comes from the backend and is not counted here as in `onView`. If the
      // request fails, `tell` is not reached, and the post is not marked as read.
      const readsCount = await firstValueFrom(this.activity.performEntityAction(action));
      this.tell({ ...post, readsCount, isReadByMe: true });
    });
  }

  copyFeedDeeplink(post: Feed): Promise<void> {
    return copyTextToClipboard(deepLinkOf(post));
  }

  async unfeatureFeed(post: Feed): Promise<void> {
    return this.utils.attempt(async () => {
      // Sends only the id and the changed field, so an outdated copy of the post cannot overwrite
      // its text. The lists are told after the backend has accepted the change.
      await firstValueFrom(this.broker.patch('feeds', { _id: post._id, sticky: false }));
      this.tell({ ...post, sticky: false });
    });
  }

  /**
   * Asked for on each use and not kept in a field, because the tables that use it live as long as
   * the service.
   */
  private get can() {
    return this.authentication.getPermissions();
  }

  /** Updates the post in lists and dialogs that show it. It is added to none. */
  tell(item: Feed): void {
    // An open post listens to the same stream and merges the item over its own if the ids match,
    // so fields missing from the item keep their values there.
    this.utils.feedUpsert$.emit({ item, updateOnly: true });
  }

  /**
   * `name` is a translation key; the page gets the translated title.
   */
  private showPeople(post: Feed, action: string, name: string): Promise<unknown> {
    return this.utils.showEntityActionPage(post, action, this.translate.get(name));
  }

  /**
   * Called only for posts that can be copied, by users who may share to groups. Sharing to groups
   * is therefore offered without another check.
   */
  private async askHowToShare(post: Feed): Promise<unknown> {
    const toGroups = () => this.editor.shareFeedToGroups(post);
    // With a single way left there is nothing to choose, so the question is skipped.
    if (!this.can.canSocialShare) return toGroups();
    const buttons = [
      menuEntry('SOCIALMEDIA', 'facebook', () => this.sharing.socialShareFeed(post)),
      menuEntry('OTHERGROUPS', 'group', toGroups),
    ];
    return this.dialog.actionsheet({ heading: 'SHARE', buttons });
  }

  /** Events are shared in another way. */
  private isShared(post: Feed): boolean {
    // Builds on `isOpen`, so drafts, posts that wait for approval and all posts on an offline
    // device cannot be shared.
    return this.isOpen(post) && !post.disableSharing && !post.eventRef;
  }

  /** Whether the post is published and the device is online. */
  private isOpen({ _id, validated }: Feed): boolean {
    // Only an explicit `false` means waiting for approval. A post without the field `validated` is
    // open if it is not a draft and the device is online.
    return validated !== false && _id !== 'draft' && !this.network.offline();
  }

  private isOwn({ userRef }: Feed): boolean {
    // Without the first check, a post without an author would count as the user's own while the
    // session has no user id, since undefined equals undefined.
    return !!userRef && userRef === this.session.userId;
  }

  private get isAdministrator(): boolean {
    return this.authentication.hasRoles(['admin', 'clientadmin']);
  }

  /**
   * The widest of the three checks: the author, the two administrator roles, or anyone
   * `isRoleAdmin` accepts. Widening it opens the link, unfeaturing, editing and the number of
   * views, but not deleting.
   */
  private isPrivileged(post: Feed): boolean {
    return this.isOwn(post) || this.isAdministrator || this.authentication.isRoleAdmin();
  }
}
