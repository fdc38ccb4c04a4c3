/** A selection of posts over the whole screen: those that the user has to read, or those that he has scheduled. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, signal, viewChildren } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { Feed } from '@models/feed.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import type { FeedFilterPageConfig } from './feed-utils.service';
import { BaseFeedPage } from './feeds.page';

/**
 * These values also serve as the keys of the settings and the totals, so they must match the tab
 * values that ngOnInit sets.
 */
type Tab = 'feature' | 'general';

@Component({
  selector: 'app-feeds-filter-page',
  imports: [AppGridComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon() || 'left'" (closed)="closeModal()">
      <span class="title">
        {{ config().title | translate }}
        @if (subheading(); as line) {
          <small>{{ line }}</small>
        }
      </span>
      @if (!hideTabs()) {
        <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTabSelected($event)" />
      }
    </app-page-header>
    @for (tab of shownTabs(); track tab) {
      <zux-ion-content class="page-body" [class.hide-view]="selectedTab()?.value !== tab && !hideTabs()">
        @if (!isWeb) {
          <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
        }
        <app-grid
          #grid
          [class.wide]="!isWeb"
          [settings]="settings()[tab]"
          (selected)="onFeedSelect($event)"
          (dataLoaded)="onNewsItemLoad($event)"
          (totalAvailable)="onFilterPostTotalChange(tab, $event)"
        />
      </zux-ion-content>
    }
  `,
  styles: `
    :host {
      position: relative;
      background: var(--page);
    }
    .title {
      display: grid;
      min-width: 0;
    }
    small {
      color: var(--ink-soft);
      font-size: var(--font-size-12);
      font-weight: var(--font-weight-400);
    }
    .wide {
      --post-edge: var(--spacing-16);
    }
    /* The list of the other tab stays loaded and scrolled as it was. */
    .hide-view {
      position: absolute;
      inset: 0;
      z-index: -1;
      visibility: hidden;
    }
  `,
})
export class AppFeedsFilterPageComponent extends BaseFeedPage implements OnInit {
  // Inputs
  readonly config = signal<FeedFilterPageConfig>({} as FeedFilterPageConfig);
  /**
   * Only the first entry is shown, and only until a list has reported its total.
   */
  readonly subheadings = signal<string[] | undefined>(undefined);
  readonly focusGeneral = signal(false);
  /**
   * Leaves just the 'feature' list, which then stays visible whichever tab is selected.
   */
  readonly hideTabs = signal(false);

  /**
   * Holds one grid or two, depending on the tabs that the template draws.
   */
  private readonly lists = viewChildren<AppGridComponent>('grid');
  /**
   * Kept by tab, so that a new total replaces the old one of the same list and is not added to it.
   */
  private readonly totals = signal<Partial<Record<Tab, number>>>({});
  /** One tab only, if a single list shows all posts. */
  protected readonly shownTabs = computed<Tab[]>(() => (this.hideTabs() ? ['feature'] : ['feature', 'general']));
  /**
   * Totals of 3 for 'feature' and 4 for 'general' give a smart_count of 7. A reported 0 is a total
   * as well, so it too replaces the given subheading.
   */
  protected readonly subheading = computed(() => {
    const counts = Object.values(this.totals());
    if (!counts.length) return this.subheadings()?.[0];
    return this.translate.get('POSTCOUNT', { smart_count: counts.reduce((sum, count) => sum + count, 0) });
  });

  /**
   * The config must be set before this is first read: the initial empty object has no gridConfigs
   * to take apart.
   */
  protected readonly settings = computed<Record<Tab, GridSettings>>(() => {
    const { gridConfigs, onlyUnread } = this.config();
    const { general, featured } = gridConfigs;
    // The order matters: what follows the spread overrides the settings that all lists of posts
    // share. Both tabs take the header function of the featured config, and the query for unread
    // posts is added only if onlyUnread is set.
    const shared: GridSettings = {
      ...this.posts,
      headerFn: featured.config.headerFn as GridSettings['headerFn'],
      hideToolbar: true,
      ...(onlyUnread && { subQuery: this.feeds.getUnreadSubQuery() }),
    };
    // Both entries are built even if the tabs are hidden, so the config needs both filter
    // functions.
    return { feature: { ...shared, filters: featured.filterFn() }, general: { ...shared, filters: general.filterFn() } };
  });

  /**
   * The base class subscribes to changes of posts here, so its call must stay.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    this.tabs.set([
      { title: this.translate.get('FEATURED2'), value: 'feature' },
      { title: this.translate.get('GENERAL'), value: 'general' },
    ]);
    // The tabs must be set before this line, because the initial one is picked from them: index 1
    // with focusGeneral, otherwise index 0.
    this.initSelectedTab(this.tabs()[this.focusGeneral() ? 1 : 0]);
  }

  /**
   * The handlers of the base class go through these grids. The list of the hidden tab is among
   * them, so it follows changes too.
   */
  protected override grids(): (AppGridComponent | undefined)[] {
    return [...this.lists()];
  }

  /**
   * Makes a new object, because a signal does not notify its readers if the same one is set again.
   * The total of the other tab is kept.
   */
  protected onFilterPostTotalChange(tab: Tab, count: number): void {
    this.totals.update((totals) => ({ ...totals, [tab]: count }));
  }

  /**
   * Refreshes the lists of both tabs, not just the visible one, and is done when the slower one
   * is.
   */
  protected onPull(event: Event): void {
    const refresher = (event as CustomEvent & { target: { complete(): unknown } }).target;
    const refresh = () => Promise.all(this.grids().map((grid) => grid?.refresh()));
    void this.onPullToRefresh({ refresh }, refresher);
  }

  /** Updates the posts that the lists show, and adds none. Posts that the user has read leave the list of unread ones. */
  protected override async transformFeedAndUpdate(post: Feed, _updateOnly?: boolean, isGone = false): Promise<void> {
    // In a selection of unread posts, only an explicit true counts as read. A change that lacks
    // isReadByMe leaves the post in the list.
    const hasLeft = isGone || (this.config().onlyUnread && post.isReadByMe === true);
    // Looked up first, so that a post that no list holds costs no request for its likes and
    // comments.
    const holding = this.grids().filter((grid) => grid?.getById(post._id) as unknown);
    if (!holding.length) return;
    const shown = hasLeft ? post : await this.decorated(post);
    for (const grid of holding) {
      if (hasLeft) grid?.remove(shown);
      else grid?.update(shown);
    }
    // Emitted once per post, even if both lists held it, and not at all if none did, because of
    // the return above.
    if (hasLeft) this.feedUtils.feedRefreshCount$.emit(true);
  }
}
