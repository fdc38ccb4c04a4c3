/*
 * Routes for the login, with or without a token in the address, and for a new password, whose page
 * is loaded only when visited.
 */
import { inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import type { Feature } from '../utils/feature';
import { LoginPageComponent } from './login.page';

const resetPassword = () => import('./reset-password.component').then((m) => m.AppResetPasswordPageComponent);
const data = { doNotReuse: true };
/**
 * The router runs this where `inject` works, and waits for it before showing the page.
 */
const resolve = { texts: () => inject(TranslateService).loadRest() };

export const loginFeature: Feature = {
  routes: [
    { path: 'login', component: LoginPageComponent, data },
    { path: 'login/:accessToken', component: LoginPageComponent, data },
    { path: 'resetpassword/:token/:host/:language', loadComponent: resetPassword, data, resolve },
  ],
};
