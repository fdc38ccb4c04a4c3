/** The comments on one record, and the place to write another one. Who looks at the same record sees each at once. */
import { Directive, type ElementRef, afterNextRender, computed, inject, input, output, signal, viewChild } from '@angular/core';
import {
  CommentsService,
  type CommentLiveMessage,
  type WrittenComment,
  liveChannelOf,
} from '@core/services/comments/comments.service';
import type { NotifiedType } from '@contract/notifications';
import { ActivityService } from '@core/services/activity.service';
import type { Notice } from '@core/services/push.service';
import { RealtimeService } from '@core/services/realtime.service';
import type { MediaInputDetail, MediaPayload } from '@design-system/chat/composer/composer-settings';
import { markupToText } from '@design-system/foundation/helpers/markup';
import { newObjectId } from '@design-system/foundation/helpers/ids';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import type { ZuxIonContent } from '@design-system/widgets/zux-ion-content';
import type { Comment } from '@models/comment.model';
import { firstValueFrom } from 'rxjs';
import { AppGridComponent } from '../grid/app-grid.component';
import type { GridSettings } from '../grid/grid-inputs';
import { BasePage } from '../pages/base.page';
import { AppInputBarComponent } from './input-bar.component';
import { Writing, inThreads, threadActions } from './thread';

const PAGE = 10;

@Directive()
export abstract class BaseCommentsPage extends BasePage {
  /** The collection of the record, and its id. */
  readonly commentsEntityType = input('');
  readonly commentsEntityRef = input('');
  readonly showHeader = input(false);
  readonly showClose = input(true);
  readonly commentCountUpdates = output<number>();
  readonly commentHasUnread = output<true>();

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly isSending = signal(false);
  private readonly grid = viewChild(AppGridComponent);
  private readonly inputBar = viewChild.required(AppInputBarComponent);
  private readonly content = viewChild<ElementRef<ZuxIonContent>>('content');
  private readonly comments = inject(CommentsService);
  private readonly actions = inject(ActivityService);
  private readonly realtime = inject(RealtimeService);

  /** Of a comment that may have arrived though no answer came: the next try takes its place. */
  private unsureId?: string;

  private readonly rowActions = threadActions<Comment>(
    {
      like: (comment) => this.onLike(comment),
      reply: (comment) => this.onReply(comment),
      showLikes: (comment) => this.utils.showEntityActionPage(comment, 'like', this.translate.get('ZUVEXALIKES')),
      edit: (comment) => this.onEdit(comment),
      remove: (comment) => this.onDelete(comment),
      isOwn: ({ user }) => Boolean(user?._id) && user?._id === this.session.userId,
      translate: (key) => this.translate.get(key),
    },
    this.coreConfig.isWeb(),
  );

  protected readonly commentGridConfig = computed<GridSettings>(() => ({
    ...{
      collectionName: CommentsService.commentsCollectionName,
      filters: this.comments.getCommentsFilters(this.commentsEntityRef()),
    },
    ...{ sorts: [{ colId: 'date', sort: 'asc' }], displayType: 'card-list', pageSize: PAGE, ...this.rowActions },
    ...{ mapTransform: this.comments.getCommentsMapTransfrom(), mapTransformAsync: true, secondaryActionsDropdown: this.isWeb },
    ...{ hideToolbar: true, hideTotal: true, keepSelection: false, multiple: false },
    ...{ emptyState: 'chat', emptyStateDescription: 'FIRSTCOMMENT' },
    gridExtraOptions: { countsAnswers: true, afterLoadAllTransformAsync: async (rows: Comment[]) => inThreads(rows) },
  }));

  protected readonly writing = computed(
    () =>
      new Writing<Comment>({
        ...{ cssClass: 'footer', actionText: 'ZUVEXAPOST', placeholder: 'ADDCOMMENT' },
        advancedOptions: { allowMention: true, origin: this.commentsEntityType() },
        secondaryActionSettings: { allowInput: { video: true, camera: true, gallery: true, gif: true, emoji: true } },
      }),
  );

  /** These come from the page, whatever is written. */
  private get baseComment(): WrittenComment {
    return {
      ...{ entityType: this.commentsEntityType(), entityRef: this.commentsEntityRef() },
      ...{ userRef: this.session.userId ?? undefined, group: this.session.getCreationGroups() },
    };
  }

  override ngOnInit(): void {
    super.ngOnInit();
    const [entityRef, entityType] = [this.commentsEntityRef(), this.commentsEntityType()];
    if (!entityRef) return;
    if (!this.network.isOffline()) {
      this.comments.getEntityCommentUnreads(entityRef, entityType).subscribe({
        next: ([first]) => first?.count > 0 && this.commentHasUnread.emit(true),
        error: (error: unknown) => this.log.error('Whether there are new comments is not known.', error),
      });
    }
    const live = this.realtime.join(liveChannelOf({ entityRef, entityType }));
    this.addSubscription(live, (message) => void this.onLiveMessage(message as CommentLiveMessage));
    // What others wrote meanwhile joins what was kept here.
    this.addSubscription(this.realtime.missed$, () => void this.grid()?.refresh());
    this.addSubscription(this.utils.databaseUploaded$, () => void this.grid()?.refresh());
  }

  // What comes

  private async onLiveMessage({ type, id, senderId }: CommentLiveMessage): Promise<void> {
    if (type !== 'update' || !id || senderId === this.session.userId) return;
    const comment = await firstValueFrom(this.comments.getCommentById(id)).catch(() => null);
    if (!comment || this.isDestroyed) return;
    const known = this.grid()?.getById(id) as Comment | undefined;
    this.place({ ...comment, likesCount: known?.likesCount, isLikedByMe: known?.isLikedByMe });
  }

