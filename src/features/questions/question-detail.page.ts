/** A question with its answers, or an article of the wiki with its comments, and the field to write one. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  afterNextRender,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { Gone } from '@core/services/comments/replies';
import { QuestionNotices } from '@core/services/question-notices';
import { withMedia } from '@core/services/questions.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { iconsFor } from '@design-system/cards/card-actions';
import type { CardEntry } from '@design-system/cards/card-entry';
import { type QuestionRecord, questionToCardEntry } from '@design-system/cards/entries/question-entry';
import '@design-system/cards/feed/zux-card-feed';
import '@design-system/foundation/components/zux-loader';
import { ChatMessageType } from '@helpers/chat-media';
import { buildActionButton } from '@helpers/actions';
import { escapeMarkup, linkifyUrls } from '@helpers/markup';
import { words } from '@helpers/words';
import { changedValues } from '@helpers/objects';
import { canRead } from '@helpers/read-languages';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/zux-ion-content';
import type { ZuxIonContent } from '@design-system/widgets/zux-ion-content';
import { sendHostRequest } from '@helpers/host-bridge';
import type { Question } from '@models/question.model';
import type { QuestionAnswer } from '@models/question-answer.model';
import { Conversation, type Written } from '@shell/comments/conversation';
import { AppInputBarComponent, type InputBarConfig } from '@shell/comments/input-bar.component';
import { Writing } from '@shell/comments/thread';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { ActionToggle } from '@shell/pages/toggle-action';
import { firstValueFrom } from 'rxjs';
import { answerActions } from './answer-actions';
import { isTranslatable } from './question-utils.service';
import { BaseQuestionPage } from './questions.page';

const PAGE = 10;
/**
 * Both times are in milliseconds: the wait before scrolling to the answers, and how long the
 * scrolling takes.
 */
const BEFORE_SCROLLING = 300;
const SCROLLING = 200;

/**
 * The question signal feeds the card, the texts and the filter of the answers. Methods here do not
 * write to it directly: they hand partial records with an _id to actions.tell, and the signal is
 * merged in the subscription to questionUpsert$.
 */
