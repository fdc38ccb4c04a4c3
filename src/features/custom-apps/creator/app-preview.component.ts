/** A custom app as its users will see it: in the picture of a phone beside the creator, or on a real phone. */
import { NgTemplateOutlet } from '@angular/common';
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  booleanAttribute,
  computed,
  effect,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { ScrollDetail } from '@design-system/foundation/components/scroll-detail';
import type { DeviceFrame } from '@helpers/device-frames';
import '@design-system/widgets/menus/zux-mobile-tabbar';
import type { TabItem } from '@design-system/widgets/menus/zux-mobile-tabbar';
import '@design-system/widgets/overlays/zux-device';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-items';
import '@design-system/widgets/zux-navbar';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import type { Tile } from '@models/tile.model';
import { BasePage, type TabChange } from '@shell/pages/base.page';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { AppCustomPageComponent } from '../custom-page.component';

@Component({
  selector: 'app-tiles-preview',
  imports: [AppCustomPageComponent, NgTemplateOutlet, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './app-preview.component.html',
  styleUrl: './app-preview.component.css',
})
export class AppTilesPreviewComponent extends BasePage {
  readonly appTitle = input<string>();
  readonly pages = input<readonly CustomAppPage[]>([]);
  readonly topPages = input<readonly CustomAppPage[]>([]);
  /** Pages of the client that the menu shows beside those of the app. */
  readonly extraPages = input<readonly TabItem[]>([]);
  readonly activePageIndex = input(0);
  readonly currentTopTabIndex = input(0);
  readonly selectedDevice = input<DeviceFrame>();
  readonly isSelectMode = input(false, { transform: booleanAttribute });
  readonly chosen = input<string>();
  readonly hideHeader = input(false, { transform: booleanAttribute });
  readonly hideDevice = input(false, { transform: booleanAttribute });
  readonly hideTabbar = input(false, { transform: booleanAttribute });
  readonly noShadow = input(false, { transform: booleanAttribute });
  /** Listening is optional. */
  readonly tabChanged = output<CustomAppPage>();
  /** Listening is optional. */
  readonly topTabChanged = output<TabChange['detail']>();
  /** Listening is optional. */
  readonly tilesClicked = output<Tile>();
  /** Listening is optional. */
  readonly scrolled = output<ScrollDetail>();

  /** What the author has changed on another device since this preview opened. */
  private readonly changed = signal<Pick<CustomApp, 'title' | 'pages' | 'topPages'>>({});
  private readonly selectedId = signal<string | undefined>(undefined);
  private readonly content = viewChild(AppCustomPageComponent);

  protected readonly shownPages = computed(() => this.changed().pages ?? this.pages());
  protected readonly title = computed(() => this.changed().title ?? this.appTitle());
  protected readonly selectedPage = computed(
    () => this.shownPages().find(({ _id }) => _id === this.selectedId()) ?? this.shownPages().at(0),
  );
  protected readonly selectedIndex = computed(() => this.shownPages().findIndex((page) => page === this.selectedPage()));
  protected readonly tabItems = computed((): TabItem[] => [
    ...this.shownPages().map(({ text, icon = 'pages' }) => ({ text: text && this.translate.get(text), icon })),
    ...this.extraPages(),
  ]);

  constructor() {
    super();
    effect(() => {
      const index = this.activePageIndex();
      untracked(() => this.selectedId.set(this.shownPages()[index]?._id));
    });
  }

  /** Shows the changed pages. The user stays on the page that he sees. */
  setPages(pages: CustomAppPage[], topPages?: CustomAppPage[], title?: string): void {
    this.changed.set({ pages, topPages, title });
  }

  scrollTo(position: number): void {
    this.content()?.scrollTo(position);
  }

  protected topPagesAt(side: CustomAppPage['side']): CustomAppPage[] {
    return (this.changed().topPages ?? this.topPages()).filter((page) => (page.side ?? 'left') === side);
  }

  protected onButton(page: CustomAppPage): void {
    if (!this.isSelectMode()) void this.utils.onPageWithFlowClicked(page, !this.hideDevice());
  }

  protected onPage(event: Event, bar: { activeIndex: number }): void {
    event.stopPropagation();
    const page = this.shownPages()[bar.activeIndex];
    // The other entries of the menu are pages of the client, which the preview does not show.
    if (!page) return void (bar.activeIndex = this.selectedIndex());
    this.selectedId.set(page._id);
    this.tabChanged.emit(page);
  }
}
