/** The day of an update: pages that were opened before meet a server with another build. */
import { cutNetwork, expect, journey, restoreNetwork, typeKeys, untilQuiet } from './journey';

journey(
  'Whose page is too old for the server reads so above a chat, and loses no word by reloading it',
  async ({ openClient }) => {
    const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
    let isOther = false;
    await page.routeWebSocket(/\/realtime$/, (socket) => {
      const server = socket.connectToServer();
      server.onMessage((text) => {
        socket.send(isOther ? String(text).replace('"version":', '"version":9') : text);
      });
    });
    await page.reload();
    const chat = page.locator('app-chat-page');
    const openChat = () => page.locator('app-chat-wizard').getByRole('button', { name: 'Samir' }).click();
    const write = (text: string) => typeKeys(chat.getByRole('textbox'), text);
    await openChat();
    // The network is cut soon, and the code that loads ahead would not arrive.
    await untilQuiet(page);

    isOther = true;
    await cutNetwork(page);
    await restoreNetwork(page);
    const reload = page.getByRole('button', { name: 'There is a new version: Reload' });
    await expect(reload).toBeVisible();
    await write('The lamps are here');
    await chat.getByRole('button', { name: 'Send' }).click();
    await write('And the doors');

    isOther = false;
    await reload.click();
    await openChat();
    await expect(chat.locator('zux-chat-message').last()).toContainText('The lamps are here');
    await expect(chat.getByRole('textbox')).toHaveText('And the doors');
    await expect(reload).toHaveCount(0);
    const manager = await openClient({ user: 'store@marigold.example', path: 'menu/chats' });
    await expect(manager.getByText('The lamps are here').first()).toBeVisible();
  },
);