@Component({
  selector: 'question-detail-page',
  imports: [AppGridComponent, AppInputBarComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './question-detail.page.html',
  styleUrl: '../../shell/comments/conversation.css',
})
export class QuestionDetailPageComponent extends BaseQuestionPage {
  // Inputs
  readonly question = signal<Question>({} as Question);
  readonly hasBookmarkIcon = signal(false);
  readonly focusInputOnOpen = signal(false);
  readonly scrollToAnswerOnOpen = signal(false);

  private readonly grid = viewChild.required<AppGridComponent>('answers');
  private readonly inputBar = viewChild.required(AppInputBarComponent);
  private readonly scrolled = viewChild.required<ElementRef<ZuxIonContent>>('scrolled');
  private readonly section = viewChild.required<ElementRef<HTMLElement>>('section');
  private readonly notices = inject(QuestionNotices);
  private readonly toggle = inject(ActionToggle);
  /**
   * Lets the page scroll to the answers after the first load only, not when rows are loaded again
   * later.
   */
  private firstLoad = true;
  private currentSlideIndex = 0;

  private readonly isWiki = computed(() => this.question().isWiki === true);
  protected readonly writing = new Writing<QuestionAnswer>(
    {
      cssClass: 'footer',
      actionText: 'ZUVEXAPOST',
      advancedOptions: { allowMention: true, origin: 'question' },
      secondaryActionSettings: { allowInput: { video: true, camera: true, gallery: true, gif: true, emoji: true } },
    },
    'EDITANSWER',
  );
  /**
   * Conversation steers writing, replying and removing, while this page says how an answer is
   * stored. The list and the input bar are given as functions, because required view children
   * cannot be read before the view exists.
   */
  protected readonly conversation = new Conversation<QuestionAnswer>(this.writing, {
    list: () => this.grid(),
    composer: () => this.inputBar(),
    save: (answer, parent) => this.save(answer, parent),
    remove: (answer) => this.removeAnswer(answer),
    mediaFields: (address, type) => (type === ChatMessageType.video ? { videoData: address } : { imageData: address }),
    toRow: withMedia,
    onCount: (more) => this.countAnswers(more),
  });
  protected readonly inputConfig = computed<InputBarConfig>(() => {
    const { advancedOptions, ...config } = this.writing.inputConfig();
    const isWiki = this.isWiki();
    const usual = isWiki ? 'ADDCOMMENT' : 'ANSWERQUESTIONPLACEHOLDER';
    // Replaces the text only if the writing has one, so nothing is indicated while a new answer is
    // written.
    const topIndication = advancedOptions?.topIndication && (isWiki ? 'EDITCOMMENT' : 'EDITANSWER');
    return {
      ...config,
      placeholder: this.writing.replyToComment() ? 'REPLY' : usual,
      advancedOptions: { ...advancedOptions, topIndication },
    };
  });

  protected readonly questionEntry = computed<CardEntry>(() => {
    const question = this.question();
    // The result is not used. Reading it here makes the entry depend on it, so the texts are built
    // again when the translations change.
    this.translate.version();
    const { vote, bookmark, verified, topActions } = this.actions;
    const entry = questionToCardEntry(question as QuestionRecord, this.el.nativeElement);
    return {
      ...entry,
      description: question.description ?? undefined,
      translationCallback: this.translationOf(question, entry),
      // The document stands below.
      mediaIcons: [],
      icons: iconsFor([vote, ...(this.hasBookmarkIcon() ? [bookmark] : []), verified], question),
      topActions: iconsFor(topActions, question),
    };
  });

  /** The actions that lists also offer. */
  protected readonly rowActions = computed(() =>
    this.actions.rowActions.filter(({ isVisible }) => !isVisible || isVisible(this.question())),
  );

  /**
   * Built once and shared by each new version of answerList. The functions read the question and
   * the permissions when they are called, so they follow later changes.
   */
  private readonly answersOffer = answerActions(
    {
      vote: (answer) => this.onVote(answer),
      reply: (answer) => this.conversation.onReply(answer),
      edit: (answer) => this.conversation.onEdit(answer),
      remove: (answer) => this.conversation.remove(answer),
      verify: (answer) => this.onVerify(answer),
      showVoters: (answer) => this.actions.showVoters(answer),
      voteCount: (votes) => this.actions.voteCount(votes),
      // Without the first check, an answer without an author would count as own if the session had
      // no user either, since undefined equals undefined.
      isOwn: ({ userRef }) => !!userRef && userRef === this.session.userId,
      isManager: () => this.isAdmin || this.authentication.hasRoles(['quelm_manager', 'quelm_admin']),
      // Comments of a wiki article cannot be marked as right, whatever the user's permissions are.
      mayVerify: () => !this.isWiki() && this.permissions.canVerifyQuestion === true,
      translate: (key) => this.translate.get(key),
    },
    this.coreConfig.isWeb(),
  );

  /**
   * The oldest answers come first, so a new one belongs at the end, which is where countAnswers
   * scrolls to. Any change of the question signal creates these settings anew.
   */
  protected readonly answerList = computed<GridSettings>(() => ({
    collectionName: 'questionsAnswers',
    entityType: 'questionsAnswers',
    displayType: 'card-list',
    pageSize: PAGE,
    filters: this.questions.getQuestionAnswersFilter(this.question()._id),
    sorts: [{ colId: 'date', sort: 'asc' }],
    mapTransform: this.questions.getQuestionAnswerTransformAsync(),
    mapTransformAsync: true,
    ...this.answersOffer,
    heading: this.translate.get(this.isWiki() ? 'COMMENTS' : 'ANSWERS', { smart_count: 2 }),
    forceHeading: true,
    showSearch: false,
    hideRefreshButton: true,
    hideTags: true,
    showTotalOnly: true,
    emptyState: 'questions',
    hideEmptyState: true,
    disableLoadingAnimation: true,
    animated: false,
    secondaryActionsDropdown: this.isWeb,
    extraClass: 'margin',
    gridExtraOptions: { countsAnswers: true, growsAtEnd: true },
  }));

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.utils.questionUpsert$, (changed) => {
      // The flag isNew belongs to the event, not to the question, and is dropped before merging.
      const { isNew: _, ...question } = changed as Question & { isNew?: boolean };
      // Merged instead of replaced, because an event may carry only some fields: an _id with
      // answersCount 3 leaves title and text as they are.
      if (question._id === this.question()._id) this.question.update((before) => ({ ...before, ...question }));
    });
    this.addSubscription(this.utils.questionDeleted$, ({ _id }) => _id === this.question()._id && void this.closeModal());
    // The id is part of the key, so the question has to be set before ngOnInit runs.
    this.conversation.start(`questions/${this.question()._id}`);
    void this.readAnew();
    // Fires for both directions of the change; readAnew returns at once if the network is gone.
    this.addSubscription(this.network.connectionChange$, () => this.readAnew());
    if (this.focusInputOnOpen()) {
      // The input bar exists only after rendering. The injector is passed because ngOnInit runs
      // outside an injection context.
      afterNextRender(() => void this.inputBar().focusInputField(false, true), { injector: this.injector });
    }
  }

  // The question

  /** Null if the question was deleted, undefined if that cannot be found out. */
  private readQuestion(): Promise<Question | null | undefined> {
    // Any failure becomes undefined, so that callers do not mistake a lost connection for a
    // deleted question, which is null.
    return firstValueFrom(this.broker.getById<Question>('questions', this.question()._id)).catch(() => undefined);
  }

  /** The author may have changed or deleted the question since the list was loaded. */
  private async readAnew(): Promise<void> {
    if (this.network.isOffline()) return;
    // Kept as the base for finding out what the user changes while the question is loading.
    const given = this.question();
    const current = await this.readQuestion();
    // If the state is unknown, the page keeps showing what it was given.
    if (this.isDestroyed || current === undefined) return;
    if (current) {
      if (current.isWiki) void this.broker.noteRead('questions', current);
      // The user's actions meanwhile are newer than the loaded question, which has no `document` when that was removed.
      if (current._lmt !== given._lmt)
        this.actions.tell({ document: null, ...current, ...changedValues(this.question(), given) });
      return;
    }
    await this.dialog.alert('ERROR', 'QUESTIONISGONE', 'rejected', 'danger');
    // Comes after the dialog, because the subscription in ngOnInit closes the page on this event.
    this.utils.questionDeleted$.emit({ _id: given._id });
  }

  /** Translates title and text together. */
  private translationOf(question: Question, entry: CardEntry): CardEntry['translationCallback'] {
    const { description, enableTranslation, userLanguage } = question;
    if (!isTranslatable(question)) return undefined;
    // If the text is missing or needs no translation, the callback of the entry is used unchanged.
    if (!description || !enableTranslation || canRead(userLanguage)) return entry.translationCallback;
    return async () => {
      const text = linkifyUrls(escapeMarkup(words(description)), true);
      // Both requests run at the same time, and if one fails, the whole translation fails.
      const [title, translated] = await Promise.all([
        entry.translationCallback?.(),
        sendHostRequest<string>({ type: 'translate-text', params: { text, userLanguage } }),
      ]);
      // A missing part is left out, so no empty lines stand before the text if there is no title.
      return [title, translated].filter(Boolean).join('\n\n');
    };
  }

  protected async onShowMore(event: Event): Promise<void> {
    const buttons = this.rowActions().map((action) => ({
      ...buildActionButton(action, this.question()),
      icon: this.isWeb ? (action.icon as string) : undefined,
      // Replaces the handler from buildActionButton, so that choices pass through onMoreChosen,
      // which also closes the page where needed.
      handler: () => this.onMoreChosen(action.actionType),
    }));
    await this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  /** On the phone the page closes before the form opens. */
  private async onMoreChosen(type: string | undefined): Promise<void> {
    const question = this.question();
    // Closing is handed over as a callback instead of being done first, so it is up to the removal
    // when the page closes.
    if (type === 'delete') return void (await this.actions.remove(question, () => this.closeModal()));
    if (!this.isWeb) await this.closeModal();
    // Any type other than delete and post ends in editing, so a new row action needs a branch of
    // its own.
    await (type === 'post' ? this.utils.postAbout({ question }) : this.actions.edit(question));
  }

  protected onUserClicked(): void {
    const { user } = this.question();
    if (user?._id) void this.utils.showUserDetail({ ...user });
  }

  protected onMentionedUserClicked(detail: unknown): void {
    // The id may come under either name: with only id u1 given, _id takes the value u1.
    const { id, _id = id } = (detail ?? {}) as { id?: string; _id?: string };
    if (_id) void this.utils.showUserDetail({ _id });
  }

  protected onSlideChanges(index: number): void {
    this.currentSlideIndex = index;
  }

  protected async onMediaClicked(event: Event): Promise<void> {
    // Keeps the click from also reaching the elements around the media.
    event.stopPropagation();
    const { mediaSrc = [], mediaType } = this.questionEntry();
    const items = mediaSrc.map((value) => ({ value: value as string, type: mediaType === 'video' ? 'video' : 'photo' }));
    if (items.length) await this.utils.showSlidesMedia({ items, index: this.currentSlideIndex, isReadonly: true });
  }

  // The answers

  protected onDataloaded(rows: readonly QuestionAnswer[]): void {
    // The count includes replies, while answersCount below does not: 5 rows with 2 replies give 5
    // and 3.
    if (rows.length) this.conversation.count.set(rows.length);
    // Others may have answered since the list below was loaded.
    const answersCount = rows.filter(({ parentRef }) => !parentRef).length;
    const { _id, answersCount: known = 0 } = this.question();
    // The number is only ever raised here, because the rows may be just the first page: 10 loaded
    // answers must not lower a known 14.
    if (answersCount > known) this.actions.tell({ _id, answersCount });
    if (this.firstLoad && rows.length && this.scrollToAnswerOnOpen()) setTimeout(() => void this.showAnswers(), BEFORE_SCROLLING);
    // Set even if the first load was empty, so answers that arrive later do not make the page
    // jump.
    this.firstLoad = false;
  }

  private async showAnswers(): Promise<void> {
    const top = this.section().nativeElement.offsetTop;
    const scroll = await this.scrolled().nativeElement.getScrollElement();
    if (top > 0) await scroll?.scrollByPoint?.(0, top, SCROLLING);
  }

  /** If the question was deleted meanwhile, the user is told that, instead of that he may not answer. */
  private async save(answer: Written<QuestionAnswer>, parent?: QuestionAnswer): Promise<QuestionAnswer> {
    try {
      const saved = await this.questions.addAnswer(answer, this.question(), parent);
      // With other words it is marked as right no more.
      if (answer.isVerified && !saved.isVerified) await this.followMarks();
      return saved;
    } catch (error) {
      // Offline, the question is not read at all. Only a clear null counts as deleted; if reading
      // fails, the original error is passed on.
      const isThere = this.network.isOffline() || (await this.readQuestion()) !== null;
      throw isThere ? error : new Gone('QUESTIONISGONE');
    }
  }

  /**
   * Receives the difference, which is negative after a removal. Only an increase scrolls to the
   * end, and the sum is kept from falling below 0, as when 1 is taken from a count of 0.
   */
  private countAnswers(more: number): void {
    // With the first answer the list is drawn first.
    const showEnd = () => void this.conversation.showEnd(this.scrolled().nativeElement);
    if (more > 0) afterNextRender(showEnd, { injector: this.injector });
    const { _id, answersCount = 0 } = this.question();
    this.actions.tell({ _id, answersCount: Math.max(0, answersCount + more) });
  }

  private async onVote(answer: QuestionAnswer): Promise<void> {
    const options = { entityName: 'questionsAnswer', show: (item: QuestionAnswer) => this.grid().update(item) };
    // The author is notified only if the toggle reports success.
    if (await this.toggle.toggleAction(answer, 'like', options)) this.notices.sendLikeNotification(this.question(), answer);
  }

  private async removeAnswer(answer: QuestionAnswer): Promise<void> {
    await this.questions.removeAnswer(answer);
    // Asked after the removal, so that the removed answer is no longer among the marked ones.
    if (answer.isVerified) await this.followMarks();
  }

  /** Without a right answer, the question no longer counts as answered. */
  private async followMarks(): Promise<void> {
    const { _id, isVerified } = this.question();
    if (!isVerified) return;
    // A failed request counts as one remaining mark, so the question keeps its state unless it is
    // certain that no marked answer is left.
    const others = await firstValueFrom(this.questions.getQuestionHasVerifiedAnswer(_id)).catch(() => 1);
    if (!others) this.actions.tell({ _id, isVerified: false });
  }

  private onVerify(answer: QuestionAnswer): Promise<void> {
    // The mark is put on a copy, so the row in the list stays unchanged until the backend has
    // accepted it.
    const mark = { isVerified: !answer.isVerified, verifiedByRef: this.session.userId ?? undefined };
    return this.processQuestionValidation({ ...answer, ...mark });
  }

  /** A question counts as answered as long as one of its answers is marked as right. */
  private async processQuestionValidation(answer: QuestionAnswer): Promise<void> {
    const { _id, isVerified, verifiedByRef } = answer;
    const { _id: questionId } = this.question();
    const ofQuestion = { _id: questionId, isVerified, verifiedByRef };
    try {
      // The answer is stored before the question. If this fails, the question is not touched, and
      // neither the list nor the notification follows, since the catch returns.
      await firstValueFrom(this.broker.patch('questionsAnswers', { _id, isVerified, verifiedByRef }));
      // When the last mark is taken away, the backend notes it with the question: without a network, nobody here knows the other marks.
      if (isVerified) {
        await firstValueFrom(this.broker.patch('questions', ofQuestion));
        this.actions.tell(ofQuestion);
      } else await this.followMarks();
    } catch (error) {
      return this.utils.showGenericError(error);
    }
    // The list takes over the new mark only now that it is stored. Taking a mark away sends no
    // notification.
    this.grid().update(answer);
    if (isVerified) this.notices.sendVerifiedNotification(this.question(), answer);
  }
}
