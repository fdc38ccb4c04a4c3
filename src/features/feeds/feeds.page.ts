/** The news: featured posts, and all posts. The lists follow the changes that the user and others make. */
import { Directive, EventEmitter, type OnInit, computed, inject, signal, viewChild } from '@angular/core';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { RealtimeService } from '@core/services/realtime.service';
import { openedPartsOf } from '@design-system/cards/feed/opened-parts';
import { scrollAreaIn } from '@helpers/dom';
import type { CalendarEvent } from '@models/calendar-event.model';
import type { Feed } from '@models/feed.model';
import type { Mission } from '@models/mission.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings, Row } from '@shell/lists/grid-inputs';
import { type LiveUpdateMessage, gridCreate } from '@shell/lists/live-updates';
import { BasePage } from '@shell/pages/base.page';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import { FeedUtilsService } from './feed-utils.service';
import { PostActions } from './post-actions';
import { PostPolls } from './post-polls';

const PAGE = 10;

/** The base of pages with lists of posts: the news, and the selections of posts. */
@Directive({ host: { class: 'page' } })
export abstract class BaseFeedPage extends BasePage implements OnInit {
  protected readonly feeds = inject(FeedsService);
  protected readonly feedUtils = inject(FeedUtilsService);
  protected readonly postActions = inject(PostActions);
  protected readonly polls = inject(PostPolls);
  protected readonly isWeb = this.coreConfig.isWeb();

  /** Settings that all lists of posts share. */
  protected readonly posts: GridSettings = {
    collectionName: 'feeds',
    entityType: 'feeds',
    displayType: 'card-feed',
    pageSize: PAGE,
    hiddenFields: ['language'],
    sorts: [{ colId: 'date', sort: 'desc' }],
    mapTransform: this.feeds.getTransformAsync(),
    mapTransformAsync: true,
    icons: this.postActions.icons,
    topActions: this.postActions.topActions,
    bottomActions: this.postActions.bottomActions,
    secondaryActions: this.postActions.rowActions,
    hideTotal: true,
    disableLoadingAnimation: true,
    animated: false,
    emptyState: 'feed',
  };

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    this.addSubscription(utils.feedValidated$, (post) => void this.transformFeedAndUpdate(post, false, false, 'validated'));
    this.addSubscription(utils.feedDeleted$, (post) => void this.transformFeedAndUpdate(post, false, true));
    this.addSubscription(utils.feedUpsert$, ({ item, updateOnly }) => {
      const known = updateOnly
        ? this.grids().flatMap((grid) => (grid?.getById(item._id) as Feed | undefined) ?? [])[0]
        : undefined;
      void this.transformFeedAndUpdate({ ...known, ...item }, updateOnly);
    });
    this.addSubscription(utils.broadcastDeleted$, ({ _id }) => this.onBroadcastDeleted(_id));
    this.addSubscription(this.feedUtils.broadcastUpsert$, ({ _id }) => void this.onBroadcastChanged(_id));
    this.addSubscription(utils.eventActionUpdated$, (event) => this.onEventChanged(event));
    this.addSubscription(utils.pollFinished$, ({ item }) => this.onPollSent(item));
  }

  /** Puts a changed post into the lists to which it belongs, or removes it. */
  protected abstract transformFeedAndUpdate(post: Feed, updateOnly?: boolean, isGone?: boolean, reason?: 'validated'): unknown;
  protected abstract grids(): (AppGridComponent | undefined)[];

  /** Adds likes and comments to a post that was just saved: it comes without them. Posts from a list have them. */
  protected async decorated(post: Feed): Promise<Feed> {
    const isKnown = post.likesCount !== undefined || !post._id;
    return isKnown ? post : this.feeds.getTransformedFeed(post).catch(() => post);
  }

  private onEventChanged(event: CalendarEvent): void {
    for (const grid of this.grids()) {
      const post = (grid?.getData() as Feed[] | undefined)?.find(({ eventRef }) => eventRef === event._id);
      if (post) grid?.update({ ...post, event: { ...post.event, ...event } });
    }
  }

  /** An answer from a dead spot counts only now, so the results are read again. */
  private onPollSent({ descriptionRef }: Mission): void {
    const posts = this.grids().flatMap((grid) => (grid?.getData() ?? []) as Feed[]);
    for (const { _id } of posts.filter(({ pollRef }) => pollRef && pollRef === descriptionRef)) {
      const item = { _id, pollIsAnswered: true, pollChartDefinition: undefined };
      this.utils.feedUpsert$.emit({ item, updateOnly: true });
    }
  }

  /** Shows that a broadcast is live now, or has ended. */
  private async onBroadcastChanged(id: string): Promise<void> {
    for (const grid of this.grids()) {
      const post = (grid?.getData() as Feed[] | undefined)?.find(({ broadcastRef }) => broadcastRef === id);
      if (post) grid?.update(await this.feeds.getTransformedFeed(post).catch(() => post));
    }
  }

  /** The backend deletes the post together with its broadcast, so the lists remove it. */
  private onBroadcastDeleted(id: string): void {
    for (const grid of this.grids()) {
      const post = (grid?.getData() as Feed[] | undefined)?.find(({ broadcastRef }) => broadcastRef === id);
      if (post) grid?.remove(post);
    }
  }

  protected onFeedSelect(post: Feed | null): void {
    if (!post?._id) return;
    // The photo that he has swiped to in the list.
    const slides = this.grids().map((grid) => grid && openedPartsOf(grid.gridEl, post._id).slide);
    void this.utils.showFeedDetail(post, undefined, undefined, false, slides.find(Boolean));
  }

  protected onNewsItemLoad(posts: Feed[]): void {
    void this.polls.showResults(posts);
  }
}

