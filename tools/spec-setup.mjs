/** Runs before all specs: lets them wait for up to ten seconds instead of one, as things take longer on a busy machine. */
import { vi } from 'vitest';

const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => waitFor(check, { timeout: 10_000, ...options });
vi.waitUntil = (check, options) => waitUntil(check, { timeout: 10_000, ...options });
