/** An open post and its comments: the base of the dialog and of the page of comments. */
import { Directive, type ElementRef, type Signal, afterNextRender, computed, inject, signal, viewChild } from '@angular/core';
import { liveChannelOf } from '@core/services/comments/comments.service';
import { FeedComments } from '@core/services/feeds/feed-comments';
import { type EventPost, FeedsService } from '@core/services/feeds/feeds.service';
import { RealtimeService } from '@core/services/realtime.service';
import { saveFileToDevice } from '@design-system/foundation/documents';
import { type ButtonConfig, buildActionButton, menuEntry } from '@helpers/actions';
import { openTappedPart } from '@design-system/cards/feed/tapped-parts';
import { getFeedMedia } from '@helpers/feed-media';
import { changedValues } from '@helpers/objects';
import type { ZuxIonContent } from '@design-system/widgets/zux-ion-content';
import type { Feed } from '@models/feed.model';
import type { FeedComment } from '@models/feed-comment.model';
import { Conversation } from '@shell/comments/conversation';
import { AppInputBarComponent, type InputBarConfig } from '@shell/comments/input-bar.component';
import { Writing, threadActions } from '@shell/comments/thread';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { ActionToggle } from '@shell/pages/toggle-action';
import { firstValueFrom } from 'rxjs';
import { PostActions } from './post-actions';
import { PostPolls } from './post-polls';

const PAGE = 20;

@Directive()
export abstract class OpenPostPage extends BasePage {
  // Inputs
  readonly feed = signal<EventPost>({});
  readonly focusInputOnOpen = signal(false);

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly postActions = inject(PostActions);
  protected readonly list = viewChild(AppGridComponent);
  protected readonly inputBar = viewChild(AppInputBarComponent);
  protected readonly scrolled = viewChild.required<ElementRef<ZuxIonContent>>('scrolled');
  private readonly comments = inject(FeedComments);
  private readonly feeds = inject(FeedsService);
  private readonly polls = inject(PostPolls);
  private readonly realtime = inject(RealtimeService);
  private readonly toggle = inject(ActionToggle);
  /** Whether the user is deleting the post himself: then he needs no message about it. */
  protected isBeingDeleted = false;

  protected readonly slide = signal(0);
  protected readonly media = computed(() => getFeedMedia(this.feed()).mediaSrc as string[]);

  /** Whether the post is stored. A preview is not. */
  protected readonly isSaved = computed(() => Boolean(this.feed()._id) && this.feed()._id !== 'draft');
  protected readonly allowComments = computed(
    () => this.isSaved() && this.feed().validated !== false && !this.feed().disableComments,
  );

  /** Whether the page has a composer, which shows the text that was kept. */
  protected readonly hasComposer: Signal<boolean> = this.allowComments;

  protected readonly writing = new Writing<FeedComment>({
    cssClass: 'footer',
    actionText: 'ZUVEXAPOST',
    advancedOptions: { allowMention: true, origin: 'feed' },
    secondaryActionSettings: { allowInput: { video: true, camera: true, gallery: true, gif: true, emoji: true } },
  });
  protected readonly conversation = new Conversation<FeedComment>(this.writing, {
    list: () => this.list() as AppGridComponent,
    composer: () => this.inputBar() as AppInputBarComponent,
    save: (comment, parent, edited) => this.save(comment, parent, edited),
    remove: (comment) => this.comments.deleteComment(comment),
    mediaFields: (address) => ({ text: address }),
    onCount: (more, comment) => void this.onCommentCount(more, comment),
  });
  /** Without a network nobody knows whether there are comments. */
  protected readonly invitation = computed(() =>
    this.feed().commentsCount === 0 && !this.conversation.count() ? 'FIRSTCOMMENT' : 'ADDCOMMENT',
  );
  protected readonly inputConfig = computed<InputBarConfig>(() => ({
    ...this.writing.inputConfig(),
    placeholder: this.invitation(),
  }));

