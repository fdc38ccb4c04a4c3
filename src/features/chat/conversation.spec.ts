/*
 * Runs a real Conversation against small fakes of its services, without a network. Each test
 * replaces only the services it is about through servicesWith(), starts the conversation, feeds it
 * through Subjects or prepared answers, and reads the messages signal or the recorded calls. Each
 * ends the conversation, which drops its subscriptions and timers.
 */
import type { ChatMessage } from '@core/services/chat/chat-message';
import type { ChatChannel } from '@models/chat-channel.model';
import { EMPTY, Subject, of, throwError } from 'rxjs';
import { Conversation, type ConversationServices } from './conversation';

/**
 * The token is also the text. Tokens are compared as strings, so single digits keep their order,
 * while '10' would sort before '2'.
 */
const said = (timetoken: string): ChatMessage => ({
  timetoken,
  sender_id: 'ann',
  message: timetoken,
  channel: 'team',
  date_sent: '',
});

/**
 * Nothing ever arrives on these channels, and no marks are found. The name of a reader's channel
 * is simply his id, so a list of names can be counted as a list of readers.
 */
const silent = {
  join: () => EMPTY,
  getChannelTyping: () => EMPTY,
  getBatchHistory: () => of({}),
  getUnreadChannelId: (_: string, id = 'me') => id,
};
/**
 * Entries in own replace whole services, not single methods. That is why tests that change one
 * method of pubnub spread silent again.
 */
const servicesWith = (own: object): ConversationServices =>
  ({
    userId: 'me',
    messages: { getHistory: () => of([[], undefined]) },
    pubnub: silent,
    realtime: { missed$: EMPTY, isConnected: () => true },
    queue: { changes$: EMPTY, bubbles: [] },
    onMessage: () => undefined,
    ...own,
  }) as unknown as ConversationServices;

it('What was said before comes, too, when the answer with it gets lost while others go on talking', async () => {
  // The second attempt waits for a timer of five seconds, which the test must not sit through.
  vi.useFakeTimers();
  try {
    const live = new Subject<ChatMessage>();
    // Used up in order: the first page fails, the second attempt gets two messages, and any later
    // request gets an empty page.
    const answers = [throwError(() => new Error('Lost')), of([[said('1'), said('2')], '1'])];
    const failures: unknown[] = [];
    const services = servicesWith({
      messages: { getHistory: () => answers.shift() ?? of([[], undefined]), onFetchAllMessages: async () => [] },
      pubnub: { ...silent, join: (name: string) => (name === 'team' ? live : EMPTY) },
      onFailed: (error: unknown) => failures.push(error),
    });
    const conversation = new Conversation(() => ({ _id: 'team', channel: 'team' }) as ChatChannel, services);
    await conversation.start();
    // Arrives while the first page is still missing. It is shown, but must not count as the point
    // up to which nothing is missing, or '1' and '2' would never be asked for.
    live.next(said('3'));
    expect(conversation.messages().map(({ timetoken }) => timetoken)).toEqual(['3']);
    // Longer than one pause of 5000 and shorter than two, so one further attempt falls into it.
    await vi.advanceTimersByTimeAsync(6000);
    expect(conversation.messages().map(({ timetoken }) => timetoken)).toEqual(['1', '2', '3']);
    expect(failures).toHaveLength(1);
    conversation.end();
  } finally {
    vi.useRealTimers();
  }
});

// The user's own mark is asked for as well, so 3 others make 4 names. With 3000 others the limit
// of followed readers is passed: only his own mark is left, and markRead() passes false.
it.each([
  [3, 4, true],
  [3000, 1, false],
])('Whoever opens a team of %i others asks for %i marks', async (size, asked, isTold) => {
  const getBatchHistory = vi.fn((_names: string[]) => of({}));
  const mark = vi.fn();
  const others = Array.from({ length: size }, (_, at) => ({ _id: `colleague${at}` }));
  const services = servicesWith({ pubnub: { ...silent, getBatchHistory }, readMarks: { mark } });
  const conversation = new Conversation(() => ({ _id: 'team', channel: 'team', others }) as ChatChannel, services);
  await conversation.start();
  expect(getBatchHistory.mock.calls[0]?.[0]).toHaveLength(asked);
  conversation.markRead('1');
  expect(mark).toHaveBeenCalledWith('team', '1', isTold);
  conversation.end();
});

it('What a colleague takes back disappears at once, and nothing that he only claims to have taken back', async () => {
  const markers = new Subject<object>();
  // Stands for the history on the server. Each answer is a copy, so taking a message out later
  // does not touch what was already handed over.
  const kept = [said('1'), said('2'), said('3')];
  const services = servicesWith({
    messages: { getHistory: () => of([[...kept], '1']) },
    pubnub: { ...silent, join: (name: string) => (name === 'live_team' ? markers : EMPTY) },
  });
  const conversation = new Conversation(() => ({ _id: 'team', channel: 'team' }) as ChatChannel, services);
  await conversation.start();
  // Deleted messages stay in the list with isDeleted set, so they have to be left out here.
  const shown = () => conversation.messages().flatMap(({ timetoken, isDeleted }) => (isDeleted ? [] : timetoken));
  // The history still holds all three, so this claim must change nothing.
  markers.next({ type: 'deleted', userId: 'ann' });
  await vi.waitFor(() => expect(shown()).toEqual(['1', '2', '3']));
  // Takes out '2'. The next marker makes the conversation read the page again, and '2' is the one
  // it no longer finds.
  kept.splice(1, 1);
  markers.next({ type: 'deleted', userId: 'ann' });
  await vi.waitFor(() => expect(shown()).toEqual(['1', '3']));
  conversation.end();
});
