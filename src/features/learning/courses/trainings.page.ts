/** The learner's main page: ongoing courses, completed ones, and those that he can choose. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, signal, viewChild, viewChildren } from '@angular/core';
import { CourseStatistics } from '@core/services/learning/course-statistics';
import {
  activeFilter,
  categorySorts,
  discoverableFilter,
  featuredFilter,
  NEWEST_FIRST,
  notBattleFilter,
} from '@core/services/learning/plan-filters';
import type { InAppBadges } from '@core/session/in-app-badges';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { Course } from '@models/course.model';
import type { CourseCategories } from '@models/course-categories.model';
import type { Plan } from '@models/plan.model';
import { hasNotifications } from '@shell/menus/badges';
import { BasePage, type PageTab, type TabChange, type PullEvent } from '@shell/pages/base.page';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { type LiveList, LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { debounceTime, firstValueFrom, merge } from 'rxjs';
import { BattlesPageComponent } from '../battles/battles.page';
import { LearningUtilsService } from '../learning-utils.service';
import { AppLearningRecommendationsGridComponent } from './recommendations.component';
import { courseTitles, offeredPlans, ownCourses } from './course-lists';

/**
 * A tab of this page with the mark for unread news, which `marked` works out from the badges of
 * the session.
 */
interface Tab extends PageTab {
  notif?: boolean;
}

/** Milliseconds to wait for further events: when a user gets a course, several come at once. */
const TOGETHER = 200;

/**
 * Lists are tracked by name, not by object, because `shown` builds some of them anew each time it
 * is computed. The same name keeps the grid that is there, and a different name replaces it.
 */
