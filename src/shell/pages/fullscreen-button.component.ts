import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { IconButtonComponent } from './icon-button.component';

/** A button on the desktop that lets a page cover the menu, or uncovers the menu again. */
@Component({
  selector: 'app-fullscreen-button',
  imports: [IconButtonComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-icon-button
      [icon]="isExpanded() ? 'minimize-web' : 'maximize-web'"
      [text]="isExpanded() ? 'LEAVEFULLSCREEN' : 'FULLSCREEN'"
    />
  `,
  styles: ':host { display: inline-flex }',
})
export class FullscreenButtonComponent {
  readonly isExpanded = input.required<boolean>();
}
