import { expect, journey, writeIn } from './journey';

journey('Somebody asks the support for help', async ({ openClient }) => {
  const page = await openClient({ user: 'seller@marigold.example' });
  await page.getByRole('button', { name: 'Help' }).click();
  await page.getByRole('menuitem', { name: 'Chat with us' }).click();
  const chat = page.getByRole('dialog', { name: 'Support' });
  await writeIn(chat.getByLabel('Message'), 'Where are my missions?');
  await page.keyboard.press('Enter');
  await expect(chat.getByRole('listitem')).toHaveCount(3);

  const messages = await page.evaluate(async () => (await fetch('/outbox/items?kind=report')).json());
  expect(messages).toMatchObject([{ content: { text: 'Where are my missions?', user: { email: 'seller@marigold.example' } } }]);
});
