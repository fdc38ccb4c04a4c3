/** The tiles of a custom page: links to other pages, lists, charts, texts, and widgets of the client. */
import { NgComponentOutlet } from '@angular/common';
import { orWithoutNetwork } from '@core/data/failures';
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  ElementRef,
  type Type,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import { DomSanitizer, type SafeResourceUrl } from '@angular/platform-browser';
import { recordsWritten$ } from '@core/data/written-records';
import { CustomModelsService } from '@core/services/custom-models.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { SafeHtmlPipe } from '@core/ui/safe-html.pipe';
import type { EntityBase } from '@contract/wire';
import type { ScrollDetail } from '@design-system/foundation/components/scroll-detail';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import type { DeviceFrame } from '@helpers/device-frames';
import { deepCopy } from '@helpers/objects';
import { afterDrawing } from '@helpers/load-ahead';
import { safeAddress } from '@helpers/open-link';
import { isForRole } from '@helpers/own-apps';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/zux-ion-content';
import type { ZuxIonContent } from '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-tile';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import type { ChartDefinition } from '@kpis/kpi-type';
import { datasetOf } from '@kpis/types/answers/asked';
import { ModelRegistry } from '@models';
import type { Dashboard } from '@models/dashboard.model';
import type { Tile } from '@models/tile.model';
import { AppUpdateBannerComponent } from '@shell/account/app-update-banner.component';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { lateCode } from '@shell/pages/late-code';
import { PagePart } from '@shell/pages/page-part';
import { FEATURES } from '@shell/utils/feature';
import { mayUse } from '@shell/utils/usable-widgets';
import { firstValueFrom } from 'rxjs';
import { FirstRows } from './first-rows';
import { TileLists } from './tile-lists';
import {
  SEEN,
  type TilePage,
  isList,
  isOfDashboard,
  isPlain,
  isUnknown,
  isWholePage,
  menuEntryOf,
  titleOf,
} from './tile-settings';

/** The names of the widgets that these types of tiles show. */
const WIDGETS: Record<string, string> = { chat: 'ZUVEXACHAT', waitlistgrid: 'VIRTUALQUEUING' };

/** Milliseconds that the tiles further down wait for the rows of the first lists. */
const PATIENCE = 2000;

/** A tile, and what is needed to draw it. */
interface ShownTile {
  tile: Tile;
  isPlain?: boolean;
  photo?: string;
  list?: GridSettings;
  chart?: ChartDefinition;
  address?: SafeResourceUrl;
  widget?: Type<unknown>;
  inputs?: Record<string, unknown>;
  /** Whether a part of the tile is still being loaded. */
  isWaiting?: boolean;
  onSelected?(record: EntityBase): unknown;
}

/** The id of the dataset that a chart counts: it was chosen in the chart's form, or the chart names its collection. */
const countedBy = (definition: ChartDefinition): string | undefined =>
  datasetOf(definition) ?? ModelRegistry.getModelByCollectionName(definition.collectionName)?._id;

interface Refreshable {
  refresh?(force?: boolean): unknown;
}

