/** Writing in and opening chats with many messages, and the size of their code. */
import { gzipSync } from 'node:zlib';
import type { Page } from 'playwright';
import { codeOf } from './code-of';
import type { Compare } from './compare';
import { openPage } from './page';
import { showRecord, signedIn } from './signed-in';

/** The code that a phone has loaded with its home page, and that of the field in which people write. */
const KNOWN = [
  'src/shell/comments/input-bar.component.ts',
  'src/shell/pages/base.page.ts',
  'src/shell/lists/app-grid.component.ts',
  'src/design-system/chat/composer/zux-input-bar.ts',
  'src/helpers/markup.ts',
  'src/design-system/widgets/audio/zux-audio-player.ts',
];

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('chat', true);
  await compare('A letter below 2,000 messages, against an empty chat', timed('type', 2000), timed('type', 0), {
    atMost: 1.2,
    rounds: 5,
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

/** Compares how long opening a chat takes until its newest message is shown. */
async function compareOpening(compare: Compare): Promise<void> {
  const client = await signedIn('office@marigold.example');
  const records = await client.call<{ _id: string; name: string }[]>('GET', 'channels');
  const idOf = (name: string): string => records.find((chat) => chat.name === name)?._id ?? '';
  const page = await client.open('menu/home');
  const open = (name: string) => () => timeToOpen(page, idOf(name));
  await compare('A chat of 5,000 messages, against one of 50', open('Store managers'), open('Merchandising'), { atMost: 1.2 });
  await client.close();
}

async function timeToOpen(page: Page, entityId: string): Promise<number> {
  const start = performance.now();
  await showRecord(page, 'channels', entityId);
  await page.locator('zux-chat-message .message-content').last().waitFor();
  const took = performance.now() - start;
  await page.locator('app-chat-page').getByRole('button', { name: 'Close' }).click();
  await page.locator('app-chat-page').waitFor({ state: 'detached' });
  return took;
}
