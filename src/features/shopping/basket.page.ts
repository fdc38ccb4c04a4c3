/** The products that the customer takes, and below them those that the store proposes. Both sides can change the basket. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed } from '@angular/core';
import { mostOf } from '@contract/commerce';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-ion-content';
import '@forms/goods/zux-form-shopping';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { ShoppingPanelPage } from './shopping-panel';

/**
 * Nothing of the basket is stored on this page. What it shows is computed from `sync()`, so a
 * change by either side reaches the form through the same signals, and the edits go back as
 * actions.
 */
@Component({
  selector: 'app-shopping-basket',
  host: { class: 'page' },
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header (closed)="close()">
      {{ 'BASKET' | translate }}
      <zux-icon-button slot="end" icon="fashion-t-shirt" text="SHOPPING" (click)="switch()" />
    </app-page-header>
    <zux-ion-content class="page-body">
      @if (sync().isLate()) {
        <p class="late" role="status">{{ 'BASKETNOTSENT' | translate }}</p>
      }
      @if (skus().length) {
        <zux-form-shopping
          [hasEdit]="true"
          [products]="skus()"
          [proposed]="proposed()"
          [value]="quantities()"
          (inputChanged)="onQuantities($event.detail)"
          (editClicked)="onEdit($event.detail)"
        />
      } @else if (!sync().isLate()) {
        <p class="empty">{{ 'BASKETEMPTY' | translate }}</p>
      }
    </zux-ion-content>
    @if (!isStore() && sync().count()) {
      <footer>
        <zux-button color="app-color" size="large" (click)="onCheckout()">{{ 'CHECKOUT' | translate }}</zux-button>
      </footer>
    }
  `,
  styleUrl: './shopping.css',
  styles: `
    .empty {
      margin: var(--spacing-32) 0;
      color: var(--ink-soft);
      text-align: center;
    }
    .late {
      color: var(--danger);
      font-size: var(--font-size-14);
    }
  `,
})
export class AppShoppingBasketComponent extends ShoppingPanelPage {
  /**
   * Only a shared line can be left out, and only while it is hidden. A line that is not shared
   * stays in the list even if `hide` is set.
   */
  private readonly lines = computed(() =>
    this.sync()
      .basket()
      .filter(({ shared, hide }) => !shared || !hide),
  );
  protected readonly skus = computed(() => this.lines().map(({ sku }) => sku));
  /** Of a proposal the store sees the proposed quantity. The customer sees 0 until he takes it. */
  protected readonly quantities = computed(() =>
    Object.fromEntries(this.lines().map(({ sku, quantity, shared }) => [sku.id, shared && !this.isStore() ? 0 : quantity])),
  );
  /**
   * Ids of the lines that the form marks as proposed. For the customer the list is empty: he
   * recognises a proposal by its quantity of 0.
   */
  protected readonly proposed = computed(() => {
    const proposals = this.isStore() ? this.lines().filter(({ shared }) => shared) : [];
    return proposals.map(({ sku }) => sku.id);
  });

  /** Sends only what has changed, because the other side may be changing the rest. */
  protected onQuantities(quantities: Record<string, number>): void {
    // Read once, before anything is sent, so that each line is compared with what the form showed
    // and not with the effect of an earlier send in this loop.
    const before = this.quantities();
    for (const line of this.lines()) {
      const { id } = line.sku;
      // The test is for undefined and not for a falsy value, because 0 is a real quantity.
      if (quantities[id] === undefined) continue;
      // Fields report wrong numbers, too.
      const quantity = Math.max(0, Math.min(Math.round(quantities[id]), mostOf(line.sku)));
      // Compared after rounding and limiting. If `mostOf` gives 5, a reported 7.4 becomes 7 and
      // then 5, and nothing is sent if the form already showed 5. A reported -1 becomes 0.
      if (quantity === before[id]) continue;
      // A customer who raises a proposal from 0 takes it: the whole item is sent with `shared` and
      // `hide` cleared, which makes it an ordinary line. When the store changes the same line,
      // only the number is sent and it remains a proposal.
      if (line.shared && !this.isStore())
        this.sync().send({ type: 'UPDATE_BASKET_ITEM', skuId: id, item: { ...line, quantity, shared: false, hide: false } });
      else this.sync().send({ type: 'QUANTITY_UPDATE', quantityData: { [id]: quantity } });
    }
  }

  protected onEdit(id: string): void {
    const line = this.lines().find(({ sku }) => sku.id === id);
    // The line may have gone since the form was drawn. Then the click does nothing.
    if (line) void this.utils.showBasketItem(this.sync(), this.isStore(), line);
  }

  protected async onCheckout(): Promise<void> {
    // The basket is read only after the checkout has ended. If it did not succeed, or if something
    // is still in the basket, the page stays open.
    if ((await this.utils.checkoutBasket(this.sync())) && !this.sync().basket().length) this.close();
  }
}
