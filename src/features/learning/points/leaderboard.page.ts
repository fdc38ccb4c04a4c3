/** The ranking of learners by points: everybody, or those in the user's country, region or store. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  type OnInit,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { isCutOff } from '@core/data/failures';
import { LessonStatistics, type RemainingPointsLesson } from '@core/services/learning/lesson-statistics';
import { type UserRank, UserRanks } from '@core/services/learning/user-ranks';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { queryShadowSelector } from '@helpers/dom';
import { modalAnimations } from '@helpers/modal-animation';
import '@design-system/widgets/info/zux-podium';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-ion-content';
import type { GridColumn } from '@grid/rows/columns';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage, type TabChange, type PullEvent } from '@shell/pages/base.page';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import { starred } from '../battles/battle-cells';
import { LearningUtilsService } from '../learning-utils.service';

type Ranked = UserRank & { extraClasses?: string };

const SCOPES = ['global', 'country', 'region', 'store'];
const POINTS: GridColumn[] = [{ title: 'POINTS', width: 150, getValue: ({ points }: UserRank) => starred(points) }];
const IN_PODIUM = 3;
/** How opaque the list is at first. It becomes fully opaque as the user scrolls it over the podium. */
const MINIMUM_USER_RANK_OPACITY = 0.65;
const STEP = 0.05;

