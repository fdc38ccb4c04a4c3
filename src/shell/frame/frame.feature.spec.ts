/*
 * Sends a real router through the frame's child routes, with empty pages in place of those of the
 * features, and checks at which address it ends.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideHttpClient } from '@angular/common/http';
import { Router, provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { routesOf } from '../routing/routes';
import { FEATURES } from '../utils/feature';
import { frameFeature } from './frame.feature';

@Component({ selector: 'test-page', template: '' })
class TestPage {}

it.each([
  ['the page of a feature', '/menu/stores', '/menu/stores'],
  ['an address without a page', '/menu/nowhere', '/menu/notfound'],
])('opens %s, or says that there is none', async (_, address, url) => {
  // Only the path and the children are copied, so neither the guards nor the frame's own component
  // take part, and the test needs no login.
  const frame = { routes: frameFeature.routes?.map(({ path, children }) => ({ path, children })) };
  const pages = ['stores', 'notfound'].map((path) => ({ path, component: TestPage }));
  // The same list goes into the routes and into FEATURES, so both are built from the same pages.
  const features = [frame, { pages }];
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), { provide: FEATURES, useValue: features }, provideRouter(routesOf(features))],
  });
  await RouterTestingHarness.create(address);
  expect(TestBed.inject(Router).url).toBe(url);
});
