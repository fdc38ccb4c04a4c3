/** A new company has none of the demo's data. Still each page must say something useful. */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright/test';
import type { Host } from './backend';
import { expect, journey } from './journey';
import { ADA, PASSWORD, makeCompany } from './new-company';

journey.setTimeout(300_000);

/** The addresses of the pages in the menus of an edition. */
function entriesOf(edition: Host, device: 'web' | 'phone'): string[] {
  const [web, phone] = readFileSync(`src/shell/menus/${edition}-menus.ts`, 'utf8').split('export function initMobileMenu');
  const found = (device === 'web' ? web : phone)!.matchAll(device === 'web' ? /path: '([^']+)'/g : /name: '([^']+)'/g);
  return [...found].map(([, path]) => path!);
}

/** What the page shows below its header, including the frames of outside services. */
async function shown(page: Page): Promise<string> {
  const parts = await page.locator('main.pages').locator('zux-ion-content').filter({ visible: true }).all();
  const frames = page.frames().slice(1);
  const texts = [...parts, ...frames.map((frame) => frame.locator('body'))].map((part) => part.ariaSnapshot().catch(() => ''));
  return (await Promise.all(texts)).join('\n');
}

for (const edition of ['tolvarin', 'quelm'] as const) {
  for (const device of ['web', 'phone'] as const) {
    journey(`Every entry of the menu says something on the first day: ${edition}, ${device}`, async ({ openClient, backend }) => {
      await makeCompany(backend);
      const entries = entriesOf(edition, device);
      const page = await openClient({ edition, device, user: ADA, password: PASSWORD, path: `menu/${entries.at(-1)}` });
      await expect.poll(() => shown(page)).not.toBe('');
      for (const path of entries) {
        const before = await page.locator('body').ariaSnapshot();
        await page.evaluate((hash) => (location.hash = hash), `#/menu/${path}`);
        await expect.poll(() => page.locator('body').ariaSnapshot(), path).not.toBe(before);
        await expect.poll(() => shown(page), path).toMatch(/(paragraph|heading|text|button|row)\b.*\w{3}/);
        expect(await shown(page), path).not.toMatch(/Marigold|Quill|Lyon/);
      }
    });
  }
}
