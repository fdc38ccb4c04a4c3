/*
 * Checks that supplying missions to a phone fails, and stores nothing, when the connection breaks
 * during the first reads. The stubs share the flag isOffline: the broker sets it with its first
 * answer, and the network service reports it.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { runtime } from '@core/platform/runtime';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissionsService } from '@core/services/missions/missions.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { defer, of } from 'rxjs';
import { MissionSubmissions } from './submission/mission-submissions.service';
import { SupplyFlows } from './supply.flows';

it('Missions stay on the phone when the network breaks while they are brought there', async () => {
  const { layout } = runtime;
  // With the layout 'web', supplyMissions would return early and nothing would be rejected.
  runtime.layout = 'mobile';
  let isOffline = false;
  // The body of defer runs at each subscription, so the first read gets one mission and later ones
  // get none.
  const getAll = () =>
    defer(() => {
      // From now on the device answers, which finds nothing.
      const rows = isOffline ? [] : [{ _id: 'm1' }];
      isOffline = true;
      return of(rows);
    });
  const supplyMissions = vi.fn();
  // Whatever property is read gives a function that returns an empty list, which is enough for the
  // filter, sort and subquery methods.
  const noFilters = new Proxy({}, { get: () => () => [] });
  TestBed.configureTestingModule({
    providers: [
      { provide: BrokerService, useValue: { getAll } },
      { provide: MissionKeeper, useValue: { supplyMissions } },
      { provide: MissionsService, useValue: noFilters },
      { provide: NetworkService, useValue: { isOffline: () => isOffline } },
      { provide: SessionService, useValue: {} },
      { provide: MissionSubmissions, useValue: { showRefused: () => undefined } },
    ],
  });
  // fromBackend rejects after the reads, before the keeper is given anything.
  await expect(TestBed.inject(SupplyFlows).supplyMissions()).rejects.toMatchObject({ status: 0 });
  expect(supplyMissions).not.toHaveBeenCalled();
  runtime.layout = layout;
});
