/** The comments on one record, with the composer for a new one. Everybody who looks at the same record sees new comments at once. */
import { Directive, type ElementRef, afterNextRender, computed, inject, input, output, viewChild } from '@angular/core';
import { CommentsService, type WrittenComment, liveChannelOf } from '@core/services/comments/comments.service';
import type { NotifiedType } from '@contract/notifications';
import type { CommentLiveMessage } from '@contract/realtime';
import type { Notice } from '@core/services/push.service';
import { RealtimeService } from '@core/services/realtime.service';
import { userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import type { ZuxIonContent } from '@design-system/widgets/zux-ion-content';
import type { Comment } from '@models/comment.model';
import { firstValueFrom } from 'rxjs';
import { AppGridComponent } from '../lists/app-grid.component';
import type { GridSettings } from '../lists/grid-inputs';
import { BasePage } from '../pages/base.page';
import { ActionToggle } from '../pages/toggle-action';
import { Conversation } from './conversation';
import { AppInputBarComponent, type InputBarConfig } from './input-bar.component';
import { Writing, inThreads, threadActions } from './thread';

/** Mostly all: a new comment stands at the end, where its author looks for it. */
const PAGE = 100;

@Directive()
export abstract class BaseCommentsPage extends BasePage {
  /** The collection of the record, and its id. */
  readonly commentsEntityType = input('');
  readonly commentsEntityRef = input('');
  readonly showHeader = input(false);
  readonly showClose = input(true);
  /** The comment that a link or notification has named. The list opens where it stands. */
  readonly namedComment = input<string>();
  readonly commentCountUpdates = output<number>();
  readonly commentHasUnread = output<true>();

  protected readonly isWeb = this.coreConfig.isWeb();
  /**
   * A required query throws when it is read before the view exists or when the template lacks the
   * element, so a subclass's template has to contain both the grid and the input bar.
   */
  private readonly grid = viewChild.required(AppGridComponent);
  private readonly inputBar = viewChild.required(AppInputBarComponent);
  private readonly content = viewChild<ElementRef<ZuxIonContent>>('content');
  private readonly comments = inject(CommentsService);
  private readonly toggle = inject(ActionToggle);
  private readonly realtime = inject(RealtimeService);

  private readonly rowActions = threadActions<Comment>(
    {
      like: (comment) => this.onLike(comment),
      reply: (comment) => this.conversation.onReply(comment),
      showLikes: (comment) => this.utils.showEntityActionPage(comment, 'like', this.translate.get('ZUVEXALIKES')),
      edit: (comment) => this.conversation.onEdit(comment),
      remove: (comment) => this.onDelete(comment),
      // Without the Boolean check, a comment with no user and a session with no user id would
      // compare undefined with undefined and count as the user's own.
      isOwn: ({ user }) => Boolean(user?._id) && user?._id === this.session.userId,
      translate: (key) => this.translate.get(key),
    },
    this.coreConfig.isWeb(),
  );

  /**
   * Recomputed when commentsEntityRef changes, since the filters read it. Dates ascend, so the
   * newest comment is last, which agrees with Conversation.place inserting new comments at the
   * end.
   */
  protected readonly commentGridConfig = computed<GridSettings>(() => ({
    collectionName: CommentsService.commentsCollectionName,
    filters: this.comments.getCommentsFilters(this.commentsEntityRef()),
    sorts: [{ colId: 'date', sort: 'asc' }],
    displayType: 'card-list',
    pageSize: PAGE,
    ...this.rowActions,
    mapTransform: this.comments.getCommentsMapTransfrom(),
    mapTransformAsync: true,
    secondaryActionsDropdown: this.isWeb,
    hideToolbar: true,
    hideTotal: true,
    emptyState: 'chat',
    emptyStateDescription: 'FIRSTCOMMENT',
    gridExtraOptions: {
      countsAnswers: true,
      growsAtEnd: true,
      afterLoadAllTransformAsync: async (rows: Comment[]) => inThreads(rows),
    },
  }));

  protected readonly writing = new Writing<Comment>({
    cssClass: 'footer',
    actionText: 'ZUVEXAPOST',
    placeholder: 'ADDCOMMENT',
    advancedOptions: { allowMention: true },
    secondaryActionSettings: { allowInput: { video: true, camera: true, gallery: true, gif: true, emoji: true } },
  });
  protected readonly inputConfig = computed<InputBarConfig>(() => {
    // Taken apart so that origin joins the advanced options already set by writing and doesn't
    // replace them.
    const { advancedOptions, ...config } = this.writing.inputConfig();
    return { ...config, advancedOptions: { ...advancedOptions, origin: this.commentsEntityType() } };
  });
  /**
   * Has to be declared after writing, which is passed in at once: field initializers run from top
   * to bottom.
   */
  protected readonly conversation = new Conversation<Comment>(this.writing, {
    // Passed as functions, because the grid and the input bar don't exist yet while this field is
    // initialized.
    list: () => this.grid(),
    composer: () => this.inputBar(),
    save: (comment, parent) => this.save(comment, parent),
    remove: (comment) => firstValueFrom(this.comments.deleteComment(comment)),
    mediaFields: (address) => ({ mediaSrc: [address] }),
    waits: true,
    // Scrolls only when more is 1, for a comment that was added. A changed one gives 0 and a
    // removed one -1, while replies and comments from live messages don't get here, so the
    // reader's place in the list is kept.
    onCount: (more) => more > 0 && void this.conversation.showEnd(this.content()?.nativeElement),
  });

  /** Members that every new comment gets from this page. */
  private get baseComment(): WrittenComment {
    return {
      entityType: this.commentsEntityType(),
      entityRef: this.commentsEntityRef(),
      userRef: this.session.userId ?? undefined,
      group: this.session.getCreationGroups(),
    };
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // Read once: the kept text, the unread request and the live channel all stay with this record
    // for the life of the page.
    const [entityRef, entityType] = [this.commentsEntityRef(), this.commentsEntityType()];
    if (!entityRef) return;
    // Type and id together name the record, as in "missions/one", so ids of different collections
    // can't be confused.
    this.conversation.start(`${entityType}/${entityRef}`);
    if (!this.network.isOffline()) {
      this.comments.getEntityCommentUnreads(entityRef, entityType).subscribe({
        // With an empty answer first is undefined, and undefined > 0 is false, so nothing is
        // emitted.
        next: ([first]) => first?.count > 0 && this.commentHasUnread.emit(true),
        error: (error: unknown) => this.log.error('Whether there are new comments is not known.', error),
      });
    }
    // Outside the network check, so a page that was opened offline joins the channel too.
    const live = this.realtime.join(liveChannelOf({ entityRef, entityType }));
    this.addSubscription(live, (message) => void this.onLiveMessage(message as CommentLiveMessage));
    // After a lost connection the list also has to show what others have written meanwhile.
    this.addSubscription(this.realtime.missed$, () => void this.grid().refresh());
    this.addSubscription(this.utils.databaseUploaded$, () => void this.grid().refresh());
  }

  override ngOnDestroy(): void {
    // In a dialog of its own, nobody else notes that the comments were read.
    if (this.showHeader() && this.session.userId)
      this.onUpdateCommentsLastRead(this.commentsEntityType(), this.commentsEntityRef());
    super.ngOnDestroy();
  }

  // Comments of others

  private async onLiveMessage({ type, id, senderId }: CommentLiveMessage): Promise<void> {
    // What this user sends is put into the list by Conversation once it is saved, so messages
    // about it are skipped.
    if (type !== 'update' || !id || senderId === this.session.userId) return;
    // The message names the comment only by its id, so it is fetched. A failed request becomes
    // null and the message is dropped without telling the user.
    const comment = await firstValueFrom(this.comments.getCommentById(id)).catch(() => null);
    // The page may have closed while the request was running.
    if (!comment || this.isDestroyed) return;
    const known = this.grid().getById(id) as Comment | undefined;
    // The likes come from the row already in the list and override those of the fetched comment;
    // for a comment that isn't listed yet, both are undefined.
    this.conversation.place({ ...comment, likesCount: known?.likesCount, isLikedByMe: known?.isLikedByMe });
  }

  private async save(written: Partial<Comment>, parent?: Comment): Promise<Comment> {
    // The base members come last, so record, author and group are those of this page whatever was
    // written. A reply to the comment "a1" gets the parentRef "a1". An edited comment passes
    // through here too, with the _id it already had.
    const comment = { ...written, ...(parent && { parentRef: parent._id }), ...this.baseComment };
    return this.comments.sendComment(comment);
  }

  protected onLoaded(comments: Comment[]): void {
    // Once the named comment has been shown, -1 keeps later loads from scrolling again. If it
    // isn't among the rows, findIndex gives -1 as well, but the flag stays false and the next load
    // tries again. Index 0 is a valid find, hence the test for less than 0.
    const at = this.isNamedShown ? -1 : comments.findIndex(({ _id }) => _id === this.namedComment());
    if (at < 0) return;
    this.isNamedShown = true;
    // The rows have only just arrived, so scrolling waits for the next render. The injector is
    // passed because this runs outside an injection context.
    afterNextRender(() => void this.showAt(at), { injector: this.injector });
  }
  private isNamedShown = false;

  private async showAt(index: number): Promise<void> {
    await this.grid().untilDrawn();
    await this.grid().gridEl.scrollToIndex(index);
  }

  // Actions on a comment

  private async onLike(comment: Comment): Promise<void> {
    await this.toggle.toggleAction(comment, 'like', {
      entityName: CommentsService.commentsCollectionName,
      show: (item) => this.grid().update(item),
      notifierId: comment.userRef ?? comment.user?._id,
      notificationData: this.noticeOfLike(comment),
    });
  }

  private noticeOfLike(comment: Comment): Notice {
    const { user } = this.session;
    // A comment with media is described by a fixed text, even when it has words as well. Otherwise
    // its own words are quoted: when Ann likes "Hello", the message is "Ann", the translated
    // phrase and "Hello".
    const content = comment.mediaSrc?.length ? this.translate.get('WITHMEDIA') : words(comment.text);
    const customMessage = `${userDisplayName(user)} ${this.translate.get('LIKEDYOURFEEDCOMMENT')} ${content}`;
    return {
      title: this.translate.get('COMMENTS', { smart_count: 2 }) as string,
      body: customMessage,
      excludeSenderFromRecipients: true,
      data: {
        entityId: this.commentsEntityRef(),
        entityType: this.commentsEntityType() as NotifiedType,
        entityCommentId: comment._id,
        customMessage,
        sender_photo: user?.['imageData'] ?? null,
      },
    };
  }

  /**
   * Nothing happens unless the user confirms. A failed removal is caught and shown by
   * Conversation.remove, so it needs no handling here.
   */
  private async onDelete(comment: Comment): Promise<void> {
    if (await this.dialog.confirm({ header: 'CONFIRM', message: 'DELETECOMMENTCONFIRM', cssClass: 'danger' }))
      await this.conversation.remove(comment);
  }
}
