/** Colleagues write to each other; no message gets lost or arrives twice. */
import type { Locator, Page } from 'playwright';
import { composingKeyboardOf } from './composing-keyboard';
import { expect, journey, typeKeys } from './journey';

const network = (page: Page, type: 'none' | 'wifi') => page.evaluate((name) => window.playedPhone.set({ network: name }), type);

const messagesIn = (chat: Locator): Locator => chat.locator('zux-chat-message .message-content');

const lastTexts = async (chat: Locator, count: number): Promise<string[]> =>
  (await chat.locator('zux-chat-message zux-text span').allInnerTexts()).slice(-count);

/** Opens the chat with a colleague from the phone's home page. */
async function openChat(phone: Page, firstName: string): Promise<Locator> {
  await phone.locator('app-chat-wizard').getByRole('button', { name: firstName }).click();
  const chat = phone.locator('app-chat-page');
  await expect(messagesIn(chat).last()).toBeVisible();
  return chat;
}

async function say(chat: Locator, text: string): Promise<void> {
  await chat.getByRole('textbox').click();
  await typeKeys(chat.getByRole('textbox'), text);
  await chat.getByRole('button', { name: 'Send' }).click();
}

/** Opens the menu of a message, by a long press on the phone and else by the button beside the message, and chooses an entry. */
async function choose(page: Page, message: Locator, entry: string): Promise<void> {
  const more = message.locator('..').getByRole('button', { name: 'More' });
  if (await more.count()) await more.click();
  else await message.click({ delay: 1200 });
  await page
    .getByRole('button', { name: entry })
    .or(page.getByRole('menuitem', { name: entry }))
    .first()
    .click();
}

journey('A seller and her manager talk, quote and forward, and see who writes and who has read', async ({ openClient }) => {
  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  const manager = await openClient({ user: 'store@marigold.example', path: 'menu/home' });
  const phone = await openChat(seller, 'Samir');
  await say(phone, 'If stock<min call me, Q & A');
  await manager.locator('zux-toast .message', { hasText: "Margaux D'Angelo: If stock<min call me, Q & A" }).click();
  const desk = manager.locator('app-chat-page');
  await expect(messagesIn(desk).last()).toHaveText('If stock<min call me, Q & A');
  await expect(phone.getByRole('button', { name: 'Read by all' }).last()).toBeVisible();

  await choose(manager, messagesIn(desk).last(), 'Reply');
  await typeKeys(desk.getByRole('textbox'), 'We have seven');
  await expect(phone.getByRole('status', { name: 'Samir Barbier is typing' })).toBeVisible();
  await manager.keyboard.press('Enter');
  await expect(messagesIn(phone).last()).toContainText('We have seven');
  await expect(messagesIn(phone).last()).toContainText('If stock<min call me, Q & A');

  await choose(seller, messagesIn(phone).last(), 'Forward to a team');
  const teams = seller.locator('zux-ion-modal').last();
  for (const name of ["Men's shoes", 'Saturday team']) await teams.locator('.row', { hasText: name }).first().click();
  await teams.getByRole('button', { name: 'Done' }).click();
  await expect(seller.locator('zux-toast .message', { hasText: 'Forwarded' })).toBeVisible();
  await expect(manager.locator('zux-toast .message', { hasText: 'We have seven' }).first()).toBeVisible();

  await seller.evaluate(() => (location.hash = '#/menu/chats'));
  const list = seller.locator('app-chats-page').getByRole('grid');
  await expect(list.getByText('We have seven')).toBeVisible();
  await choose(manager, messagesIn(desk).last(), 'Delete');
  await expect(messagesIn(desk).last()).toHaveText('If stock<min call me, Q & A');
  await expect(list.getByText('If stock<min call me, Q & A')).toBeVisible();
  await expect(list.getByText('We have seven')).toHaveCount(0);
});

journey('What she writes without a network arrives once and in order, also on her other device', async ({ openClient }) => {
  const user = 'seller@marigold.example';
  const phone = await openClient({ device: 'phone', user });
  const chat = await openChat(phone, 'Nadia');
  const other = await openClient({ device: 'phone', user });
  const there = await openChat(other, 'Nadia');
  await network(phone, 'none');
  const texts = ['First the lamps', 'Then the mugs', 'Then the plants', 'And then lunch'];
  for (const text of texts) await say(chat, text);
  await expect(chat.getByRole('button', { name: 'Waiting to be sent' })).toHaveCount(4);
  await phone.reload();
  await expect(phone.getByRole('button', { name: 'Home' }).or(phone.getByText('You are offline')).first()).toBeVisible();
  await network(phone, 'wifi');
  await expect.poll(() => lastTexts(there, 4)).toEqual(texts);
  const again = await openChat(phone, 'Nadia');
  await expect.poll(() => lastTexts(again, 4)).toEqual(texts);
});

journey('A word that her keyboard still composes is sent, too', async ({ openClient }) => {
  const phone = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  const chat = await openChat(phone, 'Samir');
  const keyboard = await composingKeyboardOf(phone);
  await chat.getByRole('textbox').click();
  await keyboard.finish('See you ');
  await keyboard.compose('tomorrow');
  await chat.getByRole('button', { name: 'Send' }).click();
  await expect(messagesIn(chat).last()).toHaveText('See you tomorrow');
  await expect(chat.getByRole('textbox')).toHaveText('');
});
