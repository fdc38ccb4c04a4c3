/*
 * Checks that the badges in the session and those sent to the menus stay right when readings
 * overlap, when a local count comes between, and when a page is opened. The first two tests
 * replace `getById` with subjects, so that they decide when each answer arrives. The last one uses
 * a small backend that remembers what was saved, because clearing a badge is followed by a new
 * reading.
 */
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
  // Both calls subscribe before they first wait, so no answer is lost although a plain subject
  // does not replay. The first call takes `older` as change 1, the second `newer` as change 2;
  // only change 2 may still be shown.
  const readings = [badges.syncInAppBadges(), badges.syncInAppBadges()];
  newer.next({ pendingBadges: { activity: 1 } });
  older.next({ pendingBadges: {} });
  await Promise.all(readings);
  expect(TestBed.inject(SessionService).inAppBadges).toEqual({ activity: 1 });
});

it('Shows what a reading brings also when messages are counted meanwhile', async () => {
  backend.start();
  const answer = new Subject<unknown>();
  TestBed.inject(BrokerService).getById = <T>() => answer as Subject<T>;
  const badges = TestBed.inject(BadgeFlows);
  const reading = badges.syncInAppBadges();
  // A local count does not raise `changes`, so the pending reading still counts as the newest.
  await badges.updateInAppBadges('_communicate', { direct: 2 });
  answer.next({ pendingBadges: { activity: 1 } });
  await reading;
  expect(TestBed.inject(SessionService).inAppBadges).toMatchObject({ activity: 1 });
});

it.each([
  ['activity', { activity: 0, courses: { ongoing: 1 } }],
  ['courses/ongoing', { activity: 1, courses: { ongoing: 0 } }],
])('Takes away the badge of the page "%s" that is opened, and no other', async (page, expected) => {
  backend.start();
  const session = TestBed.inject(SessionService);
  const user = `user/${session.userId}`;
  let pendingBadges: Record<string, unknown> = { activity: 1, courses: { ongoing: 1 } };
  backend.answers = {
    [`GET ${user}`]: () => ({ _id: session.userId, pendingBadges }),
    [`PATCH ${user}`]: ({ body }: Call) => {
      for (const [path, value] of Object.entries(body as object).filter(([name]) => name.startsWith('pendingBadges.'))) {
        // The path "pendingBadges.courses.ongoing" gives the badge "courses" and the tab
        // "ongoing"; "pendingBadges.activity" has no tab, so its value is stored directly.
        const [, badge = '', tab] = path.split('.');
        pendingBadges = { ...pendingBadges, [badge]: tab ? { [tab]: value } : value };
      }
      return { _id: session.userId, pendingBadges };
    },
  };
  const badges = TestBed.inject(BadgeFlows);
  await badges.syncInAppBadges();
  let shown: unknown;
  TestBed.inject(UtilsService).inAppBadgesUpdated$.subscribe((news) => (shown = news));
  await badges.clearInAppBadge([page]);
  // Offline, the next reading returns the session's badges and emits nothing, so `shown` keeps
  // what the clearing emitted last.
  backend.offline();
  await badges.syncInAppBadges();
  expect(shown).toEqual(expected);
});
