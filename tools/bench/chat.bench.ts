/** Chats in which much was said, and what their code weighs. */
import { gzipSync } from 'node:zlib';
import { type Page, chromium } from 'playwright';
import { startBackend } from '../../e2e/backend';
import { findChrome } from '../chrome.mjs';
import { codeOf } from './code-of';
import type { Compare } from './compare';
import { openPage } from './page';

/** What a phone has on its home page already, and the place to write. */
const KNOWN = [
  'src/shell/comments/input-bar.component.ts',
  'src/shell/pages/base.page.ts',
  'src/shell/grid/app-grid.component.ts',
  'src/design-system/chat/composer/zux-input-bar.ts',
  'src/design-system/foundation/helpers/markup.ts',
  'src/design-system/widgets/audio/zux-audio-player.ts',
];

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('chat', true);
  await compare('A letter below 2,000 messages, against an empty chat', timed('type', 2000), timed('type', 0), {
    ...{ atMost: 1.2, rounds: 5 },
  });
  await close();
  await compareOpening(compare);

  const weigh = async (paths: string[]): Promise<number> => gzipSync(await codeOf(paths)).length;
  const known = await weigh(KNOWN);
  await compare(
    'The code of a chat without the composer, of 60 kB',
    async () => (await weigh([...KNOWN, 'src/features/chat/chat.page.ts', 'src/features/chat/chat.flows.ts'])) - known,
    () => 60_000,
    { atMost: 1, rounds: 1 },
  );
}

/** From the wish to the newest message. */
async function compareOpening(compare: Compare): Promise<void> {
  const backend = await startBackend();
  const base = backend.addressOf('tolvarin');
  const token = await backend.signIn('office@marigold.example');
  // Node does not know the names of editions.
  const chats = await fetch(`http://localhost:${new URL(base).port}/api/channels`, {
    headers: { Authorization: `Bearer ${token}` },
  });
  const records = (await chats.json()) as { _id: string; name: string }[];
  const idOf = (name: string): string => records.find((chat) => chat.name === name)?._id ?? '';
  const browser = await chromium.launch({ executablePath: findChrome(), args: ['--no-sandbox'] });
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  await page.addInitScript((userId) => localStorage.setItem('walkthrough.seen', JSON.stringify([userId])), userIdOf(token));
  await page.goto(`${base}/#/login/${token}?returnUrl=menu/home`);
  await page.locator('.menu').first().waitFor();
  const open = (name: string) => () => timeToOpen(page, idOf(name));
  await compare('A chat of 5,000 messages, against one of 50', open('Store managers'), open('Merchandising'), { atMost: 1.2 });
  await browser.close();
  await backend.stop();
}

const userIdOf = (token: string): string =>
  (JSON.parse(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString()) as { _id: string })._id;

async function timeToOpen(page: Page, entityId: string): Promise<number> {
  const start = performance.now();
  await page.evaluate((id) => {
    const app = document.querySelector('zux-app') as unknown as { getAsyncExtraData(request: object): unknown };
    void app.getAsyncExtraData({ type: 'show-entity-by-id', params: { entityType: 'channels', entityId: id } });
  }, entityId);
  await page.locator('zux-chat-message .message-content').last().waitFor();
  const took = performance.now() - start;
  await page.locator('app-chat-page').getByRole('button', { name: 'Close' }).click();
  await page.locator('app-chat-page').waitFor({ state: 'detached' });
  return took;
}
