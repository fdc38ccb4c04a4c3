/** The learners of a course, with their progress. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, output, viewChild } from '@angular/core';
import { CourseStatistics } from '@core/services/learning/course-statistics';
import { CoursesService } from '@core/services/learning/courses.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models/form-field';
import type { Plan } from '@models/plan.model';
import { PARTS_OF_PERSON, PERSON_COLUMN } from '@models/shared/person-column';
import type { User } from '@models/user.model';
import type { ChosenRecords } from '@shell/lists/list-choice';
import { type LiveList, LiveListComponent } from '@shell/pages/live-list.component';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * Users can neither sort nor filter by these columns. Width and renderer differ, so the caller
 * gives them in columnDefinition.
 */
const column = (name: string, title: string, columnDefinition: object): FormField => ({
  name,
  title,
  columnDefinition,
  type: FormFieldType.text,
  visible: true,
  sortable: false,
  filterable: false,
  isWorkedOut: true,
});
const PROGRESS = [
  column('courseStatus', 'STATUS', { width: 130, cellRenderer: 'courseStatusRenderer' }),
  column('courseLessons', 'LESSONS', { width: 80 }),
];
/**
 * Joins the columns only if the course is rated; see list.
 */
const OPINION = [
  column('courseRating', 'RATING', { width: 100, cellRenderer: 'starratingRenderer' }),
  column('courseOpinion', 'COMMENT', { width: 220 }),
];

/**
 * The assign button and the actions of the list all follow canAssign, so they appear and vanish
 * together. When learners change, tellChanged clears the choice and informs the parent.
 */
@Component({
  selector: 'app-course-learners',
  imports: [LiveListComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (canAssign() || canRemind()) {
      <div class="toolbar">
        @if (canAssign()) {
          <zux-button color="app-color" (click)="onClickAssignUsers()">
            <zux-icon slot="start" name="assign" size="small" />
            {{ 'ASSIGNUSERS' | translate }}
          </zux-button>
        }
        @if (canRemind() && plan().users?.list?.length) {
          <zux-button fill="outline" (click)="onNotify()">{{ 'NOTIFYLATEUSERS' | translate }}</zux-button>
        }
      </div>
    }
    <app-live-list [list]="list()" />
  `,
  styles: `
    .toolbar {
      display: flex;
      gap: var(--spacing-08);
      margin-bottom: var(--spacing-16);
    }
  `,
})
export class CourseLearnersComponent {
  readonly plan = input.required<Plan>();
  /** Whether the user may assign the course to others. */
  readonly isPublisher = input(false);
  /** Emits when learners were added or removed. */
  readonly changed = output();

  /**
   * Reading this before the view exists throws, so it is used only in answers to user actions.
   */
  private readonly learners = viewChild.required(LiveListComponent);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly courses = inject(CoursesService);
  private readonly statistics = inject(CourseStatistics);
  private readonly can = this.utils.getPermissions();
  private readonly isManager = inject(AuthenticationService).hasRoles(['admin', 'clientadmin']);

  protected readonly canAssign = computed(() => this.isPublisher() || this.can.canAssignCourse);
  /**
   * Wider than canAssign: a clientadmin who is no publisher and has neither permission gets no
   * assign button but may still remind, provided the plan lists at least one user.
   */
  protected readonly canRemind = computed(() => this.isPublisher() || this.isManager || this.can.canSendCourseReminders);
  /**
   * A computed string is compared by value, so a new plan object with the same id does not rebuild
   * the list. Reading plan() directly in list would do so on each new object.
   */
  private readonly planId = computed(() => this.plan()._id);
  /**
   * An absent flag counts as not rated.
   */
  private readonly isRated = computed(() => this.plan().isRatingEnabled === true);

  /**
   * Depends on three signals: the course id, the right to assign and whether the course is rated.
   * A change of one of them makes new settings, with a new statistics transform for that course.
   */
  protected readonly list = computed<LiveList>(() => {
    const planRef = this.planId();
    const canAssign = this.canAssign();
    const columns = this.isRated() ? [...PROGRESS, ...OPINION] : PROGRESS;
    return {
      settings: {
        collectionName: 'user',
        emptyState: 'user',
        emptyStateDescription: 'COURSEWITHOUTLEARNERS',
        showSearch: true,
        // Asks for the courses instead of the ids in the plan: there may be thousands, and an empty list of ids would show all users.
        subQuery: { collectionName: 'courses', where: { planRef }, field: '_id', values: 'ownerRef' },
        displayType: 'card-grid',
        displayTypes: ['card-grid', 'card-list'],
        mainColumnHeader: 'USERS',
        editable: false,
        advancedFiltersFields: [PERSON_COLUMN, ...columns],
        firstFields: [PERSON_COLUMN.name, ...columns.map(({ name }) => name), 'location'],
        hiddenFields: [...PARTS_OF_PERSON, 'role'],
        mapTransform: this.statistics.getCourseUsersStats(planRef),
        mapTransformAsync: true,
        multiple: canAssign,
        keepSelection: canAssign,
        forceSelect: true,
        showGlobalActions: canAssign,
        showFilters: true,
      },
      // Without the right to assign, a row has no actions; the bulk actions below follow the same
      // rule.
      rowActions: () =>
        canAssign
          ? [
              {
                icon: 'delete',
                text: () => this.translate.get('UNASSIGNUSER'),
                forceInMoreMenu: () => true,
                handler: (user: User) => this.unassign([user._id]),
              },
            ]
          : [],
      bulkActions: canAssign
        ? [
            {
              text: 'UNASSIGNUSER',
              icon: 'delete',
              // Gives an empty array once the learners are removed, and null if nothing was
              // chosen, the user declined or the request failed.
              work: async (chosen: ChosenRecords) => ((await this.unassign(await chosen.ids())) ? [] : null),
            },
          ]
        : [],
    };
  });

  protected async onClickAssignUsers(): Promise<void> {
    return this.utils.attempt(async () => {
      // Only a truthy result counts as a change; otherwise the choice in the list stays as it is.
      if (await this.utils.assignCourses([this.plan()])) this.tellChanged();
    });
  }

  protected async onNotify(): Promise<void> {
    await this.utils.remindLateLearners([this.planId()]);
  }

  /** The results of removed learners are kept, in case they get the course again. */
  private async unassign(ids: string[]): Promise<boolean> {
    const message = this.translate.get('UNASSIGNUSERSCONFIRM', { smart_count: ids.length });
    // With no ids the first test ends the method before a dialog opens. This return lies before
    // the try, so declining neither clears the choice nor emits changed.
    if (!ids.length || !(await this.dialog.confirm({ header: 'UNASSIGNUSER', message }))) return false;
    try {
      // firstValueFrom turns the observable into a promise; if it completed without a value, that
      // would reject and end in the catch.
      await this.utils.whileLoading(() => firstValueFrom(this.courses.delete(this.planId(), ids)));
      return true;
    } catch (error) {
      await this.utils.showGenericError(error);
      return false;
    } finally {
      // Runs after a failure as well, so the parent is told even when the request went wrong.
      this.tellChanged();
    }
  }

  private tellChanged(): void {
    this.learners().grid().choose([]);
    this.changed.emit();
  }
}
