/** The list and the box of chats, which are there on every page. */
import type { Page } from 'playwright';
import type { RunningBackend } from './backend';
import { expect, journey, typeKeys, writeIn } from './journey';
import { onThisMachine } from './offline';

const rowOf = (page: Page, name: string) => page.locator('app-chat-lists .row', { hasText: name }).first();

/** The numbers of unread messages that the menu and the box of chats show. */
const unread = async (page: Page): Promise<(string | null)[]> => [
  await page.locator('zux-side-menu').getByText(/^\d+$/).first().textContent(),
  await page.locator('app-chats-popup > header zux-badge').getAttribute('text'),
];

journey('A manager answers in the box, goes on at the page of chats, and puts a team aside and back', async ({ openClient }) => {
  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example', path: 'menu/chats' });
  const manager = await openClient({ user: 'store@marigold.example', path: 'menu/home' });
  const box = manager.locator('app-chats-popup');
  await expect(box.locator('> header zux-badge')).toBeVisible();
  const before = Number((await unread(manager))[1]);

  await rowOf(seller, 'Samir Barbier').click();
  const phone = seller.locator('app-chat-page');
  await phone.getByRole('textbox').click();
  await typeKeys(phone.getByRole('textbox'), 'Can you call me?');
  await phone.getByRole('button', { name: 'Send' }).click();
  await expect.poll(() => unread(manager)).toEqual([String(before + 1), String(before + 1)]);

  await box.locator('> header').click();
  await expect(rowOf(manager, 'Can you call me?')).toContainText("Margaux D'Angelo");
  await rowOf(manager, 'Can you call me?').click();
  const chat = box.locator('app-chat-page');
  await chat.getByRole('textbox').click();
  await typeKeys(chat.getByRole('textbox'), 'At four');
  await manager.keyboard.press('Enter');
  await expect(phone.getByText('At four')).toBeVisible();
  await chat.getByRole('button', { name: 'More' }).first().click();
  await manager.getByText('Open on the page of chats').click();
  await expect(manager.locator('app-chats-page app-chat-page').getByText('At four')).toBeVisible();

  await manager.getByRole('tab', { name: 'Team' }).click();
  const act = async (entry: string) => {
    await rowOf(manager, 'Saturday team').hover();
    await rowOf(manager, 'Saturday team').getByRole('button', { name: 'More' }).click();
    await manager.getByText(entry, { exact: true }).last().click();
  };
  await act('Archive');
  await manager.getByRole('button', { name: 'Yes' }).click();
  await expect(rowOf(manager, 'Saturday team')).toBeHidden();
  await manager.getByRole('button', { name: 'Archived 1' }).last().click();
  const archive = manager.locator('zux-ion-modal');
  await archive.locator('.row', { hasText: 'Saturday team' }).hover();
  await archive.getByRole('button', { name: 'Bring back' }).click();
  await manager.getByRole('button', { name: 'Yes' }).click();
  await archive.getByRole('button', { name: 'Close' }).click();
  await expect(rowOf(manager, 'Saturday team')).toBeVisible();
});

journey('Whoever is reading comments answers a message in the box, in front of them', async ({ openClient }) => {
  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example', path: 'menu/chats' });
  const manager = await openClient({ user: 'store@marigold.example', path: 'menu/feeds' });
  await manager.locator('zux-card-feed').first().getByRole('button', { name: 'Comment' }).click();
  const comments = manager.locator('app-feed-comments-page');
  const comment = comments.getByRole('textbox', { name: 'Add a comment' });
  await writeIn(comment, 'Nice');

  await rowOf(seller, 'Samir Barbier').click();
  const phone = seller.locator('app-chat-page');
  await writeIn(phone.getByRole('textbox'), 'Are you there?');
  const told = manager.locator('zux-toast .message', { hasText: 'Are you there?' }).click();
  await phone.getByRole('button', { name: 'Send' }).click();
  await told;
  const chat = manager.locator('app-chats-popup app-chat-page');
  await chat.getByRole('textbox').click();
  await typeKeys(manager, 'Hello again');
  await manager.keyboard.press('Enter');
  await expect(phone.getByText('Hello again')).toBeVisible();

  // Escape is for what lies in front: the menu of the box, but not the comments behind it.
  await chat.getByRole('button', { name: 'More' }).first().click();
  await expect(manager.getByText('Hide the chats')).toBeVisible();
  await manager.keyboard.press('Escape');
  await expect(manager.getByText('Hide the chats')).toBeHidden();
  await manager.keyboard.press('Escape');
  await expect(comment).toHaveText('Nice');
  await chat.getByRole('button', { name: 'More' }).first().click();
  await manager.getByText('Open on the page of chats').click();
  await expect(comments).toBeHidden();
  await expect(manager.locator('app-chats-page app-chat-page').getByText('Hello again')).toBeVisible();
});

