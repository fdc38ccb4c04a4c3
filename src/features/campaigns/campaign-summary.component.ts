/** The summary of a campaign: its description, its figures, and the chart and the stores behind the chosen figure. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal, viewChild, viewChildren } from '@angular/core';
import type { CampaignStats } from '@contract/campaigns';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { formatNumber } from '@helpers/format';
import { isDeepEqual } from '@helpers/objects';
import '@design-system/figures/zux-widget-tab';
import '@design-system/learning/zux-detail-bar';
import '@design-system/widgets/zux-banner';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import type { ChartDefinition } from '@kpis/kpi-type';
import { ModelRegistry } from '@models';
import { withPrimary } from '@models/form-definition/scorings';
import type { Location } from '@models/location.model';
import type { MissionDescription } from '@models/mission-description.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';
import { type Period, chartedOf, chartsOf } from './campaign-charts';
import type { CampaignFigures } from './campaign-figures';
import { type CampaignKind, kindOf } from './campaign-kind';
import { CampaignLists } from './campaign-lists';
import { type StoreState, missionsOf } from './campaign-places';

/**
 * Both chart maps, in blockCharts and moreCharts, are indexed by this type, so a new block needs
 * an entry in each of them.
 */
type Block = 'completion' | 'compliance' | 'scoring' | 'stores';

interface Tile {
  block: Block;
  header: string;
  help: string;
  /**
   * Stays undefined until the figures have arrived, which is different from a figure of 0.
   */
  value?: number | string;
  isPercentage?: boolean;
}

interface Banner {
  text: string;
  color: string;
  open(): unknown;
}

/** The first figure, by the kind of campaign. */
const FIRST: Record<CampaignKind, [header: string, help: string, count?: keyof CampaignStats]> = {
  poll: ['COMPLETEDPOLLS', 'COMPLETEDPOLLSTOOLTIP', 'finishedMissionsCount'],
  request: ['OPENEDREQUESTS', 'OPENEDREQUESTSTOOLTIP', 'openedRequestsCount'],
  kanban: ['BOARDS', 'OPENEDKANBANSTOOLTIP', 'openedRequestsCount'],
  recurring: ['COVERAGE', 'COVERAGETOOLTIP'],
  other: ['COMPLETIONRATE', 'COMPLETIONRATETOOLTIP'],
};
/**
 * The record covers each state a store can be in, so a new StoreState does not compile until it
 * has a text and a color here.
 */
const STORE_BANNERS: Record<StoreState, [text: string, color: string]> = {
  VISITED: ['COMPLETIONSTOREVISITED', 'app-color'],
  NOTVISITED: ['COMPLETIONSTORENOTVISITED', 'light-orange'],
  VALIDATED: ['COMPLIANCESTOREVALIDATED', 'app-color'],
  REJECTED: ['COMPLIANCESTORENOTVALIDATED', 'danger'],
  TOBEVALIDATED: ['COMPLIANCESTORETOVALIDATE', 'light-orange'],
};
/**
 * Turns a share into a whole percentage: 0.456 becomes 46. An undefined share stays undefined
 * instead of becoming NaN, so callers can still tell "not known" from 0.
 */
const inPercent = (part?: number): number | undefined => (part === undefined ? undefined : Math.round(100 * part));

/**
 * The tile the user picks goes into `chosen`, is checked against the present tiles in `block`, and
 * from there decides the charts and the banners. Everything shown is computed from the inputs and
 * that one signal, so a new campaign, period or set of figures needs no reset by hand. Lists are
 * opened through CampaignLists, beside `host`.
 */
