/** The page on which head office finds, creates, copies and archives courses. */
import { Component, type OnInit, inject } from '@angular/core';
import { EntityRole, hasPlanPermission } from '@core/services/learning/plan-rights';
import { archiveFilter, notBattleFilter } from '@core/services/learning/plan-filters';
import { PlansService } from '@core/services/learning/plans.service';
import type { EntityAction } from '@helpers/actions';
import type { FilterField, Filters } from '@models';
import { is } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { PagedResult } from '@core/data/broker-options';
import { translateStoredText } from '@helpers/text';
import type { Plan } from '@models/plan.model';
import type { BulkAction } from '@shell/pages/live-list.component';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { type Observable, map } from 'rxjs';
import { LearningUtilsService } from '../learning-utils.service';
import { PlanFlows } from './plan.flows';

const { owner, editor, publisher, viewer } = EntityRole;
/**
 * transform sets lessonsCount on each loaded plan, so that column has a value only after that
 * step.
 */
const COLUMNS = [
  { name: 'lessonsCount', title: 'LESSONS' },
  { name: 'usersCount', title: 'USERS' },
].map((column) => ({
  ...column,
  visible: true,
  sortable: false,
  filterable: false,
  isWorkedOut: true,
  columnDefinition: { width: 150, cellRenderer: 'numberRenderer' },
})) as FormField[];
const HIDDEN_COLUMNS = ['description', 'group', 'color', 'tags'];

type Page = PagedResult<Plan>;

/**
 * Both tabs come from the tab method and differ by the archive flag, which picks the collection,
 * filters and actions. Rights work on two levels: permissions decide whether some actions are
 * offered at all, and may decides for which courses they work.
 */
