import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { type Call, FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import { Subject } from 'rxjs';
import { UtilsService } from '../utils/utils.service';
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

it('Takes away the badge of the page that is opened, and no other', async () => {
  backend.start();
  const session = TestBed.inject(SessionService);
  const user = `user/${session.userId}`;
  let pendingBadges: unknown = { activity: 1 };
  backend.answers = {
    [`GET ${user}`]: () => ({ _id: session.userId, pendingBadges }),
    [`PATCH ${user}`]: ({ body }: Call) => {
      const changes = body as Record<string, unknown>;
      pendingBadges = changes['pendingBadges'] ?? { activity: changes['pendingBadges.activity'], courses: { ongoing: 1 } };
      return { _id: session.userId, pendingBadges };
    },
  };
  const badges = TestBed.inject(BadgeFlows);
  await badges.syncInAppBadges();
  let shown: unknown;
  TestBed.inject(UtilsService).inAppBadgesUpdated$.subscribe((news) => (shown = news));
  await badges.clearInAppBadge(['activity']);
  backend.offline();
  await badges.syncInAppBadges();
  expect(shown).toEqual({ activity: 0, courses: { ongoing: 1 } });
});
