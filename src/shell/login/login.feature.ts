import type { Feature } from '../utils/feature';

const login = () => import('./login.page').then((m) => m.LoginPageComponent);
const resetPassword = () => import('./reset-password.component').then((m) => m.AppResetPasswordPageComponent);
const data = { doNotReuse: true };

export const loginFeature: Feature = {
  routes: [
    { path: 'login', loadComponent: login, data },
    { path: 'login/:accessToken', loadComponent: login, data },
    { path: 'resetpassword/:token/:host/:language', loadComponent: resetPassword, data },
  ],
};
