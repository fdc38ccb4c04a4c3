/** How many processors the tests may use. A container sees all processors of the machine, even if it was given fewer. */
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
 * `npm test` uses one half for the journeys, each of which needs a browser and a backend, and the other half for everything
 * else. With more at once, the machine would slow down so much that timeouts say nothing about the client.
 */
export const half = Math.max(1, Math.floor(processors / 2));
