/*
 * Runs `PushService` with the real `RealtimePush` on a fake socket, a fake backend and a fake
 * clock. `start` must come first in each test: it changes the injected services before it asks for
 * `PushService`, and empties `tags`. Registration is checked by the user record it answers and by
 * what arrives over the socket, sending by the last call that the backend got.
 */
import { TestBed } from '@angular/core/testing';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { firstValueFrom } from 'rxjs';
import { CoreConfigService } from './core-config.service';
import { type Notice, PushService } from './push.service';
import { PushTransport, type ReceivedNotification } from './push-transport';
import { FakeSocket } from './testing/fake-socket';

const backend = new FakeBackend();
const latest = (): FakeSocket => FakeSocket.latest;

beforeEach(() => {
  // The list is static and would otherwise carry sockets from one test into the next.
  FakeSocket.opened = [];
  vi.stubGlobal('WebSocket', FakeSocket);
  vi.useFakeTimers();
  backend.start({
    'POST notifications/sendTargetedNotification': { pushRecipients: 1 },
    'POST businesslogic/sendNotification': { pushRecipients: 2 },
  });
});
afterEach(() => {
  backend.stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('PushService', () => {
  const user = (more = {}): SessionUser => ({ _id: 'ann', language: 'fr', email: 'ann@shop.example', ...more });
  // The app id below with underscores for its dots, as a dot in the path under `$pullAll` would
  // lead one level deeper.
  const APP = 'com_zuvexa_app';
  let tags: unknown[];

  /** Push is off on "localhost", where specs run, so this pretends to be another host. */
  const start = (): PushService => {
    TestBed.inject(CoreConfigService).isLocalhost = () => false;
    TestBed.inject(CoreConfigService).getAppId = () => 'com.zuvexa.app';
    tags = [];
    // Replaces the method on the shared transport, so tags are collected here and not reported as
    // usage.
    TestBed.inject(PushTransport).sendTags = (sent) => tags.push(sent);
    return TestBed.inject(PushService);
  };

  it('registers this device once, hears what is sent to the user, and is taken out again', async () => {
    const push = start();
    const received: ReceivedNotification[] = [];
    push.notificationReceived$.subscribe((notification) => received.push(notification));
    const ann = await push.registerOneSignal(user({ oneSignalId: ['phone'] }));
    // The first id belongs to another device. The second is generated by the transport, so the
    // test reads it from the answer.
    const [, own] = ann['oneSignalId'] as string[];
    expect(ann).toMatchObject({ oneSignalId: ['phone', own], oneSignalAppIds: { [APP]: [own] } });
    expect(tags).toEqual([{ language: 'fr' }]);
    // The user given here has no ids, and a repeated registration must not add one.
    expect(await push.registerOneSignal(user())).not.toHaveProperty('oneSignalId');

    latest().open();
    latest().say('push_ann', { _id: '1', title: 'Hello', body: 'A text', data: { entityType: 'feeds', entityId: '7' } });
    expect(received).toEqual([
      { type: 'received', notification: { data: { title: 'Hello', body: 'A text', entityType: 'feeds', entityId: '7' } } },
    ]);
    // A new instance has none of the state that `push` built up, yet it must find the id of this
    // device.
    const afterReload = TestBed.runInInjectionContext(() => new PushService());
    expect(afterReload.unregisterOneSignal(ann)).toEqual({
      $pullAll: { oneSignalId: [own], [`oneSignalAppIds.${APP}`]: [own] },
    });
    // The user record itself is changed too, and the id of the other device stays.
    expect(ann).toMatchObject({ oneSignalId: ['phone'], oneSignalAppIds: { [APP]: [] } });
    // 3 is the closed state of a WebSocket.
    expect(latest().readyState).toBe(3);
  });

  it('lets nobody wait for a push service that fails, and keeps the user from it where the tenant wants it', async () => {
    const push = start();
    TestBed.inject(SessionService).tenant = { _id: 't', name: 'T', limitData3rdParty: true };
    expect((await push.registerOneSignal(user()))['oneSignalId']).toHaveLength(1);
    expect(tags).toEqual([]);
    // Undone first, since a repeated registration adds no id and would not show what a failing
    // start does.
    push.unregisterOneSignal(user());
    vi.spyOn(console, 'log').mockReturnValue();
    TestBed.inject(PushTransport).start = () => Promise.reject(new Error('No push today'));
    // The failure is swallowed and the user comes back unchanged.
    expect(await push.registerOneSignal(user())).toEqual(user());
  });

  // Each row holds a name, the call, the path it must reach and the part of the body that is its
  // own.
  it.each<[string, (push: PushService, notice: Notice) => unknown, string, object]>([
    [
      'one user',
      (push, notice) => push.notifyUserById('bob', notice),
      'notifications/sendTargetedNotification',
      { userIds: ['bob'] },
    ],
    [
      'groups',
      (push, notice) => push.notifyGroups(['north'], notice, { name: 'Lea' }),
      'businesslogic/sendNotification',
      { params: { name: 'Lea' } },
    ],
  ])('sends to %s', async (_, send, path, body) => {
    // Two things change on the way: the mode is sent as "all", and a badge count of 1 joins the
    // options.
    const notice: Notice = { mode: 'allnotification', title: 'Hi', notificationOptions: { ios_badgeType: 'None' } };
    const answer = firstValueFrom(send(start(), notice) as ReturnType<PushService['notify']>);
    // `firstValueFrom` has already subscribed. With the fake clock, whatever waits for a timer
    // goes on only here, so this comes before awaiting the answer.
    await vi.runOnlyPendingTimersAsync();
    await answer;
    expect(backend.calls.at(-1)).toMatchObject({
      name: `POST ${path}`,
      body: {
        ...body,
        notification: { mode: 'all', title: 'Hi', notificationOptions: { ios_badgeType: 'None', ios_badgeCount: 1 } },
      },
    });
  });
});
