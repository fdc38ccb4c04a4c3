import { CUSTOM_ELEMENTS_SCHEMA, Component, effect, inject, signal, untracked } from '@angular/core';
import { modalAnimationName } from '@helpers/modal-animation';
import { dismissTopModal, presentModal } from '@design-system/foundation/overlays/presenters';
import { translateKey } from '@helpers/texts';
import '@design-system/widgets/overlays/zux-mobile-tabbar-more';
import '@design-system/widgets/overlays/zux-modal';
import type { MoreCategory, MoreEntry } from '@design-system/widgets/overlays/zux-mobile-tabbar-more';
import '@design-system/widgets/zux-ion-content';
import type { Tile } from '@models/tile.model';
import { MenusService } from '../menus/menus.service';
import { BasePage } from '../pages/base.page';

/**
 * The entries for which the tab bar has no room, and the tenant's tiles. Some tenants have this page as their home, with all
 * entries.
 */
@Component({
  selector: 'app-more-page',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (isHome) {
      <h1 class="only-heard">{{ translate.get('HOMEPAGE') }}</h1>
    }
    <zux-ion-content [forceOverscroll]="true">
      <zux-mobile-tabbar-more
        [items]="items()"
        [tiles]="tiles()"
        [recentItems]="recent()"
        (itemClicked)="onItemClicked($event.detail)"
        (seeAllClicked)="onSeeAllClicked($event.detail)"
      ></zux-mobile-tabbar-more>
    </zux-ion-content>
  `,
})
export class MorePageComponent extends BasePage {
  protected readonly items = signal<MoreEntry[]>([]);
  protected readonly tiles = signal<MoreEntry[]>([]);
  /** The entries and tiles that were used last, as far as they still exist. */
  protected readonly recent = signal<MoreEntry[]>([]);
  private readonly menus = inject(MenusService);
  protected readonly isHome = this.route.snapshot.routeConfig?.path === 'customhome';

  constructor() {
    super();
    effect(() => {
      // The entries contain texts, so they are built anew when the language changes.
      this.translate.version();
      untracked(() => this.showEntries());
    });
  }

  protected override onInAppBadgesUpdated(): void {
    this.showEntries();
  }

  /** Sorts the recent entries only when the page is seen again, so that nothing moves under the finger. */
  protected override onSeen(isOnScreen: boolean): void {
    if (isOnScreen) this.showEntries();
  }

  protected onItemClicked(item: MoreEntry): void {
    const _id = keyOf(item);
    const others = this.session.recentItems.filter((one) => one._id !== _id);
    this.session.recentItems = [{ _id }, ...others].slice(0, MOST_RECENT);
    if (typeof item['name'] === 'string') this.goTo(item['name']);
    else void this.utils.onTileClicked(item as unknown as Tile);
  }

  /** Shows a single category on a page of its own. */
  protected async onSeeAllClicked(category?: MoreCategory): Promise<void> {
    if (!category) return;
    const menu = Object.assign(document.createElement('zux-mobile-tabbar-more'), { category, extendedMenu: true });
    menu.addEventListener('itemClicked', (event) => void dismissTopModal((event as CustomEvent<MoreEntry>).detail, menu));
    const body = document.createElement('zux-ion-content');
    body.style.background = 'var(--page)';
    body.append(menu);
    const page = Object.assign(document.createElement('zux-modal'), { heading: translateKey(category.title) });
    page.append(body);
    page.addEventListener('closed', () => void dismissTopModal(undefined, page));
    const [enter, leave] = [modalAnimationName('Enter', 'X', true), modalAnimationName('Leave', 'X', true)];
    const answer = await presentModal<MoreEntry>(page, null, null, enter, leave);
    if (answer?.data) this.onItemClicked(answer.data);
  }

  private showEntries(): void {
    this.menus.initMenu();
    const { allItems, moreItems, tenant } = this.session;
    this.items.set((this.isHome ? allItems : moreItems) as MoreEntry[]);
    this.tiles.set((tenant?.['zuvexaPageTiles'] ?? []) as MoreEntry[]);
    const offered = new Map([...this.items(), ...this.tiles()].map((item) => [keyOf(item), item]));
    this.recent.set(this.session.recentItems.flatMap(({ _id }): MoreEntry[] => [offered.get(_id) ?? []].flat()));
  }
}

const MOST_RECENT = 4;

/** Menu entries are identified by their names, tiles by the ids of their records. */
const keyOf = ({ name, _id, title }: MoreEntry): string => String(name ?? _id ?? title);
