/** The base of catalogue and basket, which are shown in a dialog or beside a call. */
import { Directive, input } from '@angular/core';
import type { BasketSync } from '@core/services/commerce/basket-sync';
import { BasePage } from '@shell/pages/base.page';

@Directive()
export abstract class ShoppingPanelPage extends BasePage {
  readonly sync = input.required<BasketSync>();
  readonly isStore = input(false);
  readonly closeHandler = input<() => unknown>();
  /** Opens the other one of the two. */
  readonly switchHandler = input<() => unknown>();

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.sync().refused$, (text) => void this.dialog.alert('ERROR', text));
  }

  protected close(): void {
    const close = this.closeHandler() ?? (() => this.modalElement?.dismiss());
    void close();
  }

  protected switch(): void {
    const open = this.switchHandler() ?? (() => this.modalElement?.dismiss('switch'));
    void open();
  }
}
