/** The products that the customer has just ordered. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input } from '@angular/core';
import type { BasketItem, Transaction } from '@contract/commerce';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { money } from '@helpers/sku-texts';
import '@design-system/widgets/zux-ion-content';
import '@forms/goods/zux-form-shopping';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';

/**
 * The header has no close button, so the button in the footer is the template's one way out. It
 * dismisses the dialog without data, and does nothing if the page is not shown in a modal.
 */
@Component({
  selector: 'app-order-details',
  host: { class: 'page' },
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="false">{{ 'ORDERDETAILS' | translate }}</app-page-header>
    <zux-ion-content class="page-body">
      <div class="done">
        <span><zux-icon name="check" color="success" size="large" /></span>
        <h1>{{ 'ORDERPLACED' | translate }}</h1>
        <p>{{ 'TOTAL' | translate }} {{ total() }}</p>
      </div>
      <zux-form-shopping shoppingView="checkout-complete" [products]="skus()" [value]="quantities()" />
    </zux-ion-content>
    <footer>
      <zux-button color="app-color" size="large" (click)="modalElement?.dismiss()">{{ 'GOTIT' | translate }}</zux-button>
    </footer>
  `,
  styleUrl: './shopping.css',
  styles: `
    .done {
      display: grid;
      justify-items: center;
      padding: var(--spacing-40) 0 var(--spacing-24);
      text-align: center;
    }
    span {
      display: grid;
      place-items: center;
      width: 7rem;
      height: 7rem;
      border-radius: 50%;
      background: color-mix(in srgb, var(--success), transparent 85%);
    }
    h1 {
      margin: var(--spacing-24) 0 0;
      font-size: 1.75rem;
    }
    p {
      margin: var(--spacing-08) 0 0;
      color: var(--ink-soft);
    }
  `,
})
export class OrderDetailsComponent extends BasePage {
  /**
   * Gives only the products to show, while the quantities and the total come from the transaction.
   */
  readonly lines = input.required<readonly BasketItem[]>();
  readonly transaction = input.required<Transaction>();

  /**
   * Keeps the order of the lines, and a product that stands in two lines appears twice.
   */
  protected readonly skus = computed(() => this.lines().map(({ sku }) => sku));
  /**
   * The form wants the quantities by product id: lines of 2 of a and 1 of b become { a: 2, b: 1 }.
   * If two lines carry the same skuId, the later quantity replaces the earlier one.
   */
  protected readonly quantities = computed(() =>
    Object.fromEntries(this.transaction().lines.map(({ skuId, quantity }) => [skuId, quantity])),
  );
  /**
   * Taken from the transaction as it is, not added up from the lines, so it shows the amount that
   * was recorded for the order.
   */
  protected readonly total = computed(() => money(this.transaction().total, this.transaction().currency));
}
