/** Recognises messages that a client sends again because it never got the answer, even while the first one is still being written. */
import { stableId } from '../database/ids';
import { Recent } from '../work/recent';

const TEN_MINUTES = 600_000;
/** Clients only send again what was not answered yet. */
const [MOST_SENDERS, MOST_OF_ONE] = [10_000, 500];

export class SentMessages<Answer = string> {
  /** By sender: somebody who sends very many pushes out only his own. */
  private readonly senders = new Recent<Recent<Promise<Answer>>>(MOST_SENDERS, TEN_MINUTES);

  /** Sends only the first message with this key; all get the same answer. A message that failed may be sent again. */
  async once(sender: string, key: string[], send: () => Promise<Answer>): Promise<Answer> {
    const own = this.senders.get(sender) ?? new Recent<Promise<Answer>>(MOST_OF_ONE, TEN_MINUTES);
    this.senders.set(sender, own);
    // The names of all chats to which a message goes may be long.
    const id = stableId(...key);
    const first = own.get(id);
    if (first) return first;
    const sending = send();
    own.set(id, sending);
    try {
      return await sending;
    } catch (error) {
      own.delete(id);
      throw error;
    }
  }
}

const sent = new SentMessages<unknown>();

/** Sends mails once, when the client asks again with the same `sendingId`. What somebody has changed meanwhile is sent anew. */
export const sendOnce = <Answer>(
  userId: string,
  message: { sendingId?: string },
  send: () => Promise<Answer>,
): Promise<Answer> => (message.sendingId ? (sent.once(userId, [JSON.stringify(message)], send) as Promise<Answer>) : send());
