/** Beside a call with a customer: what the store offers him, and the basket that both see. */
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
  /** The panel that is open, on the web. */
  readonly shown = signal<{ name: Panel; component: Type<object>; inputs: Record<string, unknown> } | undefined>(undefined);
  /** What the customer sees of the store's proposals during the call. */
  readonly proposals = computed(() => (this.call.isStore ? [] : this.sync.proposals()));
  /** For a customer without a call. */
  readonly checkout = computed(() => {
    const lines = this.sync.bag();
    if (lines.length)
      return { text: 'WAITLISTCALLTWAITINGPAUSEDWITHBAGITEMS', lines, handler: () => this.utils.checkoutBasket(this.sync) };
    return this.sync.hasOrdered() ? { text: 'THANKYOUFORYOURORDER' } : undefined;
  });
  /** The call is small because of what lies behind it. */
  readonly isBehind = signal(false);

  constructor(
    readonly sync: BasketSync,
    private readonly call: ShoppingCall,
    private readonly utils: UtilsService,
    private readonly log: Pick<LogService, 'error'>,
  ) {
    // The basket opens without a network, too.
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

  /** The customer takes it, or another variant of it. */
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

  /** The call goes on in a corner, and is large again afterwards. */
  private async besideSmallCall(show: () => Promise<unknown>, isOnTop = false): Promise<void> {
    if (this.isBehind()) {
      // Somebody has made the call large meanwhile: what he left is still there.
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
