/** The page on which a customer waits for the store: before the call, while it is on hold, and after it. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import type { BasketItem } from '@contract/commerce';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { CallUser } from '@core/ui/video-call.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { skuPhoto, skuPrice, skuReference, skuTitle } from '@helpers/sku-texts';
import '@design-system/widgets/overlays/zux-copyright';
import '@design-system/widgets/zux-avatar';

/**
 * What the page says and offers, replaced as a whole by `WaitingRoom` at each change. Its texts
 * arrive translated, as the template prints them unchanged; only the text of `checkout` passes
 * through the pipe.
 */
export interface WaitingCallConfig {
  /** A person of the store. */
  user?: CallUser;
  location: string;
  /**
   * Stands in a polite live region, so a screen reader announces a new text without interrupting.
   */
  description: string;
  /**
   * Left out when the customer can only wait: `WaitingRoom.pause(true)` gives none, `pause(false)`
   * gives one to continue the call.
   */
  bottomAction?: { text: string; handler(): unknown };
  /**
   * The button shows only an icon, so `title` serves as its accessible name. `WaitingRoom` offers
   * it for a visit that is being served when the room is made, and drops it once the visit ends.
   */
  floatingAction?: { icon: string; title: string; handler(): unknown };
}

/**
 * Holds no state: everything comes in through the inputs, and clicks go back through the handlers.
 * The schema is needed because the `zux-` tags are custom elements, registered by the bare imports
 * above, which Angular does not know. The bottom action and the checkout are independent, so both
 * buttons can appear. The checkout handler is called detached from its object and must not rely on
 * `this`. Lines are tracked by `sku.id`, so each sku should occur once.
 */
@Component({
  selector: 'app-waiting-room',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <div class="who">
      <zux-avatar [user]="config().user" size="extra-large" />
      <h1>{{ config().location }}</h1>
      <p aria-live="polite">{{ config().description }}</p>
      @if (checkout(); as order) {
        <p>{{ order.text | translate }}</p>
        @if (order.lines?.length) {
          <ul>
            @for (line of order.lines; track line.sku.id) {
              <li>
                <img [src]="picture(line.sku)" alt="" />
                <span>
                  <b>{{ title(line.sku) }}</b>
                  @if (reference(line.sku); as code) {
                    {{ 'SKU' | translate }}: {{ code }}
                    <br />
                  }
                  {{ 'QUANTITY' | translate }}: {{ line.quantity }}
                </span>
                <b>{{ price(line.sku, line.quantity) }}</b>
              </li>
            }
          </ul>
        }
      }
    </div>
    @if (config().floatingAction; as action) {
      <button type="button" class="floating" [attr.aria-label]="action.title" (click)="action.handler()">
        <zux-icon [name]="action.icon" size="medium" color="light" />
      </button>
    }
    @if (config().bottomAction; as action) {
      <zux-button color="app-color" size="large" (click)="action.handler()">{{ action.text }}</zux-button>
    }
    @if (checkout()?.handler; as order) {
      <zux-button color="success" size="large" (click)="order()">{{ 'CHECKOUTNOW' | translate }}</zux-button>
    }
    @if (!whiteLabel()) {
      <zux-copyright color="ink-soft" />
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      gap: var(--spacing-16);
      box-sizing: border-box;
      max-width: 37.5rem;
      margin: auto;
      height: 100%;
      padding: var(--spacing-24) var(--spacing-16) max(var(--safe-area-inset-bottom), var(--spacing-16));
      color: var(--ink);
      --button-width-container: 100%;
    }
    .who {
      display: grid;
      flex: 1;
      min-height: 0;
      overflow-y: auto;
      align-content: safe center;
      justify-content: stretch;
      justify-items: center;
      gap: var(--spacing-16);
      text-align: center;
    }
    zux-avatar {
      border: 4px solid var(--success);
      border-radius: 50%;
      padding: var(--spacing-08);
    }
    h1,
    p {
      margin: 0;
    }
    h1 {
      font-size: 1.5rem;
    }
    p {
      color: var(--ink-soft);
    }
    ul {
      justify-self: stretch;
      margin: 0;
      padding: 0;
      list-style: none;
      text-align: start;
    }
    li {
      display: grid;
      grid-template-columns: 3.5rem minmax(0, 1fr) auto;
      gap: var(--spacing-16);
      padding: var(--spacing-08) 0;
      color: var(--ink-soft);
      font-size: var(--font-size-14);
    }
    li b {
      display: block;
      color: var(--ink);
    }
    img {
      width: 100%;
      aspect-ratio: 1;
      border-radius: var(--border-radius-08);
    }
    .floating {
      align-self: flex-end;
      display: grid;
      place-items: center;
      width: 3.25rem;
      height: 3.25rem;
      border: 0;
      border-radius: 50%;
      background: var(--anthracite);
      box-shadow: var(--shadow-03);
      cursor: pointer;
    }
  `,
})
export class WaitingRoomComponent {
  /**
   * Required and never undefined, whereas `WaitingRoom` has no config during a call; the parent
   * has to leave this component out then.
   */
  readonly config = input.required<WaitingCallConfig>();
  readonly whiteLabel = input(false);
  /** Shown when the customer has products in his basket, or has just ordered them. `text` is a key. */
  readonly checkout = input<{ text: string; lines?: readonly BasketItem[]; handler?: () => unknown }>();
  /**
   * A template reaches only members of its class, not imports, so these helpers are kept as
   * fields.
   */
  protected readonly picture = skuPhoto;
  protected readonly title = skuTitle;
  protected readonly reference = skuReference;
  /**
   * Unlike the other three, it is also given the quantity of the line.
   */
  protected readonly price = skuPrice;
}
