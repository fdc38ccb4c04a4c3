import { provideHttpClient } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { SessionService } from '@core/session/session.service';
import { AppLoginComponent } from './app-login.component';
import { LoginChecks } from './login-checks';
import { LoginPageComponent } from './login.page';

@Component({ template: '' })
class EmptyPage {}

it('opens the first page where the wanted one is not for the user', async () => {
  const pages = [
    { path: 'others', component: EmptyPage, canActivate: [() => false] },
    { path: '**', component: EmptyPage },
  ];
  const routes = [
    { path: 'login', component: LoginPageComponent },
    { path: 'menu', children: pages },
  ];
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideRouter(routes)] });
  TestBed.overrideTemplate(AppLoginComponent, '');
  TestBed.inject(SessionService).updateToken('token');
  TestBed.inject(LoginChecks).run = () => Promise.resolve(undefined);
  await RouterTestingHarness.create('/login?returnUrl=menu/others');
  await vi.waitFor(() => expect(TestBed.inject(Router).url).toMatch(/^\/menu/));
  TestBed.inject(SessionService).clear();
});
