/** Opens the dialogs of the basket that a store shares with its customer. */
import { Injectable, type Type, inject } from '@angular/core';
import type { BasketItem, CommerceProduct, SharedBasketMessage, Sku, Transaction } from '@contract/commerce';
import type { BasketSync } from '@core/services/commerce/basket-sync';
import { VioletService } from '@core/services/commerce/violet.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import { UtilsService } from '@shell/utils/utils.service';

export type ShoppingPanel = 'catalogue' | 'basket';
/**
 * What the product sheet answers with when the user confirms his choice.
 */
export interface ChosenSku {
  sku: Sku;
  quantity: number;
}

/**
 * Holds no basket itself: the dialogs get the `sync` of the caller, and a chosen product leaves as
 * a message through it.
 */
@Injectable({ providedIn: 'root' })
export class BasketFlows {
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly violet = inject(VioletService);

  /**
   * For pages that show basket or catalogue beside something else. Its inputs are `sync`, `isStore`, `closeHandler` and `switchHandler`.
   */
  async loadShoppingPanel(panel: ShoppingPanel): Promise<Type<object>> {
    // Imports only the panel that is wanted, so a page with just the basket does not load the
    // catalogue.
    return panel === 'basket'
      ? (await import('./basket.page')).AppShoppingBasketComponent
      : (await import('./catalogue.page')).AppShoppingCatalogueComponent;
  }

  /** Resolves when the user has closed both: basket and catalogue lead to each other. */
  async showBasket(sync: BasketSync, isStore: boolean): Promise<void> {
    await this.showPanel('basket', sync, isStore);
  }
  async showCatalogue(sync: BasketSync, isStore: boolean): Promise<void> {
    await this.showPanel('catalogue', sync, isStore);
  }

  private async showPanel(first: ShoppingPanel, sync: BasketSync, isStore: boolean): Promise<void> {
    // Each round shows one panel and waits until it closes, so the two never lie on top of each
    // other. Basket, switch, catalogue, close makes two rounds.
    for (let panel: ShoppingPanel | undefined = first; panel;) {
      const other: ShoppingPanel = panel === 'basket' ? 'catalogue' : 'basket';
      const component = await this.loadShoppingPanel(panel);
      const answer: { data?: unknown } | null = await this.dialog.modal({ component, data: { sync, isStore } });
      // Any other answer, or none, ends the loop.
      panel = answer?.data === 'switch' ? other : undefined;
    }
  }

  /** Lets the user choose variant and quantity, and changes the basket. True if he has chosen something. */
  async showBasketItem(sync: BasketSync, isStore: boolean, chosen: CommerceProduct | BasketItem): Promise<boolean> {
    // Only lines of a basket have a `sku`, so this field tells whether something is changed or
    // added.
    const line = 'sku' in chosen ? (chosen as BasketItem) : undefined;
    let product = chosen as CommerceProduct;
    try {
      // A line carries only the id of its product, but the sheet needs the whole product to offer
      // the other variants. If it cannot be loaded, the user sees the error and the basket stays
      // unchanged.
      if (line) product = await this.violet.call('getProductById', { productId: line.productId });
    } catch (error) {
      await this.utils.showGenericError(error);
      return false;
    }
    const { ProductSheetComponent } = await import('./product.sheet');
    const answer = await this.dialog.modal<ChosenSku>({
      component: ProductSheetComponent,
      data: { product, sku: line?.sku, quantity: line?.quantity ?? 1, action: actionOf(isStore, line) },
      cssClass: 'half',
    });
    if (!answer?.data) return false;
    // True marks a proposal of the store. What the store adds is one, and its changes leave a line
    // as it was: a proposal stays one, and a line of the customer stays his. Whatever the customer
    // adds or changes is no longer a proposal.
    const isProposal = isStore && (line?.shared ?? true);
    const item: BasketItem = { ...answer.data, productId: product._id, shared: isProposal, hide: false };
    // `skuId` names the variant that the line had before. The user may have picked another one, so
    // the new item alone would not tell which line to replace.
    const message: SharedBasketMessage = line
      ? { type: 'UPDATE_BASKET_ITEM', item, skuId: line.sku.id }
      : { type: 'ADD_TO_BASKET', item };
    // Not awaited: the result true says that the user has chosen, not that the other side has
    // received it.
    sync.send(message);
    return true;
  }

  /** Resolves when the checkout closes: true if something was ordered. */
  async checkoutBasket(sync: BasketSync): Promise<boolean> {
    const { AppShoppingCheckoutComponent } = await import('./checkout.page');
    // A click beside the dialog does not close it, so an order is not lost by accident halfway
    // through.
    const answer = await this.dialog.modal<boolean>({
      component: AppShoppingCheckoutComponent,
      data: { sync },
      enableBackdropDismiss: false,
      ...modalAnimations('X'),
    });
    // Closing the checkout without an answer counts as not ordered.
    return answer?.data === true;
  }

  /**
   * Shows the lines that the caller hands over together with the transaction, and resolves when
   * the user closes the page.
   */
  async showCheckoutComplete(lines: readonly BasketItem[], transaction: Transaction): Promise<void> {
    const { OrderDetailsComponent } = await import('./order-details.page');
    await this.dialog.modal({ component: OrderDetailsComponent, data: { lines, transaction } });
  }
}

/**
 * The label of the button in the product sheet. The store saves any line, a customer only his own.
 * If he opens a proposal of the store, he adds it to his bag instead. Without a line the store
 * proposes and the customer adds.
 */
function actionOf(isStore: boolean, line?: BasketItem): string {
  if (line && (isStore || !line.shared)) return 'ZUVEXASAVE';
  return isStore ? 'PROPOSEPRODUCT' : 'ADDTOBAG';
}
