/** Files that are made after their request was answered: their maker hears in a channel how far they are, and administrators see them as jobs. */
import type { Backend, Caller } from '../../backend';
import { Refusal } from '../../http/errors';
import type { FairQueue } from '../../work/fair-queue';

/** Clients give up when they hear nothing for two minutes. */
const SIGN_OF_LIFE_MS = 30_000;

interface FileToMake {
  queue: FairQueue;
  /** `report` is told how much is done, from 0 to 1. */
  make: (report: (part: number) => void) => Promise<void>;
  tell: (progress: { count: 0 } | { error: string }) => void;
  /** What its maker reads when something breaks here. */
  failure: string;
}

export function makeAfterAnswer(
  backend: Backend,
  caller: Caller,
  { queue, make, tell, failure }: FileToMake,
): { accepted: true } {
  const work = async (report: (part: number) => void): Promise<object> => {
    const wait = () =>
      setTimeout(() => {
        tell({ count: 0 });
        waiting = wait();
      }, SIGN_OF_LIFE_MS);
    let waiting = wait();
    try {
      await queue.run(() => {
        clearTimeout(waiting);
        return make(report);
      });
      return {};
    } catch (error) {
      tell({ error: error instanceof Refusal ? error.message : failure });
      throw error;
    } finally {
      clearTimeout(waiting);
    }
  };
  setTimeout(() => backend.jobs.start(caller, 'export', work));
  return { accepted: true };
}
