import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/people/zux-reset-password';
import '@design-system/widgets/zux-ion-content';
import { PageHeaderComponent } from '../pages/page-header.component';
import { BaseResetPasswordPage } from './reset-password.page';

/** The page to reset a password. In both layouts it is the same, except for its margins. */
@Component({
  selector: 'app-resetpassword-page',
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './reset-password.component.html',
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--surface);
    }
    zux-reset-password {
      max-width: 22.5rem;
      margin: auto;
      padding: var(--spacing-24) var(--spacing-24) var(--spacing-40);
    }
  `,
})
export class AppResetPasswordPageComponent extends BaseResetPasswordPage {}
