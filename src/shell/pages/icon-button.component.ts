import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';

/** A round button in the head of a page or dialog: the way back, a menu, or one thing that can be done there. */
@Component({
  selector: 'app-icon-button',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-button shape="circular" fill="transparent" [color]="color()" [attr.aria-label]="text() | translate">
      <zux-icon [name]="icon()" />
    </zux-button>
  `,
  styles: ':host { display: inline-flex }',
})
export class IconButtonComponent {
  readonly icon = input<string | null>();
  /** Its name for who cannot see the icon: the key of a text. */
  readonly text = input.required<string>();
  readonly color = input('ink');
}
