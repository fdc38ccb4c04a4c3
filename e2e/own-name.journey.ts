/** A company's own server has a name that is no edition's, and within its network often no certificate. */
import { findChrome } from '../tools/chrome.mjs';
import { expect, journey } from './journey';

const NAMES = '--host-resolver-rules=MAP stores.company.example localhost';
journey.use({ launchOptions: { executablePath: findChrome(), args: ['--no-sandbox', NAMES] } });

for (const device of ['web', 'phone'] as const) {
  journey(
    `On a server with a name of its own people see the logo and all pictures on the ${device}`,
    async ({ openClient, backend }) => {
      const { port } = new URL(backend.addressOf('tolvarin'));
      const missing: string[] = [];
      const open = async (options: { user?: string; path?: string }) => {
        const page = await openClient({ ...options, device, address: `http://stores.company.example:${port}` });
        page.on('requestfailed', (request) => missing.push(request.url()));
        page.on('response', (answer) => answer.status() >= 400 && missing.push(answer.url()));
        return page;
      };
      const widthOf = (image: SVGElement | HTMLElement) => (image as HTMLImageElement).naturalWidth;
      const login = await open({});
      await expect.poll(() => login.getByRole('img', { name: 'Logo' }).first().evaluate(widthOf)).toBeGreaterThan(0);
      const news = await open({ user: 'store@marigold.example', path: 'menu/feeds' });
      await expect
        .poll(() => news.locator('zux-card-feed img[src*="/cloudinary/"]').first().evaluate(widthOf))
        .toBeGreaterThan(0);
      // The support chat answers in development alone.
      await expect(news.getByRole('button', { name: 'Help' })).toHaveCount(0);
      expect(missing).toEqual([]);
    },
  );
}
