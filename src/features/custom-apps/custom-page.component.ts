/** A page of a custom app: at an address of its own, in a dialog, or in the picture of a phone. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type OnInit,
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
import { TranslatePipe } from '@core/services/translate.pipe';
import type { ScrollDetail } from '@design-system/foundation/components/scroll-detail';
import '@design-system/foundation/components/zux-loader';
import type { DeviceFrame } from '@helpers/device-frames';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import type { CustomAppPage } from '@models/custom-app.model';
import type { Tile } from '@models/tile.model';
import { MenusService } from '@shell/menus/menus.service';
import { BasePage, type TabChange } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { AppPages } from './app-pages';
import type { TilePage } from './tile-settings';
import { AppTilesComponent } from './tiles.component';

/**
 * The page comes from selectedPage, or is looked up by id or address once the apps are loaded. An
 * effect rebuilds the tabs when the page, the index or the language changes, and the tiles follow
 * from the page and the selected tab.
 */
@Component({
  selector: 'app-custom-page',
  host: { class: 'page' },
  imports: [AppTilesComponent, FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './custom-page.component.html',
  styles: `
    /* In a dialog, too, where pages would otherwise be blocks. */
    :host {
      position: relative;
      display: flex;
      flex-direction: column;
    }
    .missing {
      margin: 0;
      padding: var(--spacing-32) var(--spacing-16);
      text-align: center;
      color: var(--ink-soft);
    }
  `,
})
export class AppCustomPageComponent extends BasePage implements OnInit {
  /**
   * A page given here goes before any id. It also means that the address is not followed and that
   * no apps are restored.
   */
  readonly selectedPage = input<CustomAppPage>();
  /** The id of the page, where the page itself is not given. */
  readonly id = input<string>();
  readonly currentTopTabIndex = input(0);
  /**
   * Clicks on tiles are then only reported through tilesClicked, and their actions do not run.
   */
  readonly isSelectMode = input(false, { transform: booleanAttribute });
  readonly preview = input(false, { transform: booleanAttribute });
  readonly isDevice = input(false, { transform: booleanAttribute });
  readonly selectedDevice = input<DeviceFrame>();
  readonly chosen = input<string>();
  readonly hideHeader = input(false, { transform: booleanAttribute });
  readonly topTabChanged = output<TabChange['detail']>();
  readonly tilesClicked = output<Tile>();
  readonly scrolled = output<ScrollDetail>();

  private readonly pages = inject(AppPages);
  private readonly menus = inject(MenusService);
  private readonly addressId = signal<string | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly isReady = computed(() => Boolean(this.selectedPage()) || this.session.hasWholeApps);
  /**
   * The id from the input goes before the one from the address. While the apps are not ready the
   * lookup is skipped, and the page is undefined.
   */
  protected readonly page = computed(
    () => this.selectedPage() ?? (this.isReady() ? this.pages.find(this.id() ?? this.addressId() ?? '') : undefined),
  );
  /**
   * With tabs A and B and B selected, this gives the tiles of B and those without a tab. A page
   * without tabs shows all its tiles, even those that name one.
   */
  protected readonly tiles = computed((): readonly Tile[] => {
    const { tiles = [], tabs } = this.page() ?? {};
    const tab = this.selectedTab()?.value;
    return tabs?.length ? tiles.filter((tile) => !tile.tab || tile.tab === tab) : tiles;
  });
  protected readonly items = computed((): readonly TilePage[] => {
    // Read only to make this depend on the page, so that the menus are asked again when it
    // changes.
    this.page();
    return this.menus.getPages();
  });
  /** The buttons in the header of the page. On the phone the frame of the client shows them. */
  protected readonly topPages = computed(() =>
    this.isWeb && !this.selectedPage() ? (this.utils.customApp?.topPages ?? []) : [],
  );
  private readonly content = viewChild(AppTilesComponent);

  constructor() {
    super();
    effect(() => {
      const [page, index] = [this.page(), this.currentTopTabIndex()];
      // Read so that the tab titles are translated again when the translations change.
      this.translate.version();
      // Untracked, because initPage reads the selected tab and the tabs, which it also sets.
      // Otherwise each change of tab would run the effect again.
      untracked(() => this.initPage(page, index));
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // A dialog has no address of its own, so only a page outside of one takes its id from there.
    if (!this.selectedPage() && !this.isModal()) this.followAddress(['id'], ({ id }) => this.addressId.set(id));
    if (!this.isReady()) void this.load();
  }

  scrollTo(position: number): void {
    void this.content()?.scrollTo(position);
  }

  /**
   * The failure is cleared while the apps are being restored, and set again if restore reports no
   * success.
   */
  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    this.hasFailed.set(!(await this.pages.restore()));
  }

  protected onTab({ detail }: TabChange): void {
    // The tab is selected here before others hear of it.
    this.onTabSelected({ detail });
    this.topTabChanged.emit(detail);
  }

  protected onItemClicked(click: { tile: Tile; item?: TilePage }): void {
    if (this.isSelectMode()) this.tilesClicked.emit(click.tile);
    else void this.utils.onTileClicked(click, this.isDevice());
  }

  /** The user stays on his tab, also when the page has changed meanwhile. */
  private initPage(page: CustomAppPage | undefined, index: number): void {
    const names = page?.tabs ?? [];
    // On the first run shownIndex is still undefined, so this is true even if no page has been
    // found yet. The comparison must come before the next line, which overwrites both values.
    const isOther = this.shownId !== page?._id || this.shownIndex !== index;
    [this.shownId, this.shownIndex] = [page?._id, index];
    // The value stays the untranslated name, so the selected tab is found again after a change of
    // language.
    this.tabs.set(names.map((value) => ({ title: this.translate.get(value), value })));
    const former = isOther ? undefined : this.tabs().find(({ value }) => value === this.selectedTab()?.value);
    // The index is limited to the last tab: index 5 with three tabs gives the third. Without tabs
    // it becomes -1, and tab is undefined.
    const tab = former ?? this.tabs()[Math.min(index, names.length - 1)];
    // Only another page or index outside of dialogs and previews goes through initSelectedTab; a
    // mere refresh selects the tab directly.
    if (isOther && !this.isModal() && !this.selectedPage()) this.initSelectedTab(tab);
    else this.selectTab(tab);
  }

  /**
   * What initPage handled last. Plain fields, not signals, as they serve only for its comparison
   * and nothing is drawn from them.
   */
  private shownId?: string;
  private shownIndex?: number;
}
