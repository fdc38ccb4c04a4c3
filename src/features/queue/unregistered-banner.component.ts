/** How many customers are being served who have no visit, and so are in no list. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-icon';

/**
 * Shows a warning line with a number from the parent, and has the role `status` so that screen
 * readers can announce changes. The schema lets the template use `zux-icon`, a custom element that
 * Angular does not know.
 */
@Component({
  selector: 'app-unregistered-banner',
  host: { role: 'status' },
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-icon name="warning" />
    {{ 'WAITLISTUNREGSERVINGBANNER' | translate: { count: count(), smart_count: count() } }}
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--spacing-08);
      margin: var(--spacing-16);
      padding: var(--spacing-12-deprecated) var(--spacing-16);
      border-radius: var(--border-radius-08);
      background: color-mix(in srgb, var(--light-orange) 22%, var(--surface));
      color: var(--ink);
      font-weight: var(--font-weight-700);
    }
  `,
})
export class UnregisteredBannerComponent {
  /**
   * Required, so a template that leaves it out does not compile. Zero is shown like other numbers.
   */
  readonly count = input.required<number>();
}
