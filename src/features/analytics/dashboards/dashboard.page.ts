/** A dashboard for its editors: its tabs, and the charts on each, where somebody has placed them. They can be changed on the web. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type ElementRef, computed, inject, output, signal, viewChild } from '@angular/core';
import { statusOf } from '@core/data/failures';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { menuEntry } from '@helpers/actions';
import { createDebounced } from '@helpers/async';
import { newObjectId } from '@helpers/ids';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-context-menu';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/lists/zux-avatars';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/sections/zux-gridstack';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import '@design-system/widgets/zux-tag';
import { AppKpiComponent } from '@kpis/app-kpi.component';
import type { KpiConfig } from '@kpis/chart.service';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { ChartOptions } from '@design-system/charts/chart-options';
import { toStored } from '@kpis/types/base-kpi';
import type { Dashboard, DashboardItem, DashboardTab } from '@models/dashboard.model';
import { SharingFlows } from '@shell/dialogs/sharing.flows';
import type { TabChange } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { lateCode } from '@shell/pages/late-code';
import '@design-system/foundation/components/zux-icon-button';
import { KeptWork, type WorkPlace } from '@shell/pages/kept-work';
import type { Back } from '@shell/pages/standing-pages';
import { askBeforeUnload, askToStartAnew } from '@shell/pages/unsaved-work';
import { serverErrorOf } from '@shell/utils/outcome.flows';
import { catchError, firstValueFrom } from 'rxjs';
import {
  type Moved,
  addCharts,
  addTab,
  changeChart,
  copyTab,
  moveChart,
  ownDefinition,
  removeChart,
  removeTab,
  renameTab,
  replaceChart,
  withStoredWords,
} from './dashboard-draft';
import { DashboardFiltersComponent } from './dashboard-filters.component';
import { DashboardReaderPage } from './dashboard-reader.page';
import { keepTime, withOwnFilters } from './filters';
import { newRecordOf } from './new-record';

/**
 * Handed to the debounce of `saveSoon`, so that a run of quick changes ends in one save.
 */
const AFTER_LAST_CHANGE = 1000;
const TOLD = { position: 'bottom', duration: 5000, showBackdrop: false, showCloseButton: false } as const;

