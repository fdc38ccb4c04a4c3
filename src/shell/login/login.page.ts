/*
 * Fills the height with the login form and gives it a translated title and a way to load the
 * password page.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { AppLoginComponent } from './app-login.component';

@Component({
  selector: 'login-page',
  imports: [AppLoginComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-login [webLoginFormTitle]="'WELCOME' | translate" [resetPasswordModal]="resetPasswordModal" />
  `,
  styles: ':host { display: block; height: 100% }',
})
export class LoginPageComponent {
  /**
   * A function, so that the import starts only when it is called.
   */
  protected readonly resetPasswordModal = () => import('./reset-password.component').then((m) => m.AppResetPasswordPageComponent);
}
