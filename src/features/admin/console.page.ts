/** The console of administrators: a list for each kind of record that their company works with, and a few other views. */
import { NgComponentOutlet } from '@angular/common';
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type OnInit,
  computed,
  inject,
  runInInjectionContext,
  signal,
  viewChild,
} from '@angular/core';
import type { Type } from '@angular/core';
import { CoreConfigConstants } from '@core/services/core-config.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import type { WebMenuItem } from '@design-system/widgets/menus/side-menu-entries';
import type { SideMenuLogo } from '@design-system/widgets/menus/zux-side-menu';
import '@design-system/widgets/menus/zux-side-menu';
import '@design-system/widgets/overlays/zux-collapsible';
import '@design-system/widgets/zux-ion-content';
import { ModelRegistry } from '@models';
import type { AdminEntry, AdminList, AdminSettings } from '@shell/lists/admin-entry';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import '@design-system/foundation/components/zux-icon-button';
import { FEATURES } from '@shell/utils/feature';
import { isArchive } from './collections/archive';
import { ConsoleFrame, ConsoleHeaderComponent } from './console-header.component';
import { FOR_ADMINISTRATORS, mayDo, menuOf, writersOf } from './console-menu';
import { ListMenu } from './list-menu';
import { PlacedSheet } from './placed-stores';

/**
 * Everything shown follows from a few signals. loadEntries fills the menu and opens the first
 * entry; onSelectEntry then either loads a component into view, or sets settings and
 * collectionName, from which selectedGridConfig is worked out anew. Views inside the page reach it
 * through ConsoleFrame, which is provided as this same instance.
 */