@Component({
  selector: 'app-campaign-summary',
  imports: [AppGridComponent, AppKpiComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './campaign-summary.component.html',
  styleUrl: './campaign-summary.component.css',
})
export class CampaignSummaryComponent {
  readonly campaign = input.required<MissionDescription>();
  readonly figures = input.required<CampaignFigures>();
  readonly period = input<Period>();
  /** The page beside which lists open. */
  readonly host = input<Element | null>();

  protected readonly isWeb = inject(CoreConfigService).isWeb();
  /**
   * What was last picked, even if the present campaign has no such tile. Read `block` to learn
   * what is really open.
   */
  protected readonly chosen = signal<Block>('completion');
  private readonly utils = inject(UtilsService);
  private readonly translate = inject(TranslateService);
  private readonly lists = inject(CampaignLists);
  private readonly cards = viewChildren(AppKpiComponent);
  private readonly grid = viewChild(AppGridComponent);

  protected readonly kind = computed(() => kindOf(this.campaign()));
  /** Changes only with fields that the charts need, so that other changes of the campaign do not draw them again. */
  private readonly charted = computed(() => chartedOf(this.campaign()), { equal: isDeepEqual });
  /**
   * The result of language() is not used: calling it inside the computation makes the charts
   * depend on the language, so their titles are built again when it changes.
   */
  protected readonly definitions = computed(() => {
    // The titles of the charts are in the reader's language.
    this.translate.language();
    return chartsOf(this.charted(), this.period());
  });
  protected readonly isLesson = computed(() => this.campaign().type === 'lesson');
  protected readonly image = computed(() => this.campaign().icon?._downloadURL);

  /**
   * Builds the tiles from the kind and the active score. A poll has at most completion and
   * scoring, a request has no compliance, and a recurring campaign can have all four. Conditions
   * that fail leave `false` in the list, which the last line takes out.
   */
  protected readonly tiles = computed((): Tile[] => {
    const kind = this.kind();
    const stats = this.figures().stats();
    // Only the kinds that show a plain number name a count. Without one, as for `recurring`, the
    // first tile shows the completion rate: 0.5 is shown as 50 percent.
    const [header, help, count] = FIRST[kind];
    const { scoring } = this.campaign();
    const hasStores = kind !== 'poll' && kind !== 'kanban';
    // The first active score decides both whether there is a scoring tile and whether its value is
    // a percentage. Without an active score the scoring block cannot be open.
    const score = withPrimary(scoring).find(({ isActive }) => isActive);
    const tiles: (Tile | false)[] = [
      {
        block: 'completion',
        header,
        help,
        isPercentage: !count,
        value: count ? stats && (stats[count] as number | undefined) : inPercent(stats?.completionRate),
      },
      hasStores &&
        kind !== 'request' && {
          block: 'compliance',
          header: 'COMPLIANCE',
          help: 'COMPLIANCETOOLTIP',
          isPercentage: true,
          // A dash when no mission has been judged yet.
          value: stats && (inPercent(stats.complianceRate) ?? '–'),
        },
      !!score && {
        block: 'scoring',
        header: 'SCORE',
        help: 'SCORETOOLTIP',
        isPercentage: score.isPercentage,
        value: this.figures().score(),
      },
      hasStores && { block: 'stores', header: 'LOCATIONPLURAL', help: 'STORESTOOLTIP', value: stats?.storesCount },
    ];
    return tiles.filter((tile) => tile !== false);
  });

  /** Another campaign may not have the block that was open. */
  protected readonly block = computed(() =>
    this.tiles().some(({ block }) => block === this.chosen()) ? this.chosen() : 'completion',
  );

  /**
   * slice(0, 1) rather than scores[0], so that a campaign without scores gives an empty list and
   * not a list holding undefined.
   */
  protected readonly blockCharts = computed((): ChartDefinition[] => {
    const { completion, compliance, scores } = this.definitions();
    return { completion: [completion], compliance: [compliance], scoring: scores.slice(0, 1), stores: [] }[this.block()];
  });

  /**
   * The charts that follow the main one. With three scores, blockCharts has the first and this has
   * the other two. The map goes with completion, except for polls and boards, which have no stores
   * to place on it.
   */
  protected readonly moreCharts = computed((): ChartDefinition[] => {
    const { map, scores } = this.definitions();
    const hasPlaces = !['poll', 'kanban'].includes(this.kind());
    return { completion: hasPlaces ? [map] : [], compliance: [], scoring: scores.slice(1), stores: [] }[this.block()];
  });

  /**
   * The bare call to version() ties the banners to the loaded translations, as their texts are
   * looked up here and not in the template. The stores block has no banners.
   */
  protected readonly banners = computed((): Banner[] => {
    this.translate.version();
    const kind = this.kind();
    if (this.block() === 'scoring') {
      const of = kind === 'poll' ? 'POLL' : 'MISSION';
      return (['HIGHEST', 'LOWEST'] as const).map((end) => ({
        text: this.translate.get(`${end}SCORING${of}`),
        color: 'light',
        // The campaign, period and host are read when the banner is opened, not when it is built,
        // so the list fits the inputs of that moment.
        open: () => this.lists.showScores(this.campaign(), end === 'HIGHEST', this.period(), this.host()),
      }));
    }
    if (this.block() === 'completion') {
      // These kinds get no banners about visited stores, though a request does have a tile for its
      // stores.
      return ['poll', 'request', 'kanban'].includes(kind) ? [] : this.storeBanners(['VISITED', 'NOTVISITED']);
    }
    if (this.block() !== 'compliance' || kind === 'poll') return [];
    // Validated stores are listed only for recurring campaigns. The others start with the rejected
    // ones.
    return this.storeBanners([...(kind === 'recurring' ? (['VALIDATED'] as const) : []), 'REJECTED', 'TOBEVALIDATED']);
  });

  /**
   * Lists stores by way of missions: the subquery takes the missions of this campaign in this
   * period, and their `locationRef` values are matched with the `_id` of the locations. The
   * settings are computed again when the campaign or the period changes.
   */
  protected readonly stores = computed((): GridSettings => {
    const where = ModelRegistry.exportWhere('missions', missionsOf(this.campaign()._id, [], this.period())) ?? {};
    return {
      collectionName: 'locations',
      displayType: this.isWeb ? 'card-grid' : 'card-list',
      displayTypes: ['card-grid', 'card-map'],
      editable: false,
      showSearch: true,
      showFilters: true,
      hideTags: true,
      gridStateId: 'campaign-stores',
      firstFields: ['title', 'address'],
      sorts: [{ colId: 'title', sort: 'asc' }],
      emptyState: 'location',
      subQuery: { collectionName: 'missions', field: '_id', values: 'locationRef', where },
    };
  });

  /** Reads all figures again. Charts out of sight do it when they come into view. */
  async refresh(): Promise<void> {
    // Only cards and a grid that are rendered now are found. Without a grid the entry is
    // undefined, which Promise.all accepts.
    await Promise.all([...this.cards().map((card) => card.refresh()), this.grid()?.refresh()]);
  }

  protected onStore(store: Location | null): void {
    // A cleared selection arrives as null and opens nothing.
    if (store) void this.lists.showMissions(this.campaign(), store, this.host(), undefined, this.period());
  }

  protected onPreviewed(): void {
    void this.utils.showCampaignPreview(this.campaign());
  }

  /**
   * A state whose count is zero or not yet known gets no banner. `count` is the formatted number
   * for the text, while `smart_count` stays a plain number.
   */
  private storeBanners(states: readonly StoreState[]): Banner[] {
    return states.flatMap((state) => {
      const count = this.figures().stores()[state];
      if (!count) return [];
      const [text, color] = STORE_BANNERS[state];
      return {
        text: this.translate.get(text, { count: formatNumber(count), smart_count: count }),
        color,
        open: () => this.showStores(state),
      };
    });
  }

  private async showStores(state: StoreState): Promise<void> {
    // The ids are asked for on opening, so they can be newer than the banner. If it says 12 stores
    // and 11 ids come back, the figures are read again in the background, while the list opens at
    // once with the 11.
    return this.utils.attempt(async () => {
      const ids = await this.figures().storesIn(state);
      // Others may have answered meanwhile.
      if (ids.length !== this.figures().stores()[state]) void this.figures().read();
      await this.lists.showStores(this.campaign(), state, ids, this.host(), this.period());
    });
  }
}