  /** In its own place, behind the answers to its comment, or at the end. */
  private place(comment: Comment): void {
    const grid = this.grid();
    const parent = comment.parentRef && (grid?.getById(comment.parentRef) as Comment | undefined);
    if (!grid) return;
    if (parent && !grid.getById(comment._id)) grid.insertAfter(comment, parent, true);
    else grid.insert(comment, undefined, !grid.getById(comment._id));
  }

  // What is said

  protected async onSendText(text: string): Promise<void> {
    if (!text) return;
    const writing = this.writing();
    const edited = writing.editComment();
    const isSent = await this.send({ ...(edited ?? this.answering()), text, mentions: writing.mentions }, edited);
    if (!isSent) await this.inputBar().updateValueAndFocus(markupToText(text));
  }

  /** Without a network the file waits with its comment. */
  protected async onHandleMediaInput({ payload, options }: MediaInputDetail): Promise<void> {
    if (!payload) return;
    const isSent = !options.requireUpload || this.network.isOffline();
    const media = isSent ? payload : await this.upload(payload);
    if (!media) return;
    const mediaSrc = [media].flat().map(addressOf) as string[];
    await this.send({ ...this.answering(), mediaSrc, mentions: this.writing().mentions });
  }

  private async upload(payload: MediaPayload | MediaPayload[]): Promise<string | undefined> {
    this.isSending.set(true);
    try {
      return (await this.utils.onProcessMediaData(payload)).url;
    } catch (error) {
      await this.utils.showGenericError(error);
      return undefined;
    } finally {
      this.isSending.set(false);
    }
  }

  private answering(): Partial<Comment> {
    const parent = this.writing().replyToComment();
    this.unsureId ??= newObjectId();
    return { _id: this.unsureId, ...(parent && { parentRef: parent._id }) };
  }

  private async send(written: Partial<Comment>, edited?: Comment): Promise<boolean> {
    const writing = this.writing();
    const answered = edited ? undefined : writing.replyToComment()?.userRef;
    this.isSending.set(true);
    try {
      const saved = await this.comments.sendComment({ ...written, ...this.baseComment }, answered, edited?.mentions);
      if (!edited) this.unsureId = undefined;
      writing.reset();
      writing.mentions = [];
      this.afterSend(saved, !edited);
      return true;
    } catch (error) {
      await this.utils.showGenericError(error);
      return false;
    } finally {
      this.isSending.set(false);
    }
  }

  private afterSend(saved: Comment, isNew: boolean): void {
    if (!this.network.isOffline()) this.comments.announce(saved);
    this.place({ ...saved, user: this.session.user as Comment['user'] });
    if (isNew && !saved.parentRef) void this.showEnd();
  }

  private async showEnd(): Promise<void> {
    const scroll = await this.content()?.nativeElement.getScrollElement();
    await scroll?.scrollToBottom?.();
  }

  // What is done with a comment

  private async onLike(comment: Comment): Promise<void> {
    const isLiked = comment.isLikedByMe === true;
    const action = {
      ...{ actionType: isLiked ? 'unlike' : 'like', entityRef: comment._id, entityName: CommentsService.commentsCollectionName },
      notifierId: comment.userRef ?? comment.user?._id,
      notificationData: isLiked ? null : this.noticeOfLike(comment),
    };
    try {
      const likesCount = await firstValueFrom(this.actions.performEntityAction(action));
      this.grid()?.update({ ...comment, likesCount, isLikedByMe: !isLiked });
    } catch (error) {
      await this.utils.showGenericError(error);
    }
  }

  private noticeOfLike(comment: Comment): Notice {
    const { user } = this.session;
    const content = comment.mediaSrc?.length ? this.translate.get('WITHMEDIA') : markupToText(comment.text);
    const customMessage = `${userDisplayName(user)} ${this.translate.get('LIKEDYOURFEEDCOMMENT')} ${content}`;
    return {
      ...{ title: this.translate.get('COMMENTS', { smart_count: 2 }), body: customMessage, excludeSenderFromRecipients: true },
      data: {
        ...{
          entityId: this.commentsEntityRef(),
          entityType: this.commentsEntityType() as NotifiedType,
          entityCommentId: comment._id,
        },
        ...{ customMessage, sender_photo: user?.['imageData'] ?? null },
      },
    };
  }

  private onReply(comment: Comment): void {
    this.writing().reply(comment);
    void this.inputBar().focusInputField(false, true);
  }

  private onEdit(comment: Comment): void {
    const text = this.writing().edit(comment);
    this.grid()?.closeItemsSliding();
    // The composer knows by then who is named in it.
    afterNextRender(() => void this.inputBar().updateValueAndFocus(text), { injector: this.injector });
  }

  protected onResetInputState(): void {
    const wasEdited = Boolean(this.writing().editComment());
    this.writing().reset();
    if (wasEdited) void this.inputBar().updateValueAndFocus('');
  }

  private async onDelete(comment: Comment): Promise<void> {
    if (!(await this.dialog.confirm({ header: 'CONFIRM', message: 'DELETECOMMENTCONFIRM' }))) return;
    try {
      await firstValueFrom(this.comments.deleteComment(comment));
    } catch (error) {
      return this.utils.showGenericError(error);
    }
    this.grid()?.remove(comment, true);
  }
}

/** Of a stored file. */
const addressOf = (medium: MediaPayload): MediaPayload =>
  typeof medium === 'object' && '_downloadURL' in medium ? (medium['_downloadURL'] as string) : medium;
