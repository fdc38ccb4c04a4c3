/** The questions that learners ask about a course, with the answers of colleagues. */
import { Component, type OnDestroy, computed, inject, input, viewChild } from '@angular/core';
import { QuestionsService } from '@core/services/questions.service';
import { is } from '@models/filters';
import type { Plan } from '@models/plan.model';
import type { Question } from '@models/question.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { QuestionActions } from '@shell/pages/question-actions';
import { UtilsService } from '@shell/utils/utils.service';

/**
 * Wraps one grid with the questions of a single plan and keeps it current from the shared question
 * events, so a created, edited or deleted question shows up without reloading the list.
 */
@Component({
  selector: 'app-course-questions',
  imports: [AppGridComponent],
  template: '<app-grid [settings]="list()" (selected)="onQuestionSelect($event)" />',
})
export class CourseQuestionsComponent implements OnDestroy {
  readonly plan = input.required<Plan>();
  /**
   * Required queries throw when read before the view exists, so the grid is read only inside event
   * callbacks, not while fields are initialised.
   */
  private readonly grid = viewChild.required(AppGridComponent);
  private readonly utils = inject(UtilsService);
  private readonly questions = inject(QuestionsService);
  private readonly actions = inject(QuestionActions);

  /**
   * Computed from the plan input, so another plan yields new settings with a filter on its id.
   */
  protected readonly list = computed<GridSettings>(() => ({
    collectionName: 'questions',
    entityType: 'questions',
    displayType: 'card-feed',
    pageSize: 10,
    filters: [[is('planRef', 'eq', this.plan()._id)]],
    sorts: this.utils.getDefaultSorts(),
    hideAdvancedFilters: true,
    advancedFiltersFields: this.questions.getQuestionsAdvancedFiltersFields(true),
    mapTransform: this.questions.getQuestionTransformAsync(),
    mapTransformAsync: true,
    disableLoadingAnimation: true,
    showSearch: true,
    showFilters: true,
    animated: false,
    icons: [this.actions.vote, this.actions.verified],
    topActions: this.actions.topActions,
    bottomActions: this.actions.bottomActions,
    secondaryActions: this.actions.rowActions,
    emptyState: 'questions',
    emptyStateButtonText: 'ASKNOW',
    emptyStateHandler: () => this.create(),
  }));

  /**
   * Subscribes during construction, so the injected fields above must be initialised first. The
   * array exists so that all subscriptions can be ended together.
   */
  private readonly changes = [
    this.utils.questionUpsert$.subscribe((changed) => this.take(changed as Question & { isNew?: boolean })),
    this.utils.questionDeleted$.subscribe((question) => this.grid().remove(question)),
  ];

  /**
   * The event streams belong to a shared service, so callbacks left subscribed would go on
   * reaching for the grid of a destroyed page.
   */
  ngOnDestroy(): void {
    for (const change of this.changes) change.unsubscribe();
  }

  /** The question is visible for the same groups as the course. */
  create(): void {
    const { _id: planRef, group } = this.plan();
    void this.utils.showQuestionUpsert({ planRef, group });
  }

  protected onQuestionSelect(question: Question | null): void {
    // A null selection, or a question without an id, opens nothing.
    if (question?._id) void this.utils.showQuestionDetail(question, false);
  }

  /**
   * Separates isNew from the rest, so this marker of the event never ends up in a grid row.
   */
  private take({ isNew, ...question }: Question & { isNew?: boolean }): void {
    const known = this.grid().getById(question._id) as Question | undefined;
    // Changed fields win and the others survive: a row { a: 1, b: 2 } with the change { b: 3 }
    // becomes { a: 1, b: 3 }. This branch comes first, so a question already listed is not
    // inserted twice, even when marked as new.
    if (known) this.grid().update({ ...known, ...question });
    else if (isNew && question.planRef === this.plan()._id) this.grid().insert(question, undefined, false, true);
  }
}
