/**
 * What journeys share. `journey('A store books a mission', async ({ openClient }) => { const page = await openClient({ user }) … })`
 *
 * Journeys that run beside each other have a backend each; those that follow each other share its data, so that each
 * makes what it changes.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Page, test } from 'playwright/test';

export { expect } from 'playwright/test';

export interface ClientOptions {
  edition?: 'tolvarin' | 'quelm';
  device?: 'web' | 'phone' | 'iphone' | 'tablet';
  /** Who is signed in, such as "admin@marigold.example"; nobody when left out. */
  user?: string;
  /** Where the client starts. */
  path?: string;
}

interface Backend {
  port: number;
  /** What stands in the address before "localhost" chooses the edition. */
  address(edition: string): string;
}

const DEMO_PASSWORD = 'journey';
const SCREENS = { web: { width: 1280, height: 800 }, phone: { width: 390, height: 844 }, tablet: { width: 820, height: 1180 } };

export const journey = test.extend<{ openClient: (options?: ClientOptions) => Promise<Page> }, { backend: Backend }>({
  backend: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads the names of the fixtures from the pattern.
    async ({}, use) => {
      const port = await freePort();
      const dataDir = mkdtempSync(join(tmpdir(), 'journey-'));
      const server = await startBackend(port, dataDir);
      await use({ port, address: (edition) => `http://${edition}.localhost:${port}` });
      server.kill();
      await once(server, 'exit');
      rmSync(dataDir, { recursive: true, force: true });
    },
    { scope: 'worker' },
  ],

  openClient: async ({ browser, backend }, use) => {
    const errors: Error[] = [];
    await use(async ({ edition = 'tolvarin', device = 'web', user, path = '/' } = {}) => {
      const context = await browser.newContext({
        baseURL: backend.address(edition),
        viewport: SCREENS[device === 'iphone' ? 'phone' : device],
        hasTouch: device !== 'web',
      });
      const page = await context.newPage();
      page.on('pageerror', (error) => errors.push(error));
      const start = user ? `/login/${await signIn(backend.port, user)}` : path;
      await page.goto(`${start}?device=${device}`);
      return page;
    });
    if (errors.length) throw new AggregateError(errors, `The client failed: ${errors.map(String).join('; ')}`);
  },
});

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}

async function startBackend(port: number, dataDir: string): Promise<ChildProcess> {
  const server = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], {
    env: { ...process.env, PORT: String(port), DATA_DIR: dataDir, DEMO_PASSWORD },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // It prints its addresses when it listens.
  await new Promise<void>((resolve, reject) => {
    server.stdout?.once('data', () => resolve());
    server.once('exit', () => reject(new Error('The backend did not start')));
  });
  return server;
}

async function signIn(port: number, username: string): Promise<string> {
  const answer = await fetch(`http://localhost:${port}/auth/login`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ username, password: DEMO_PASSWORD }),
  });
  if (!answer.ok) throw new Error(`${username} cannot sign in: ${await answer.text()}`);
  return ((await answer.json()) as { token: string }).token;
}
