import { provideHttpClient } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RouteReuseStrategy, Router, RouterOutlet, provideRouter } from '@angular/router';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { AppRouteReuseStrategy } from '@shell/routing/kept-pages';
import { UtilsService } from '@shell/utils/utils.service';
import { of } from 'rxjs';
import { CampaignEditorPageComponent } from './campaign-editor.page';
import { CampaignPageComponent } from './campaign.page';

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
  TestBed.overrideComponent(component, { set: { template: '', imports: [] } });
  Object.assign(TestBed.inject(UtilsService), { clearInAppBadge: () => Promise.resolve() });
  vi.spyOn(TestBed.inject(AuthenticationService), 'isLoggedIn').mockReturnValue(true);
  vi.spyOn(TestBed.inject(DialogService), 'alert').mockResolvedValue(true);
  const read = vi.spyOn(TestBed.inject(BrokerService), 'getById').mockReturnValue(of(null));
  const fixture = TestBed.createComponent(Outlet);
  const router = TestBed.inject(Router);
  for (const times of [1, 2]) {
    await router.navigateByUrl('/menu/campaign/gone');
    await fixture.whenStable();
    await vi.waitFor(() => expect([router.url, read.mock.calls.length]).toEqual(['/menu/campaigns', times]));
  }
});
