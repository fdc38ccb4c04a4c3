/** Shopping during a call with a customer: the products that the store proposes, and the basket that both can see. */
import { type Type, computed, signal } from '@angular/core';
import type { BasketItem } from '@contract/commerce';
import type { BasketSync } from '@core/services/commerce/basket-sync';
import type { LogService } from '@core/services/log.service';
import type { UtilsService } from '@shell/utils/utils.service';

type Panel = 'catalogue' | 'basket';

export interface ShoppingCall {
  isStore: boolean;
  isWeb: boolean;
  isFullScreen(): boolean;
  toggleFullScreen(): Promise<void>;
}

export class CallShopping {
  /** The panel that is open beside the call, on the web. */
  readonly shown = signal<{ name: Panel; component: Type<object>; inputs: Record<string, unknown> } | undefined>(undefined);
  /** The store's proposals, for the customer. */
  readonly proposals = computed(() => (this.call.isStore ? [] : this.sync.proposals()));
  /** The way to the checkout, for a customer who is not in a call now. */
  readonly checkout = computed(() => {
    const lines = this.sync.bag();
    if (lines.length)
      return { text: 'WAITLISTCALLTWAITINGPAUSEDWITHBAGITEMS', lines, handler: () => this.utils.checkoutBasket(this.sync) };
    return this.sync.hasOrdered() ? { text: 'THANKYOUFORYOURORDER' } : undefined;
  });
  /** Whether the call is small because something else is open behind it. */
  readonly isBehind = signal(false);

  constructor(
    readonly sync: BasketSync,
    private readonly call: ShoppingCall,
    private readonly utils: UtilsService,
    private readonly log: Pick<LogService, 'error'>,
  ) {
    // Loaded ahead, so that the basket can be opened without a network, too.
    void utils.loadShoppingPanel('basket').catch(() => undefined);
  }

  async toggle(name: Panel): Promise<void> {
    if (!this.call.isWeb) return this.besideSmallCall(() => this.open(name));
    if (this.shown()?.name === name) return this.shown.set(undefined);
    try {
      const component = await this.utils.loadShoppingPanel(name);
      const { sync } = this;
      const inputs = {
        sync,
        isStore: this.call.isStore,
        closeHandler: () => this.shown.set(undefined),
        switchHandler: () => this.toggle(name === 'basket' ? 'catalogue' : 'basket'),
      };
      this.shown.set({ name, component, inputs });
    } catch (error) {
      this.log.error('The basket does not open.', error);
      await this.utils.showGenericError(error);
    }
  }

  /** Lets the customer put a product into the basket, or choose another variant of it. */
  async view(line: BasketItem): Promise<void> {
    const choose = () => this.utils.showBasketItem(this.sync, false, line);
    await (this.call.isWeb ? choose() : this.besideSmallCall(choose, true));
  }

  dismiss(line: BasketItem): void {
    this.sync.send({ type: 'HIDE_BASKET_ITEM', item: line });
  }

  private open(name: Panel): Promise<unknown> {
    const { sync, utils } = this;
    return name === 'basket' ? utils.showBasket(sync, this.call.isStore) : utils.showCatalogue(sync, this.call.isStore);
  }

  /** Makes the call small while something else is open, and large again afterwards. */
  private async besideSmallCall(show: () => Promise<unknown>, isOnTop = false): Promise<void> {
    if (this.isBehind()) {
      // The user has made the call large again meanwhile: what was open before is still there.
      if (this.call.isFullScreen()) await this.call.toggleFullScreen();
      if (isOnTop) await show();
      return;
    }
    this.isBehind.set(true);
    const wasLarge = this.call.isFullScreen();
    try {
      if (wasLarge) await this.call.toggleFullScreen();
      await show();
      this.isBehind.set(false);
      if (wasLarge && !this.call.isFullScreen()) await this.call.toggleFullScreen();
    } finally {
      this.isBehind.set(false);
    }
  }
}
