/*
 * Runs a real `SendQueue` against a small server in memory and checks what the server got and what
 * the chat shows. `start` builds both, with a `fate` that decides how each try ends. Changes of
 * the queue go through `merge`, so the tests see the same order as a list that is built from these
 * changes. Each call of `start` has its own state, which lets one test play a reload with two of
 * them.
 */
import type { ChatMessage } from '@core/services/chat/chat-message';
import type { SentMessage } from '@core/services/chat/chat-messages.service';
import { ConnectionLost } from '@core/services/realtime.service';
import { ChatMessageType } from '@helpers/chat-media';
import type { ChatChannel } from '@models/chat-channel.model';
import { merge } from './message-list';
import { type ChatQueueItem, SendQueue } from './send-queue';

/**
 * The queue takes the receiver from `others` and throws when there is none.
 */
const CHAT = { _id: 'record', channel: 'chat', others: [{ _id: 'bob' }] } as ChatChannel;

/** A server that keeps each message once, however often it is sent. `fate` says whether its answer arrives, gets lost, or refuses. */
function start(fate: (message: SentMessage, tries: number) => 'ok' | 'lost' | 'refused' = () => 'ok') {
  const server: string[] = [];
  const tries = new Map<string, number>();
  const kept = new Map<string, ChatQueueItem>();
  const uploaded: string[] = [];
  let isConnected = true;
  let cuts = 0;
  const queue = new SendQueue(CHAT, {
    userId: 'ann',
    now: () => '2030-01-01T09:00:00.000Z',
    isConnected: () => isConnected,
    // Resolves at once while connected, so a lost answer leads to the next try without a real
    // delay.
    whenConnected: () => vi.waitFor(() => expect(isConnected).toBe(true), { interval: 1 }),
    send: async (message) => {
      const id = message.options!.queueId!;
      // Counted by `queueId` and before the connection is checked, so a try without a network
      // counts too.
      tries.set(id, (tries.get(id) ?? 0) + 1);
      if (!isConnected) throw new ConnectionLost();
      const outcome = fate(message, tries.get(id)!);
      if (outcome === 'refused') throw new Error('Too long');
      // The id is stored before the answer can get lost. The next try then finds it, adds nothing,
      // and gets the timetoken of the same place: the first id has 1, filled up to 17 digits.
      if (!server.includes(id)) server.push(id);
      if (outcome === 'lost') throw new ConnectionLost();
      const timetoken = String(server.indexOf(id) + 1).padStart(17, '0');
      return { ...message, message: message.text, sender_id: 'ann', date_sent: '2030-01-01', timetoken } as ChatMessage;
    },
    upload: async (file) => {
      const medium = String(file).replace('blob:', '');
      if (medium === 'broken') throw new Error('No picture');
      // The first two tries fail, with status 0 and then 507, and the third goes through. The
      // queue waits and tries again after these errors, while the plain error above marks the
      // message as failed.
      if (medium === 'cut off' && ++cuts < 3) throw Object.assign(new Error('Busy'), { status: cuts === 1 ? 0 : 507 });
      // Never settles, so only `abandonUpload` or `stop` can end this upload.
      if (medium === 'endless') await new Promise(() => undefined);
      uploaded.push(medium);
      return { url: `https://files/${medium}`, dimensionData: { width: 4, height: 3 } };
    },
    // A copy, because the queue goes on changing its own item with `Object.assign`.
    keep: (item) => kept.set(item.queueId, { ...item }),
    forget: ({ queueId }) => kept.delete(queueId),
    onUploading: () => undefined,
    onSent: () => undefined,
    onFailed: () => undefined,
  });
  let list: ChatMessage[] = [];
  queue.changes$.subscribe((message) => (list = merge(list, [message])));
  const say = (text: string) => queue.add({ type: ChatMessageType.text, payload: text }).options!.queueId!;
  // A message ends with "!" when it was refused, with "?" while it waits, and with nothing once it
  // has a timetoken.
  const shown = () =>
    list.map(
      ({ message, payload, timetoken, options }) =>
        `${message ?? String(payload)}${options?.hasFailed ? '!' : timetoken ? '' : '?'}`,
    );
  return { queue, say, shown, server, kept, uploaded, tries, connect: (is: boolean) => (isConnected = is) };
}

