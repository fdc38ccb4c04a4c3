/** Recognises messages that a client sends again because it never got the answer, even while the first one is still being written. */

export class SentMessages {
  private newest = new Map<string, Promise<string>>();
  private older = new Map<string, Promise<string>>();

  /** Called now and then: forgets the messages from before the last call. */
  forget(): void {
    this.older = this.newest;
    this.newest = new Map();
  }

  /** Sends only the first message with this key; each sender learns when that was. A message that failed may be sent again. */
  async once(key: string, send: () => Promise<string>): Promise<string> {
    const first = this.newest.get(key) ?? this.older.get(key);
    if (first) return first;
    const sending = send();
    this.newest.set(key, sending);
    try {
      return await sending;
    } catch (error) {
      this.newest.delete(key);
      this.older.delete(key);
      throw error;
    }
  }
}
