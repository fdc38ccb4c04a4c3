/*
 * Draws one button, as wide as its container, with an arrow icon and a translated label that
 * contains the number from its single input. It neither handles the press nor emits an output, so
 * a parent has to listen for the click that bubbles up to the host element. With the class `pill`
 * on the host, the button is only as wide as its content.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-icon';

/** A button that says how many posts others have published since the list was loaded. Pressing it loads them. */
@Component({
  selector: 'app-new-posts',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <button type="button" aria-live="polite">
      <zux-icon name="arrow-up" size="small" />
      {{ 'NEWPOSTS' | translate: { smart_count: count() } }}
    </button>
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: var(--spacing-08);
      width: 100%;
      min-height: var(--spacing-40);
      border: 0;
      background: var(--app-color-10);
      color: var(--app-color-ink);
      font: inherit;
      font-weight: var(--font-weight-700);
      cursor: pointer;
    }
    :host(.pill) button {
      width: auto;
      padding-inline: var(--spacing-16);
      border-radius: var(--spacing-20, 1.25rem);
    }
  `,
})
export class NewPostsComponent {
  /**
   * Goes into the label as `smart_count`; a parent template that leaves it out does not compile.
   */
  readonly count = input.required<number>();
}
