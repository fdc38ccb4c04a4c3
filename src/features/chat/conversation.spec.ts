import type { ChatMessage } from '@core/services/chat/chat-message';
import type { ChatChannel } from '@models/chat-channel.model';
import { EMPTY, Subject, of, throwError } from 'rxjs';
import { Conversation, type ConversationServices } from './conversation';

const said = (timetoken: string): ChatMessage => ({
  timetoken,
  sender_id: 'ann',
  message: timetoken,
  channel: 'team',
  date_sent: '',
});

it('What was said before comes, too, when the answer with it gets lost while others go on talking', async () => {
  vi.useFakeTimers();
  try {
    const live = new Subject<ChatMessage>();
    const answers = [throwError(() => new Error('Lost')), of([[said('1'), said('2')], '1'])];
    const failures: unknown[] = [];
    const services = {
      userId: 'me',
      messages: { getHistory: () => answers.shift() ?? of([[], undefined]), onFetchAllMessages: async () => [] },
      pubnub: {
        join: (name: string) => (name === 'team' ? live : EMPTY),
        getChannelTyping: () => EMPTY,
        getBatchHistory: () => of({}),
        getUnreadChannelId: () => '',
      },
      realtime: { missed$: EMPTY, isConnected: () => true },
      queue: { changes$: EMPTY, bubbles: [] },
      onMessage: () => undefined,
      onFailed: (error: unknown) => failures.push(error),
    } as unknown as ConversationServices;
    const conversation = new Conversation(() => ({ _id: 'team', channel: 'team' }) as ChatChannel, services);
    await conversation.start();
    live.next(said('3'));
    expect(conversation.messages().map(({ timetoken }) => timetoken)).toEqual(['3']);
    await vi.advanceTimersByTimeAsync(6000);
    expect(conversation.messages().map(({ timetoken }) => timetoken)).toEqual(['1', '2', '3']);
    expect(failures).toHaveLength(1);
    conversation.end();
  } finally {
    vi.useRealTimers();
  }
});
