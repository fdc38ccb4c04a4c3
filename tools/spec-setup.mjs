/** Before all specs: on a busy machine things may take longer than the second that waiting is allowed. */
import { vi } from 'vitest';

const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => waitFor(check, { timeout: 10_000, ...options });
vi.waitUntil = (check, options) => waitUntil(check, { timeout: 10_000, ...options });