journey('What is begun in a chat waits there, and whoever it names hears of it when it is sent', async ({ openClient }) => {
  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  const office = await openClient({ user: 'office@marigold.example', path: 'menu/chats' });
  const chat = office.locator('app-chat-page');
  const text = chat.getByRole('textbox').first();
  await expect(seller.getByRole('button', { name: 'Home' }).first()).toBeVisible();
  await office.getByRole('tab', { name: 'Team' }).click();
  await rowOf(office, "Men's shoes").click();
  await text.click();
  await typeKeys(text, 'Please ask @');
  const people = office.locator('zux-ion-modal').last();
  await people.locator('.row', { hasText: "Margaux D'Angelo" }).click();
  await people.getByRole('button', { name: 'Done' }).click();
  await expect(text).toContainText("@Margaux D'Angelo");
  await chat.getByRole('button', { name: 'Choose a GIF' }).click();
  await chat.locator('app-grid .row:visible zux-img').first().click();
  await expect(rowOf(office, "Men's shoes")).toContainText('GIF');

  await rowOf(office, 'Everybody').click();
  await expect(chat.getByRole('heading', { name: 'Everybody' })).toBeVisible();
  await expect(text).toHaveText('');
  await rowOf(office, "Men's shoes").click();
  await expect(text).toContainText("Please ask @Margaux D'Angelo");
  await expect(seller.getByText('You were named in a chat')).toHaveCount(0);
  await chat.getByRole('button', { name: 'Send' }).click();
  await expect(seller.locator('zux-toast .message', { hasText: 'You were named in a chat' })).toBeVisible();
});

/** Asks for teams, and changes them, as head office does in its own client. */
async function askAboutTeams(backend: RunningBackend) {
  const address = onThisMachine(backend.addressOf('tolvarin'));
  const headers = {
    Authorization: `Bearer ${await backend.signIn('office@marigold.example')}`,
    'content-type': 'application/json',
  };
  return async (method: string, path: string, body: object): Promise<unknown> =>
    (await fetch(`${address}/api/channels${path}`, { method, headers, body: JSON.stringify(body) })).json();
}

journey('Whoever has left a team keeps his name on what he wrote there', async ({ openClient, backend }) => {
  const ask = await askAboutTeams(backend);
  const [team] = (await ask('POST', '/query', { where: { name: "Men's shoes" } })) as [
    { _id: string; usersRef: string[]; lastMessageSenderId: string },
  ];
  await ask('PATCH', `/${team._id}`, { usersRef: team.usersRef.filter((id) => id !== team.lastMessageSenderId) });

  const office = await openClient({ user: 'office@marigold.example', path: 'menu/chats' });
  await office.getByRole('tab', { name: 'Team' }).click();
  await rowOf(office, "Men's shoes").click();
  await expect(
    office
      .locator('app-chat-page')
      .getByText(/^Loïc /)
      .last(),
  ).toBeVisible();
});

journey('What was written in a team that its author has lost is told, copied or given up', async ({ openClient, backend }) => {
  const phone = await openClient({ device: 'phone', user: 'store@marigold.example', path: 'menu/chats' });
  const network = (type: 'none' | 'wifi') => phone.evaluate((name) => window.playedPhone.set({ network: name }), type);
  await phone.getByRole('tab', { name: 'Team' }).click();
  await rowOf(phone, "Men's shoes").click();
  const chat = phone.locator('app-chat-page');
  await expect(chat.locator('zux-chat-message').last()).toBeVisible();
  const me = await phone.evaluate(() => JSON.parse(localStorage.getItem('session.userId')!) as string);
  await network('none');
  await chat.getByRole('textbox').click();
  await typeKeys(chat.getByRole('textbox'), 'The ladder is in the cellar');
  await chat.getByRole('button', { name: 'Send' }).click();
  await expect(chat.getByText('The ladder is in the cellar')).toBeVisible();

  const ask = await askAboutTeams(backend);
  const [team] = (await ask('POST', '/query', { where: { name: "Men's shoes" } })) as [{ _id: string; usersRef: string[] }];
  await ask('PATCH', `/${team._id}`, { usersRef: team.usersRef.filter((id) => id !== me) });
  // For a moment the server still takes what people say as they leave.
  await phone.waitForTimeout(11_000);
  await network('wifi');
  await expect(phone.locator('zux-toast').getByText('you are no longer in this team')).toBeVisible();

  await phone.reload();
  await phone.evaluate(() => (location.hash = '#/menu/chats'));
  await phone.getByRole('tab', { name: 'Team' }).click();
  const left = phone.locator('app-left-messages article', { hasText: 'The ladder is in the cellar' });
  await expect(left).toContainText("Not sent to “Men's shoes”");
  await left.getByRole('button', { name: 'Delete' }).click();
  await phone.locator('zux-alert').getByRole('button', { name: 'Delete' }).click();
  await expect(left).toHaveCount(0);
  await phone.evaluate(() => (location.hash = '#/menu/profile'));
  await phone.getByRole('button', { name: 'Log out' }).click();
  await expect(phone.getByLabel('User name')).toBeVisible();
});