it.each([1, 2, 3])('A message whose answer is lost %d times stands once, before those written after it', async (times) => {
  const { say, shown, server, queue } = start((_, tries) => (tries <= times ? 'lost' : 'ok'));
  const ids = ['one', 'two', 'three'].map(say);
  // `add` emits at once, and no answer can be handled before the test first awaits: all three
  // still wait here.
  expect(shown()).toEqual(['one?', 'two?', 'three?']);
  await vi.waitFor(() => expect(queue.isEmpty).toBe(true));
  expect([server, shown()]).toEqual([ids, ['one', 'two', 'three']]);
});

it('What is refused steps aside, and goes when it is asked for again', async () => {
  let isStrict = true;
  const { queue, say, shown, uploaded } = start(({ text }) => (isStrict && text === 'long' ? 'refused' : 'ok'));
  const photo = { type: ChatMessageType.photo };
  const broken = queue.add({ ...photo, payload: 'blob:broken' }).options!.queueId!;
  const long = say('long');
  queue.add({ ...photo, payload: 'blob:shelf' });
  say('hello');
  // The two that were sent have timetokens 1 and 2. The refused ones have none, so they move
  // behind them and keep their own order.
  await vi.waitFor(() =>
    expect(shown()).toEqual([
      '<ionic-chat-image src="https://files/shelf" ></ionic-chat-image>',
      'hello',
      'blob:broken!',
      'long!',
    ]),
  );
  isStrict = false;
  queue.retry(long);
  // A refused message stays in the queue, so `isEmpty` would never become true without this.
  queue.drop(broken);
  await vi.waitFor(() => expect(queue.isEmpty).toBe(true));
  expect(uploaded).toEqual(['shelf']);
});

it('A photo whose upload breaks off goes again by itself, before what was said after it', async () => {
  const { queue, say, shown } = start();
  queue.add({ type: ChatMessageType.photo, payload: 'blob:cut off' });
  say('Look');
  await vi.waitFor(() => expect(queue.isEmpty).toBe(true));
  expect(shown()).toEqual([expect.stringContaining('https://files/cut off'), 'Look']);
});

it('Goes on after a reload with what was written without a network', async () => {
  const before = start();
  before.connect(false);
  const ids = ['one', 'two', 'three', 'four'].map(before.say);
  // Runs before the failed first try is handled: the queue then finds itself stopped and ends
  // instead of waiting for a connection. Only the kept copies go on.
  before.queue.stop();
  const after = start();
  after.queue.restore([...before.kept.values()]);
  await vi.waitFor(() => expect(after.queue.isEmpty).toBe(true));
  // The ids are those from before the reload, since the `queueId` is kept with the message.
  expect([after.server, after.shown(), after.kept.size]).toEqual([ids, ['one', 'two', 'three', 'four'], 0]);
});

it('Sends the drawing on a photo as a file, and whoever leaves an upload leaves that alone', async () => {
  const { queue, say, shown } = start();
  const sent: ChatMessage[] = [];
  queue.changes$.subscribe((message) => message.timetoken && sent.push(message));
  const options = { annotationData: { drawings: 'data:image/png;base64,AA', annotations: [] } };
  // The photo already has a web address, so only the drawing is uploaded. Its new address no
  // longer starts with "data:", which keeps a later try from uploading it again.
  queue.add({ type: ChatMessageType.photo, payload: 'https://files/shelf', options });
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  expect(sent[0]!.options!.annotationData).toMatchObject({ drawings: 'https://files/data:image/png;base64,AA' });
  queue.add({ type: ChatMessageType.video, payload: 'blob:endless' });
  say('behind');
  // `abandonUpload` does nothing unless an upload is running, so the test waits for it to begin.
  await vi.waitFor(() => expect(queue.isUploading).toBe(true));
  queue.abandonUpload();
  // The first entry is the photo from above. The video counts as refused instead of being tried
  // again, which lets "behind" pass.
  await vi.waitFor(() => expect(shown().slice(1)).toEqual(['behind', 'blob:endless!']));
});
