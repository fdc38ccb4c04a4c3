/*
 * Checks the route table with a real router: pages of one feature land below the "menu" route of
 * another, leaving them goes through the guard, and unknown addresses are led into the frame. Each
 * case builds its own routes and compares the final address.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { SessionService } from '@core/session/session.service';
import { type GuardedPage, intoFrame, routesOf } from './routes';

let answer: boolean;

@Component({ template: 'form' })
class FormPage implements GuardedPage {
  /**
   * Read when the page is left, so each case can set its answer beforehand.
   */
  canDeactivate = () => Promise.resolve(answer);
}
@Component({ template: 'news' })
class NewsPage {}

it.each([
  ['keeps the user on a page that says no', false, 'token', '/menu/form'],
  ['lets the user go when the page agrees', true, 'token', '/menu/news'],
  ['asks nobody whose session has ended', false, '', '/menu/news'],
])('%s', async (_, agrees, token, url) => {
  answer = agrees;
  const pages = [
    { path: 'form', component: FormPage },
    { path: 'news', component: NewsPage },
  ];
  TestBed.configureTestingModule({ providers: [provideRouter(routesOf([{ routes: [{ path: 'menu' }] }, { pages }]))] });
  await RouterTestingHarness.create('/menu/form');
  TestBed.inject(SessionService).token = token;
  // In the third case the page would say no, but the guard looks at the session first and never
  // asks it.
  await TestBed.inject(Router).navigateByUrl('/menu/news');
  expect(TestBed.inject(Router).url).toBe(url);
  TestBed.inject(SessionService).clear();
});

it.each([
  ['/news', '/menu/news'],
  ['/menu/elsewhere', '/menu/notfound'],
])('leads %s to %s', async (asked, url) => {
  const pages = [
    { path: 'elsewhere', component: FormPage, canMatch: [() => false] },
    { path: 'news', component: NewsPage },
    { path: 'notfound', component: NewsPage },
  ];
  // The router takes the first match, so the catch-all has to come last.
  const routes = [...routesOf([{ routes: [{ path: 'menu' }] }, { pages }]), { path: '**', redirectTo: intoFrame }];
  TestBed.configureTestingModule({ providers: [provideRouter(routes)] });
  await RouterTestingHarness.create(asked);
  expect(TestBed.inject(Router).url).toBe(url);
});
