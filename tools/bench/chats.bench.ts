/** The lists of chats, and how much the box of chats slows down every other page. */
import { readFileSync, readdirSync } from 'node:fs';
import type { Compare } from './compare';
import { openPage } from './page';
import { signedIn } from './signed-in';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('chats', true);
  await compare('200 chats, against 200 plain rows', timed('chats'), timed('people'), { atMost: 1.5 });
  await compare('Rows drawn anew when somebody writes, of one', timed('message'), () => 1, { atMost: 1, rounds: 3 });
  await close();
  await compareBox(compare);
}

/** Compares how long a page takes to open when the code of the box loads and when it does not. */
async function compareBox(compare: Compare): Promise<void> {
  const client = await signedIn('store@marigold.example');
  const box = readdirSync('dist/client').filter(
    (file) => file.endsWith('.js') && /\[\[.app-chats-popup.\]\]/.test(readFileSync(`dist/client/${file}`, 'utf8')),
  );
  if (!box.length) throw new Error('The box of chats is in no script');
  const open = (isThere: boolean) => async (): Promise<number> => {
    const start = performance.now();
    const page = await client.open('menu/feeds', (tab) =>
      tab.route(new RegExp(box.join('|')), (route) => (isThere ? route.continue() : route.abort())),
    );
    await page.locator('app-feeds-page zux-card-feed').first().waitFor();
    const took = performance.now() - start;
    if (isThere) await page.locator('app-chats-popup').waitFor();
    await page.context().close();
    return took;
  };
  await compare('A page with the box of chats, against one without', open(true), open(false), { atMost: 1.05, rounds: 15 });
  await client.close();
}