/** The page of the news. */
@Directive()
export abstract class FeedsPageBase extends BaseFeedPage {
  private readonly grid = viewChild<AppGridComponent>('feedGrid');
  private readonly featuredGrid = viewChild<AppGridComponent>('featuredGrid');
  /** How many posts others have published since the list was loaded. */
  protected readonly newPostCount = signal(0);
  protected readonly hasFeaturedItems = signal(true);
  protected readonly hasNewsItem = signal(false);
  /** The list of all featured posts, while it is open. */
  private readonly allFeatured: { modal?: NonNullable<AppGridComponent['modal']> } = {};
  private readonly updateNotifier = new EventEmitter<LiveUpdateMessage>();
  private readonly realtime = inject(RealtimeService);

  /** Whether the list was loaded from the device, because there was no network. Then it is read again as soon as there is one. */
  private isFromDevice = false;
  private readonly hasNoNetwork = signal(this.network.isOffline());
  /** The ids of posts that were drawn anew without a network, and so without their buttons. */
  private readonly drawnOffline = new Set<string>();

  protected readonly list = computed<GridSettings>(() => ({
    ...this.allPosts(),
    emptyStateHeader: this.hasNoNetwork() ? 'NEWSOFFLINE' : 'NONEWSFEED',
    emptyStateDescription: this.hasNoNetwork() ? 'NEWSOFFLINEDESCRIPTION' : 'NONEWSFEEDDESCRIPTION',
    ...(this.canCreateFeed && { emptyStateButtonText: 'STARTFEED', emptyStateHandler: () => this.onCreate() }),
  }));

  private readonly allPosts = computed<GridSettings>(() => ({
    ...this.posts,
    filters: this.feeds.getFeedFilters({ ignoreType: true }),
    advancedFiltersFields: this.feeds.getFeedAdvancedFiltersFields(),
    emptyStateHeader: 'NONEWSFEED',
    emptyStateDescription: 'NONEWSFEEDDESCRIPTION',
    forceTagFetch: true,
    gridExtraOptions: {
      liveUpdateOptions: {
        enable: true,
        actions: { create: { countFn: (now, since) => this.countNewPosts(now, since) } },
        updateNotifier: this.updateNotifier,
      },
    },
  }));

  protected readonly featured = computed<GridSettings>(() => ({
    ...this.posts,
    displayType: 'card-sticky',
    filters: this.feeds.getFeedFilters({ sticky: true }),
    hideIfEmpty: true,
    icons: [],
    topActions: [],
    bottomActions: [],
    secondaryActions: this.postActions.stickyActions,
    hideToolbar: true,
  }));

  protected readonly canCreateFeed = this.permissions.canCreateFeed;

