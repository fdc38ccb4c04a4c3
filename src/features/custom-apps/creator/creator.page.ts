/** Head office builds a custom app: its pages, their tiles and the steps behind them. A picture of a phone shows the app meanwhile. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type Type, computed, inject, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NgComponentOutlet, NgTemplateOutlet } from '@angular/common';
import { LiveMirror, type Mirror } from '@core/services/live-mirror';
import { LIVE_APP } from '@helpers/own-apps';
import { statusOf } from '@core/data/failures';
import { CustomModelsService } from '@core/services/custom-models.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import type { ButtonConfig } from '@helpers/actions';
import { menuEntry } from '@helpers/actions';
import { usesInApp } from '@helpers/app-uses';
import { type DeviceFrame, deviceFrameList } from '@helpers/device-frames';
import { newObjectId } from '@helpers/ids';
import { mergeEdits } from '@helpers/merge-edits';
import { changedValues, deepCopy } from '@helpers/objects';
import { renderQrCode } from '@helpers/qr-code';
import { modalAnimations } from '@helpers/modal-animation';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import '@design-system/widgets/overlays/zux-device-list';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-tooltip';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import '@forms/creator/zux-form-creator-field-selector';
import type { FormField } from '@models';
import { ModelRegistry } from '@models';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import type { Tile } from '@models/tile.model';
import type { ChartDefinition } from '@kpis/kpi-type';
import { AccountMenu } from '@shell/menus/account-menu';
import { MenusService } from '@shell/menus/menus.service';
import { BasePage, type TabChange } from '@shell/pages/base.page';
import { KeptWork, type WorkPlace } from '@shell/pages/kept-work';
import { UnsavedWork } from '@shell/pages/unsaved-work';
import { FEATURES } from '@shell/utils/feature';
import { UtilsService } from '@shell/utils/utils.service';
import { from } from 'rxjs';
import {
  type PageList,
  PAGE_LISTS,
  allPagesOf,
  copyOfTile,
  listOfPage,
  moved,
  retabbed,
  tilesOn,
  withPage,
  withRenamedChoices,
  withTiles,
  withoutPage,
} from './app-edits';
import { AnswerPlaces } from './answer-places';
import { AppForms } from './app-forms';
import { AppTilesPreviewComponent } from './app-preview.component';
import { AppStore, NotSent } from './app-store';
import { type Entry, EntryListComponent } from './entry-list.component';
import type { AppCreatorDrawflowComponent } from './flow-editor.page';
import { FormsViewComponent } from './forms-view.component';
import type { LiveApp } from './live-app.flows';
import { TILE_CATEGORIES, type TileBlock, tileBlocks } from './palette';
import { entryOf } from './tile-entry';
import { takesPress } from '../tile-settings';

/** What is kept on the device if the session ends before the author has saved. */
export interface AppWork {
  /**
   * The app with the author's edits, including those that were not sent to the backend.
   */
  app: CustomApp;
  /** The app as the backend has it; nothing for a new app. */
  stored?: CustomApp;
}

type View = 'pages' | 'layout' | 'pagesview' | 'forms' | 'data' | 'settings';

const VIEWS: { name: View; icon: string }[] = [
  { name: 'pages', icon: 'pages' },
  { name: 'layout', icon: 'layout' },
  { name: 'pagesview', icon: 'grid-view' },
  { name: 'forms', icon: 'note' },
  { name: 'data', icon: 'database' },
  { name: 'settings', icon: 'settings' },
];
/** Only administrators see the other views. */
const FOR_ALL: View[] = ['pages', 'layout'];
const TITLES: Record<PageList, string> = { pages: 'PAGES', topPages: 'TOPPAGES', modalPages: 'MODALPAGES' };
/** Milliseconds that the preview needs to draw itself again. Then it can be scrolled back. */
const UNTIL_DRAWN = 500;

