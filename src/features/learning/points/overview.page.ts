/** The learner's own progress, and that of his store, on the phone. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, signal } from '@angular/core';
import { isCutOff } from '@core/data/failures';
import { LessonStatistics } from '@core/services/learning/lesson-statistics';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/info/zux-property-card';
import type { CardProperty } from '@design-system/widgets/info/zux-property-card';
import '@design-system/widgets/overlays/zux-location-heading';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import { DashboardService } from '@kpis/dashboard.service';
import { getLocationKpiChartDefinition } from '@kpis/definitions/store-charts';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { Location } from '@models/location.model';
import { BasePage, type PageTab, type TabChange } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';

/**
 * Each value does three jobs: in upper case it is the translation key of its tab, it is the period
 * passed to the statistics, and its digits give the number of days for the store chart. The order
 * is that of the tabs, since a pressed tab is looked up here by its index.
 */
const TIMES = ['last7days', 'last30days', 'last365days'];

/**
 * The tabs for the period are shown at all times, those for store and personal only once there are
 * figures for the store. Until then the personal part, selected at the start, is the whole
 * content.
 */
@Component({
  selector: 'overview-page',
  host: { class: 'page' },
  imports: [AppKpiComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" [closeIcon]="closeIcon() || 'left'" (closed)="closeModal()">
      {{ 'ANALYTICS' | translate }}
      @if (hasStoreStats()) {
        <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTabSelected($event)" />
      }
    </app-page-header>
    <zux-tabs class="times" [tabs]="timeTabs" (tabSelected)="onTimeTabSelected($event)" />
    <zux-ion-content class="page-body">
      @if (hasStoreStats() && selectedTab()?.value === 'store') {
        @if (store(); as heading) {
          <zux-location-heading [location]="heading" />
        }
        <zux-property-card [properties]="storeProperties()" />
        @if (storeChart(); as chart) {
          <h2>{{ chart.title }}</h2>
          <app-kpi [definition]="chart" [noBorder]="true" [hideHeader]="true" [isFullHeight]="true" />
        }
      }
      @if (selectedTab()?.value === 'personal') {
        <zux-property-card [properties]="personalProperties()" />
        <h2>{{ 'COMPLETEDLESSONS' | translate }}</h2>
        <app-kpi [definition]="personalChart()" [noBorder]="true" [hideHeader]="true" [isFullHeight]="true" />
      }
    </zux-ion-content>
  `,
  styles: `
    .times {
      padding-inline: var(--spacing-16);
      background: var(--surface);
    }
    zux-location-heading {
      border-block-end: var(--border-width-01) solid var(--line);
      margin-bottom: var(--spacing-16);
    }
    h2 {
      margin: var(--spacing-24) 0 var(--spacing-08);
      font-size: var(--font-size-18);
      font-weight: var(--font-weight-900);
    }
    app-kpi {
      height: 20rem;
    }
  `,
})
export class OverviewPageComponent extends BasePage implements OnInit {
  /**
   * Must stand before `storeKpi`, which already calls this service while the fields are being
   * initialised.
   */
  private readonly locations = inject(LocationsService);
  private readonly lessons = inject(LessonStatistics);
  private readonly dashboardService = inject(DashboardService);

  protected readonly timeTabs: PageTab[] = TIMES.map((value) => ({ title: this.translate.get(value.toUpperCase()), value }));
  /**
   * Both charts are computed from this signal, so setting it is enough to renew their definitions.
   * The personal figures have to be read again by hand.
   */
  private readonly period = signal('last7days');
  protected readonly store = signal<Location | undefined>(undefined);
  protected readonly personalProperties = signal<CardProperty[]>([]);
  /**
   * Found once, when the page is created. If no KPI outside the category `healthscore` is visible,
   * it is undefined, the store is never read and the store tab never appears.
   */
  private readonly storeKpi = this.locations.visibleKpis().find(({ category }) => category !== 'healthscore');
  protected readonly hasStoreStats = computed(() => Boolean(this.storeKpi && this.store()));
  protected readonly storeProperties = computed(() => {
    const store = this.store();
    return store ? (this.locations.getLocationProperties(store) as CardProperty[]) : [];
  });
  /**
   * Gives a definition once both the store and a KPI are there. `exec` returns an array with one
   * match, which `Number` turns into a number: 'last30days' gives ['30'] and so an amount of 30
   * with the timescale 'day'.
   */
  protected readonly storeChart = computed<ChartDefinition | undefined>(() => {
    const store = this.store();
    if (!store || !this.storeKpi) return undefined;
    const [chart, timescale] = [getLocationKpiChartDefinition(this.storeKpi, [{ _id: store._id }]), this.period()];
    // The period is chosen in the tabs above.
    const dates = { mode: 'dynamic', amount: Number(/\d+/.exec(timescale)), timescale: 'day', notsliding: true };
    // The period becomes part of the id, so that the definitions of two periods differ in it.
    // Other form values of the chart are kept, while its dates and time slider are overridden
    // because they come last.
    return {
      ...chart,
      _id: `${chart._id}-${timescale}`,
      kpiFormValues: { ...chart.kpiFormValues, dates, showTimeSlider: false },
    } as ChartDefinition;
  });
  protected readonly personalChart = computed<ChartDefinition>(() =>
    this.dashboardService.getCompletedLessonsChartDefinition('column', this.period(), this.session.userId, 'COMPLETEDLESSONS'),
  );

  /**
   * Set by `ngOnInit`, so it must not be called earlier. Reads the personal figures again through
   * the same function that `keepRead` has returned.
   */
  private readAgain!: () => Promise<void>;

  override ngOnInit(): void {
    super.ngOnInit();
    this.tabs.set(
      ['store', 'personal'].map((value) => ({ title: this.translate.get(value === 'store' ? 'STORE' : 'ZUVEXAME'), value })),
    );
    // Index 1 is 'personal', which needs no store. Whoever changes the order of the tabs has to
    // change this index as well.
    this.selectTab(this.tabs()[1]);
    this.keepRead(['locations'], () => this.readStore());
    // The returned function is kept for changes of the period. That of the store is not needed,
    // because the store itself does not depend on the period.
    this.readAgain = this.keepRead(['lessons', 'courses'], () => this.readPersonal());
  }

  /**
   * The period has to be set first, since `readPersonal` takes it from the signal when it starts.
   * Index 1 gives 'last30days'; an index outside the list falls back to 'last7days'.
   */
  protected onTimeTabSelected({ detail }: TabChange): void {
    this.period.set(TIMES[detail.nextIndex] ?? 'last7days');
    void this.readAgain();
  }

  /**
   * Does nothing for a user without a store of his own or when there is no KPI to show. An empty
   * answer leaves the store that is already shown.
   */
  private async readStore(): Promise<void> {
    const id = this.session.user?.['locationRef'] as string | undefined;
    if (!id || !this.storeKpi) return;
    const store = await firstValueFrom(this.broker.getById<Location>('locations', id));
    if (store) this.store.set(store);
  }

  private async readPersonal(): Promise<void> {
    const [userId, period] = [this.session.userId ?? '', this.period()];
    const { lessons } = this;
    try {
      // The three numbers are read side by side and shown together. If one request fails, none of
      // them is set.
      const [finished, badges, quizzes] = await Promise.all([
        firstValueFrom(lessons.getUserLessonsNumber(userId, period)),
        firstValueFrom(lessons.getUserBadgesNumber(userId, period)),
        firstValueFrom(lessons.getUserSuccessQuizzNumber(userId, period)),
      ]);
      // Drops a late answer. If the user goes from 7 to 30 days while the first request is
      // running, its numbers must not appear under the new period.
      if (period !== this.period()) return;
      this.personalProperties.set([
        { title: 'COMPLETEDLESSONS', value: finished, icon: 'lesson' },
        { title: 'BADGES', value: badges, icon: 'medal' },
        { title: 'FINISHEDQUIZZES', value: quizzes, icon: 'action-plan' },
      ]);
    } catch (error) {
      // The failure of a former period must neither clear the figures of the present one nor open
      // a dialog.
      if (period !== this.period()) return;
      // The figures of the former period would be wrong.
      this.personalProperties.set([]);
      // A cut connection is passed on to whoever started the read. Other errors end here, with a
      // message to the user.
      if (isCutOff(error)) throw error;
      await this.utils.showGenericError(error);
    }
  }
}