  protected onCreate(post?: Partial<Feed>): void {
    void this.utils.showFeedUpsert(post);
  }

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.updateNotifier, ({ action, count = 0 }) => action === 'create' && this.newPostCount.set(count));
    // A colleague has deleted a post, or has released one of the user's own.
    this.addSubscription(this.realtime.join(`feeds_${this.session.userId}`), (message) => {
      const { action, feedRef } = message as { action?: string; feedRef?: string };
      if (feedRef && action === 'release') void this.onReleased(feedRef);
      else if (feedRef) void this.transformFeedAndUpdate({ _id: feedRef } as Feed, false, true);
    });
    this.addSubscription(this.network.connectionChange$, (isOffline) => {
      this.hasNoNetwork.set(isOffline);
      if (isOffline) return;
      if (this.isFromDevice) void this.refresh();
      else for (const _id of this.drawnOffline) this.utils.feedUpsert$.emit({ item: { _id }, updateOnly: true });
      this.drawnOffline.clear();
    });
  }

  private async onReleased(id: string): Promise<void> {
    const post = await firstValueFrom(this.broker.getById<Feed>('feeds', id)).catch(() => null);
    if (post) this.postActions.tell(post);
  }

  /** When the user returns to the page, new posts are loaded. If he has scrolled down, a button only tells him how many there are. */
  protected override onBack({ isOld }: Back): void {
    if (!isOld) return;
    if (scrollAreaIn(this.el.nativeElement)?.scrollTop) this.updateNotifier.emit({ action: gridCreate });
    else void this.refresh();
  }

  protected override grids(): (AppGridComponent | undefined)[] {
    return [this.grid(), this.featuredGrid(), this.allFeatured.modal?.componentInstance?.grid?.()];
  }

  /** Counts the new posts, without the user's own. */
  private countNewPosts(currentDate: string, since?: string): Promise<number> {
    const filters = this.feeds.getFeedFilters({ currentDate, ignoreSelf: true, ignoreType: true });
    return this.feeds.getNewPostCounts(filters, since);
  }

  protected override async transformFeedAndUpdate(post: Feed, updateOnly = false, isGone = false): Promise<void> {
    const [grid, featuredGrid, allFeatured] = this.grids();
    if (isGone) return [grid, featuredGrid, allFeatured].forEach((list) => list?.remove(post));
    const shown = await this.decorated(post);
    if (this.hasNoNetwork()) this.drawnOffline.add(shown._id);
    const known = grid?.getById(shown._id) as Feed | undefined;
    allFeatured?.update(shown);
    grid?.insert(shown, undefined, false, false, updateOnly);
    // A post that was not featured before is new in that list.
    if (shown.sticky) featuredGrid?.insert(shown, undefined, false, false, updateOnly && (!known || known.sticky === true));
    else if (featuredGrid?.getById(shown._id) as Row) featuredGrid?.remove(shown);
    // Others may have answered the poll since the list was loaded.
    void this.polls.showResults([shown]);
  }

  /** Loads everything again. */
  protected async refresh(): Promise<void> {
    this.newPostCount.set(0);
    if (!this.isAdmin) void this.utils.syncTranslations();
    await Promise.all(this.grids().map((grid) => grid?.refresh()));
  }

  protected onPull(event: Event): void {
    const refresher = (event as CustomEvent & { target: { complete(): unknown } }).target;
    void this.onPullToRefresh({ refresh: () => this.refresh() }, refresher);
  }

  protected async onNewPostClick(): Promise<void> {
    this.onScrollToTop();
    await this.refresh();
  }

  protected override onNewsItemLoad(posts: Feed[]): void {
    super.onNewsItemLoad(posts);
    this.isFromDevice = this.network.isOffline();
    if (posts.length) this.hasNewsItem.set(true);
  }

  protected async onShowAllFeaturedNews(host?: Element | null): Promise<void> {
    const { isWeb } = this;
    await this.utils.showEntityGrid({
      ...this.featured(),
      title: 'FEEDNEWSUBHEADING1',
      modalContext: this.allFeatured,
      hideSave: true,
      hideIfEmpty: false,
      showSearch: true,
      showFilters: true,
      hideToolbar: false,
      hideRefreshButton: isWeb,
      closeIcon: 'left',
      host,
      itemHandler: (post: Feed) => this.onFeedSelect(post),
      cssClass: 'layout-01',
      extraClass: isWeb ? 'layout-01 full-width fullscreen' : 'full-width',
      enterAnimation: 'slideXEnterExpandAnimation',
      leaveAnimation: 'slideXLeaveExpandAnimation',
    });
  }
}
