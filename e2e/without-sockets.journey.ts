/** In many companies a proxy lets no web socket through. People there hear from each other all the same. */
import type { Page } from 'playwright';
import { badNetwork } from './bad-network';
import { expect, journey, useCameras, writeIn } from './journey';

useCameras();

/** How long news may take. */
const SOON = { timeout: 2_000 };
const BLOCKED = 'Live videos don’t get through this network.';

journey(
  'Where sockets are refused, people still write to each other, and learn why nobody films live',
  async ({ backend, openClient }) => {
    const network = await badNetwork(backend.addressOf('tolvarin'));
    network.keepOutSockets('refused');
    const { address } = network;
    const manager = await openClient({ address, user: 'store@marigold.example', path: 'menu/home' });
    // Nobody is told of what was written before he was there.
    await manager.waitForResponse('**/realtime/polling?*');
    const seller = await openClient({ address, device: 'phone', user: 'seller@marigold.example' });
    await seller.locator('app-chat-wizard').getByRole('button', { name: 'Samir' }).click();
    const phone = seller.locator('app-chat-page');
    await writeIn(phone.getByRole('textbox'), 'Is anybody there?');
    await phone.getByRole('button', { name: 'Send' }).click();
    await manager.locator('zux-toast .message', { hasText: 'Is anybody there?' }).click(SOON);
    await expect(phone.getByRole('button', { name: 'Read by all' }).last()).toBeVisible(SOON);
    await writeIn(manager.locator('app-chat-page').getByRole('textbox'), 'Seven of us');
    await expect(phone.getByRole('status', { name: 'Samir Barbier is typing' })).toBeVisible(SOON);
    await manager.keyboard.press('Enter');
    await expect(phone.getByText('Seven of us')).toBeVisible(SOON);

    const film = async (page: Page) => {
      await page.getByRole('button', { name: 'New', exact: true }).click();
      await writeIn(page.getByRole('textbox', { name: 'Title' }), 'Good morning');
      await page.getByRole('button', { name: 'Continue' }).click();
      await page.getByRole('button', { name: 'Start live video' }).click();
    };
    const options = { user: 'region@marigold.example', path: 'menu/feeds' };
    const [inside, outside] = [await openClient({ ...options, address }), await openClient(options)];
    await film(inside);
    await expect(inside.getByText(BLOCKED)).toBeVisible();
    await film(outside);
    await expect(outside.locator('zux-broadcast-chat').getByText('Live', { exact: true })).toBeVisible();
    await manager.goto(`${address}/?device=web#/menu/feeds`);
    await manager.locator('app-story-wizard').getByRole('button', { name: 'Victor' }).click();
    await expect(manager.getByText(BLOCKED)).toBeVisible();
    network.close();
  },
);
