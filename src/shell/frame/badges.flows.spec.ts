import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import { Subject } from 'rxjs';
import { BadgeFlows } from './badges.flows';

const backend = new FakeBackend();
afterEach(() => backend.stop());

it('Keeps the newest badges when an older answer comes late', async () => {
  backend.start();
  const [older, newer] = [new Subject<unknown>(), new Subject<unknown>()];
  const answers = [older, newer];
  TestBed.inject(BrokerService).getById = <T>() => answers.shift() as Subject<T>;
  const badges = TestBed.inject(BadgeFlows);
  const readings = [badges.syncInAppBadges(), badges.syncInAppBadges()];
  newer.next({ pendingBadges: { activity: 1 } });
  older.next({ pendingBadges: {} });
  await Promise.all(readings);
  expect(TestBed.inject(SessionService).inAppBadges).toEqual({ activity: 1 });
});
