/**
 * One chart as a card, for any page of the client. It reads its figures when it comes into view, and a press on a point
 * opens the records behind it.
 */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  ElementRef,
  type OnDestroy,
  type OutputEmitterRef,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { loadChartLibrary } from '@design-system/charts/zux-chart';
import type { ButtonConfig } from '@helpers/actions';
import { type DateFilter, type DateRangeValue, dateRangeFilterFromValue, dateRangeToFilter } from '@helpers/date-filters';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import '@design-system/foundation/fields/zux-form-toggle';
import { formatDate, subtractFromDate } from '@helpers/dates';
import '@design-system/widgets/overlays/zux-context-menu';
import '@design-system/widgets/tabs/zux-tabs';
import '@forms/filters/zux-form-filter-date';
import { whenOutdated } from '@shell/pages/page-part';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { type CardTab, levelOf, levelsOf, mayHaveOwnPeriod, periodOf, prepareCard, timeTabsOf } from './card-controls';
import { ChartService, type KpiConfig, type PhotosConfig, latestOnly } from './chart.service';
import { COUNTED } from './data/chart-cache';
import { GivenUp } from './data/query-queue';
import './elements/zux-kpi-container';
import type { ZuxKpiContainerComponent } from './elements/zux-kpi-container';
import type { ChartDefinition, DateGrouping, KpiDataRow } from './kpi-type';
import { groupingOf } from './pipelines/date-buckets';
import { MOST_RECORDS } from './pipelines/latest';
import { oneOf } from '@models/filters';

/** What the user has pressed: a point, a row of a table, places on a map, or a photo. */
interface Pressed {
  row?: KpiDataRow;
  rows?: KpiDataRow[];
  name?: string;
  key?: string | Date;
  date?: Date;
  index?: number;
}

/** The ids of the records behind a point, and its name. */
export interface PointDetail {
  keys: string[];
  name?: string;
}

const PATTERNS: Partial<Record<DateGrouping, string>> = { hour: 'L LT', month: 'MMMM YYYY', year: 'YYYY' };
/** Collections whose records contain no more than the chart already shows. They are not opened. */
const PLAIN = ['salesdata'];
const GROUPINGS: DateGrouping[] = ['hour', 'day', 'week', 'month', 'year'];

/** Listening is optional: pages use the events that they need. */
@Component({
  selector: 'app-kpi',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './app-kpi.component.html',
  styleUrl: './app-kpi.component.css',
})
export class AppKpiComponent implements OnDestroy {
  readonly definition = input.required<ChartDefinition>();
  readonly size = input<number>();
  readonly isFullScreen = input(false, { transform: booleanAttribute });
  readonly isFullHeight = input(false, { transform: booleanAttribute });
  readonly hideHeader = input(false, { transform: booleanAttribute });
  readonly noBorder = input(false, { transform: booleanAttribute });
  readonly rounded = input(false, { transform: booleanAttribute });
  readonly isEditMode = input(false, { transform: booleanAttribute });
  readonly isInDashboard = input(false, { transform: booleanAttribute });
  readonly isInsights = input(false, { transform: booleanAttribute });
  readonly isFormPreview = input(false, { transform: booleanAttribute });
  readonly disableResize = input(false, { transform: booleanAttribute });
  readonly forceEmptyState = input(false, { transform: booleanAttribute });
  /** Hides the card, for example an outside view while the card is being resized. */
  readonly dontRender = input(false, { transform: booleanAttribute });
  readonly chartClass = input('');
  readonly extraClasses = input('');
  /** The names of conditions in the page's filter that do not change the figures of this chart. */
  readonly unheeded = input<readonly string[]>([]);

  readonly kpiClick = output<PointDetail>();
  readonly kpiDoubleClick = output<unknown>();
  readonly kpiLegendItemClick = output<Record<string, boolean>>();
  readonly kpiEdit = output<void>();
  readonly kpiViewInfo = output<void>();
  readonly kpiDelete = output<void>();
  readonly kpiDuplicate = output<void>();
  readonly kpiCopyToAnotherTab = output<void>();
  readonly kpiToggleTable = output<void>();
  readonly kpiEdited = output<ChartDefinition>();
  readonly kpiUpdateColors = output<KpiConfig>();
  readonly kpiChartChangeType = output<string>();
  readonly kpiUpdateDateGrouping = output<DateGrouping>();
  readonly timeTabSelected = output<CardTab>();
  readonly toggleChanged = output<boolean>();
  readonly loaded = output<KpiConfig>();

