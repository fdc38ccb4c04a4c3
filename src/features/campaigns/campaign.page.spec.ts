/*
 * Checks how the campaign pages behave when a campaign cannot be read. The router drives the
 * components through an outlet, while BrokerService.getById is stubbed to answer null or to fail,
 * so the results to look at are the address, the number of reads and the calls of the stubs. The
 * first test visits a missing campaign twice under the route reuse strategy of the app; the second
 * lets a read fail and then reports a change of the network.
 */
import { provideHttpClient } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RouteReuseStrategy, Router, RouterOutlet, provideRouter } from '@angular/router';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { NetworkService } from '@core/services/network.service';
import { DialogService } from '@core/ui/dialog.service';
import type { MissionDescription } from '@models/mission-description.model';
import { AppRouteReuseStrategy } from '@shell/routing/kept-pages';
import { UtilsService } from '@shell/utils/utils.service';
import { of, throwError } from 'rxjs';
import { CampaignEditorPageComponent } from './campaign-editor.page';
import { CampaignPageComponent } from './campaign.page';
import { CampaignStart } from './campaign-start';

@Component({ template: '' })
class ListPage {}
@Component({ imports: [RouterOutlet], template: '<router-outlet />' })
class Outlet {}

it.each([
  ['page', CampaignPageComponent],
  ['editor', CampaignEditorPageComponent],
])('The %s looks each time for a campaign that was gone', async (_, component) => {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideRouter([
        { path: 'menu/campaign/:id', component },
        { path: 'menu/campaigns', component: ListPage },
      ]),
      { provide: RouteReuseStrategy, useExisting: AppRouteReuseStrategy },
    ],
  });
  // An empty template creates no child components, so the view queries of the campaign page find
  // nothing to refresh.
  TestBed.overrideComponent(component, { set: { template: '', imports: [] } });
  Object.assign(TestBed.inject(UtilsService), { clearInAppBadge: () => Promise.resolve() });
  vi.spyOn(TestBed.inject(AuthenticationService), 'isLoggedIn').mockReturnValue(true);
  vi.spyOn(TestBed.inject(DialogService), 'alert').mockResolvedValue(true);
  // A null answer takes the path of a campaign that does not exist, not the path of an error.
  const read = vi.spyOn(TestBed.inject(BrokerService), 'getById').mockReturnValue(of(null));
  const fixture = TestBed.createComponent(Outlet);
  const router = TestBed.inject(Router);
  // The calls of the stub add up: 1 after the first visit, 2 after the second. A kept page that
  // did not look again would leave the count at 1.
  for (const times of [1, 2]) {
    await router.navigateByUrl('/menu/campaign/gone');
    await fixture.whenStable();
    await vi.waitFor(() => expect([router.url, read.mock.calls.length]).toEqual(['/menu/campaigns', times]));
  }
});

it('The page reads the rest of a campaign once the network is back', async () => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideRouter([{ path: 'menu/campaign/:id', component: CampaignPageComponent }])],
  });
  TestBed.overrideComponent(CampaignPageComponent, { set: { template: '', imports: [] } });
  const showGenericError = vi.fn(() => Promise.resolve());
  Object.assign(TestBed.inject(UtilsService), { clearInAppBadge: () => Promise.resolve(), showGenericError });
  vi.spyOn(TestBed.inject(AuthenticationService), 'isLoggedIn').mockReturnValue(true);
  const campaign = { _id: 'one', title: 'Opening', type: 'mission' };
  // The page can show this campaign before the read fails, so it stays open after the error
  // instead of going to the list.
  TestBed.inject(CampaignStart).begin(campaign as MissionDescription);
  const read = vi.spyOn(TestBed.inject(BrokerService), 'getById').mockReturnValue(throwError(() => new Error('cut off')));
  const fixture = TestBed.createComponent(Outlet);
  await TestBed.inject(Router).navigateByUrl('/menu/campaign/one');
  // The page notes its failure before it shows the error, so from here on a change of the network
  // can cause a new read.
  await vi.waitFor(() => expect(showGenericError).toHaveBeenCalled());
  TestBed.inject(NetworkService).connectionChange$.next(false);
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(2));
  fixture.destroy();
});
