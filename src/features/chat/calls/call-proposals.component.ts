/*
 * Draws a card for each line in `shopping().proposals()`, which is empty on the store's side, so
 * only the customer gets cards. The component holds no list of its own: closing a card calls
 * `dismiss`, which sends a message through the basket's sync, and the card goes once `proposals()`
 * no longer has the line. The other button hands the line to `view`, which makes the call small
 * first when not on the web.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { skuPhoto, skuPrice } from '@helpers/sku-texts';
import '@design-system/foundation/components/zux-icon-button';
import type { CallShopping } from './call-shopping';

/** The products that the store proposes, over the picture of the call. */
@Component({
  selector: 'app-call-proposals',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @for (line of shopping().proposals(); track line.sku.id) {
      <article>
        <img [src]="picture(line.sku)" alt="" />
        <b>{{ line.sku.name }}</b>
        <zux-icon-button icon="close" text="NOTTHISPRODUCT" (click)="shopping().dismiss(line)" />
        <strong>{{ line.quantity > 1 ? line.quantity + ' × ' : '' }}{{ price(line.sku) }}</strong>
        <zux-button color="app-color" (click)="shopping().view(line)">{{ 'VIEWPRODUCT' | translate }}</zux-button>
      </article>
    }
  `,
  styles: `
    :host {
      z-index: 1;
      display: flex;
      gap: var(--spacing-08);
      overflow-x: auto;
      scroll-snap-type: x proximity;
    }
    article {
      display: grid;
      grid-template-columns: auto minmax(0, 1fr) auto;
      align-items: center;
      gap: 0 0.75rem;
      flex: none;
      box-sizing: border-box;
      width: min(19rem, 90%);
      padding: 0.75rem;
      border-radius: 0.75rem;
      background: var(--surface);
      color: var(--ink);
      scroll-snap-align: start;
      --button-width-container: 100%;
    }
    img {
      grid-row: span 3;
      width: min(6rem, 25vw);
      aspect-ratio: 1;
      border-radius: var(--border-radius-08);
    }
    b {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    strong,
    zux-button {
      grid-column: 2 / -1;
    }
  `,
})
export class CallProposalsComponent {
  readonly shopping = input.required<CallShopping>();
  protected readonly picture = skuPhoto;
  /**
   * Gets the product without its quantity, which the template puts in front only above 1: a
   * quantity of 3 shows "3 × " and then the price, a quantity of 1 the price alone.
   */
  protected readonly price = skuPrice;
}