@Component({
  selector: 'trainings-page',
  host: { class: 'page' },
  imports: [
    AppLearningRecommendationsGridComponent,
    BattlesPageComponent,
    CreateButtonComponent,
    FullscreenButtonComponent,
    LiveListComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" [closeIcon]="closeIcon() || 'left'" (closed)="closeModal()">
      @if (isWeb && !isModal()) {
        <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      }
      {{ 'COURSES' | translate }}
      <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
    </app-page-header>
    @if (selectedTab()?.value === 'battles') {
      <battles-page [showHeader]="false" />
    } @else {
      <zux-ion-content class="page-body">
        @if (!isWeb) {
          <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
        }
        @if (hasRecommendations()) {
          <app-learning-recommendations-grid />
        }
        @for (list of shown(); track list.name) {
          <app-live-list [class]="list.name" [list]="list" />
        }
      </zux-ion-content>
    }
    @if (!isWeb && canDoMore) {
      <app-create-button text="CREATEALLHEADING" (click)="onPlusButtonClicked()" />
    }
  `,
  styles: `
    app-live-list + app-live-list {
      margin-top: var(--spacing-24);
    }
  `,
})
export class TrainingsPageComponent extends BasePage implements OnInit {
  protected readonly isWeb = this.coreConfig.isWeb();
  private readonly statistics = inject(CourseStatistics);
  private readonly learning = inject(LearningUtilsService);
  /**
   * Holds only the lists that are rendered now, so `refresh` reaches the current tab and no other.
   */
  private readonly grids = viewChildren(LiveListComponent);
  private readonly recommendations = viewChild(AppLearningRecommendationsGridComponent);
  /** Recommendations are only shown online, because only the backend has them. */
  protected readonly hasRecommendations = computed(
    () => this.permissions.canViewAiSuggestions && !this.isOffline() && (this.selectedTab()?.value ?? 'ongoing') === 'ongoing',
  );
  /** The category whose courses the desktop shows below the categories. */
  private readonly category = signal<CourseCategories | undefined>(undefined);
  /**
   * Evaluated once, when the page is created. The template uses it for the create button, which
   * the web does not show.
   */
  protected readonly canDoMore =
    this.permissions.canCreateBattles || this.permissions.canInviteNewLearners || this.permissions.canSendCourseReminders;

  /**
   * Turns the selected tab into its lists. "ongoing" and "completed" give one list each;
   * "discover" gives the featured courses and the categories, and on the web a third list that
   * follows the chosen category. Until a tab is selected, "ongoing" is assumed.
   */
  protected readonly shown = computed<(LiveList & { name: string })[]>(() => {
    const tab = this.selectedTab()?.value ?? 'ongoing';
    if (tab !== 'discover') return [this.own(tab)];
    return [this.featured, this.categories, ...(this.isWeb ? [this.offered(this.category()?._id)] : [])];
  });

  /**
   * A field rather than a method, so the same object serves each time `shown` is computed. It
   * reads `isWeb`, `session` and `statistics` while it is initialised, so `isWeb` and `statistics`
   * must stay declared above it.
   */
  private readonly featured = {
    name: 'featured',
    settings: {
      collectionName: 'plans',
      entityType: 'plans',
      displayType: 'card-sticky',
      displayTypeInModal: 'card-course-row',
      direction: 'horizontal',
      heading: 'FEATUREDCOURSE',
      forceHeading: true,
      hideTotal: true,
      showSeeAll: !this.isWeb,
      showSearch: false,
      showSearchInModal: true,
      showFilters: false,
      hideToolbar: true,
      pageSize: 1000,
      filters: [[discoverableFilter(), featuredFilter(), notBattleFilter(), activeFilter()]],
      // Courses that somebody else has assigned to the user are not offered.
      subQuery: {
        collectionName: 'courses',
        field: '_id',
        exclude: true,
        values: 'planRef',
        where: { ownerRef: this.session.userId, creatorRef: { neq: this.session.userId } },
      },
      mapTransform: this.statistics.getPlanTransformAsync(true, false, false, NEWEST_FIRST),
      mapTransformAsync: true,
      hideIfEmpty: true,
    },
    onSelected: (plan: Plan) => this.showPlan(plan),
  };

  private readonly categories = {
    name: 'categories',
    settings: {
      collectionName: 'coursecategories',
      entityType: 'coursecategories',
      displayType: 'card-menu',
      emptyState: 'none',
      heading: 'CATEGORIES',
      forceHeading: true,
      hideHeadingIfEmpty: true,
      hideTotal: true,
      showSeeAll: true,
      showSearch: false,
      showFilters: false,
      hideToolbar: true,
      pageSize: 1000,
      sorts: categorySorts(),
      mapTransform: this.statistics.getCourseCategoryTransformAsync(true),
      mapTransformAsync: true,
      multiple: false,
      disableSingleDeselection: true,
      showGlobalActions: false,
      // An arrow function keeps `this` bound to the page when the list calls it from its header.
      headerClickFn: () => this.onShowAllDiscoverableCourses(),
    },
    onSelected: (category: CourseCategories) => this.onCategorySelect(category),
  };

  /**
   * The tabs are set with a count of 0 first, so the page can appear without waiting for the
   * categories. `countCategories` then adds "discover" if there are some, and runs through
   * `keepRead` for that collection.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    this.setTabs(0);
    this.initSelectedTab();
    this.keepRead(['coursecategories'], () => this.countCategories());
    const { coursesUpdated$, courseRated$ } = this.utils;
    // The wait starts again with each event: with one at 0 ms and another at 120 ms, the lists
    // refresh once, at 320 ms.
    const changes = merge(this.learning.lessonFinish$, coursesUpdated$, courseRated$).pipe(debounceTime(TOGETHER));
    this.addSubscription<unknown>(changes, () => this.refresh());
  }

  protected override onInAppBadgesUpdated(): void {
    // Only the marks are worked out again; titles, values and order of the tabs stay.
    this.tabs.update((tabs) => tabs.map((tab) => this.marked(tab)));
  }

  protected onTab(event: TabChange): void {
    this.onTabSelected(event);
    // Without this, a category chosen earlier would still filter the offered courses when the
    // learner comes back to "discover".
    this.category.set(undefined);
  }

  protected onPull({ target }: PullEvent): void {
    void this.onPullToRefresh({ refresh: () => this.refresh() }, target);
  }

  protected onPlusButtonClicked(): void {
    void this.utils.onUsersActions(true);
  }

  private async countCategories(): Promise<void> {
    const count = await firstValueFrom(this.statistics.getCourseCategoriesCount());
    // Must be checked before `setTabs` changes the list. With `activeTab=discover` in the address,
    // the first count finds the tab unknown and lets the address choose; at later counts it is
    // known, and the learner's own selection is kept.
    const isKnown = this.tabs().some(({ value }) => value === this.getQueryParams()['activeTab']);
    this.setTabs(count);
    // `setTabs` creates new tab objects, so the selected one is looked up again by its value. The
    // result is undefined if that tab has gone, as "discover" does when the count falls to 0.
    const shown = this.tabs().find(({ value }) => value === this.selectedTab()?.value);
    // The address may name a tab that has only been added now.
    if (isKnown) this.selectTab(shown);
    else this.initSelectedTab(shown);
  }

  /**
   * `allSettled` lets the other lists finish when one fails. Recommendations that are not rendered
   * are undefined and are passed over by `?.`.
   */
  private async refresh(): Promise<void> {
    await Promise.allSettled(
      [...this.grids(), this.recommendations()].map((grid) => grid?.refresh()).concat(this.utils.syncTranslations()),
    );
  }

  /**
   * Builds the whole row of tabs from the number of categories. On the web, 0 gives "ongoing" and
   * "completed"; on the phone, 3 categories and the right to create battles give all four. The
   * title key is the value in capitals, such as "ONGOING".
   */
  private setTabs(categories: number): void {
    const hasBattles = !this.isWeb && this.permissions.canCreateBattles;
    const values = ['ongoing', 'completed', ...(categories > 0 ? ['discover'] : []), ...(hasBattles ? ['battles'] : [])];
    this.tabs.set(values.map((value) => this.marked({ title: this.translate.get(value.toUpperCase()), value })));
  }

  private marked(tab: PageTab): Tab {
    // The badges use the singular "battle" for this tab; the other values are the same in both
    // places.
    const part = tab.value === 'battles' ? 'battle' : tab.value;
    return { ...tab, notif: hasNotifications(this.session.inAppBadges as InAppBadges, 'courses', part) };
  }

  private own(tab: string): LiveList & { name: string } {
    const headerFn = (course: Course): string => this.translate.get(courseTitles(course));
    return {
      name: tab,
      settings: ownCourses(this.statistics, this.session.userId ?? '', tab, headerFn),
      onSelected: (course: Course) => this.utils.showCourseDetail({ course }),
    };
  }

  /**
   * The category id is part of the name, so another choice gives another list: "offered" without a
   * category, "offeredc1" for the id "c1". As the template tracks by name, the grid is then
   * created anew.
   */
  private offered(categoryId?: string): LiveList & { name: string } {
    return {
      name: `offered${categoryId ?? ''}`,
      settings: offeredPlans(this.statistics, categoryId),
      onSelected: (plan: Plan) => this.showPlan(plan),
    };
  }

  private async showPlan({ _id }: Plan): Promise<void> {
    await this.utils.showPlan(_id);
  }

  /**
   * On the web the choice only sets `category`, from which `shown` builds the list below; a value
   * without an id clears it. On the phone the category opens in a view of its own, and an empty
   * choice is ignored.
   */
  private async onCategorySelect(category?: CourseCategories): Promise<void> {
    if (this.isWeb) return this.category.set(category?._id ? category : undefined);
    if (category) await this.utils.showCourseCategoryDetail(category);
  }

  private async onShowAllDiscoverableCourses(): Promise<void> {
    if (this.isWeb) return this.goTo('catalog');
    // Null stands for no particular category. The lists refresh after this call has completed, as
    // the learner may have taken a course meanwhile.
    await this.utils.showCourseCategoryDetail(null);
    await this.refresh();
  }
}