@Component({
  selector: 'leaderboard-page',
  host: { class: 'page quelm' },
  imports: [AppGridComponent, CreateButtonComponent, FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './leaderboard.page.html',
  styleUrl: './leaderboard.page.css',
})
export class LeaderboardPageComponent extends BasePage implements OnInit {
  protected readonly isWeb = this.coreConfig.isWeb();
  private readonly ranks = inject(UserRanks);
  private readonly lessons = inject(LessonStatistics);
  private readonly learningUtils = inject(LearningUtilsService);
  private readonly grid = viewChild(AppGridComponent);
  private readonly content = viewChild<ElementRef<HTMLElement>>('content');

  protected override readonly isLoading = signal(true);
  protected readonly hasFailed = signal(false);
  protected readonly podiumUsers = signal<Ranked[]>([]);
  protected readonly usersRank = signal<Ranked[]>([]);
  protected readonly availableLessons = signal<RemainingPointsLesson[]>([]);
  protected readonly showLocateUser = signal(false);
  /** The user's own position, while his row in the list is out of sight. */
  protected readonly ownRank = computed(() =>
    this.showLocateUser() && !this.isLoading() ? this.usersRank().find(({ _id }) => _id === this.session.userId) : undefined,
  );
  protected readonly userRankOpacity = signal(MINIMUM_USER_RANK_OPACITY);
  protected readonly canDoMore =
    this.permissions.canCreateBattles || this.permissions.canInviteNewLearners || this.permissions.canSendCourseReminders;
  /** Grows with each request, so that answers to earlier requests can be ignored. */
  private asked = 0;
  private shownScope?: string;
  private looking?: ReturnType<typeof setTimeout>;

  protected readonly settings = computed<GridSettings>(() => ({
    items: this.usersRank(),
    isLocal: true,
    entityType: 'userranks',
    displayType: 'card-list',
    emptyState: 'none',
    hideToolbar: true,
    hideTotal: true,
    ...(this.isWeb && { columns: POINTS, mainColumnHeader: 'USERS' }),
    extraClass: this.isWeb ? 'leaderboard' : 'blurred leaderboard',
  }));

  override ngOnInit(): void {
    super.ngOnInit();
    const scopes = SCOPES.filter((scope) => this.ranks.hasScope(scope));
    this.tabs.set(scopes.map((value) => ({ title: this.translate.get(value.toUpperCase()), value })));
    this.initSelectedTab();
    this.addSubscription(this.learningUtils.lessonFinish$, () => void this.refresh());
    this.addSubscription(this.learningUtils.currentUserUpdated$, () => void this.refresh());
    void this.refresh();
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    if (!this.isOffline() && this.hasFailed()) void this.refresh();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    clearTimeout(this.looking);
  }

  /** Other learners may have won points meanwhile. */
  protected override onBack({ isOld }: Back): void {
    if (isOld) void this.refresh();
  }

  protected onTab(event: TabChange): void {
    this.onTabSelected(event);
    void this.fetchUsersRank();
  }

  protected onPull({ target }: PullEvent): void {
    void this.onPullToRefresh({ refresh: () => this.refresh() }, target);
  }

  private async refresh(): Promise<void> {
    await Promise.all([this.fetchUsersRank(), this.fetchLessons()]);
  }

  private async fetchUsersRank(): Promise<void> {
    const asked = ++this.asked;
    const scope = this.selectedTab()?.value;
    this.isLoading.set(true);
    this.hasFailed.set(false);
    try {
      const ranks = await firstValueFrom(this.ranks.getUsersRank(scope));
      if (asked !== this.asked) return;
      this.podiumUsers.set(ranks.slice(0, IN_PODIUM));
      this.usersRank.set(
        ranks.slice(IN_PODIUM).map((rank) => ({
          ...rank,
          // On the desktop the points have a column of their own.
          extraClasses: `${rank._id === this.session.userId ? 'own' : ''} ${this.isWeb ? 'hide-points' : ''}`,
        })),
      );
      this.shownScope = scope;
    } catch (error) {
      if (asked !== this.asked) return;
      this.hasFailed.set(true);
      // If only the refresh has failed, the former ranking stays.
      if (scope !== this.shownScope) {
        this.podiumUsers.set([]);
        this.usersRank.set([]);
      }
      if (!isCutOff(error)) await this.utils.showGenericError(error);
    } finally {
      if (asked === this.asked) {
        this.isLoading.set(false);
        this.lookSoon();
      }
    }
  }

  private async fetchLessons(): Promise<void> {
    const lessons = this.lessons.getLessonsWithRemainingPoints(this.session.userId ?? '');
    await firstValueFrom(lessons).then(
      (found) => this.availableLessons.set(found),
      (error: unknown) => this.log.error('The lessons with points did not come.', error),
    );
  }

  // The list over the podium

  protected onContentScroll(event: Event): void {
    const { scrollTop = 0 } = (event as CustomEvent<{ scrollTop?: number }>).detail;
    const height = this.content()?.nativeElement.clientHeight ?? 0;
    const opacity = MINIMUM_USER_RANK_OPACITY + (height ? scrollTop / height : 0);
    this.userRankOpacity.set(Math.min(1, Number((Math.round(opacity / STEP) * STEP).toFixed(2))));
    this.lookSoon();
  }

  /** Waits a moment, because rows are drawn shortly after they have come into sight. */
  private lookSoon(): void {
    clearTimeout(this.looking);
    this.looking = setTimeout(() => this.lookForUser(), 200);
  }

  /** Shows the button that leads to the user's own row, if that is out of sight. */
  private lookForUser(): void {
    const area = this.content()?.nativeElement.getBoundingClientRect();
    const isListed = this.usersRank().some(({ _id }) => _id === this.session.userId);
    const own = isListed && area ? queryShadowSelector(this.el.nativeElement, 'zux-card-list.own') : null;
    const row = own?.getBoundingClientRect();
    this.showLocateUser.set(isListed && !(row && area && row.height && row.top < area.bottom && row.bottom > area.top));
  }

  protected async onLocateUser(): Promise<void> {
    const index = this.usersRank().findIndex(({ _id }) => _id === this.session.userId);
    await this.grid()?.gridEl.scrollToIndex(index);
    this.lookSoon();
  }

  // What opens from this page

  protected onSelectRank(rank?: UserRank | null): void {
    if (rank) void this.utils.showUserDetail({ ...rank.user });
  }

  protected async onClickGetMorePoints(): Promise<void> {
    const { GetMorePointsPageComponent: component } = await import('./get-more-points.page');
    await this.dialog.modal({
      component,
      data: { isModal: true, closeIcon: this.isWeb ? 'close' : 'left' },
      ...modalAnimations('X', true),
    });
  }

  protected onPlusButtonClicked(): void {
    void this.utils.onUsersActions(true);
  }
}
