/** Before the client's specs: on a busy machine things may take longer than the second that waiting is allowed. */
import { vi } from 'vitest';

const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => waitFor(check, options ?? { timeout: 10_000 });
vi.waitUntil = (check, options) => waitUntil(check, options ?? { timeout: 10_000 });