@Component({
  selector: 'app-creator-page',
  imports: [
    AppFormDynamicComponent,
    AppTilesPreviewComponent,
    EntryListComponent,
    FormsViewComponent,
    NgComponentOutlet,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './creator.page.html',
  styleUrl: './creator.page.css',
})
export class AppCreatorPageComponent extends BasePage {
  /** Input, as everything in it. */
  readonly app = signal<CustomApp>({ _id: '' } as CustomApp);
  /** The app as the backend has it; nothing for a new app. */
  stored?: CustomApp;

  private readonly menus = inject(MenusService);
  private readonly store = inject(AppStore);
  private readonly kept = inject(KeptWork);
  private readonly forms = inject(AppForms);
  private readonly places = inject(AnswerPlaces);
  private readonly models = inject(CustomModelsService);
  private readonly mirrors = inject(LiveMirror);
  private readonly features = inject(FEATURES);
  private readonly accountMenu = inject(AccountMenu);
  private readonly preview = viewChild(AppTilesPreviewComponent);

  protected readonly logo = toSignal(from(this.utils.getAppLogo()));
  protected readonly isAdvancedMode = this.isAdmin;
  /**
   * The tabs follow the order of PAGE_LISTS, so pagesTabIndex serves as an index into both.
   */
  protected readonly tabsOfLists = PAGE_LISTS.map((value) => ({ title: this.translate.get(TITLES[value]), value }));
  protected readonly categories = TILE_CATEGORIES;
  protected readonly blocks = tileBlocks(this.features);
  private readonly icons = new Map(this.blocks.map(({ type, icon }) => [type, icon]));

  protected readonly currentPage = signal<View>('pages');
  protected readonly pagesTabIndex = signal(0);
  /**
   * May be empty or name a page that has since been deleted; currentAppPage then falls back to the
   * first page.
   */
  private readonly pageId = signal<string | undefined>(undefined);
  protected readonly currentAppPageTabIndex = signal(0);
  protected readonly selectedDevice = signal<DeviceFrame>(deviceFrameList[0]);
  protected readonly isSelectMode = signal(true);
  protected readonly chosenTile = signal<string | undefined>(undefined);
  protected readonly zoom = signal(50);
  protected readonly datasets = signal<Type<object> | undefined>(undefined);

  protected readonly allPages = computed(() => allPagesOf(this.app()));
  /**
   * Looks the page up by its id instead of keeping the object, because edits put new objects into
   * the app. The result is undefined only when the app has no pages at all.
   */
  protected readonly currentAppPage = computed(
    () => this.allPages().find(({ _id }) => _id === this.pageId()) ?? this.allPages().at(0),
  );
  protected readonly pageTabs = computed(() =>
    (this.currentAppPage()?.tabs ?? []).map((value) => ({ title: this.translate.get(value), value })),
  );
  /**
   * Limits the index to the tabs that exist, because an edit of the page can remove some. With
   * index 2 and two tabs left, min(2, 1) gives the second tab. A page without tabs gives index -1,
   * which finds nothing, so the tab is undefined.
   */
  private readonly tab = computed(
    () => this.pageTabs()[Math.min(this.currentAppPageTabIndex(), this.pageTabs().length - 1)]?.value,
  );
  protected readonly currentTiles = computed(() => {
    const page = this.currentAppPage();
    return page ? tilesOn(page, this.tab()) : [];
  });
  /**
   * Keeps the order of currentTiles, so the positions that the list reports after a drag can be
   * used on the tiles directly.
   */
  protected readonly tileEntries = computed(() =>
    this.currentTiles().map((tile) => entryOf(tile, this.icons, (key) => this.translate.get(key))),
  );
  /** Without tiles there is nothing to arrange: the author opens such a page from the list of pages. */
  protected readonly views = computed(() =>
    VIEWS.filter(
      ({ name }) =>
        (this.isAdvancedMode || FOR_ALL.includes(name)) &&
        (name !== 'layout' || this.currentPage() === name || this.currentTiles().length),
    ),
  );
  /**
   * The list of pages whose tab is open. Moving a page and adding one both apply to this list.
   */
  protected readonly pageList = computed(() => PAGE_LISTS[this.pagesTabIndex()]);
  protected readonly pageEntries = computed(() => (this.app()[this.pageList()] ?? []).map((page) => this.entryOfPage(page)));
  /** The choice of the page that is shown above its tiles, grouped by the lists to which the pages belong. */
  protected readonly pageGroups = computed(() =>
    PAGE_LISTS.map((name) => ({ title: name === 'pages' ? '' : TITLES[name], pages: this.app()[name] ?? [] })).filter(
      ({ pages }) => pages.length,
    ),
  );
  /**
   * The place of the current page among the ordinary pages. A page of another list is not found
   * there, and the -1 becomes 0, the first page.
   */
  protected readonly previewIndex = computed(() =>
    Math.max(
      (this.app().pages ?? []).findIndex((page) => page === this.currentAppPage()),
      0,
    ),
  );
  protected readonly extraPages = computed(() => {
    const values = this.app().pageOrder?.active?.values ?? [];
    return values.map(({ title: text, icon }) => ({ text, icon }));
  });
  /**
   * The datasets at the time of the last comparison, read first when the page is created.
   * followDatasets finds renamed choices by comparing the present datasets with these.
   */
  private datasetsBefore = this.models.getAll();
  /**
   * The object that the settings form works on. The form changes it in place: onSettings reads the
   * typed values from here, though nothing else sets them.
   */
  private readonly settingsData = signal<object>({});
  /**
   * The settings as they were when the view was opened or last taken over. It must be a separate
   * copy, or typing in the form would change it too and no difference would be found.
   */
  private settingsBefore: object = {};
  protected readonly settings = computed(() => ({
    formDefinition: this.appFormDefinition,
    data: this.settingsData(),
    focusForm: false,
    hideToolbar: true,
    loaderClass: 'absolute',
  }));

  /**
   * Decides when to save, ask or keep the work, and calls back into this page to do it. After
   * startAnew there is no stored app, so the next save reads and merges nothing and treats the app
   * as a new one.
   */
  private readonly unsaved = new UnsavedWork({
    save: () => this.save(),
    startAnew: () => (this.stored = undefined),
    leave: () => this.leave(),
    keep: () => this.keepWork(),
  });
  protected readonly canSave = this.unsaved.canSave;
  /**
   * Exists from the first QR code until letGo. While it is empty, edits are not sent to a phone.
   */
  private mirror?: Mirror<LiveApp>;
  /**
   * Where the preview was last scrolled to, so that onTilesUpdated can return there after the
   * tiles are drawn again.
   */
  private scrollTop = 0;
  /** The open editor of steps, and what is done with the steps when it closes. */
  private drawing?: { modal?: ZuxIonModal; take(flow: unknown): void };
  /**
   * The place on the device for unsaved work on this app, found by the id that the app has when
   * the page opens.
   */
  private place?: WorkPlace<AppWork>;

  override ngOnInit(): void {
    super.ngOnInit();
    const app = this.app();
    // Compares the objects, not their contents. Whoever opens an unchanged app must therefore pass
    // the same object as app and stored; a new app, or work restored as two objects, counts as
    // unsaved from the start.
    this.unsaved.isDirty.set(app !== this.stored);
    this.place = this.kept.at(`apps/${app._id}`);
    // Steps that the author tries open the pages of this app.
    this.session.customAppInCreator = app;
    // Logging out can end the session before the page is destroyed, so letGo may run twice. The
    // second run finds no mirror and does no harm to the first.
    this.addSubscription(this.authentication.logout$, () => this.letGo());
    addEventListener('popstate', this.onWayBack);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    removeEventListener('popstate', this.onWayBack);
    this.letGo();
  }

  // Which view, page and tab the author sees

  protected onView(view: View): void {
    // Comes first, so that the copies made below for the settings already hold the renamed
    // choices.
    this.followDatasets();
    this.currentPage.set(view);
    if (view === 'data') void this.loadDatasets();
    if (view !== 'settings') return;
    // Two separate copies: one stays as it is for comparison, the other is changed by the form.
    this.settingsBefore = deepCopy(this.app());
    this.settingsData.set(deepCopy(this.app()));
  }

  /** Choices may have been renamed in the view "Data". */
  private followDatasets(): void {
    const datasets = this.models.getAll();
    // Sets the app directly and not through change, so following a renamed choice does not by
    // itself mark the work as unsaved.
    this.app.set(withRenamedChoices(this.app(), datasets, this.datasetsBefore));
    // Moves the basis of comparison on, so that the next call looks only for choices renamed after
    // this one.
    this.datasetsBefore = datasets;
  }

  protected onPageSelect(id: string): void {
    this.choosePage(id);
    this.currentPage.set('layout');
  }

  protected choosePage(id: string): void {
    // The tab, the chosen tile and the scroll position belong to the page shown before, so they
    // are reset together with it.
    this.pageId.set(id);
    this.currentAppPageTabIndex.set(0);
    this.chosenTile.set(undefined);
    this.scrollTop = 0;
  }

  /** When the author presses a tile in the preview of the whole app. */
  protected async onTilePicked({ _id }: Tile): Promise<void> {
    // Searches all pages, since the pressed tile need not be on the current one.
    const page = this.allPages().find(({ tiles }) => tiles?.some((tile) => tile._id === _id));
    if (!page) return;
    const tab = page.tiles?.find((tile) => tile._id === _id)?.tab;
    this.onPageSelect(page._id);
    // Has to come after onPageSelect, which resets the tab to 0, and before onTileEdit, which
    // finds tiles on the current tab only. With tabs ["a", "b"], a tile on "b" gives 1. A tile
    // without a tab gives -1, raised to 0, and a page without tabs gives 0 as well.
    this.currentAppPageTabIndex.set(Math.max(page.tabs?.indexOf(tab ?? '') ?? 0, 0));
    await this.onTileEdit(_id);
  }

  protected onPageTab({ nextIndex }: TabChange['detail']): void {
    this.currentAppPageTabIndex.set(nextIndex);
  }

  protected onHelp(event: Event): void {
    const look = menuEntry('DARKMODE', 'darkmode', () => this.utils.toggleDarkTheme());
    const buttons = [...this.accountMenu.getMenuHelpCenterOptions(), ...(this.utils.isDarkModeAvailable() ? [look] : [])];
    void this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  protected async onChangeDevice(): Promise<void> {
    const answer = await this.dialog.modal<string>({
      component: 'zux-device-list',
      data: { selectedDevice: this.selectedDevice() },
      cssClass: 'quickview half-top shadow',
      ...modalAnimations('X', true),
    });
    // A dismissed dialog gives no title to look for, and the earlier device stays.
    const device = deviceFrameList.find(({ displayTitle }) => displayTitle === answer?.data);
    if (device) this.selectedDevice.set(device);
  }

  protected onScroll({ scrollTop = 0 }: { scrollTop?: number } = {}): void {
    this.scrollTop = scrollTop;
  }

  // Pages

  protected readonly menuOfPage = (id: string): ButtonConfig[] => [
    menuEntry('ZUVEXAEDIT', 'pen', () => this.onPageEdit(id)),
    ...(this.pageList() === 'topPages' ? [menuEntry('ACTIONS', 'workflow', () => this.onShowPageActions(id))] : []),
    menuEntry('DELETE', 'delete', () => this.onPageDelete(id)),
  ];

  protected async onPageEdit(id?: string): Promise<void> {
    // Read before the form opens, so that the page goes into the list from which the author
    // started.
    const list = this.pageList();
    const before = this.allPages().find(({ _id }) => _id === id);
    const page = await this.forms.editPage(list, before);
    if (!page) return;
    // Reads the page again, because its tiles and steps can change while the form is open. The
    // form's older copy of them would undo that, so both are taken from the current page. For a
    // new page nothing is found and both stay empty.
    const current = this.allPages().find(({ _id }) => _id === page._id);
    this.change(withPage(this.app(), retabbed({ ...page, tiles: current?.tiles, flow: current?.flow }, before?.tabs), list));
    // A new page becomes the current one, but only after change has put it into the app.
    if (!before) this.pageId.set(page._id);
  }

  protected async onPageDelete(id: string): Promise<void> {
    const { text = '' } = this.allPages().find(({ _id }) => _id === id) ?? {};
    // A page that other parts of the app refer to is not deleted; the dialog names those parts
    // instead. An empty text means there are none, and then the author is asked to confirm.
    const uses = usesInApp(this.app(), id).join(', ');
    if (!uses) return void ((await this.isSure(text)) && this.change(withoutPage(this.app(), id)));
    const parent = this.translate.get(text);
    await this.dialog.alert('DELETE', [this.translate.get('DATASETISUSED', { parent, child: uses })]);
  }

  protected onPageMoved({ from, to }: { from: number; to: number }): void {
    const list = this.pageList();
    // Replaces only the list that is open. With "topPages" open, pages and modalPages stay the
    // same arrays.
    this.change({ ...this.app(), [list]: moved(this.app()[list] ?? [], from, to) });
  }

  protected async onShowPageActions(id: string): Promise<void> {
    const page = this.allPages().find(({ _id }) => _id === id);
    if (!page) return;
    await this.openFlow({ page, type: 'page' }, (flow) => {
      // The page is looked up again when the steps are taken over, so that other edits made in the
      // meantime stay. If the page is gone by then, the steps are dropped.
      const current = this.allPages().find(({ _id }) => _id === id);
      if (current) this.change(withPage(this.app(), { ...current, flow }));
    });
  }

  // Tiles

  protected readonly menuOfTile = (id: string): ButtonConfig[] => {
    // For a tile with a chart, the pen opens the editor of the chart, and the form of the tile
    // moves to an entry of its own. Other tiles have just the form. Steps are offered only where a
    // press on the tile can start them.
    const tile = this.tileOf(id);
    const chart = tile?.chartDefinition as ChartDefinition | undefined;
    return [
      menuEntry('ZUVEXAEDIT', 'pen', () => (chart ? this.onChartEditBlock(id) : this.onTileEdit(id))),
      ...(chart ? [menuEntry('SETTINGS', 'settings', () => this.onTileEdit(id))] : []),
      ...(tile && takesPress(tile) ? [menuEntry('ACTIONS', 'workflow', () => this.onShowTileActions(id))] : []),
      menuEntry('DELETE', 'delete', () => this.onTileDelete(id)),
    ];
  };

  /**
   * Turns a block of the palette into a tile. A chart is built in its own editor first and then
   * added without the tile form; if the author cancels there, no tile is added. Other blocks show
   * the form unless they are marked autoAdd.
   */
  protected async onLayoutAddBlock({ field: block }: { field: TileBlock }, index?: number): Promise<void> {
    const { type, icon, config, autoAdd } = block;
    const tile: Partial<Tile> = { ...config, type, icon, layout: 'layout12x12', title: this.translate.get(block.title) };
    if (type !== 'chart') return this.onTileAdd(tile, autoAdd, index);
    const chartDefinition = await this.utils.addChart();
    if (chartDefinition)
      await this.onTileAdd({ ...tile, title: chartDefinition.title || tile.title, chartDefinition }, true, index);
  }

  /**
   * The index counts the tiles in view, not all tiles of the page. The default Infinity is cut to
   * the length of the list by toSpliced, so the tile goes to the end; index 0 puts it first. With
   * autoAdd the form is skipped, and the tile gets its id here.
   */
  protected async onTileAdd(given: Partial<Tile> = { layout: 'layout12x12' }, autoAdd = false, index = Infinity): Promise<void> {
    if (!this.currentAppPage()) return void (await this.dialog.alert('TILES', 'STARTADDINGPAGES'));
    const tile = autoAdd ? ({ ...given, _id: newObjectId() } as Tile) : await this.forms.editTile(this.app(), given, true);
    if (!tile) return;
    // Without the tab in view, the new tile would not belong to the tiles among which it is
    // inserted.
    if (this.tab()) tile.tab = this.tab();
    this.onTilesUpdated(this.currentTiles().toSpliced(index, 0, tile));
    this.chosenTile.set(tile._id);
  }

  protected async onTileEdit(id: string): Promise<void> {
    this.chosenTile.set(id);
    const before = this.tileOf(id);
    // An id that is not in view opens no form, and a cancelled form leaves the tile as it was.
    const tile = before && (await this.forms.editTile(this.app(), before));
    if (tile) this.replaceTile(tile);
  }

  protected async onChartEditBlock(id: string): Promise<void> {
    const tile = this.tileOf(id);
    const chartDefinition = tile && (await this.utils.editChart(tile.chartDefinition as ChartDefinition));
    // An empty title in the chart keeps the title that the tile had.
    if (tile && chartDefinition) this.replaceTile({ ...tile, title: chartDefinition.title || tile.title, chartDefinition });
  }

  protected async onTileDelete(id: string): Promise<void> {
    if (await this.isSure(this.tileEntries().find((entry) => entry.id === id)?.title))
      this.onTilesUpdated(this.currentTiles().filter(({ _id }) => _id !== id));
  }

  protected onTileMoved({ from, to }: { from: number; to: number }): void {
    this.onTilesUpdated(moved(this.currentTiles(), from, to));
  }

  protected async onShowTileActions(id: string): Promise<void> {
    const tile = this.tileOf(id);
    if (!tile) return;
    await this.openFlow({ tile, type: 'tile' }, (flow) => {
      // As with pages, the steps go into the tile as it is now, not into the one from before the
      // editor opened.
      const current = this.tileOf(id);
      if (current) this.replaceTile({ ...current, flow });
    });
  }

  /** The tiles that the tenant had before there were custom apps. */
  protected get tenantTiles(): Tile[] {
    return this.isAdvancedMode ? ((this.session.tenant?.['zuvexaPageTiles'] ?? []) as Tile[]) : [];
  }

  protected onCopyTenantTiles(): void {
    // Adds copies behind the present tiles and puts them all on the tab in view, whatever tab they
    // had before.
    this.onTilesUpdated([...this.currentTiles(), ...this.tenantTiles.map((tile) => ({ ...copyOfTile(tile), tab: this.tab() }))]);
  }

  /**
   * Adding, replacing, moving and deleting tiles all end here. The given tiles are the complete
   * new list for the current page and tab, so a tile left out is removed; withTiles receives the
   * tab to tell which tiles are meant.
   */
  private onTilesUpdated(tiles: Tile[]): void {
    const page = this.currentAppPage();
    if (!page) return;
    this.change(withPage(this.app(), withTiles(page, tiles, this.tab())));
    // Kept in a constant, because onScroll may overwrite the field while the preview is being
    // drawn again.
    const position = this.scrollTop;
    if (position > 0) setTimeout(() => this.preview()?.scrollTo(position), UNTIL_DRAWN);
  }

  /**
   * Swaps the tile with the same id and keeps its position. If no tile has that id, the list stays
   * equal, but the app still counts as changed.
   */
  private replaceTile(tile: Tile): void {
    this.onTilesUpdated(this.currentTiles().map((other) => (other._id === tile._id ? tile : other)));
  }

  /**
   * Searches the current page and tab only, so the right ones must be chosen before this is
   * called.
   */
  private tileOf(id: string): Tile | undefined {
    return this.currentTiles().find(({ _id }) => _id === id);
  }

  // The app itself

  protected onSettings(): void {
    const now = deepCopy(this.settingsData());
    // Only what was just typed: somebody else may have changed the rest since the form was opened.
    const typed = Object.entries(changedValues(now, this.settingsBefore)).filter(([name]) => !name.startsWith('_'));
    // Makes the values just taken over the new basis, so that the next call reports only what is
    // typed after them.
    this.settingsBefore = now;
    // Lays the typed fields over the present app. If only the title was changed from "Shop" to
    // "Store", just the title is replaced, and pages edited since the form was opened stay.
    if (typed.length) this.change({ ...this.app(), ...(Object.fromEntries(typed) as Partial<CustomApp>) });
  }

  /**
   * The way for the author's edits into the app: it marks the work as unsaved, lets tried steps
   * see the new app and updates a connected phone. It expects a new object, because save compares
   * objects to notice edits made while it was waiting.
   */
  private change(app: CustomApp): void {
    this.app.set(app);
    this.unsaved.isDirty.set(true);
    this.session.customAppInCreator = app;
    if (this.mirror) void this.updatePhone(app, this.mirror);
  }

  /** Sends the changes to the phone that shows the app. New pictures are uploaded first, because the phone loads them from there. */
  private async updatePhone(app: CustomApp, mirror: Mirror<LiveApp>): Promise<void> {
    // If a picture cannot be uploaded, the phone still gets the rest.
    await this.store.sendPictures(app).catch((error: unknown) => this.log.error('The phone does not see all pictures.', error));
    // Reads the app again after the upload. If the author has gone on editing, the phone gets the
    // newest state, and a slow upload cannot bring back an older one.
    const { title, pages, topPages, modalPages } = this.app();
    // The mirror may have been ended while the pictures were on their way; then nothing is
    // published.
    if (mirror === this.mirror) mirror.publish({ title, pages, topPages, modalPages });
  }

  protected async onShowQrCode(): Promise<void> {
    if (this.network.isOffline()) return void (await this.dialog.alert('CAUTION', 'APPSAVEOFFLINE'));
    // Uses a running mirror again, so that a phone already connected stays connected when the code
    // is shown a second time.
    this.mirror ??= this.mirrors.start<LiveApp>(LIVE_APP, this.session.tenant?._id);
    const { mirror } = this;
    // Not awaited: the code appears without waiting for the pictures.
    void this.updatePhone(this.app(), mirror);
    const code = await renderQrCode(mirror.address, document.createElement('canvas'), 'large', '', true);
    await this.dialog.alert('SHAREONMOBILE', 'SCANTOTRYAPP', null, 'with-code', code);
  }

  // Saving and leaving

  protected onSave(): Promise<boolean> {
    return this.unsaved.save();
  }

  /**
   * Answers true when the app is stored, false when the author has to act or stopped the saving,
   * and "gone" when the backend no longer has the stored app.
   */
  private async save(): Promise<boolean | 'gone'> {
    if (this.network.isOffline()) {
      await this.dialog.alert('CAUTION', 'APPSAVEOFFLINE');
      return false;
    }
    // Must run before the app is read below, so that renamed choices are part of what is saved.
    this.followDatasets();
    const app = this.app();
    // A title of spaces only counts as missing. The settings are opened so that the author can
    // enter one.
    if (!app.title?.trim()) {
      this.onView('settings');
      await this.dialog.alert('NOTSAVED', 'APPNEEDSTITLE', 'rejected', 'danger');
      return false;
    }
    if (!(await this.mayReplace(app))) return false;
    try {
      // A failed upload ends in the catch below, before the app itself is written.
      await this.store.sendPictures(app);
      const theirs = this.stored && (await this.store.readStored(this.stored));
      // Merges three versions: the stored one as the common base, the author's and the backend's.
      // If the base says "Goods", the author "All goods", and the backend has only changed a
      // filter, the result holds both changes. A new app has no other version and is taken as it
      // is.
      const { value, isClash } = theirs ? mergeEdits(this.stored ?? theirs, app, theirs) : { value: app, isClash: false };
      const question = { header: 'CAUTION', message: 'APPCHANGEDELSEWHERE', cssClass: 'danger' };
      // Nothing has been written yet, so declining here leaves both the backend and the author's
      // edits as they are.
      if (isClash && !(await this.dialog.confirm(question))) return false;
      const saved = await this.store.save(value, theirs ?? this.stored);
      this.stored = saved;
      await this.place?.forget();
      // The author can go on editing during the requests. Each edit sets a new object, so the same
      // object means that nothing was added.
      const isSame = this.app() === app;
      // Later edits are merged onto the saved version instead of being lost, and the work then
      // stays marked as unsaved. The version sent is the base, so only what was typed after it
      // counts as new.
      this.app.set(isSame ? saved : mergeEdits(app, this.app(), saved).value);
      this.unsaved.isDirty.set(!isSame);
      this.session.customAppInCreator = this.app();
    } catch (error) {
      // Only an app that was stored before can be gone. For a new app a 404 is reported like any
      // other failure.
      if (this.stored && statusOf(error) === 404) return 'gone';
      await this.tellNotSaved(error);
      return false;
    }
    await this.store.announce();
    void this.dialog.createToast({
      message: this.translate.get('SAVESUCCESSFUL', { type: this.translate.get('CUSTOMAPP') }),
      duration: 2000,
      position: 'top',
      closable: false,
    });
    return true;
  }

  /** Users see one app only: the active one that was saved last. Asks the author whether this app may replace another active one. */
  private async mayReplace({ _id, title, isActive }: CustomApp): Promise<boolean> {
    const shown = this.session.customApp as CustomApp | undefined;
    // No question is needed if this app is not active, if users see no app yet, or if they already
    // see this one.
    if (!isActive || !shown || shown._id === _id) return true;
    const [own, other] = [title, shown.title].map((text) => this.translate.get(text ?? ''));
    const message = [this.translate.get('APPREPLACESOTHER', { title: own, other })];
    // Only a clear yes counts; a dismissed dialog stops the saving.
    return (await this.dialog.confirm({ header: 'CAUTION', message })) === true;
  }

  private async tellNotSaved(error: unknown): Promise<void> {
    this.log.error('The app is not saved.', error);
    // Names the pictures if they are the reason. For other errors, or without titles, the general
    // text is shown.
    const titles = error instanceof NotSent ? error.titles.map((title) => this.translate.get(title)).join(', ') : '';
    const message = titles ? [this.translate.get('PICTURESNOTSENT', { titles })] : 'NOTSAVEDTEXT';
    await this.dialog.alert('NOTSAVED', message, 'rejected', 'danger');
  }

  /** The dialog calls this when the user presses Escape or goes back. */
  beforeDismiss(): Promise<void> {
    return this.unsaved.askToLeave();
  }

  private async leave(): Promise<void> {
    // An app that was never stored leaves things behind that belong to no app, so the store is
    // told to discard them. Closing does not wait for this, and a failure is only logged.
    if (!this.stored) this.store.discard(this.app()).catch((error: unknown) => this.log.error('Forms of no app stay.', error));
    await this.closeModal(this.stored);
  }

  /** Keeps unsaved changes on the device when the session has ended: then the author cannot be asked. */
  private async keepWork(): Promise<void> {
    // Steps in an open editor are not in the app yet. They are taken over first, which also marks
    // the work as unsaved, so isDirty must be read after that.
    const flow = (this.drawing?.modal?.componentInstance as AppCreatorDrawflowComponent | undefined)?.flow;
    if (flow) this.drawing?.take(flow);
    this.drawing = undefined;
    if (this.unsaved.isDirty()) await this.place?.keep({ app: this.app(), stored: this.stored });
  }

  /** The browser's way back closes what is open on top: a form, the editor of steps, or the creator itself. */
  private readonly onWayBack = (): void => void this.dialog.modalDismissLatest();

  /** Steps use the tenant's own app again, and the QR code for the phone stops working. */
  private letGo(): void {
    this.session.customAppInCreator = null;
    const { mirror } = this;
    // Cleared before the mirror is ended, so that an update still waiting for its pictures no
    // longer publishes, and a second call does not end the mirror again.
    this.mirror = undefined;
    mirror?.end().catch((error: unknown) => this.log.error('The mirror of the app stays.', error));
  }

  private async openFlow(
    data: { tile: Tile; type: 'tile' } | { page: CustomAppPage; type: 'page' },
    take: (flow: unknown) => void,
  ): Promise<void> {
    const { AppCreatorDrawflowComponent: component } = await import('./flow-editor.page');
    // Set before the editor opens. The same object goes to the dialog as its context, and through
    // its modal keepWork reaches the editor's steps if the session ends meanwhile.
    this.drawing = { take };
    const answer = await this.dialog.modal({
      component,
      data: { ...data, app: this.app() },
      cssClass: 'fullscreen',
      currentModalContext: this.drawing,
      ...modalAnimations('X', true),
    });
    this.drawing = undefined;
    // Closing the editor without an answer leaves the old steps in place.
    if (!answer?.data) return;
    take(answer.data);
    // Runs after take, because it needs the app with the new steps in it. If it fails, the error
    // is shown and the steps stay.
    await this.places.complete(this.app()).catch((error: unknown) => this.utils.showGenericError(error));
  }

  private async loadDatasets(): Promise<void> {
    await this.utils.lazyLoadFromModule('@dataset');
    // The component is looked up by its name, which works only once its module is loaded.
    this.datasets.set(UtilsService.getComponent('AppDatasetPageComponent'));
  }

  private entryOfPage(page: CustomAppPage): Entry {
    const { _id: id, text = '', icon, tiles = [], flow, aclRolesRef } = page;
    // The note mentions steps only for a page without tiles. A page with steps and three tiles
    // shows the count of 3.
    const note =
      flow && !tiles.length ? this.translate.get('ACTIONS') : this.translate.get('TILECOUNT', { smart_count: tiles.length });
    // Only pages in topPages get the button for steps, just as menuOfPage offers the entry only
    // there.
    const isTop = listOfPage(this.app(), id) === 'topPages';
    return { id, title: this.translate.get(text), note, icon, isLocked: !!aclRolesRef?.length, hasFlow: isTop && !!flow };
  }

  private async isSure(title = ''): Promise<boolean> {
    const message = [this.translate.get('DELETEPARTCONFIRM', { title: this.translate.get(title) })];
    return (await this.dialog.confirm({ header: 'DELETE', message, cssClass: 'danger' })) === true;
  }

  /**
   * The form for the settings of the app. The one for a new app shows some of these fields on a tab of their own; here all stand together.
   */
  private get appFormDefinition(): FormField[] {
    const fields = ModelRegistry.getModelByCollectionName('customapps')?.formFields ?? [];
    // The phone's own pages, offered below as values for the field that orders the pages.
    const beside = this.menus.getPhonePages().map(({ name, text: title, icon }) => ({ _id: name, name, title, icon }));
    return fields.map((field) => {
      if (field.name === 'pageOrder.active.values') return { ...field, values: beside };
      // Takes the tab off the fields marked "startfromscratch", so that they stand among the
      // others. Fields with another tabValue get both properties back unchanged.
      const { tab, tabValue, ...others } = field as FormField & { tab?: string; tabValue?: string };
      return (tabValue === 'startfromscratch' ? others : { ...others, tab, tabValue }) as FormField;
    });
  }
}
