/*
 * Runs the marking and counting services against a faked backend and a faked socket. The faked
 * backend works out the unread number from the read position sent with the request, so each
 * expected number shows which mark was used. The test acts out a client that ends with its mark
 * undelivered, then a second one that finds the mark in local storage.
 */
import { TestBed } from '@angular/core/testing';
import { type Call, FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import { FakeSocket } from '../testing/fake-socket';
import { ReadMarksService } from './read-marks.service';
import { UnreadCountsService } from './unread-counts.service';

const backend = new FakeBackend();
const CHAT = 'group_team';
const said = ['11', '12', '13'];

beforeEach(() => {
  FakeSocket.opened = [];
  vi.stubGlobal('WebSocket', FakeSocket);
  // Time tokens are compared as strings: after "0" all three messages count, after "12" only "13"
  // does, which gives 1.
  const count = ({ body }: Call) => {
    const { read } = (body as { params: { read: Record<string, string> } }).params;
    return { data: { [CHAT]: said.filter((timetoken) => timetoken > read[CHAT]).length } };
  };
  backend.start({ 'POST businesslogic/realtimeUnread': count });
});
afterEach(() => {
  backend.stop();
  localStorage.removeItem('chat.read');
  vi.unstubAllGlobals();
});

const unread = async () => (await TestBed.inject(UnreadCountsService).refreshUnreadCounts([CHAT]))[CHAT];
const sent = () => FakeSocket.latest.asked.filter(({ publish }) => String(publish).startsWith('lastread_'));

it('What was read counts at once, and reaches the backend when the client ended before its network was back', async () => {
  expect(await unread()).toBe(3);
  TestBed.inject(ReadMarksService).mark(CHAT, '12');
  expect(await unread()).toBe(1);

  const { userId } = TestBed.inject(SessionService);
  TestBed.resetTestingModule();
  backend.start(backend.answers);
  // A waiting mark is sent only if its channel name holds the session's user, so the new session
  // needs the same one.
  TestBed.inject(SessionService).userId = userId;
  expect(await unread()).toBe(1);
  TestBed.inject(UnreadCountsService).initChannelUnread().subscribe();
  FakeSocket.latest.open();
  expect(sent()).toMatchObject([{ message: { message: '12' } }]);
  // Delivery ends with this answer, and only then is the stored entry emptied to "{}".
  FakeSocket.latest.answer({ ref: sent()[0]!['ref'], timetoken: '20' });
  await vi.waitFor(() => expect(localStorage.getItem('chat.read')).toBe('{}'));
});
