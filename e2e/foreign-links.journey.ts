/** Links that others have made, opened by somebody who is signed in. */
import type { Page } from 'playwright/test';
import { expect, journey } from './journey';
import { onThisMachine } from './offline';

journey('A link from outside gets neither the session nor the words of whoever opens it', async ({ openClient, backend }) => {
  const address = onThisMachine(backend.addressOf('quelm'));
  const headers = {
    Authorization: `Bearer ${await backend.signIn('admin@quill.example')}`,
    'content-type': 'application/json',
  };
  const ask = async <T>(path: string, body: object) =>
    (await fetch(`${address}/api/${path}`, { method: 'POST', headers, body: JSON.stringify(body) })).json() as Promise<T>;
  await ask('translations', { key: 'NOTIFICATIONS', value: 'Ring us', language: 'en', en: 'Ring us' });
  const [mission] = await ask<{ _id: string; title: string }[]>('missions/query', { where: { type: 'mission' }, limit: 1 });
  const { data } = await ask<{ data: { token: string } }>('businesslogic/getMissionExternalToken', {
    params: { missionId: mission!._id },
  });

  const page = await openClient({ user: 'region@marigold.example' });
  const menu = page.locator('zux-side-menu');
  await expect(menu.getByText('Notifications')).toBeVisible();
  const session = () => page.evaluate(() => [localStorage.getItem('session.token'), document.cookie]);
  const before = await session();
  const asked: string[] = [];
  await page.context().route('https://evil.example/**', (route) => {
    asked.push(route.request().url());
    return route.abort();
  });

  const other = await page.context().newPage();
  const open = async (tab: Page, hash: string): Promise<void> => void (await tab.goto(`${new URL(page.url()).origin}/#/${hash}`));
  const link = `missionviewer?mode=mission&id=${mission!._id}&language=en`;
  await open(other, `${link}&token=${data.token}`);
  await expect(other.getByText(mission!.title).first()).toBeVisible();
  expect(await session()).toEqual(before);
  await open(other, `${link}&token=${data.token}&env=evil.example`);
  await expect(other.getByText('There is nothing at the end of this link')).toBeVisible();
  await open(other, `${link}&token=a.e30.b&external=false`);
  await expect(other.getByText('This link has expired')).toBeVisible();

  // In the page that knows the session, as when people follow a link in a message.
  await open(page, `${link}&env=evil.example`);
  await expect(page.getByText('There is nothing at the end of this link')).toBeVisible();
  await open(page, 'resetpassword/a/b/en');
  await expect(page.getByRole('button', { name: 'Save the password' })).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(menu.getByText('Notifications')).toBeVisible();
  expect((await session())[0]).toBe(before[0]);
  expect(asked).toEqual([]);
});
