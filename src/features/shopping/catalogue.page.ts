/** All products of the store, and those that it has proposed to this customer. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, effect } from '@angular/core';
import type { BasketItem, CommerceProduct } from '@contract/commerce';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { EntityAction } from '@helpers/actions';
import { skuChoice, skuPicture } from '@helpers/sku-texts';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { ShoppingPanelPage } from './shopping-panel';

/**
 * A row of the proposals grid. It carries its whole basket line, so that selecting it or using its
 * button needs no search by id.
 */
interface ProposalRow {
  _id: string;
  line: BasketItem;
}

/**
 * Draws one of two grids. The catalogue grid loads from a collection, while the proposals grid
 * gets its rows from `sync()`. The tabs appear only while there are proposals, and without them
 * the catalogue is shown whatever tab is selected.
 */
@Component({
  selector: 'app-shopping-catalogue',
  host: { class: 'page' },
  imports: [AppGridComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header (closed)="close()">
      {{ 'SHOPPING' | translate }}
      <zux-icon-button slot="end" icon="luxury-handbag" text="BASKET" (click)="switch()" />
      @if (hasProposals()) {
        <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTabSelected($event)" />
      }
    </app-page-header>
    <zux-ion-content class="page-body">
      @if (hasProposals() && selectedTab()?.value === 'shared') {
        <app-grid class="whole" [settings]="sharedSettings()" (selected)="onProductSelect($event.line)" />
      } @else {
        <zux-ion-refresher slot="fixed" (ionRefresh)="onPullToRefresh(list, $event.target)" />
        <app-grid #list class="whole" [settings]="settings" (selected)="onProductSelect($event)" />
      }
    </zux-ion-content>
  `,
  styleUrl: './shopping.css',
  styles: `
    .whole {
      height: 100%;
    }
  `,
})
export class AppShoppingCatalogueComponent extends ShoppingPanelPage {
  protected readonly hasProposals = computed(() => this.sync().proposals().length > 0);
  /**
   * A plain object, not a computed one: it depends on no signal, so the catalogue grid keeps the
   * same settings while proposals come and go.
   */
  protected readonly settings: GridSettings = {
    collectionName: 'violetproducts',
    entityType: 'violetproducts',
    displayType: 'card-list',
    pageSize: 40,
    showSearch: true,
    showFilters: true,
    hideAdvancedFilters: true,
    scrollable: true,
    emptyState: 'photosplaceholder',
  };
  /**
   * Rebuilt when the proposals change or when the side changes, since `rowAction` reads
   * `isStore()`. The rows are given in `items`, with the price turned from cents into units: 1999
   * becomes 19.99. Each row keeps its `line`, which the template hands to `onProductSelect`.
   */
  protected readonly sharedSettings = computed((): GridSettings => ({
    forceLocal: true,
    entityType: 'violetproducts',
    displayType: 'card-list',
    scrollable: true,
    showSearch: false,
    emptyState: 'photosplaceholder',
    secondaryActions: [this.rowAction()],
    items: this.sync()
      .proposals()
      .map((line) => ({
        _id: line.sku.id,
        title: line.sku.name,
        image: skuPicture(line.sku),
        price: line.sku.sale_price / 100,
        description: skuChoice(line.sku),
        skus: [line.sku],
        line,
      })),
  }));

  constructor() {
    super();
    // Without proposals there are no tabs. The next proposal must not take away what the user is looking at.
    effect(() => {
      // Because `tabs()` is read here too, the effect runs again when `ngOnInit` fills the tabs.
      // While there are proposals it selects nothing, so the user's own choice stands.
      if (!this.hasProposals()) this.selectTab(this.tabs()[0]);
    });
  }

  override ngOnInit(): void {
    super.ngOnInit();
    // The catalogue must stay first, because the effect in the constructor falls back to the first
    // tab. The template compares with the value 'shared', so that must not change on its own
    // either.
    this.tabs.set([
      { value: 'catalog', title: this.translate.get('CATALOG') },
      { value: 'shared', title: this.translate.get('PROPOSALS') },
    ]);
    this.initSelectedTab();
  }

  /**
   * The catalogue grid passes a product and the proposals grid a basket line. Both go on
   * unchanged.
   */
  protected async onProductSelect(chosen: CommerceProduct | BasketItem): Promise<void> {
    await this.utils.showBasketItem(this.sync(), this.isStore(), chosen);
  }

  /**
   * One button with two meanings: the store withdraws its proposal, and the customer puts it into
   * his bag.
   */
  private rowAction(): EntityAction<ProposalRow> {
    const isStore = this.isStore();
    return {
      text: this.translate.get(isStore ? 'REMOVE' : 'ADDTOBAG'),
      icon: isStore ? 'delete' : 'luxury-handbag',
      // The whole line is sent, not just its id. `sync()` is read at the click, while the action
      // type was fixed when the settings were built.
      handler: ({ line }) => this.sync().send({ type: isStore ? 'REMOVE_FROM_BASKET' : 'ADD_TO_BAG', item: line }),
    };
  }
}
