import { CUSTOM_ELEMENTS_SCHEMA, Component, input, output } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';

/** The head of a page that may lie over another one: its title, the way back, and its tabs. */
@Component({
  selector: 'app-page-header',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar [class.main]="!isClosable()" [centerTitle]="isClosable()">
        @if (isClosable()) {
          <zux-button
            slot="start"
            shape="circular"
            fill="transparent"
            color="ink"
            [attr.aria-label]="'CLOSE' | translate"
            (click)="closed.emit()"
          >
            <zux-icon [name]="closeIcon() || 'close'"></zux-icon>
          </zux-button>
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
  readonly closed = output<void>();
}
