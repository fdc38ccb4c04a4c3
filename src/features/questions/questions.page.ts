/** Questions of colleagues, articles of the wiki, or the page of an outside service: the page shows one kind at a time. */
import { Directive, inject, signal } from '@angular/core';
import { QuestionsService } from '@core/services/questions.service';
import type { FilterField } from '@models';
import { is } from '@models/filters';
import type { Question } from '@models/question.model';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { QuestionActions } from '@shell/pages/question-actions';
import { QuestionUtilsService } from './question-utils.service';

export type QuestionKind = 'collaboration' | 'wiki' | 'yext';

@Directive()
export abstract class BaseQuestionPage extends BasePage {
  protected readonly questionUtils = inject(QuestionUtilsService);
  protected readonly questions = inject(QuestionsService);
  protected readonly actions = inject(QuestionActions);
  protected readonly isWeb = this.coreConfig.isWeb();
}

/**
 * Everything but wiki gets the opposite filter, so yext yields the one for questions, too. The web
 * page builds its tabs and its group counts from this same condition, which keeps them in step
 * with the list.
 */
export const filterOf = (kind: QuestionKind): FilterField => is('isWiki', kind === 'wiki' ? 'eq' : 'neq', true);

const PAGE = 10;

@Directive({ host: { class: 'page' } })
export abstract class QuestionsPageBase extends BaseQuestionPage {
  protected readonly type = signal<QuestionKind>('collaboration');
  /**
   * Permissions are read once, when the page is created. These fields rely on questionUtils, which
   * the parent class has set by then.
   */
  protected readonly canCreateQuestions = this.questionUtils.canCreateQuestions();
  protected readonly canCreateWiki = this.questionUtils.canCreateWiki();

  /** The kinds that the user may see, in the order of the menu. */
  protected readonly kinds = (
    [
      ['collaboration', 'QUESTIONS', this.permissions.canViewQuestion],
      ['wiki', 'ZUVEXAWIKI', this.permissions.canViewQuestionKnowledgeBase],
      ['yext', 'YEXT', this.permissions.canViewYext],
    ] as const
  ).flatMap(([value, title, isSeen]) => (isSeen ? { value, title } : []));

  override ngOnInit(): void {
    super.ngOnInit();
    // QuestionFlows emits here after a form was saved, with isNew added to the entry. The
    // subscription lets an open page show the change without loading its list again.
    this.addSubscription(
      this.utils.questionUpsert$,
      (question) => void this.onUpsert(question as Question & { isNew?: boolean }),
    );
    this.addSubscription(this.utils.questionDeleted$, (question) => this.grids().forEach((grid) => grid?.remove(question)));
  }

  /**
   * The order matters: a new entry is inserted into the first grid alone, while updates and
   * removals go to each of them. A grid that is not rendered is undefined.
   */
  protected abstract grids(): (AppGridComponent | undefined)[];
  /** Whether the list shows all entries of its kind, so that a new one belongs there. */
  protected abstract showsAll(): boolean;

  /**
   * Common settings for questions and articles; the web page spreads them and overrides some. The
   * empty list offers to create an entry just if the user has the permission for that kind.
   */
  protected listOf(kind: QuestionKind): GridSettings {
    const isWiki = kind === 'wiki';
    const { vote, bookmark, verified } = this.actions;
    return {
      collectionName: 'questions',
      entityType: 'questions',
      displayType: 'card-feed',
      pageSize: PAGE,
      hideTotal: !this.isWeb,
      showSearch: true,
      showFilters: true,
      disableLoadingAnimation: true,
      progressCss: 'danger-light',
      filters: [[filterOf(kind)]],
      sorts: this.sorts,
      animated: false,
      advancedFiltersFields: this.questions.getQuestionsAdvancedFiltersFields(isWiki),
      mapTransform: this.questions.getQuestionTransformAsync(),
      mapTransformAsync: true,
      icons: [vote, bookmark, verified],
      topActions: this.actions.topActions,
      bottomActions: this.actions.bottomActions,
      secondaryActions: this.actions.rowActions,
      emptyState: isWiki ? 'wiki' : 'questions',
      ...(isWiki && this.canCreateWiki && { emptyStateActions: [{ text: 'NEWWIKI', handler: () => this.onCreate() }] }),
      ...(!isWiki && this.canCreateQuestions && { emptyStateButtonText: 'ASKNOW', emptyStateHandler: () => this.onCreate() }),
    };
  }

  protected onQuestionSelect(question: Question | null): void {
    if (question?._id) void this.utils.showQuestionDetail(question, true);
  }

  protected onCreate(): void {
    void (this.type() === 'wiki' ? this.utils.showWikiUpsert() : this.utils.showQuestionUpsert());
  }

  /**
   * Both sides of the comparison say whether something is a question. For a new article on the
   * wiki page they are false and false, so it belongs here; on the page of questions they are
   * false and true, so it does not.
   */
  private async onUpsert({ isNew, ...question }: Question & { isNew?: boolean }): Promise<void> {
    const belongsHere = isNew && this.showsAll() && !question.isWiki === (this.type() !== 'wiki');
    for (const [at, grid] of this.grids().entries()) {
      // Merging into the known row keeps fields that the event lacks, such as counts. An entry
      // that this grid does not hold is left alone unless it is new.
      const known = grid?.getById(question._id) as Question | undefined;
      if (known) grid?.update({ ...known, ...question });
      // Others may have answered since the list was loaded.
      if (known && !isNew && question.title && question.answersCount === undefined) {
        // The first update shows the edit at once; this one replaces the row when the transform is
        // done. It is skipped for events without a title and for those that bring their own
        // answersCount.
        const { data } = await this.questions.getQuestionTransformAsync()({ data: [{ ...known, ...question }] });
        grid?.update(data[0]);
      }
      if (known) continue;
      // Reached just for grids that do not know the entry, so a question that is already listed is
      // not inserted twice.
      if (!at && belongsHere) grid?.insert(question, undefined, false, true);
    }
  }
}
