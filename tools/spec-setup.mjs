/** Before the client's specs: on a busy machine things may take longer than the second that `vi.waitFor` allows. */
import { vi } from 'vitest';

const { waitFor } = vi;
vi.waitFor = (check, options) => waitFor(check, options ?? { timeout: 10_000 });
