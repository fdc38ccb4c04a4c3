/*
 * Checks PubnubService against a hand-made realtime object, with the session filled in directly.
 * Presence events are pushed by hand through one subject that stands for every channel, so each
 * open presence subscription hears each event, whatever channel it asked for. The tests share that
 * subject and the list of joined channels.
 */
import { TestBed } from '@angular/core/testing';
import type { PresenceEvent } from '@contract/realtime';
import { ProceduresService } from '@core/data/procedures.service';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { EMPTY, Subject, of } from 'rxjs';
import { RealtimeService } from '../realtime.service';
import { PubnubService } from './pubnub.service';

const board = new Subject<PresenceEvent>();
/**
 * Never emptied between tests, so the exact comparison below relies on running before the test
 * that opens 'board'.
 */
const joined: string[] = [];
const realtime = {
  presence: (channel: string) => {
    joined.push(channel);
    return board;
  },
  // Constant, so a false from `isOnline` can come only from its check for the user's own id.
  isAnybodyIn: () => true,
  join: () => EMPTY,
  listen: (channel: string) => of({ channel, message: { text: 'Hello' }, timetoken: '17' }),
  now: () => 1_700_000_000_000,
};

function start(): PubnubService {
  TestBed.configureTestingModule({
    providers: [
      { provide: RealtimeService, useValue: realtime },
      { provide: ProceduresService, useValue: {} },
    ],
  });
  const pubnub = TestBed.inject(PubnubService);
  const user = { _id: 'me', firstName: 'Max' } as SessionUser;
  // `init` takes the id from its argument, but `sender` reads the session; without this, 'me'
  // would count as online and as typing.
  Object.assign(TestBed.inject(SessionService), { user, userId: user._id });
  const heard: unknown[] = [];
  pubnub.init(user).subscribe((message) => heard.push(message));
  expect(heard[0]).toEqual({ text: 'Hello', timetoken: '17' });
  return pubnub;
}

it('Knows who is online of the people whom somebody follows, and of nobody else', () => {
  const pubnub = start();
  let ticks = 0;
  const following = pubnub.getOnlineStatusChanges(['ann', 'bob']).subscribe(() => ticks++);
  expect(joined).toEqual(['online_ann', 'online_bob']);
  board.next({ uuid: 'ann', action: 'join' });
  // One event, heard by two merged subscriptions to the same subject, gives 2.
  expect(ticks).toBe(2);
  expect(['me', 'ann'].map((id) => pubnub.isOnline(id))).toEqual([false, true]);
  following.unsubscribe();
  expect(board.observed).toBe(false);
});

it('Tells who comes, goes and types in a channel', () => {
  const pubnub = start();
  const [presence, typing]: [unknown[], unknown[]] = [[], []];
  pubnub.getChannelPresence('board').subscribe((event) => presence.push(event));
  pubnub.getChannelTyping('board').subscribe((event) => typing.push(event));
  // No state means code 1 for presence and false for typing.
  board.next({ uuid: 'ann', action: 'join', wasThere: true });
  board.next({ uuid: 'ann', action: 'state-change', state: { isTyping: 'true' } });
  board.next({ uuid: 'me', action: 'state-change', state: { isTyping: 'true' } });
  board.next({ uuid: 'ann', action: 'timeout' });
  expect(presence).toEqual([
    ['ann', 1, true],
    ['ann', 2],
    ['me', 2],
    ['ann', -1],
  ]);
  expect(typing).toEqual([
    ['ann', false],
    ['ann', true],
    ['ann', false],
  ]);
});

it('Names channels so that others find them', () => {
  const pubnub = start();
  const chat = pubnub.getChannelId('b', 'a');
  expect([chat, pubnub.getChannelId('a', 'b')]).toEqual(['a_b', 'a_b']);
  const name = pubnub.getUnreadChannelId(chat, 'b');
  // The name is 'lastread_a_b_b'; cutting at its last underscore keeps 'a_b' whole.
  expect(pubnub.getChannelInfoByLastReadChannel(name)).toEqual({ channelId: 'a_b', userId: 'b' });
  expect(pubnub.getCurrentTime()).toBe('17000000000000000');
});
