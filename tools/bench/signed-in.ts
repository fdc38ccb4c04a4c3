/** Opens the built client with a signed-in user, and sends this user's requests to the backend. */
import { type Browser, type Page, chromium } from 'playwright';
import { type RunningBackend, startBackend } from '../../e2e/backend';
import { knowUser } from '../../e2e/known-user';
import { findChrome } from '../chrome.mjs';

export interface SignedIn {
  backend: RunningBackend;
  browser: Browser;
  userId: string;
  call<Answer>(method: string, path: string, body?: object): Promise<Answer>;
  /** Opens a window of its own; `before` can change the page before the client loads. */
  open(path: string, before?: (page: Page) => Promise<unknown>): Promise<Page>;
  close(): Promise<void>;
}

export async function signedIn(username: string): Promise<SignedIn> {
  const backend = await startBackend();
  const base = backend.addressOf('tolvarin');
  const token = await backend.signIn(username);
  const { _id: userId } = JSON.parse(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString()) as { _id: string };
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  return {
    backend,
    browser,
    userId,
    async call<Answer>(method: string, path: string, body?: object): Promise<Answer> {
      // Node cannot resolve the host names of the editions, such as `tolvarin.localhost`.
      const answer = await fetch(`http://localhost:${new URL(base).port}/api/${path}`, {
        method,
        headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
        ...(body && { body: JSON.stringify(body) }),
      });
      if (!answer.ok) throw new Error(`${method} ${path}: ${await answer.text()}`);
      return (await answer.json()) as Answer;
    },
    async open(path, before) {
      // Benchmarks wait by code in texts, which the pages themselves run nowhere.
      const page = await (await browser.newContext({ bypassCSP: true, viewport: { width: 1280, height: 800 } })).newPage();
      await page.addInitScript(knowUser, token);
      await before?.(page);
      await page.goto(`${base}/#/login/${token}?returnUrl=${path}`);
      await page.locator('.menu').filter({ visible: true }).first().waitFor();
      return page;
    },
    async close() {
      await browser.close();
      await backend.stop();
    },
  };
}

/** Opens a record in the way a notification does. */
export const showRecord = (page: Page, entityType: string, entityId: string): Promise<void> =>
  page.evaluate(
    (params) => {
      const app = document.querySelector('zux-app') as unknown as { getAsyncExtraData(request: object): unknown };
      void app.getAsyncExtraData({ type: 'show-entity-by-id', params });
    },
    { entityType, entityId },
  );