  protected readonly config = signal<KpiConfig | undefined>(undefined);
  protected readonly isLoading = signal(false);
  protected readonly hasFailed = signal(false);
  /** The records behind a point are being looked up. */
  protected readonly isOpening = signal(false);
  /** Definitions are changed in place, which signals do not notice. Changing this number draws the card again. */
  private readonly changes = signal(0);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly frame = viewChild.required<ElementRef<ZuxKpiContainerComponent>>('frame');
  private readonly chartService = inject(ChartService);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private isInScrollView = false;
  /** The card needs figures, and reads them when it comes into view. False at first: it may be in view before it knows what to show. */
  private isStale = false;
  private isDestroyed = false;
  private readonly following = whenOutdated(this.utils, this.element.nativeElement, COUNTED, () => this.refresh());
  /** A refresh that was requested while the card was loading. */
  private wanted?: { force: boolean };
  private isReadingOn = false;

  protected readonly view = computed(() => {
    this.changes();
    this.translate.version();
    const definition = this.definition();
    const { kpiFormValues: values, showAs, title } = definition;
    const config = this.config() as { showAs?: string } | undefined;
    const type = showAs ?? values?.showAs ?? config?.showAs ?? 'chart';
    const hasControls = !this.isFormPreview() && type !== 'chartio' && definition.type !== 'header' && Boolean(values);
    const { tabs, selected } = hasControls ? timeTabsOf(definition) : { tabs: [], selected: -1 };
    return {
      type,
      title,
      tabs,
      selected,
      isCustom: tabs[selected]?.value === null,
      canGroup: tabs.length > 0 || (hasControls && definition.groupByDate === true && Boolean(values?.customDates)),
      canChooseDates: tabs.length > 0 && mayHaveOwnPeriod(definition),
      levels: hasControls && values ? levelsOf(values) : [],
      level: values && levelOf(values),
      period: hasControls && type !== 'micro' && !this.hideHeader() ? periodOf(definition) : '',
      customDates: filterOf(values?.customDates),
      grouping: values ? groupingOf(values) : undefined,
      canCompare: tabs.length > 0 && type === 'chart',
      showPreviousYear: definition.showPreviousYear === true,
    };
  });

  protected readonly unheededNames = computed(() => {
    const names = this.unheeded().map((name) => this.translate.get(name.toUpperCase()).toLowerCase());
    return names.join(', ');
  });

  protected readonly groupings = computed((): ButtonConfig[] =>
    GROUPINGS.map((grouping) => ({
      text: this.translate.get(grouping.toUpperCase()),
      textClass: grouping === this.view().grouping ? 'app-color' : null,
      handler: () => this.onDateGroupingChange(grouping),
    })),
  );

  constructor() {
    effect(() => {
      this.definition();
      // Reads the figures again in another language, as they contain names.
      this.translate.language();
      untracked(() => void this.refresh());
    });
    inject(NetworkService)
      .connectionChange$.pipe(takeUntilDestroyed())
      .subscribe((isOffline) => !isOffline && this.hasFailed() && void this.refresh());
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.following.unsubscribe();
  }

  /** Reads the figures. A card out of sight waits until it comes into view, unless `force` is set. */
  async refresh(force = false): Promise<void> {
    const definition = this.definition();
    if (definition.type === 'header') return;
    this.isStale = !this.isInScrollView && !force;
    if (this.isStale) return;
    if (this.isLoading()) {
      this.wanted = { force };
      return;
    }
    this.isLoading.set(true);
    this.hasFailed.set(false);
    // First of all, as the choices in the form may decide whether this is a chart over time.
    this.chartService.prepare(definition);
    prepareCard(definition);
    // The chart library loads together with the figures, not after them.
    if (this.view().type === 'chart') void loadChartLibrary().catch(() => undefined);
    try {
      const asker = { isInSight: () => this.isInScrollView, isGone: () => this.isDestroyed };
      const config = await this.chartService.getKpiConfig(definition, { force, asker, withNotes: this.isInDashboard() });
      if (!this.wanted) {
        this.config.set(config);
        this.loaded.emit(config);
      }
    } catch (error) {
      if (!(error instanceof GivenUp)) this.log.error(`The chart "${definition.title}" has no figures.`, error);
      this.hasFailed.set(!this.wanted);
    }
    this.isLoading.set(false);
    this.changes.update((count) => count + 1);
    const { wanted } = this;
    this.wanted = undefined;
    if (wanted && !this.isDestroyed) await this.refresh(wanted.force);
  }

