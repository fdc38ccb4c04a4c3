import { TestBed } from '@angular/core/testing';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { firstValueFrom } from 'rxjs';
import { CoreConfigService } from './core-config.service';
import { type Notice, PushService } from './push.service';
import { PushTransport, type ReceivedNotification } from './push-transport';
import { RealtimeService } from './realtime.service';

/** Plays the server's side of the connection. */
class FakeSocket {
  static readonly OPEN = 1;
  static opened: FakeSocket[] = [];
  readyState = 0;
  readonly sent: unknown[] = [];
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  onclose?: (event: { code: number }) => void;

  constructor(readonly address: URL) {
    FakeSocket.opened.push(this);
  }
  send(text: string): void {
    this.sent.push(JSON.parse(text));
  }
  close(): void {
    this.end(1000);
  }
  open(): void {
    this.readyState = FakeSocket.OPEN;
    this.onopen?.();
  }
  say(channel: string, message: unknown): void {
    this.onmessage?.({ data: JSON.stringify({ channel, message }) });
  }
  end(code: number): void {
    this.readyState = 3;
    this.onclose?.({ code });
  }
}

const backend = new FakeBackend();
const latest = (): FakeSocket => FakeSocket.opened.at(-1) as FakeSocket;

beforeEach(() => {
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

describe('RealtimeService', () => {
  it('tells what became of a message, and who is there', async () => {
    const realtime = TestBed.inject(RealtimeService);
    const events: unknown[] = [];
    const messages = realtime.listen('board').subscribe();
    const people = realtime.presence('board').subscribe((event) => events.push(event));
    await expect(realtime.deliver('board', 'too early')).rejects.toThrow('There is no connection');
    latest().open();
    realtime.setState('board', { isTyping: 'true' });
    const answer = (part: object) => latest().onmessage?.({ data: JSON.stringify(part) });
    answer({ ready: true, time: Date.now() + 60_000 });
    expect(realtime.now()).toBe(Date.now() + 60_000);
    const outcomes = Promise.allSettled(['kept', 'refused', 'lost'].map((message) => realtime.deliver('board', message)));
    const refs = (latest().sent as { ref?: string }[]).flatMap(({ ref }) => ref ?? []);
    answer({ ref: refs[0], timetoken: '17' });
    answer({ ref: refs[1], error: { message: 'Too long' } });
    answer({ channel: 'board', presence: { uuid: 'max', action: 'join' } });
    latest().end(1006);
    expect(await outcomes).toMatchObject([{ value: '17' }, { reason: { message: 'Too long' } }, { status: 'rejected' }]);
    vi.advanceTimersByTime(1000);
    latest().open();
    const comeBack = [
      { join: 'board', presence: true },
      { state: 'board', value: { isTyping: 'true' } },
    ];
    expect([latest().sent, events]).toEqual([comeBack, [{ uuid: 'max', action: 'join' }]]);
    people.unsubscribe();
    expect(latest().readyState).toBe(1);
    messages.unsubscribe();
    expect(latest().sent.at(-1)).toEqual({ leave: 'board' });
  });

  it('brings the messages of a channel back after a lost connection, and what was said meanwhile', () => {
    const realtime = TestBed.inject(RealtimeService);
    const heard: unknown[] = [];
    const subscription = realtime.join('board').subscribe((message) => heard.push(message));
    latest().open();
    expect(latest().address.href).toMatch(/^ws:.*\/realtime\?token=session-token$/);
    latest().say('board', 1);
    latest().say('other', 2);
    latest().end(1006);
    realtime.publish('board', 'hello');
    vi.advanceTimersByTime(1000);
    expect(FakeSocket.opened.length).toBe(2);
    latest().open();
    expect(latest().sent).toEqual([{ join: 'board' }, { publish: 'board', message: 'hello' }]);
    latest().say('board', 3);
    expect(heard).toEqual([1, 3]);
    subscription.unsubscribe();
    expect([latest().sent.at(-1), latest().readyState]).toEqual([{ leave: 'board' }, 3]);
  });

  it('stays away offline and after the end of the session, until there is a new one', () => {
    const realtime = TestBed.inject(RealtimeService);
    backend.offline();
    realtime.join('board').subscribe();
    expect(FakeSocket.opened.length).toBe(0);
    backend.offline(false);
    latest().open();
    latest().end(4401);
    vi.advanceTimersByTime(60_000);
    expect(FakeSocket.opened.length).toBe(1);
    TestBed.inject(SessionService).updateToken('renewed');
    expect(latest().address.search).toBe('?token=renewed');
  });
});

describe('PushService', () => {
  const user = (more = {}): SessionUser => ({ _id: 'ann', language: 'fr', email: 'ann@shop.example', ...more });
  const APP = 'com_zuvexa_app';
  let tags: unknown[];

  /** Specs run on "localhost", where there is no push. */
  const start = (): PushService => {
    TestBed.inject(CoreConfigService).isLocalhost = () => false;
    TestBed.inject(CoreConfigService).getAppId = () => 'com.zuvexa.app';
    tags = [];
    TestBed.inject(PushTransport).sendTags = (sent) => tags.push(sent);
    return TestBed.inject(PushService);
  };

  it('registers this device once, hears what is sent to the user, and is taken out again', async () => {
    const push = start();
    const received: ReceivedNotification[] = [];
    push.notificationReceived$.subscribe((notification) => received.push(notification));
    const ann = await push.registerOneSignal(user({ oneSignalId: ['phone'] }));
    const [, own] = ann['oneSignalId'] as string[];
    expect(ann).toMatchObject({ oneSignalId: ['phone', own], oneSignalAppIds: { [APP]: [own] } });
    expect(tags).toEqual([{ language: 'fr' }]);
    expect(await push.registerOneSignal(user())).not.toHaveProperty('oneSignalId');

    latest().open();
    latest().say('push_ann', { _id: '1', title: 'Hello', body: 'A text', data: { entityType: 'feeds', entityId: '7' } });
    expect(received).toEqual([
      { type: 'received', notification: { data: { title: 'Hello', body: 'A text', entityType: 'feeds', entityId: '7' } } },
    ]);
    const afterReload = TestBed.runInInjectionContext(() => new PushService());
    afterReload.unregisterOneSignal(ann);
    expect(ann).toMatchObject({ oneSignalId: ['phone'], oneSignalAppIds: { [APP]: [] } });
    expect(latest().readyState).toBe(3);
  });

  it('lets nobody wait for a push service that fails, and keeps the user from it where the tenant wants it', async () => {
    const push = start();
    TestBed.inject(SessionService).tenant = { _id: 't', name: 'T', limitData3rdParty: true };
    expect((await push.registerOneSignal(user()))['oneSignalId']).toHaveLength(1);
    expect(tags).toEqual([]);
    push.unregisterOneSignal(user());
    vi.spyOn(console, 'log').mockReturnValue();
    TestBed.inject(PushTransport).start = () => Promise.reject(new Error('No push today'));
    expect(await push.registerOneSignal(user())).toEqual(user());
  });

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
    const notice: Notice = { mode: 'allnotification', title: 'Hi', notificationOptions: { ios_badgeType: 'None' } };
    const answer = firstValueFrom(send(start(), notice) as ReturnType<PushService['notify']>);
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