@Component({
  selector: 'app-tiles',
  imports: [
    AppGridComponent,
    AppKpiComponent,
    AppUpdateBannerComponent,
    CreateButtonComponent,
    NgComponentOutlet,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './tiles.component.html',
  styleUrl: './tiles.component.css',
  host: { '[class.device]': 'isDevice()' },
})
export class AppTilesComponent extends PagePart {
  protected readonly titleOf = titleOf;
  protected readonly hasCharts = lateCode(() => import('@kpis/app-kpi.component'));
  protected readonly hasTexts = lateCode(() => import('@core/ui/safe-html.pipe'));
  readonly tiles = input<readonly Tile[]>([]);
  /** The entries of the user's menu. */
  readonly items = input<readonly TilePage[]>([]);
  /** Pressing a tile chooses it instead of opening its page. */
  readonly isSelectMode = input(false, { transform: booleanAttribute });
  readonly preview = input(false, { transform: booleanAttribute });
  /** Whether the tiles are drawn in the picture of a phone. */
  readonly isDevice = input(false, { transform: booleanAttribute });
  readonly selectedDevice = input<DeviceFrame>();
  /** The id of the tile that the author is changing. */
  readonly chosen = input<string>();
  readonly itemClicked = output<{ tile: Tile; item?: TilePage }>();
  readonly scrolled = output<ScrollDetail>();

  /** Tiles are designed for the phone: on the desktop they are low, four in a row. */
  protected readonly isDesk = computed(() => this.coreConfig.isWeb() && !this.isDevice() && !this.preview());
  protected readonly finalTiles = signal<readonly ShownTile[]>([]);
  /** How many tiles are drawn: first one screen. The rest waits for the rows of its lists, but not long, and follows screen by screen. */
  private readonly drawn = signal(SEEN);
  /** How many lists of the first screen still wait for their rows. */
  private awaited?: number;
  protected readonly drawnTiles = computed(() => this.finalTiles().slice(0, this.drawn()));
  /** Buttons that float over the corner of the page. */
  protected readonly floating = computed(() => this.finalTiles().filter(({ tile }) => tile.type === 'button' && tile.buttonFAB));
  protected readonly isFlex = computed(() => isWholePage(this.finalTiles().map(({ tile }) => tile)));
  private readonly content = viewChild.required<ElementRef<ZuxIonContent>>('content');
  private readonly grids = viewChildren(AppGridComponent);
  private readonly charts = viewChildren<AppKpiComponent>('figures');
  private readonly widgets = viewChildren<NgComponentOutlet<Refreshable>>('outlet');
  private readonly firstRows = inject(FirstRows);
  private readonly lists = inject(TileLists);
  private readonly customModels = inject(CustomModelsService);
  private readonly features = inject(FEATURES);
  private readonly sanitizer = inject(DomSanitizer);

  constructor() {
    super();
    effect(() => {
      const tiles = this.tiles();
      untracked(() => this.initTiles(tiles));
    });
    this.addSubscription(recordsWritten$, (name) => {
      const charts = name === 'custommodelinstances' ? this.charts().filter((chart) => countedBy(chart.definition())) : [];
      for (const chart of charts) void chart.refresh(true);
    });
  }

  /** Resolves when all parts have been refreshed or have failed. */
  async refresh(): Promise<void> {
    const parts: (Refreshable | null | undefined)[] = [...this.grids(), ...this.charts()];
    for (const { componentInstance } of this.widgets()) parts.push(componentInstance);
    await Promise.allSettled(parts.map(async (part) => part?.refresh?.(true)));
  }

  async onMultiplePullToRefresh(refresher: { complete(): unknown }): Promise<void> {
    await this.refresh();
    await refresher.complete();
  }

  async scrollTo(position: number): Promise<void> {
    await (await this.content().nativeElement.getScrollElement())?.scrollToPoint(0, position, 0);
  }

  /** While tiles are chosen, only plain ones can be pressed. */
  protected onTileClick(tile: Tile, isPart = false): void {
    if (isPart && this.isSelectMode()) return;
    this.itemClicked.emit({ tile, item: menuEntryOf(tile, this.items()) });
  }

  /** The row stays selected until its steps have ended. Then it can be selected again. */
  protected async onSelected(shown: ShownTile, row: EntityBase | null, grid: AppGridComponent): Promise<void> {
    if (!row || !shown.onSelected || this.isSelectMode()) return;
    await shown.onSelected(row);
    grid.clearSelection(true);
  }

  protected onRows(): void {
    if (this.awaited && !--this.awaited) afterDrawing(() => this.drawRest());
  }

  protected onCreate(event: Event): void {
    void this.grids()[0]?.onCreate(event);
  }

  /** Draws one more screen of tiles after the other. Afterwards new tiles, such as those of another tab, are drawn at once. */
  private drawRest(): void {
    this.awaited = 0;
    if (this.isDestroyed || this.drawn() === Infinity) return;
    this.drawn.update((count) => (count < this.finalTiles().length ? count + SEEN : Infinity));
    afterDrawing(() => this.drawRest());
  }

  /** Shows each tile as soon as it is ready, without waiting for the slowest. */
  private initTiles(tiles: readonly Tile[]): void {
    // While an author edits the page, only a few tiles change: the others are not prepared again.
    const before = new Map(this.finalTiles().map((part) => [part.tile, part]));
    const shown = this.visible(tiles).map((tile) => before.get(tile) ?? this.attempt(tile));
    this.finalTiles.set(shown);
    if (shown.length && this.awaited === undefined) {
      this.awaited = shown.slice(0, SEEN).filter(({ list }) => list).length;
      if (this.awaited) setTimeout(() => this.drawRest(), PATIENCE);
      else this.drawRest();
    }
    for (const part of shown.filter(({ isWaiting }) => isWaiting)) void this.complete(part);
  }

  /** The author of an app also sees the tiles that are for other roles, and the widgets that he may not use. */
  private visible(tiles: readonly Tile[]): readonly Tile[] {
    const role = this.session.user?.['aclRoleRef'];
    const own = this.utils.getPermissions();
    return this.preview() ? tiles : tiles.filter((tile) => isForRole(tile, role) && mayUse(this.widgetOf(tile) ?? {}, own));
  }

  /** A tile that fails is drawn as a plain one, and the others are not affected. */
  private attempt(tile: Tile): ShownTile {
    try {
      return this.prepare(tile);
    } catch (error) {
      return { tile, ...this.failed(tile, error) };
    }
  }

  private failed({ _id }: Tile, error: unknown): Partial<ShownTile> {
    this.log.error(`The tile ${_id} does not show.`, error);
    return { isPlain: true };
  }

  private prepare(tile: Tile): ShownTile {
    const photo = typeof tile.photo === 'string' ? tile.photo : (tile.photo?._downloadURL ?? undefined);
    if (isPlain(tile)) return { tile, photo, isPlain: true, isWaiting: isOfDashboard(tile) };
    // Works on a copy: lists and charts change their settings, and the tile itself belongs to the session or to the creator.
    const own = deepCopy(tile);
    if (isList(own)) return isUnknown(own) ? { tile, isWaiting: true } : { tile, ...this.prepareList(own) };
    if (own.chartDefinition) return { tile, chart: own.chartDefinition };
    if (own.type === 'url') {
      const source = safeAddress(own.url);
      const isPage = source && /^https?:/.test(source);
      return isPage ? { tile, address: this.sanitizer.bypassSecurityTrustResourceUrl(source) } : { tile };
    }
    return { tile, isWaiting: own.type === 'entity' || this.widgetOf(own) !== undefined };
  }

  private async complete(waiting: ShownTile): Promise<void> {
    const { tile } = waiting;
    const ready = await this.load(tile).catch((error: unknown) => this.failed(tile, error));
    const done = ready ? [{ ...waiting, ...ready, isWaiting: false }] : [];
    this.finalTiles.update((shown) => shown.flatMap((part) => (part === waiting ? done : part)));
  }

  /** Answers nothing for a dashboard that is not there for this user: its tile would lead nowhere. */
  private async load(tile: Tile): Promise<Partial<ShownTile> | undefined> {
    const { type } = tile;
    if (isList(tile)) {
      await this.customModels.whenRegistered();
      if (isUnknown(tile) && tile.customModel) await this.customModels.readDataset(tile.customModel.name);
      return this.prepareList(deepCopy(tile));
    }
    if (type !== 'entity') {
      const definition = this.widgetOf(tile);
      // Lists that begin nearby wait for this.
      const aroundMe = { filters: [[]], position: null };
      return { widget: await definition?.load(), inputs: { aroundMe, ...definition?.inputs?.(this.utils.getPermissions()) } };
    }
    if (!isOfDashboard(tile)) return { isPlain: true };
    const reading = this.broker.getById<Dashboard>('dashboards', tile.entityId).pipe(orWithoutNetwork(undefined));
    const dashboard = await firstValueFrom(reading);
    if (dashboard === null && !tile.flow && !this.preview()) return undefined;
    const chart = !isPlain(tile) && dashboard?.tabs?.[0]?.items?.[0]?.definition;
    return chart ? { chart } : { isPlain: true };
  }

  private widgetOf({ type }: Tile) {
    const name = WIDGETS[type] ?? type;
    return this.features.flatMap(({ homeWidgets = [] }) => homeWidgets).find((known) => known.name === name);
  }

  private prepareList(tile: Tile): Partial<ShownTile> {
    const { list, onSelected } = this.lists.of(tile, this.isDevice());
    return { list: { ...list, askedAhead: this.firstRows.take(tile) }, onSelected };
  }
}
