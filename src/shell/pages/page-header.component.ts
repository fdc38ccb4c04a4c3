import { CUSTOM_ELEMENTS_SCHEMA, Component, input, output } from '@angular/core';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import '@design-system/foundation/components/zux-icon-button';

/** The head of a page that may also open in a modal: its title, the way back, and its tabs. */
@Component({
  selector: 'app-page-header',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar [class.main]="!isClosable()" [centerTitle]="false">
        @if (isClosable()) {
          <zux-icon-button slot="start" [icon]="closeIcon() || 'close'" text="CLOSE" (click)="closed.emit()" />
        }
        <ng-content />
      </zux-navbar>
      <ng-content select="zux-tabs" />
    </zux-header>
  `,
  styles: ':host { display: contents }',
})
export class PageHeaderComponent {
  readonly isClosable = input(true);
  readonly closeIcon = input<string>();
  /** Emitted by the button that closes the page. Listening is optional, as some pages have no such button. */
  readonly closed = output<void>();
}