  private readonly offered = threadActions<FeedComment>(
    {
      like: (comment) => this.onLikeComment(comment),
      reply: (comment) => this.conversation.onReply(comment),
      showLikes: (comment) => this.utils.showEntityActionPage(comment, 'like', this.translate.get('ZUVEXALIKES')),
      edit: (comment) => this.conversation.onEdit(comment),
      remove: (comment) => this.onDeleteComment(comment),
      isOwn: ({ userRef }) => Boolean(userRef) && userRef === this.session.userId,
      isLikable: ({ isChild }) => !isChild,
      isKeeper: () => this.authentication.hasRoles(['admin', 'clientadmin']),
      translate: (key) => this.translate.get(key),
    },
    this.coreConfig.isWeb(),
  );
  protected readonly commentList = computed<GridSettings>(() => ({
    collectionName: 'feedsComments',
    entityType: 'feedsComments',
    displayType: 'card-list',
    pageSize: PAGE,
    filters: this.comments.getCommentFilters(this.postId()),
    sorts: [{ colId: 'date', sort: 'asc' }],
    ...this.offered,
    mapTransform: this.comments.transform,
    mapTransformAsync: true,
    secondaryActionsDropdown: this.isWeb,
    showSearch: false,
    hideRefreshButton: true,
    hideTags: true,
    disableLoadingAnimation: true,
    animated: false,
    emptyState: 'feed',
    gridExtraOptions: { countsAnswers: true, growsAtEnd: true },
  }));
  private readonly postId = computed(() => this.feed()._id ?? '');

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    this.addSubscription(utils.feedUpsert$, ({ item }) => {
      if (item._id === this.postId()) this.feed.update((post) => ({ ...post, ...item, event: item.event ?? post.event }));
    });
    this.addSubscription(utils.feedValidated$, (released) => {
      if (released._id === this.postId()) this.feed.update((post) => ({ ...post, ...released }));
    });
    this.addSubscription(utils.feedDeleted$, ({ _id }) => _id === this.postId() && void this.leave());
    if (!this.isSaved()) return;
    if (this.hasComposer()) this.conversation.start(`feeds/${this.postId()}`);
    const live = this.realtime.join(liveChannelOf({ entityRef: this.postId(), entityType: 'feeds' }));
    this.addSubscription(live, (message) => void this.onLive(message as { type?: string; id?: string; senderId?: string }));
    // While the connection was lost, others may have commented.
    this.addSubscription(this.realtime.missed$, () => void this.list()?.refresh());
    // The copy on a phone has no likes.
    this.addSubscription(this.network.connectionChange$, (isOffline) => !isOffline && void this.complete());
    void this.complete();
    if (this.focusInputOnOpen()) {
      afterNextRender(() => void this.inputBar()?.focusInputField(false, true), { injector: this.injector });
    }
  }

  /** Loads what is missing: a post that does not come from a list has no likes yet, and one from a list may be old. */
  private async complete(): Promise<void> {
    const given = this.feed() as Feed;
    const isKnown = given.likesCount !== undefined;
    const post = isKnown ? await this.readAnew(given) : await this.feeds.getTransformedFeed(given).catch(() => given);
    if (this.isDestroyed) return;
    if (!post) return this.onGone();
    // Changes that arrived while the post was loading are newer than the loaded post.
    this.feed.update((shown) => ({ ...shown, ...post, ...changedValues(shown, given) }));
    const { _lmt, readsCount = given.readsCount } = post;
    if (_lmt !== given._lmt || readsCount !== given.readsCount) this.postActions.tell(this.feed() as Feed);
    if (post.event?.eventType !== 'private') this.postActions.onView(this.feed() as Feed);
    void this.polls.showResults([this.feed() as Feed]);
  }

  /** The author may have changed or deleted the post since the list was loaded, and others may have read it. */
  private async readAnew(post: Feed): Promise<Feed | null> {
    if (this.network.isOffline()) return post;
    const found = await firstValueFrom(this.broker.getById<Feed>('feeds', post._id)).catch(() => post);
    if (!found || !this.feeds.canAccessReadReceipt(found)) return found;
    // A like that the user has just given may not be stored yet, so only the readers are taken over.
    const { readsCount, readReceipts } = await this.feeds.getTransformedFeed(found).catch(() => post);
    return { ...found, readsCount, readReceipts };
  }

  protected leave(): Promise<unknown> {
    return Promise.resolve(this.modalElement?.dismiss(false));
  }

  private async onLive({ type, id, senderId }: { type?: string; id?: string; senderId?: string }): Promise<void> {
    if (type === 'gone') await this.onGone();
    else if (type === 'update' && id && senderId !== this.session.userId) await this.onSaid(id);
  }

  /** A colleague has commented, or has answered one of the comments. */
  private async onSaid(id: string): Promise<void> {
    const rows = await this.comments.read(id).catch((): FeedComment[] => []);
    const list = this.list();
    const isShown = Boolean(list?.getById(id));
    // A comment further down than the list has been loaded comes with its page.
    if (!list || this.isDestroyed || (!isShown && rows.length !== 1)) return;
    for (const row of rows) this.conversation.place(row);
  }

  /** Says that the post was deleted. Anybody could send this message, so the backend is asked first. */
  private async onGone(): Promise<void> {
    const isThere = await firstValueFrom(this.broker.getById('feeds', this.postId())).catch(() => true);
    if (this.isBeingDeleted || this.isDestroyed || isThere) return;
    await this.dialog.alert('ERROR', 'POSTGONE');
    this.utils.feedDeleted$.emit(this.feed() as Feed);
  }

  /** Downloads the photo that is shown, or all of them. */
  protected readonly downloads = computed<ButtonConfig[]>(() => {
    const media = this.media();
    const save = (addresses: string[]) => async () => {
      await Promise.all(addresses.map((address) => saveFileToDevice(address)));
    };
    return [
      menuEntry('DOWNLOADCURRENITEM', 'download', save([media[this.slide()]])),
      ...(media.length > 1 ? [menuEntry('DOWNLOADALLITEMS', 'download', save(media))] : []),
    ];
  });

  protected readonly postMenu = computed<ButtonConfig[]>(() => {
    const post = this.feed() as Feed;
    if (!this.isSaved()) return [];
    return this.postActions.rowActions
      .filter(({ isVisible }) => !isVisible || isVisible(post))
      .map((action) => ({
        ...buildActionButton(action, post),
        handler: () => {
          this.isBeingDeleted = action.actionType === 'delete';
          return action.handler?.(post);
        },
      }));
  });
  protected readonly moreActions: Signal<ButtonConfig[]> = this.postMenu;

  protected async onShowMore(click: Event): Promise<void> {
    await this.dialog.actionsheet({ buttons: this.moreActions() }, click.currentTarget as Element, click);
  }

  protected openPart(event: Event): void {
    openTappedPart(event, this.feed());
  }

  protected onMentionedUserClicked(person: { id?: string; _id?: string } | null): void {
    const { id, _id = id } = person ?? {};
    if (_id) void this.utils.showUserDetail({ _id });
  }

  private async save(comment: Partial<FeedComment> & { _id: string }, parent?: FeedComment, edited?: FeedComment) {
    const saved = await this.comments.sendComment(this.feed(), comment, parent, edited);
    if (!edited) this.eventTracking.trackNewsFeedEvent('newsfeedPostComment', { ...this.feed() });
    return saved;
  }

  private async latestAfter(more: number, comment: FeedComment, post: Feed): Promise<FeedComment | undefined> {
    if (more > 0) return comment;
    if (comment._id !== post.firstComment?._id) return post.firstComment;
    // Only some comments are loaded, so the backend says which one is the latest now.
    const read = (): Promise<Feed> => this.feeds.getTransformedFeed({ ...post, firstComment: undefined });
    return more ? (await read().catch(() => undefined))?.firstComment : comment;
  }

  /** Tells the lists the new number of comments, and the latest comment. */
  private async onCommentCount(more: number, comment: FeedComment): Promise<void> {
    // With the first comment the list of comments is drawn first.
    const showEnd = () => void this.conversation.showEnd(this.scrolled().nativeElement);
    if (more > 0 && this.conversation.count() === 1) afterNextRender(showEnd, { injector: this.injector });
    else if (more > 0) showEnd();
    const firstComment = await this.latestAfter(more, comment, this.feed() as Feed);
    // Another comment may have been written or deleted meanwhile.
    const post = this.feed() as Feed;
    this.postActions.tell({ ...post, commentsCount: Math.max(0, (post.commentsCount ?? 0) + more), firstComment });
  }

  private async onLikeComment(comment: FeedComment): Promise<void> {
    const show = (item: FeedComment): void => this.list()?.update(item);
    await this.toggle.toggleAction(comment, 'like', { entityName: 'feedsComment', show });
  }

  private async onDeleteComment(comment: FeedComment): Promise<void> {
    if (await this.dialog.confirm({ header: 'CONFIRM', message: 'DELETECOMMENTCONFIRM', cssClass: 'danger' }))
      await this.conversation.remove(comment);
  }
}
