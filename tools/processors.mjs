/** How many processors there are to use. A container sees all of the machine, whatever it was given. */
import { readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';

function given() {
  try {
    const [time, period] = readFileSync('/sys/fs/cgroup/cpu.max', 'utf8').split(' ').map(Number);
    return time / period || Infinity;
  } catch {
    return Infinity;
  }
}

const processors = Math.min(availableParallelism(), given());

/**
 * `npm test` plays journeys on one half, each in a browser with a backend of its own, and runs everything else on the other:
 * where more ran side by side, what took too long would say nothing of the client.
 */
export const half = Math.max(1, Math.floor(processors / 2));
