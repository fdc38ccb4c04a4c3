/** Knows messages that come again because the answer to the first try was lost, also while that is still being written. */

/** Whoever was away for longer has a chat repeat its messages: what a chat keeps is known for ever. */
export const REMEMBERED_MS = 10 * 60_000;

export class SentMessages {
  private newest = new Map<string, Promise<string>>();
  private older = new Map<string, Promise<string>>();

  /** What has not been sent again since the last time. */
  forget(): void {
    this.older = this.newest;
    this.newest = new Map();
  }

  /** Sends only the first of those with the same key; all of them learn when it was sent. What fails may come again. */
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