@Component({
  selector: 'app-configuration-page',
  host: { class: 'page', style: '--page-edge: var(--spacing-24)' },
  imports: [AppGridComponent, ConsoleHeaderComponent, NgComponentOutlet, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './console.page.html',
  styleUrl: './console.page.css',
  providers: [{ provide: ConsoleFrame, useExisting: AppConfigurationPageComponent }, PlacedSheet],
})
export class AppConfigurationPageComponent extends BasePage implements OnInit, ConsoleFrame {
  /** The path by which the shell finds the page. */
  static readonly path = 'security';

  /** The list or collection with which the console opens, and whether it begins with a new record. */
  start?: { list?: string; isNew: boolean };
  readonly isExpanded = this.pageExpanded.asReadonly();
  /**
   * Empty until loadEntries is done; after that, sorted by position and without the entries that
   * the user may not see.
   */
  protected readonly entries = signal<readonly AdminEntry[]>([]);
  protected readonly entry = signal<AdminEntry | undefined>(undefined);
  readonly section = computed(() => this.entry()?.title ?? '');
  /**
   * Only set for entries that load a component, and only once it has arrived.
   */
  protected readonly view = signal<Type<object> | undefined>(undefined);
  /**
   * Can differ from the value of the open entry, because the archive switch changes the collection
   * and leaves the entry selected.
   */
  protected readonly collectionName = signal('');
  protected readonly logoItem = signal<SideMenuLogo | undefined>(undefined);
  protected readonly topItems = computed<WebMenuItem[]>(() =>
    menuOf(this.entries(), this.entry(), (entry) => this.onSelectEntry(entry)),
  );
  /** The settings of the list that is shown. */
  protected readonly selectedGridConfig = computed<GridSettings>(() => {
    // These two are taken out because the page calls them itself, in onCreate and onShowMore. Of
    // the rest, what a list sets replaces the defaults below, but not what stands after the
    // spread, such as collectionName and editable.
    const { onCreate: _, moreActions: _more, ...settings } = this.settings();
    const collectionName = this.collectionName();
    return {
      displayType: 'card-grid',
      multiple: true,
      showGlobalActions: true,
      hasDefaultQuickView: true,
      forceSelect: true,
      keepSelection: true,
      showSearch: true,
      showFilters: true,
      showSelectAll: true,
      quickViewClass: 'no-top',
      emptyStateActions: this.allowCreate() ? [{ text: this.createText, handler: () => this.onCreate() }] : undefined,
      ...settings,
      secondaryActions: [...(settings.secondaryActions ?? []), this.rowHistory],
      collectionName,
      editable: this.isEditable(),
      customViewsId: collectionName ? `security${collectionName}` : undefined,
      ...(this.list?.hasArchive && {
        // Whoever leaves goes into the archive: what he has written and done keeps his name.
        allowDelete: isArchive(collectionName),
        advancedFiltersFields: [
          ...(settings.advancedFiltersFields ?? []).filter(({ name }) => name !== 'tags'),
          { name: 'tags', collectionName },
        ],
        searchActions: [...(settings.searchActions ?? []), this.archiveSwitch],
      }),
    };
  });

  /**
   * Built once each time a list is opened. Views that load a component leave the settings of the
   * previous list here, so check the open entry, too, before relying on them.
   */
  private readonly settings = signal<AdminSettings>({});
  private readonly grid = viewChild(AppGridComponent);
  private readonly outlet = viewChild(NgComponentOutlet);
  private readonly features = inject(FEATURES);
  private readonly menu = inject(ListMenu);
  protected readonly hasHelp = Boolean(inject(CoreConfigConstants).helpDeskHost);
  /**
   * The grid is passed as a function because the view query has no result yet while the fields are
   * initialised.
   */
  private readonly rowHistory = this.menu.historyOfRow(() => this.grid());

  /**
   * Only names a collection when the console was asked for one that has no entry. For 'user',
   * which has an entry, the result is undefined, and the database view starts with its own
   * default.
   */
  get wantedCollection(): string | undefined {
    const { list } = this.start ?? {};
    return this.entries().some(({ value }) => value === list) ? undefined : list;
  }

  private get list(): AdminList | undefined {
    const entry = this.entry();
    return entry && !('load' in entry) ? entry : undefined;
  }

  /** The button that changes between archived records and the others. */
  private get archiveSwitch() {
    // Read inside selectedGridConfig, so the colour of the button follows each change of the
    // collection.
    const isOn = isArchive(this.collectionName());
    return {
      text: 'ARCHIVEDRECORDS',
      icon: 'archive',
      iconSlot: 'start',
      size: 'small',
      color: isOn ? 'app-color' : 'light',
      // Changes the collection only: the settings stay, and the grid gets a new configuration
      // through the computed signal.
      handler: () => this.collectionName.set(ModelRegistry.toggleArchiveCollectionName(this.collectionName())),
    };
  }

  /**
   * Neither call is awaited, so the page appears before the entries and the logo are there.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    void this.loadEntries();
    void this.showLogo();
  }

  /**
   * The check for a list matters while a loaded view is open: collectionName then still holds the
   * previous list's collection.
   */
  allowCreate(): boolean {
    return !!this.list && this.mayCreate(this.collectionName());
  }

  listOf(collectionName: string): AdminList | undefined {
    const entry = this.entries().find(({ value }) => value === collectionName);
    return entry && !('load' in entry) ? entry : undefined;
  }

  mayCreate(collectionName: string): boolean {
    const list = this.listOf(collectionName);
    // A list without a create rule is open to everybody, so its undefined is passed on to mayDo.
    // Falling back to writersOf in that case could forbid what the list allows.
    return !isArchive(collectionName) && mayDo(list ? list.create : writersOf(collectionName), this.authentication);
  }

  mayEdit(collectionName: string): boolean {
    const list = this.listOf(collectionName);
    return mayDo(list ? list.edit : writersOf(collectionName), this.authentication);
  }

  isEditable(): boolean {
    // Only an explicit false in the settings turns editing off; a missing value leaves the
    // decision to the rights.
    return !!this.list && this.settings().editable !== false && this.mayEdit(this.collectionName());
  }

  /** The modal calls this when somebody presses Escape or goes back. */
  async beforeDismiss(): Promise<void> {
    if (await this.mayLeaveView()) await this.closeModal();
  }

  /** Lets the view ask first when something in it was typed and not saved: it would be lost. */
  private async mayLeaveView(): Promise<boolean> {
    const view = this.outlet()?.componentInstance as { canDeactivate?(): Promise<boolean> } | null | undefined;
    // A plain list, or a view without canDeactivate, has nothing to ask, and may be left.
    return (await view?.canDeactivate?.()) ?? true;
  }

  protected async onSelectEntry(entry: AdminEntry): Promise<void> {
    // Must come before any signal is set: when the user stays, entry and view remain as they were.
    if (!(await this.mayLeaveView())) return;
    const grid = (): AppGridComponent => this.grid() as AppGridComponent;
    // Takes the old component away first, so that it doesn't stand under the new title while the
    // next one loads.
    this.view.set(undefined);
    this.entry.set(entry);
    if ('load' in entry) {
      const view = await entry.load();
      // Loading takes time, and another entry may have been chosen meanwhile. If A arrives after B
      // was selected, A is ignored.
      if (this.entry() === entry) this.view.set(view);
      return;
    }
    // The settings functions call inject, which fails outside an injection context; after the
    // await above, there is none.
    this.settings.set(runInInjectionContext(this.injector, () => entry.settings?.(grid) ?? {}));
    this.collectionName.set(entry.value);
  }

  protected onCreate(event?: Event): unknown {
    // A list's own onCreate replaces the form of the grid and gets no event.
    return (this.settings().onCreate ?? (() => this.grid()?.onCreate(event)))();
  }

  protected onShowMore(event: Event): void {
    const grid = this.grid();
    if (grid) void this.menu.open(event, grid, this.allowCreate(), this.settings().moreActions);
  }

  protected get createText(): string {
    // An empty text counts as missing, too.
    return this.list?.createText || 'CREATE';
  }

  protected get hidesHeader(): boolean {
    const entry = this.entry();
    return !!entry && 'load' in entry && entry.hidesHeader === true;
  }

  protected onOpenFAQ(): void {
    void this.utils.showZendesk();
  }

  onToggleFullscreenLeftModal(): void {
    this.pageExpanded.update((isExpanded) => !isExpanded);
  }

  async showLogo(): Promise<void> {
    const logoHorizontal = await this.utils.getAppLogo();
    this.logoItem.set({ logoHorizontal, title: String(this.session.tenant?.['title'] ?? '') });
  }

  private async loadEntries(): Promise<void> {
    const lists = await Promise.all(this.features.flatMap(({ adminLists }) => adminLists?.() ?? []));
    const isAdmin = this.authentication.isAdmin();
    // Position 399 is shown to everybody, 400 only to administrators.
    const entries = lists.flat().filter(({ position }) => isAdmin || position < FOR_ADMINISTRATORS);
    this.entries.set(entries.sort((one, other) => one.position - other.position));
    const { list, isNew } = this.start ?? {};
    // Without a wanted list, or when neither it nor the database view is available, the console
    // opens with the first entry.
    const entryOf = (name?: string): AdminEntry | undefined => this.entries().find(({ value }) => value === name);
    // Collections without a list of their own are in the database view.
    const first = entryOf(list) ?? (list ? entryOf('database') : undefined) ?? this.entries().at(0);
    // Awaited because allowCreate below needs the entry and its collection. If the database view
    // was opened instead, there is no list, and no form follows.
    if (first) await this.onSelectEntry(first);
    if (!isNew || !this.allowCreate()) return;
    // While the console itself is being opened, no form opens.
    await this.dialog.whenFree();
    // Renders the grid now; otherwise the view query could still be empty, and onCreate would have
    // no grid to open the form in.
    this.appRef.tick();
    await this.onCreate();
  }
}