@Component({
  selector: 'courses-manager-page',
  host: { class: 'page single-column' },
  imports: [LIST_IMPORTS],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class CoursesManagerPageComponent extends TabbedListPage implements OnInit {
  protected readonly title = 'COURSESMANAGER';
  private readonly flows = inject(PlanFlows);
  private readonly plans = inject(PlansService);
  private readonly learningUtils = inject(LearningUtilsService);
  private readonly isManager = this.authentication.hasRoles(['admin', 'clientadmin']);
  protected override readonly create = this.permissions.canCreateCourse
    ? { text: 'NEWCOURSE', handler: () => this.onCreateCourse() }
    : undefined;

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.learningUtils.planUpdated$, () => this.chooseNone());
  }

  /**
   * The tabs read isManager and reminding, so this may run only after the field initialisers;
   * before that both would be undefined.
   */
  protected getLists(): ListTab[] {
    return [this.tab('ZUVEXAALL', 'plans'), this.tab('ARCHIVED', 'plans_archive')];
  }

  private tab(title: string, collectionName: 'plans' | 'plans_archive'): ListTab {
    const isArchive = collectionName === 'plans_archive';
    return {
      title,
      value: title.toLowerCase(),
      list: {
        settings: {
          collectionName,
          filters: this.filtersOf(isArchive),
          sorts: this.utils.getDefaultSorts(),
          editable: false,
          displayType: 'card-grid',
          displayTypes: ['card-grid', 'card-list'],
          emptyState: 'courses',
          multiple: true,
          keepSelection: true,
          showGlobalActions: true,
          showSearch: true,
          showFilters: true,
          searchBarPlaceholder: 'FINDCOURSE',
          advancedFiltersFields: COLUMNS,
          hiddenFields: HIDDEN_COLUMNS,
          mapTransform: this.transform(),
          mapTransformAsync: true,
        },
        rowActions: () => this.rowActions(isArchive),
        bulkActions: this.bulkActions(isArchive),
        // Opens the editor for a single course of the active tab. A choice of several arrives as
        // an array and does nothing, and so does an archived course.
        onSelected: (plan: Plan | Plan[]) => !isArchive && !Array.isArray(plan) && plan._id && this.edit(plan),
      },
    };
  }

  /** Users who are no administrators only see courses that are shared with them. */
  private filtersOf(isArchive: boolean): Filters {
    const common = isArchive ? [notBattleFilter()] : [notBattleFilter(), archiveFilter()];
    if (this.isManager) return [[notBattleFilter(), archiveFilter()]];
    // Makes one group of conditions for each way to have a share in a course. The groups are
    // alternatives, so common has to be repeated in each one. The active tab gets five groups; the
    // archive gets four, since ownerRef is left out there.
    const people = ['_acl.creator', ...(isArchive ? [] : ['ownerRef']), 'publishersRef', 'editorsRef', 'viewersRef'];
    return people.map((field): FilterField[] => [...common, is(field, 'eq', this.session.userId)]);
  }

  /** Shows all courses as unlocked: locks are only for learners. */
  private transform(): (page: Page) => Observable<Page> {
    // Called once for each tab; the function returned below then handles the pages of that tab.
    const count = this.plans.getTransformAsync();
    return (page) =>
      count(page).pipe(
        map((counted) => {
          // Changes the plans in place and passes on the same page. A plan with three entries in
          // missiondescriptionsRef gets 3, one without the field gets 0.
          for (const plan of counted.data)
            Object.assign(plan, { lessonsCount: plan.missiondescriptionsRef?.length ?? 0, forceUnlocked: true });
          return counted;
        }),
      );
  }

  private may(plan: Plan, ...roles: EntityRole[]): boolean {
    return hasPlanPermission(plan, roles, this.session.userId, this.isManager);
  }

  private rowActions(isArchive: boolean): EntityAction<Plan>[] {
    // With null for roles the action is visible on each course; otherwise the user needs a right
    // to that course, which may checks.
    const action = (text: string, icon: string, roles: EntityRole[] | null, handler: (plan: Plan) => unknown) => ({
      icon,
      text: () => this.translate.get(text),
      forceInMoreMenu: () => true,
      isVisible: (plan: Plan) => !roles || this.may(plan, ...roles),
      // The key joins action and course, such as ARCHIVEp1 for a course p1, so the same action on
      // another course has a key of its own.
      handler: (plan: Plan) => this.actOnce(() => handler(plan), text + plan._id),
    });
    const code = action('QRCODE', 'qr-code', null, (plan) =>
      this.utils.showEntityQRCode(plan, 'plan', translateStoredText(plan.title ?? '')),
    );
    if (isArchive) return [code, action('UNARCHIVE', 'unarchive', [owner], (plan) => this.bringBack([plan]))];
    return [
      action('ZUVEXAEDIT', 'pen', [owner, editor, viewer, publisher], (plan) => this.edit(plan)),
      ...(this.permissions.canAssignCourse
        ? [action('ASSIGNUSERS', 'assign', [owner, editor, publisher], (plan) => this.assign([plan]))]
        : []),
      code,
      {
        ...action('POSTABOUT', 'share', null, (plan) => this.utils.postAbout({ plan })),
        // Must stand after the spread, as it replaces the isVisible of action, which with null
        // would show the entry on each course.
        isVisible: ({ isActive }) => isActive === true && this.permissions.canCreateFeed,
      },
      action('DELETE', 'delete', [owner], async (plan) => (await this.flows.deletePlans([plan])) && this.chooseNone()),
      action('ARCHIVE', 'archive', [owner], (plan) => this.putAway([plan])),
      ...(this.permissions.canCreateCourse
        ? [action('DUPLICATE', 'duplicate', [owner, editor], (plan) => this.copy([plan]))]
        : []),
    ];
  }

  private bulkActions(isArchive: boolean): BulkAction[] {
    // Rights are tested when the action runs, not before, because a choice can mix courses with
    // different rights.
    const action = (text: string, icon: string, roles: EntityRole[], work: (plans: Plan[]) => Promise<unknown>): BulkAction => ({
      text,
      icon,
      work: async (chosen) => {
        const plans: Plan[] = await chosen.records(['*']);
        const allowed = plans.filter((plan) => this.may(plan, ...roles));
        // All or nothing: if four of five chosen courses are allowed, the user gets a warning and
        // none is touched.
        if (allowed.length < plans.length) {
          await this.dialog.alert(text, 'NOTALLOWEDFORALLCOURSES', 'warning', 'energized');
          return null;
        }
        return (await work(plans)) ? [] : null;
      },
    });
    if (isArchive) return [action('UNARCHIVE', 'unarchive', [owner], (plans) => this.bringBack(plans))];
    return [
      action('ARCHIVE', 'archive', [owner], (plans) => this.putAway(plans)),
      ...(this.permissions.canCreateCourse
        ? [action('DUPLICATE', 'duplicate', [owner, editor], (plans) => this.copy(plans))]
        : []),
      action('DELETE', 'delete', [owner], (plans) => this.flows.deletePlans(plans)),
      ...(this.permissions.canAssignCourse
        ? [action('ASSIGNUSERS', 'assign', [owner, editor, publisher], (plans) => this.assign(plans))]
        : []),
      ...(this.permissions.canSendCourseReminders ? [this.reminding] : []),
    ];
  }

  /** Reminds each learner in his own language. Only for one course at a time. */
  private readonly reminding: BulkAction = {
    text: 'NOTIFYLATEUSERS',
    icon: 'send',
    // Ends with null in each case, unlike the other bulk actions, which give an empty array on
    // success. Zero courses lead to the same warning as several.
    work: async (chosen) => {
      const plans: Plan[] = await chosen.records(['*']);
      if (plans.length === 1) await this.utils.onNotifyUsers(plans[0]);
      else await this.dialog.alert('NOTIFYLATEUSERS', 'CHOOSEONECOURSE', 'warning', 'energized');
      return null;
    },
  };

  private async assign(plans: Plan[]): Promise<boolean> {
    // The result has three cases. A truthy one clears the choice and counts as done, null counts
    // as not done, and another falsy one counts as done but keeps the choice.
    const created = await this.utils.assignCourses(plans);
    if (created) this.chooseNone();
    return created !== null;
  }

  private putAway(plans: Plan[]): Promise<boolean> {
    // Passes a function, not a promise, so that the work starts inside the try of move.
    return this.move(() => this.flows.archivePlans(plans));
  }

  private bringBack(plans: Plan[]): Promise<boolean> {
    return this.move(() => this.flows.unArchivePlans(plans));
  }

  private async move(work: () => Promise<boolean>): Promise<boolean> {
    try {
      // The await is needed: without it a rejected promise would leave the method past the catch,
      // and the finally would run before the work is done.
      return await work();
    } catch (error) {
      await this.utils.showGenericArchivingError(error);
      return false;
    } finally {
      this.chooseNone();
    }
  }

  private async copy(plans: Plan[]): Promise<boolean> {
    // The order matters: translations are synced after the copies exist, and the choice is cleared
    // last, so an error in either step leaves it in place.
    const isDone = await this.utils.loadOrTell(async () => {
      await this.flows.clonePlans(plans);
      await this.utils.syncTranslations();
      this.chooseNone();
      return true;
    });
    return isDone === true;
  }

  private async onCreateCourse(): Promise<void> {
    await this.actOnce(async () => {
      const saved = await this.flows.showPlanUpsert();
      if (saved) this.edit(saved[1]);
    });
  }

  private edit({ _id: planId }: Plan): void {
    this.utils.goTo$.emit({ path: 'courseeditor', queryParams: { planId } });
  }

  private chooseNone(): void {
    // Does nothing while no list is shown, which can be the case when planUpdated$ emits early.
    this.list()?.grid().choose([]);
  }
}