  /** Adds the next page of photos. If somebody has sent new ones in the meantime, it may contain some that are already here. */
  protected async onMorePhotos(event: Event): Promise<void> {
    event.stopPropagation();
    const shown = this.config() as PhotosConfig;
    if (this.isReadingOn) return;
    this.isReadingOn = true;
    try {
      const next = (await this.chartService.getKpiConfig(this.definition(), { skip: shown.photos.length })) as PhotosConfig;
      const added = next.photos.filter(({ _id }) => !shown.photos.some((photo) => photo._id === _id));
      if (this.config() === shown) this.config.set({ ...next, photos: [...shown.photos, ...added] });
    } catch (error) {
      void this.utils.showGenericError(error);
    }
    this.isReadingOn = false;
  }

  /** Called when the size of the card on its dashboard has changed. */
  resize(): void {
    void this.frame().nativeElement.body?.refreshLayout();
  }

  /** The card as a part of a larger SVG drawing, or an empty text if it is not drawn yet. */
  async getSvgFragment(width: number, height: number, x = 0, y = 0): Promise<string> {
    return (await this.frame().nativeElement.body?.getSvgFragment(width, height, x, y)) ?? '';
  }

  /** Reports changes to the arrangement of the table immediately, without the usual delay. */
  settle(): void {
    this.frame().nativeElement.body?.settle();
  }

  toogleToolsPanel(): void {
    this.frame().nativeElement.body?.toogleToolsPanel();
  }

  protected onToggleInScrollView(isSeen: boolean): void {
    this.isInScrollView = isSeen;
    if (isSeen && this.isStale) void this.refresh();
  }

  protected onTimeTabSelected(index: number, grouping?: DateGrouping): void {
    const { tabs } = this.view();
    const { kpiFormValues: values } = this.definition();
    const tab = tabs[index];
    if (!values || !tab) return;
    const isOther = tab.value !== (values.groupBySlider ?? null);
    values.groupBySlider = tab.value;
    // The old grouping was chosen for another period.
    if (isOther) values.customDateGrouping = grouping;
    // The dates of the user's own period are calculated from `customDates` whenever the chart is drawn.
    if (tab.value === null) values.dates = null;
    if (isOther) this.timeTabSelected.emit(tab);
    void this.refresh(true);
  }

  /** Turns the visible period into the user's own one, which can then be changed. */
  protected onPeriod(): void {
    const { kpiFormValues: values } = this.definition();
    if (!values) return;
    const grouping = groupingOf(values);
    values.customDates = dateRangeToFilter(values.dates) ?? values.dates;
    this.changes.update((count) => count + 1);
    this.onTimeTabSelected(0, grouping);
  }

  protected onSetDates(filter: DateFilter | null): void {
    const { kpiFormValues: values } = this.definition();
    if (!values) return;
    values.customDates = filter;
    values.dates = null;
    // The old grouping was chosen for another period.
    values.customDateGrouping = null;
    this.kpiEdited.emit(this.definition());
    void this.refresh(true);
  }

  protected onDateGroupingChange(grouping: DateGrouping): void {
    const { kpiFormValues: values } = this.definition();
    if (!values) return;
    values.customDateGrouping = grouping;
    this.kpiUpdateDateGrouping.emit(grouping);
    void this.refresh(true);
  }

  protected onGeoButtonSelected(level: number): void {
    const { kpiFormValues: values } = this.definition();
    if (values) values.levelSlider = level;
    this.kpiEdited.emit(this.definition());
    void this.refresh(true);
  }