@Component({
  selector: 'app-dashboard-page',
  imports: [AppKpiComponent, DashboardFiltersComponent, FullscreenButtonComponent, StoredTextPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './dashboard.page.html',
  styleUrl: './dashboard.page.css',
})
export class AppDashboardPageComponent extends DashboardReaderPage {
  /** Tells the insights page around this one to show the copy instead. */
  readonly duplicated = output<Dashboard>();
  private readonly sharing = inject(SharingFlows);
  private readonly kept = inject(KeptWork);
  /**
   * Whether the screen holds changes that are not stored. `markDirty` sets it for editors; saving,
   * discarding, deleting and showing a stored version clear it. While it is set, `readAgain`
   * leaves the dashboard alone.
   */
  protected readonly isDirty = signal(false);
  protected readonly hasFilters = lateCode(() => import('./dashboard-filters.component'));
  protected readonly isResizing = signal(false);
  private readonly content = viewChild<ElementRef<HTMLElement>>('content');
  /**
   * Just the value `true` turns this on. It decides whether changes are saved by themselves or by
   * the user, and how often failures are told.
   */
  private readonly useAutosave = this.session.user?.['useAutosave'] === true;
  /** The dashboard with which the changes began. When these were kept on the device, a later one may be stored meanwhile. */
  private original?: Dashboard & { later?: Dashboard };
  /**
   * Where unsaved changes of this dashboard are kept. It is undefined for readers and for a
   * dashboard without an id, and then `keep` and `resume` do nothing.
   */
  private place?: WorkPlace<{ draft: Dashboard; original?: Dashboard }>;
  /**
   * The chart that waits to be pasted, with the index of the tab it came from. That tab does not
   * offer pasting.
   */
  private readonly copied = signal<{ definition: ChartDefinition; tab: number } | undefined>(undefined);
  /**
   * Whether a failure was told since the last successful save. With autosave, this silences the
   * toasts and the question of `saveAnew` that would follow.
   */
  private hasTold = false;
  /** The user has asked to save without a network, and was told that it is done later. */
  private mustSaveLater = false;
  /**
   * Counts changes and is not reset. Work that waits for an answer compares the count before and
   * after, to notice what the user did meanwhile.
   */
  private changes = 0;
  /**
   * The last save in the queue. `onSave` appends to it, and `canDeactivate` waits for it.
   */
  private saving: Promise<unknown> = Promise.resolve();
  /**
   * Does nothing without autosave, so `markDirty` may call it after any change.
   */
  private readonly saveSoon = createDebounced(() => this.useAutosave && this.onSave(), AFTER_LAST_CHANGE);

  protected readonly mustSave = computed(() => this.canEdit() && !this.useAutosave);
  /**
   * This entry is not part of `tabs`, so its index is the number of real tabs. `onTabSelected`
   * recognises it by that.
   */
  protected readonly extraTabs = computed(() =>
    this.canEdit() ? [{ title: this.translate.get('ADDNEWTAB'), value: 'add-extra-tab', icon: 'plus' }] : [],
  );

  /** Menu entries that jump to the pages of a campaign's form. */
  protected readonly jumps = computed((): ContextMenuButton[] =>
    this.headings().map(({ _id, title }) =>
      menuEntry(title, 'down', () =>
        this.content()?.nativeElement.querySelector(`[slot="${_id}"]`)?.scrollIntoView({ behavior: 'smooth' }),
      ),
    ),
  );

  /**
   * Builds one of three menus: for a campaign, for somebody who can only read, and for an editor.
   * A dashboard without an id gets the reader's menu, even for an editor.
   */
  protected readonly menu = computed((): ContextMenuButton[] => {
    const dashboard = this.selectedDashboard();
    const entry = (text: string, icon: string, handler: () => unknown) => menuEntry(text, icon, handler, { separator: true });
    const refresh = menuEntry('REFRESH', 'refresh', () => this.onRefreshAll(true));
    const print = entry('ZUVEXAPDF', 'file-pdf', () => this.onPdfExport());
    const campaign = this.selectedCampaign();
    if (campaign) {
      // Holds the user's role, or a falsy value when the campaign is inactive or archived. The
      // reminder is offered for a role other than 'viewer'.
      const mayRemind = campaign.active && !campaign.archived && this.sharing.getCampaignUserRole(campaign);
      return [
        ...[refresh, print, entry('PREVIEWCAMPAIGN', 'eye', () => this.utils.showCampaignPreview(campaign))],
        ...(mayRemind && mayRemind !== 'viewer' ? [entry('REMINDER', 'alarm', () => this.utils.remindCampaign(campaign))] : []),
      ];
    }
    if (!this.canEdit() || !dashboard?._id) return [refresh, print];
    // Deleting is left to the creator: an admin, owner or other editor does not get the entry.
    // Sharing is missing where the dashboard has an `originalRef`.
    return [
      ...[refresh, print],
      {
        text: this.translate.get('IMPORT'),
        icon: 'import',
        separator: true,
        subMenu: [
          menuEntry('IMPORTFROMCAMPAIGN', 'campaign', () => this.onImportFromCampaign()),
          menuEntry('IMPORTFROMEXISTINGDASHBOARD', 'dashboards', () => this.onImportFromDashboard()),
        ],
      },
      entry('EDITINFO', 'pen', () => this.onEditInfo()),
      ...(dashboard.originalRef ? [] : [entry('SHARE', 'share', () => this.onShare())]),
      entry('UPDATEGEOTAGS', 'tag', () => this.onUpdateGeoTags()),
      entry('DUPLICATE', 'duplicate', () => this.onDuplicate()),
      ...(dashboard.creatorRef === this.session.userId ? [entry('DELETE', 'delete', () => this.onDelete())] : []),
    ];
  });

  constructor() {
    super();
    askBeforeUnload(this.isDirty, () => this.keep());
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // Both handlers look the id up in all tabs and ignore a chart that is not on this dashboard.
    this.addSubscription(this.utils.kpiUpdated$, ({ definitionId, definition }) => this.onChartEdited(definitionId, definition));
    this.addSubscription(this.utils.kpiLegendClicked$, ({ definitionId, state }) =>
      this.onChartLegendClicked(definitionId, state as Record<string, boolean>),
    );
  }

  protected override onBack(back: Back): void {
    super.onBack(back);
    if (back.isOld || back.written.has('dashboards')) void this.readAgain();
  }

  /**
   * Shows what others have changed. Unsaved changes and a reader's filter stay, also those that are made meanwhile; if the
   * dashboard cannot be read, it stays as it is.
   */
  private async readAgain(): Promise<void> {
    const { _id } = this.selectedDashboard() ?? {};
    // A campaign's dashboard is made from its form, so there is no stored one to compare it with.
    if (!_id || this.isCampaign() || this.isDirty()) return;
    // Taken before the request. If an editor changes something while it runs, the counts differ
    // and the answer is dropped.
    const { changes } = this;
    try {
      const stored = await firstValueFrom(this.broker.getById<Dashboard>('dashboards', _id));
      // Read after the answer, so that a filter chosen meanwhile is among those that
      // `withOwnFilters` gets.
      const shown = this.selectedDashboard();
      if (shown?._id !== _id || this.changes !== changes) return;
      // Nothing is stored under this id any more. The ordinary loading then shows the text for a
      // missing dashboard and emits `missed`.
      if (!stored) return await this.loadDashboardById(_id);
      // Held here because `showStored` replaces `this.original`, while `withOwnFilters` still
      // needs the former one.
      const { original } = this;
      // The date alone is not enough, since texts within the charts can change without a new one.
      if (stored._lmt === original?._lmt && isDeepEqual(stored.tabs, original?.tabs)) return;
      this.showStored(stored);
      this.selectedDashboard.set(withOwnFilters(stored, shown, original));
    } catch (error) {
      this.log.error('A dashboard is not read again.', error);
    }
  }

  override onTabSelected(event: TabChange): void {
    // With three tabs, the indexes 0 to 2 select one of them, and 3 is the entry that adds a tab.
    if (event.detail.nextIndex < this.tabs().length) super.onTabSelected(event);
    else void this.onAddTab();
  }

  /**
   * Prepares the page for the dashboard that was set. The rights come first, since the first tab
   * and the place for kept changes depend on them. The tabs are shown before `resume` offers older
   * changes, which may replace them.
   */
  protected override initAll(): void {
    const dashboard = this.selectedDashboard();
    if (!dashboard) return;
    const { userId } = this.session;
    const isEditor = [dashboard.creatorRef, dashboard.ownerRef, ...(dashboard.editorsRef ?? [])].includes(userId ?? '');
    this.canEdit.set(!this.isCampaign() && this.isWeb && this.permissions.canCreateDashboard && (this.isAdmin || isEditor));
    // A copy of its own, because some handlers change definitions in place. With shared objects,
    // such edits would also alter the state that saving compares with. It is taken before the
    // first tab is added, so that it matches what is stored.
    this.original = deepCopy(dashboard);
    // An editor needs a tab to put charts on. It is set without `change`, so that merely opening
    // an empty dashboard does not count as an unsaved change.
    if (this.canEdit() && !dashboard.tabs?.length)
      this.selectedDashboard.set({ ...dashboard, tabs: [{ title: 'GENERAL', items: [] }] });
    super.initAll();
    this.place = dashboard._id && this.canEdit() ? this.kept.at(`dashboards/${dashboard._id}`) : undefined;
    void this.resume();
  }

  /** Keeps unsaved changes on the device when the session has ended: then the editor cannot be asked. */
  private async keep(): Promise<unknown> {
    // Tables may still have an arrangement to report, so this comes before the draft is read.
    for (const card of this.cards()) card.settle();
    const draft = this.selectedDashboard();
    return draft && this.isDirty() && this.place?.keep({ draft, original: this.original });
  }

  /** Offers to continue with changes that were kept. */
  private async resume(): Promise<void> {
    // Remembered while the user is asked. If another dashboard is set meanwhile, `initAll`
    // replaces the place, and the answer for the old one is dropped.
    const { place } = this;
    const kept = await place?.resume('DASHBOARDTITLE', this.title());
    if (!place || !kept || place !== this.place) return;
    await place.forget();
    // Just the tabs and filters are taken from the kept draft. The title and the rights stay as
    // they were loaded now.
    const { tabs, filters } = kept.draft;
    // What others have changed since then is noticed when this is saved.
    this.original = kept.original && { ...kept.original, later: this.stored };
    this.selectedDashboard.update((shown) => shown && { ...shown, tabs, filters });
    this.showTabs();
    this.markDirty();
  }

  /**
   * The newest stored version that this page knows. After `resume`, `original` is the older
   * version on which the kept changes are based, and `later` the one that was loaded now. Sharing
   * and discarding use this one, while saving compares with `original`.
   */
  private get stored(): Dashboard | undefined {
    return this.original?.later ?? this.original;
  }

  /** Every change of the tabs ends here. */
  protected override change(tabs: DashboardTab[]): void {
    super.change(tabs);
    this.markDirty();
  }

  protected markDirty(): void {
    // Readers also come through here when they filter or arrange charts. Their changes stay on the
    // screen and are not counted.
    if (!this.canEdit()) return;
    this.changes++;
    this.isDirty.set(true);
    this.saveSoon();
  }

  protected onTimeChosen(item: DashboardItem): void {
    // The item is handled in place and no tabs are replaced, so the change has to be marked
    // separately.
    keepTime(item, this.filter());
    this.markDirty();
  }

  protected onGridstackItemChanged({ id, x, y, w, h }: Moved): void {
    // A report counts as a change if one of the four numbers differs: a chart at x 0, y 0 with w 6
    // and h 4 that is now 5 high is stored anew. Without the comparison, merely showing a
    // dashboard could mark it as changed.
    const place = this.places().find((one) => one.id === id);
    // The grid also reports places that this page has set.
    if (place && place.x === x && place.y === y && place.w === w && place.h === h) return;
    this.change(moveChart(this.draft, this.selectedTabIndex(), { id, x, y, w, h }));
  }

  /** While the edge of a chart is dragged, a frame in it must not take the mouse away. */
  protected onResizing(id: string, isResizing = this.isResizing()): void {
    // Without a second argument the flag keeps its value, and just the chart is fitted to its new
    // size.
    this.isResizing.set(isResizing);
    this.cards()
      .find((card) => card.definition()._id === id)
      ?.resize();
  }

  protected onChartEdited(id: string | undefined, definition: object): void {
    if (!this.has(id)) return;
    this.change(changeChart(this.draft, id, definition));
    // Looked up after `change`, which has put new tabs in place; an item found earlier could be
    // one that is no longer shown. A chart on another tab is not found here, and its period is
    // left as it is.
    const item = this.items().find((one) => one.definition._id === id);
    // Somebody may have chosen another period.
    if (item) keepTime(item, this.filter());
  }

  protected onChartLegendClicked(id: string | undefined, state: Record<string, boolean>): void {
    const definition = this.find(id);
    // An unknown chart is ignored. For a known one the states are merged: series that the new
    // state does not name keep theirs.
    if (!definition) return;
    // The chart has hidden the series already, and need not be drawn again.
    definition.chartLegendState = { ...definition.chartLegendState, ...toStored(state) };
    this.markDirty();
  }

  protected onChartToggleTable(definition: ChartDefinition): void {
    // Anything but 'grid' becomes 'grid', and 'grid' becomes 'chart'. A map that is switched twice
    // is therefore a 'chart' afterwards, not a map.
    const showAs = definition.showAs === 'grid' ? 'chart' : 'grid';
    const { kpiFormValues: values } = definition;
    // The form values are touched only if there are some. An empty set would make a chart without
    // a form look as if it had one, and a campaign's period would no longer count for it in
    // `unheeded`.
    this.change(changeChart(this.draft, definition._id, { showAs, ...(values && { kpiFormValues: { ...values, showAs } }) }));
  }

  protected onChartChangeType(definition: ChartDefinition, type: string): void {
    // The type is kept twice, on the definition and in its form values, so both are changed
    // together.
    const kpiFormValues = { ...definition.kpiFormValues, chartType: type };
    this.change(changeChart(this.draft, definition._id, { type, kpiFormValues }));
  }

  protected onChartDuplicate(definition: ChartDefinition): void {
    // The definition that the draft gives as its own is preferred to the one on the screen, which
    // may carry the tab's filter.
    this.addCharts([ownDefinition(this.draft, definition._id) ?? definition]);
  }

  protected onChartCopyToAnotherTab(definition: ChartDefinition): void {
    const own = ownDefinition(this.draft, definition._id) ?? definition;
    // Copied deeply, so that editing the chart before it is pasted does not change what is pasted.
    this.copied.set({ definition: deepCopy(own), tab: this.selectedTabIndex() });
    void this.dialog.toast({
      message: this.translate.get('CHARTCOPIED'),
      icon: 'check',
      iconColor: 'app-color',
      position: 'bottom',
      duration: 0,
      closable: true,
      closeButtonText: this.translate.get('ZUVEXAOK'),
      showBackdrop: false,
    });
  }

  protected async onChartDelete(definition: ChartDefinition): Promise<void> {
    const question = { header: 'DELETEDASHBOARDCHART', message: 'CONFIRMDELETEDASHBOARDCHART', cssClass: 'danger' };
    if (await this.dialog.confirm(question)) {
      this.change(removeChart(this.draft, this.selectedTabIndex(), definition._id));
    }
  }

  private addCharts(definitions: readonly ChartDefinition[], tab = this.selectedTabIndex()): void {
    // The filter goes by the target tab, which need not be the one on the screen: pasting on tab 2
    // passes `filters[2]`, or undefined if there is none.
    this.change(addCharts(this.draft, tab, definitions, this.selectedDashboard()?.filters?.[tab]));
  }

  private async onImportFromDashboard(): Promise<void> {
    const charts = await (await this.actions()).chooseCharts();
    if (charts.length) this.addCharts(charts);
  }

  private async onImportFromCampaign(): Promise<void> {
    const actions = await this.actions();
    const chosen = await actions.chooseCampaign();
    if (!chosen) return;
    // The user chooses before this starts, so the page is busy just while the charts are read.
    // They go to the tab that is selected when they arrive.
    await this.busy(async () => {
      const definitions = await actions.chartsOfCampaign(chosen);
      this.addCharts(definitions);
    });
  }

  private async onEditInfo(): Promise<void> {
    const dashboard = this.selectedDashboard();
    const info = dashboard && (await (await this.actions()).editInfo(dashboard));
    if (!info) return;
    // `original` stays as it was: others may have changed the charts since.
    this.selectedDashboard.update((shown) => shown && { ...shown, ...info });
  }

  /** Shares the dashboard as it was last saved. Unsaved changes stay here. */
  private async onShare(): Promise<void> {
    // The tabs and filters on the screen are replaced by the stored ones, so that unsaved changes
    // do not reach the other users.
    const dashboard = this.selectedDashboard();
    const { tabs, filters } = this.stored ?? {};
    const shared = dashboard && (await (await this.sharingOf()).publishDashboard({ ...dashboard, tabs, filters }));
    if (!shared) return;
    // Just the fields about sharing are taken over. The answer's tabs could be the stored ones,
    // which would overwrite unsaved changes here.
    const { ownerRef, editorsRef, viewersRef, publishedUsersRef, isNewSharing } = shared;
    this.selectedDashboard.update(
      (shown) => shown && { ...shown, ownerRef, editorsRef, viewersRef, publishedUsersRef, isNewSharing },
    );
  }

  private async onUpdateGeoTags(): Promise<void> {
    await this.busy(async () => this.change(await (await this.actions()).withCurrentTags(this.draft)));
  }

  /** Makes a copy. Unsaved changes belong to the old dashboard, so the user decides about them first. */
  private async onDuplicate(): Promise<void> {
    if (!(await this.canDeactivate())) return;
    // Read after the question, since saving or discarding may have replaced the dashboard.
    const dashboard = this.selectedDashboard();
    if (!dashboard) return;
    await this.busy(async () => {
      const copy = await (await this.actions()).copy(dashboard);
      if (!copy) return;
      // With a `dashboardId`, the page around this one decides what is shown. Otherwise the copy
      // is shown here, and `initAll` works out its rights and its place for kept changes.
      if (this.dashboardId()) return this.duplicated.emit(copy);
      this.selectedDashboard.set(copy);
      this.initAll();
    });
  }

  private async sharingOf() {
    const { DashboardSharing } = await import('./sharing');
    return this.injector.get(DashboardSharing);
  }

  private async actions() {
    const { DashboardActions } = await import('./dashboard-actions');
    return this.injector.get(DashboardActions);
  }

  protected async onChartAdd(): Promise<void> {
    const definition = await (await this.editor()).add();
    if (definition) this.addCharts([definition]);
  }

  protected async onChartEdit(definition: ChartDefinition): Promise<void> {
    const edited = await (await this.editor()).edit(ownDefinition(this.draft, definition._id) ?? definition);
    // The filters of all tabs are passed, as the chart is not limited to the selected tab.
    if (edited) this.change(replaceChart(this.draft, edited, this.selectedDashboard()?.filters));
  }

  protected async onChartViewInfo(definition: ChartDefinition): Promise<void> {
    await (await this.editor()).showInfo(definition);
  }

  protected async onChartUpdateColors(definition: ChartDefinition, config: KpiConfig): Promise<void> {
    const colors = await (await this.editor()).chooseColours(definition, config as ChartOptions);
    if (colors) this.change(changeChart(this.draft, definition._id, { colors }));
  }

  /** The tabs ask again only when they get another function. */
  protected readonly getTabsEditableOptions = computed(() => {
    // Read outside the returned function on purpose: copying or pasting then yields a new
    // function, and the tabs ask again. Read inside, the change would not renew it.
    const copied = this.copied();
    return (index: number): ContextMenuButton[] => [
      ...(copied && copied.tab !== index ? [menuEntry('PASTECHART', 'duplicate', () => this.onChartPaste(index))] : []),
      menuEntry('ZUVEXAEDIT', 'pen', () => this.onEditTab(index)),
      menuEntry('DUPLICATE', 'duplicate', () => this.onDuplicateTab(index)),
      ...(this.draft.length > 1 ? [menuEntry('DELETE', 'delete', () => this.onDeleteTab(index))] : []),
    ];
  });

  private onChartPaste(index: number): void {
    const copied = this.copied();
    if (!copied) return;
    // A copied chart can be pasted once. Clearing it also takes the entry out of the menus of the
    // tabs.
    this.copied.set(undefined);
    this.addCharts([copied.definition], index);
    this.showTabs(index);
  }

  private async onAddTab(): Promise<void> {
    const title = await this.dialog.rename('ZUVEXATAB', 'TITLE', '');
    // Without a title nothing is added. The former tab is selected again, since `onTabSelected`
    // did not pass on the choice of the extra entry.
    if (!title) return this.showTabs();
    this.change(addTab(this.draft, title));
    // The draft is read anew and includes the new tab: with three tabs before, its length is now 4
    // and index 3 is selected.
    this.showTabs(this.draft.length - 1);
  }

  private async onEditTab(index: number): Promise<void> {
    const title = await this.dialog.rename('ZUVEXAEDIT', 'TITLE', this.tabs()[index].title);
    if (title) this.change(renameTab(this.draft, index, title));
    this.showTabs();
  }

  private async onDuplicateTab(index: number): Promise<void> {
    const title = await this.dialog.rename('DUPLICATE', 'TITLE', this.tabs()[index].title);
    if (title) this.change(copyTab(this.draft, index, title));
    this.showTabs();
  }

  private async onDeleteTab(index: number): Promise<void> {
    if (!(await this.dialog.confirm({ header: 'DELETEDASHBOARDTAB', message: 'CONFIRMDELETEDASHBOARDTAB', cssClass: 'danger' })))
      return;
    // Filters belong to tabs by position, so both lists lose the same index. With filters A, B and
    // C, deleting tab 1 leaves A and C, and the former tab 2 finds its C at index 1.
    this.selectedDashboard.update(
      (dashboard) => dashboard && { ...dashboard, filters: dashboard.filters?.filter((_, at) => at !== index) },
    );
    this.change(removeTab(this.draft, index));
    // From tab 2 the selection moves to tab 1; at tab 0 it stays there.
    this.showTabs(Math.max(this.selectedTabIndex() - 1, 0));
  }

  private has(id?: string): boolean {
    return Boolean(this.find(id));
  }

  private find(id?: string): ChartDefinition | undefined {
    const items = this.draft.flatMap((tab) => tab.items ?? []);
    // Without this check, an undefined id would match a chart that has no id itself. The search
    // covers all tabs.
    return id === undefined ? undefined : items.find(({ definition }) => definition._id === id)?.definition;
  }

  // Saving and leaving

  /** Saves one change after the other: what is changed meanwhile is saved after that. */
  protected onSave(): Promise<boolean> {
    // The next save starts even if the former one has failed, because `save` answers failures with
    // false. A rejected promise would keep all later saves from running.
    const saved = this.saving.then(() => this.save());
    this.saving = saved;
    return saved;
  }

  /**
   * Compares with what is stored, sends the changes, and then takes over the new id and date. True
   * means that nothing is left to save or that the stored version was chosen; false means that the
   * changes are still unsaved.
   */
  private async save(): Promise<boolean> {
    const dashboard = this.selectedDashboard();
    if (!dashboard || !this.isDirty()) return true;
    // Not kept for later: when the network is back, it would undo what others have stored until then.
    if (this.isOffline()) return this.failed('DASHBOARDSAVEDLATER');
    // With autosave no loading is shown, as the user goes on working meanwhile.
    this.setLoading(!this.useAutosave);
    try {
      // There are three outcomes: without an answer the changes stay unsaved, a returned dashboard
      // replaces them on the screen, and undefined lets the save go on.
      const theirs = await this.changedMeanwhile(dashboard);
      if (theirs === 'undecided') return false;
      if (theirs) return this.showStored(theirs);
      // Asked a second time, since reading or waiting for the user's answer may have taken a
      // while.
      if (this.isOffline()) return this.failed('DASHBOARDSAVEDLATER');
      // Read again, since the user may have changed something while the stored dashboard was read.
      const { _id, tabs, filters } = this.selectedDashboard() ?? dashboard;
      // Taken just before sending. If it is 5 now and 6 when the answer comes, the sixth change is
      // not stored yet and the dashboard stays dirty.
      const { changes } = this;
      const saving = this.charts.saveDashboard({ _id, tabs, filters, basedOn: this.original?._lmt });
      const stored = await firstValueFrom(saving.pipe(catchError((error: unknown) => this.saveAnew(error))));
      this.isDirty.set(this.changes !== changes);
      this.original = stored ?? undefined;
      // The tabs on the screen are kept, as they may hold newer changes than the answer. The id
      // differs when `saveAnew` has made a new dashboard.
      this.selectedDashboard.update((shown) => shown && { ...shown, _id: stored?._id ?? shown._id, _lmt: stored?._lmt });
      this.hasTold = false;
      // With autosave the published copies are not updated here, so they do not follow each small
      // change.
      if (!this.useAutosave && stored?.published) await this.updatePublished(stored);
      return true;
    } catch (error) {
      // Somebody stored a version between the comparison and this save. Starting over reads that
      // version and, if its charts differ, asks the user.
      if (serverErrorOf(error).name === 'DASHBOARDCHANGED') return await this.save();
      this.log.error('A dashboard is not saved.', error);
      return this.failed(this.isOffline() ? 'DASHBOARDSAVEDLATER' : 'DASHBOARDNOTSAVED');
    } finally {
      this.setLoading(false);
    }
  }

  /** Somebody has deleted the dashboard meanwhile: what is on the screen becomes a new one, if the user wants that. */
  private async saveAnew(error: unknown): Promise<Dashboard | null> {
    const dashboard = this.selectedDashboard();
    // With autosave the question comes once: refusing it ends in `failed`, which sets `hasTold`,
    // and the next 404 is passed on without asking.
    const isGone = dashboard && statusOf(error) === 404 && !(this.hasTold && this.useAutosave);
    // The first error is thrown on, so that `save` reports it like any other.
    if (!isGone || !(await askToStartAnew(this.dialog))) throw error;
    const own = { ...newRecordOf(dashboard), _id: newObjectId(), creatorRef: this.session.userId ?? undefined };
    const saved = await firstValueFrom(this.charts.createDashboard(own));
    if (saved) this.utils.dashboardUpsert$.emit(saved);
    return saved;
  }

  /** Brings the copies up to date. The dashboard itself stays saved even when this fails. */
  private async updatePublished(stored: Dashboard): Promise<void> {
    return this.utils.attempt(async () => {
      await (await this.sharingOf()).updatePublished(stored);
    });
  }

  /** Tells the user once that saving has failed. It is tried again with each change, and when the network is back. */
  private failed(reason: string): false {
    // Without autosave each failed attempt is told, since the user has started it himself.
    if (!this.hasTold || !this.useAutosave) void this.dialog.toast({ message: reason, ...TOLD });
    this.hasTold = true;
    this.mustSaveLater = reason === 'DASHBOARDSAVEDLATER';
    return false;
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    if (this.isOffline()) return;
    // The save itself starts after this method has ended, so the flag is cleared first. If the
    // network fails again, `failed` can set it anew.
    if (this.mustSaveLater) void this.onSave();
    else this.saveSoon();
    this.mustSaveLater = false;
  }

  /** The stored dashboard, if the user wants to keep changes that others have made meanwhile; "undecided" when he does not answer. */
  private async changedMeanwhile({ _id = '' }: Dashboard): Promise<Dashboard | 'undecided' | undefined> {
    const read = (fields: string[] | null, include?: []) =>
      firstValueFrom(this.broker.getById<Dashboard>('dashboards', _id, fields, include));
    // The first reading asks just for what the comparison needs. The second one is made only if
    // the user wants to see the stored dashboard.
    const stored = _id && (await read(['_id', '_lmt', 'tabs'], []));
    // Nothing to compare with: saving goes on, and a dashboard that is gone is dealt with in
    // `saveAnew`.
    if (!stored) return undefined;
    const { _lmt, tabs: before = [] } = this.original ?? {};
    if (stored._lmt === _lmt) {
      // The backend puts renamed choices into charts without a new date.
      const renew = (shown: Dashboard): Dashboard => ({
        ...shown,
        tabs: withStoredWords(shown.tabs ?? [], before, stored.tabs ?? []),
      });
      if (!isDeepEqual(stored.tabs, before)) this.selectedDashboard.update((shown) => shown && renew(shown));
      return undefined;
    }
    // A new date with the same charts, for instance after a change of the title, does not need a
    // question.
    if (!isDeepEqual(stored.tabs, this.original?.tabs)) {
      const replaces = await this.dialog.confirm({ header: 'DASHBOARDTITLE', message: 'DASHBOARDCHANGEDMEANWHILE' });
      // Closing the question gives null and leaves everything open. False shows the stored
      // version, and true goes on to replace it.
      if (replaces === null) return 'undecided';
      if (!replaces) return (await read(null)) ?? undefined;
    }
    // Just the date moves on, so that `basedOn` names the version that was compared here.
    this.original = { ...this.original, _lmt: stored._lmt } as Dashboard;
    return undefined;
  }

  /**
   * Drops unsaved changes and starts afresh from a stored version. Unlike `initAll`, it records no
   * view and offers no kept changes. It returns true so that `save` can pass that on as its
   * result.
   */
  private showStored(dashboard: Dashboard): true {
    this.isDirty.set(false);
    this.selectedDashboard.set(dashboard);
    this.original = deepCopy(dashboard);
    this.showTabs();
    return true;
  }

  private async onDelete(): Promise<void> {
    const dashboard = this.selectedDashboard();
    if (!dashboard?._id) return;
    if (!(await this.dialog.confirm({ header: 'DELETEDASHBOARD', message: 'CONFIRMDELETEDASHBOARD', cssClass: 'danger' })))
      return;
    const { _id } = dashboard;
    await this.busy(async () => {
      await firstValueFrom(this.charts.deleteDashboard(_id));
      // Cleared before closing, or `canDeactivate` would offer to save a dashboard that was just
      // deleted.
      this.isDirty.set(false);
      this.utils.dashboardDeleted$.emit(dashboard);
      await this.close();
    });
  }

  /** The router and the modal ask this before the page closes. */
  override async canDeactivate(): Promise<boolean> {
    if (!(await super.canDeactivate())) return false;
    // Tables report a moment later how somebody has arranged them: that must not be lost.
    for (const card of this.cards()) card.settle();
    // A running save may clear `isDirty`, so it is awaited before the flag is read.
    await this.saving;
    if (!this.isDirty()) return true;
    if (this.isOffline()) return this.mayDiscard();
    // With autosave the user is asked only if saving fails, and then whether the changes may be
    // lost.
    if (this.useAutosave) return (await this.onSave()) || this.mayDiscard();
    const wantsToSave = await this.dialog.confirm({
      header: 'DASHBOARDTITLE',
      message: 'DASHBOARDSAVECONFIRM',
      cssClass: 'saves',
    });
    // If this save fails, the answer is false and the page stays open with its changes.
    if (wantsToSave) return this.onSave();
    // Somebody who only closes the question stays on the page.
    if (wantsToSave === null) return false;
    this.discard();
    return true;
  }

  private async mayDiscard(): Promise<boolean> {
    const isSure = await this.dialog.confirm({
      header: 'DASHBOARDTITLE',
      message: 'DASHBOARDDISCARDCONFIRM',
      cssClass: 'danger',
    });
    if (isSure) this.discard();
    // Both a refusal and a closed question keep the page open.
    return isSure === true;
  }

  /** The router may keep this page. When the user returns, it shows the dashboard as it is stored. */
  private discard(): void {
    // After kept changes were resumed, this makes the later version the base for the next ones.
    this.original = this.stored;
    this.mustSaveLater = false;
    // Copied, so that later edits do not reach `original`. The title and the fields about sharing
    // stay, as they are not part of the unsaved changes.
    const { tabs, filters } = deepCopy(this.stored) ?? {};
    this.selectedDashboard.update((dashboard) => dashboard && { ...dashboard, tabs, filters });
    this.isDirty.set(false);
    this.showTabs();
  }

  async beforeDismiss(): Promise<void> {
    if (await this.canDeactivate()) await this.closeModal();
  }

  protected async close(): Promise<void> {
    if (this.isModal()) await this.beforeDismiss();
    // Beside the menu of the insights, that page decides what opens next.
    else if (!this.dashboardId()) this.goBack();
  }
}
