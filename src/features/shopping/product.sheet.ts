/** Lets the user choose the variant and the quantity of a product. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, linkedSignal } from '@angular/core';
import { type CommerceProduct, type Sku, mostOf } from '@contract/commerce';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/fields/zux-form-radio';
import { skuPhoto, skuPrice } from '@helpers/sku-texts';
import '@design-system/widgets/zux-ion-content';
import '@forms/choosing/zux-form-number-picker';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { choiceOf, getCompatibleSkus, offeredValues, withValue } from './variants';

/**
 * Everything shown derives from two writable signals, choice and count. A radio button calls
 * choose, which changes choice; chosen, most, price and picture then follow by themselves.
 * Confirming dismisses the modal with { sku, quantity }, while the header's close button dismisses
 * it without data, so whoever opened the sheet can tell the two apart.
 */
@Component({
  selector: 'app-product-sheet',
  host: { class: 'page' },
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header (closed)="modalElement?.dismiss()">{{ product().title }}</app-page-header>
    <zux-ion-content class="page-body">
      <div class="about">
        <img [src]="picture()" alt="" />
        <div>
          <strong>{{ price() }}</strong>
          <p>{{ product().description }}</p>
        </div>
      </div>
      @for (variant of product().variants; track variant.id) {
        <h2>{{ variant.name }}</h2>
        <zux-form-radio
          [attr.aria-label]="variant.name"
          [options]="namesOf(variant)"
          [value]="choice()[variant.name]"
          (inputChanged)="choose(variant.name, $event.detail)"
        />
      }
      <h2>{{ 'QUANTITY' | translate }}</h2>
      <zux-form-number-picker
        #picker
        use-buttons
        size="medium"
        [attr.aria-label]="'QUANTITY' | translate"
        [min]="1"
        [max]="most()"
        [clearable]="false"
        [value]="count()"
        (inputChanged)="count.set($event.detail || 1); picker.value = count()"
      />
    </zux-ion-content>
    <footer>
      <zux-button color="app-color" size="large" [disabled]="!chosen() || count() < 1 || count() > most()" (click)="confirm()">
        {{ action() | translate }}
      </zux-button>
    </footer>
  `,
  styleUrl: './shopping.css',
  styles: `
    .about {
      display: flex;
      gap: var(--spacing-16);
      padding-top: var(--spacing-16);
    }
    img {
      width: 7rem;
      height: 7rem;
      border-radius: var(--border-radius-08);
      object-fit: cover;
    }
    strong {
      font-size: 1.5rem;
    }
    p {
      margin: var(--spacing-04) 0 0;
      color: var(--ink-soft);
    }
    h2 {
      margin: var(--spacing-16) 0 var(--spacing-08);
      font-size: var(--font-size-14);
    }
    zux-form-number-picker {
      display: block;
      width: 9rem;
      margin-bottom: var(--spacing-16);
    }
  `,
})
export class ProductSheetComponent extends BasePage {
  readonly product = input.required<CommerceProduct>();
  /**
   * The variant to start with. If it is missing, the first one of the product is preselected.
   */
  readonly sku = input<Sku>();
  readonly quantity = input(1);
  /** The translation key for the text of the button. */
  readonly action = input('ZUVEXASAVE');

  /**
   * Can be changed by the user, but starts afresh whenever the sku or the product input changes. A
   * product without any skus gives an empty choice.
   */
  protected readonly choice = linkedSignal(() => choiceOf(this.sku() ?? this.product().skus[0]));
  protected readonly count = linkedSignal(() => this.quantity());
  /**
   * The first variant that matches, or undefined if none does, which disables the button and
   * empties price and picture.
   */
  protected readonly chosen = computed((): Sku | undefined => getCompatibleSkus(this.product(), this.choice())[0]);
  /**
   * Bounds the quantity in three places: the picker's maximum, the check on the button, and
   * choose.
   */
  protected readonly most = computed(() => mostOf(this.chosen()));
  protected readonly price = computed(() => {
    const sku = this.chosen();
    return sku ? skuPrice(sku) : '';
  });
  protected readonly picture = computed(() => {
    const sku = this.chosen();
    return sku ? skuPhoto(sku) : '';
  });

  /**
   * An arrow function that reads both signals while the template renders, so the options are
   * worked out again after each choice. The options of a property depend only on the properties
   * listed before it.
   */
  protected readonly namesOf = (variant: CommerceProduct['variants'][number]): string[] =>
    offeredValues(this.product(), this.choice(), variant);

  protected choose(variant: string, value: string): void {
    // Must come before the next line, since most() depends on the choice. withValue may also
    // change later properties, if the old ones do not exist together with the new value.
    this.choice.update((choice) => withValue(this.product(), choice, variant, value));
    // Lowers the quantity to what the new variant allows: with 5 chosen and a limit of 3 it
    // becomes 3. Going back to the former variant does not restore the 5.
    this.count.update((count) => Math.min(count, this.most()));
  }

  /**
   * The limits on the quantity are enforced by the disabled state of the button; here only a
   * missing variant stops the dismissal.
   */
  protected confirm(): void {
    const sku = this.chosen();
    if (sku) void this.modalElement?.dismiss({ sku, quantity: this.count() });
  }
}