  protected onToggleChanged(isCompared: boolean): void {
    this.definition().showPreviousYear = isCompared;
    this.toggleChanged.emit(isCompared);
    void this.refresh();
  }

  protected onShowDetail(): void {
    const [definition, isInDashboard] = [this.definition(), this.isInDashboard()];
    void this.utils.showKpiDetail({ definition, config: this.config(), isInDashboard });
  }

  /** Passes an event on through an output. The original is stopped, as the page would otherwise get both. */
  protected pass<Detail>(event: Event, output: OutputEmitterRef<Detail>): void {
    event.stopPropagation();
    output.emit((event as CustomEvent<Detail>).detail);
  }

  protected async onKpiClick(event: Event): Promise<void> {
    event.stopPropagation();
    const { detail } = event as CustomEvent<Pressed | { _id: string }[]>;
    const definition = this.definition();
    if ('index' in detail && this.view().type === 'carousel') {
      void this.utils.showKpiDetail({ definition, config: this.config(), index: detail.index });
      return;
    }
    if (this.isOpening() || this.isFormPreview()) return;
    this.isOpening.set(true);
    try {
      const found = await this.recordsOf(detail);
      if (this.isFullScreen()) this.kpiClick.emit(found);
      else void this.open(found);
    } catch (error) {
      void this.utils.showGenericError(error);
    }
    this.isOpening.set(false);
  }

  protected async onKpiPdfGenerate(): Promise<void> {
    const { kpiFormValues: { provider, dashboardId } = {}, title } = this.definition();
    if (provider !== 'Tableau' || !dashboardId) return;
    await this.dialog.frame(await firstValueFrom(this.chartService.getTableauUrl(dashboardId, true)), title, false, true);
  }

  private async recordsOf(pressed: Pressed | { _id: string }[]): Promise<PointDetail> {
    if (Array.isArray(pressed)) return { keys: pressed.map(({ _id }) => _id) };
    const rows = pressed.rows ?? [pressed.row ?? (pressed as KpiDataRow)];
    let keys = await this.chartService.getPointKeys(this.definition(), rows);
    // The backend refuses requests with more ids. They begin with the time at which a record was made.
    if (keys.length > MOST_RECORDS) {
      keys = keys.sort().slice(-MOST_RECORDS);
      void this.dialog.toast({ message: latestOnly(MOST_RECORDS), position: 'bottom', duration: 5000, showBackdrop: false });
    }
    return {
      keys,
      name: this.nameOf(
        pressed,
        rows.every(({ isPreviousYear }) => isPreviousYear),
      ),
    };
  }

  /** Figures of the previous year are drawn at this year's dates, so their real date is calculated for the name. */
  private nameOf({ name, key, date }: Pressed, isPreviousYear: boolean): string | undefined {
    const place = key ?? date;
    if (!(place instanceof Date)) return name || place;
    const moment = isPreviousYear ? subtractFromDate(place, 'year', 1) : place;
    return formatDate(moment, PATTERNS[this.view().grouping ?? 'day'] ?? 'L');
  }

  private async open({ keys, name }: PointDetail): Promise<void> {
    const { collectionName } = this.definition();
    if (!collectionName || !keys.length || PLAIN.includes(collectionName)) return;
    // Not for campaigns: one of them would open as the user's own mission in it, which may not exist.
    if (keys.length === 1 && collectionName !== 'missiondescriptions' && this.utils.openerOf(collectionName)) {
      await this.utils.showEntityDetailById(collectionName, keys[0]);
      return;
    }
    await this.utils.showEntityGrid({
      collectionName,
      title: name || this.translate.get('DETAILS'),
      saveText: 'ZUVEXAOK',
      hideSave: true,
      filters: [[oneOf('_id', keys)]],
      multiple: false,
      readonly: true,
      showSearch: true,
      showExport: true,
      exportFileName: name,
      cssClass: 'quickview half-top large shadow',
    });
  }
}

/** Older charts contain the dates themselves, and not a filter. */
function filterOf(dates: DateFilter | DateRangeValue | null | undefined): DateFilter | null | undefined {
  if (!dates || 'operator' in dates) return dates;
  return dateRangeToFilter({ mode: 'calendar', ...dateRangeFilterFromValue(dates) });
}
