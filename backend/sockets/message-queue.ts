/**
 * The messages of a client that are not answered yet, in their order. They count as memory of whoever has sent them. When he leaves they are
 * dropped, because his client sends again what was not answered.
 */
import type { Backend } from '../backend';
import { forEach } from '../work/clocks';
import type { Usage } from '../work/usage';
import type { Connection } from './connections';

/** The most requests of a client that wait to be answered. */
const MOST_WAITING = 5_000;
/** In letters: after a longer message, the next one is only read once this one is answered. */
const SHORT = 10_000;

export class MessageQueue<Said extends string | Buffer = string> {
  private readonly waiting: { said: Said; forget: () => void }[] = [];

  constructor(
    private readonly backend: Backend,
    private readonly connection: Connection,
    private readonly usage: Usage,
    private readonly answer: (said: Said) => unknown,
  ) {}

  add(said: Said): void {
    const { waiting, connection, usage } = this;
    usage.say(said.length);
    if (waiting.push({ said, forget: usage.memory.add(said.length) }) > MOST_WAITING) connection.terminate();
    if (waiting.length > 1 || said.length > SHORT || usage.memory.isFull) connection.pause?.();
    if (waiting.length === 1) void this.answerAll();
  }

  forget(): void {
    for (const { forget } of this.waiting.splice(0)) forget();
  }

  private async answerAll(): Promise<void> {
    const { connection, usage, waiting } = this;
    // Messages that arrive in the same turn are all added before the first one is answered.
    await Promise.resolve();
    const answerNext = async (said: Said) => {
      await usage.mayTalk();
      const answered = waiting.length && this.answer(said);
      if (said.length > SHORT) await answered;
    };
    await usage.run(() => forEach(this.backend, this.inOrder(), answerNext));
    connection.resume?.();
  }

  private *inOrder(): Generator<Said, void> {
    for (let [next] = this.waiting; next; [next] = this.waiting) {
      yield next.said;
      next.forget();
      if (this.waiting[0] === next) this.waiting.shift();
    }
  }
}
