/*
 * Feeds batches of messages into `merge`, each into the result of the batch before, and compares
 * what stays visible with a short string. `message` builds the input from compact texts, and
 * `shown` turns the list back into words. The last test looks at the merged object itself, since
 * receipts and `chatId` don't appear in that string.
 */
import type { ChatMessage } from '@core/services/chat/chat-message';
import { merge } from './message-list';

/** "ann:hi@3" was sent by Ann at 3, "ann:hi#q" still waits to be sent and has the `queueId` "q", "-ann:hi@3" was deleted. */
function message(text: string): ChatMessage {
  // The time is filled up to 17 digits because `merge` compares timetokens as strings: without
  // that, "10" would come before "9".
  const [, gone, sender_id = '', words = '', queueId, time] = /^(-?)(\w+):([^#@]*)(?:#(\w+))?(?:@(\d+))?$/.exec(text) ?? [];
  return {
    channel: 'chat',
    sender_id,
    message: words,
    date_sent: '2030-01-01',
    ...(time && { timetoken: time.padStart(17, '0') }),
    ...(queueId && { options: { queueId } }),
    ...(gone && { isDeleted: true }),
  };
}
const shown = (messages: ChatMessage[]): string =>
  messages.flatMap(({ isDeleted, message: words, timetoken }) => (isDeleted ? [] : `${words}${timetoken ? '' : '?'}`)).join(' ');

// Each inner array is one call of `merge`. In the echo case `mine#q@6` shares sender and `queueId`
// with the waiting `mine`, so it takes that place instead of a new one. Sorted by time, 5 comes
// before 6, and `next`, which has no time yet, goes last.
it.each<[what: string, steps: string[][], expected: string]>([
  [
    'an older page',
    [
      ['ann:c@3', 'bob:d@4'],
      ['ann:a@1', 'bob:b@2'],
    ],
    'a b c d',
  ],
  ['a message that comes live while the history is read', [['bob:c@3'], ['ann:a@1', 'ann:b@2', 'bob:c@3']], 'a b c'],
  [
    'what was missed, in between',
    [
      ['ann:a@1', 'ann:d@4'],
      ['bob:b@2', 'bob:c@3', 'ann:d@4'],
    ],
    'a b c d',
  ],
  ['what waits behind all that comes', [['ann:mine#q'], ['bob:later@9']], 'later mine?'],
  ['the echo of what waited', [['ann:mine#q', 'ann:next#r'], ['bob:b@5'], ['ann:mine#q@6']], 'b mine next?'],
  ['an echo that comes twice, and then the answer', [['ann:mine#q'], ['ann:mine#q@6'], ['ann:mine#q@6'], ['ann:mine#q']], 'mine'],
  ['the queue after the echo', [['ann:mine#q@6'], ['ann:mine#q']], 'mine'],
  ['two people whose clients chose one name', [['ann:hers#q@1'], ['bob:his#q@2']], 'hers his'],
  ['the same words twice, each sent for itself', [['ann:ok#q'], ['ann:ok#r']], 'ok? ok?'],
  ['a message from another device of the same user', [['ann:here#q@1'], ['ann:there#z@2']], 'here there'],
  ['one that was taken back, and what the history still says', [['ann:a@1', 'bob:b@2'], ['-ann:a@1'], ['ann:a@1']], 'b'],
  ['one of an old client, from two sides', [['ann:old'], ['ann:old@1']], 'old'],
])('Takes in %s', (_, steps, expected) => {
  const lists = steps.map((texts) => texts.map(message));
  expect(shown(lists.reduce(merge, []))).toBe(expected);
});

it('Keeps who has read a message, and its place on the page, when its echo comes', () => {
  const [waiting, echo] = [message('ann:a#q'), message('ann:a#q@1')];
  const receipts = [{ readTime: '2', recievedBy: { _id: 'bob' } as never }];
  // The echo has neither `chatId` nor receipts, so both can only come from the waiting message.
  const [merged] = merge([{ ...waiting, chatId: 'here', options: { queueId: 'q', messageRecievedInfo: receipts } }], [echo]);
  expect(merged).toMatchObject({
    chatId: 'here',
    timetoken: echo.timetoken,
    options: { queueId: 'q', messageRecievedInfo: receipts },
  });
});
