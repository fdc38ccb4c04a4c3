import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import '@design-system/foundation/components/zux-icon-button';

/** A button on the desktop that lets a page cover the menu, or uncovers the menu again. */
@Component({
  selector: 'app-fullscreen-button',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-icon-button
      [icon]="isExpanded() ? 'minimize-web' : 'maximize-web'"
      [text]="isExpanded() ? 'LEAVEFULLSCREEN' : 'FULLSCREEN'"
    />
  `,
  styles: ':host { display: inline-flex }',
})
export class FullscreenButtonComponent {
  readonly isExpanded = input.required<boolean>();
}
