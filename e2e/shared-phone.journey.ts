/** Several people share one phone: what one of them has done waits there for him alone, and nothing else of him stays. */
import type { Page } from 'playwright/test';
import { badNetwork } from './bad-network';
import { expect, journey } from './journey';
import { answerWindow, formOf, openMission, submit } from './missions';

async function logOut(page: Page, question?: string): Promise<void> {
  await page.evaluate(() => (location.hash = '#/menu/profile'));
  await page.getByRole('button', { name: 'Log out' }).click();
  if (question) {
    const asked = page.locator('zux-alert', { hasText: question });
    await asked.getByRole('button', { name: 'Log out' }).click();
  }
  await expect(page.getByLabel('User name')).toBeVisible();
}

/** The keys of a database of the browser, by the first of their parts. */
const keysOn = (page: Page, database: string, store: string): Promise<string[]> =>
  page.evaluate(
    ([name, part]) =>
      new Promise<string[]>((resolve) => {
        const opening = indexedDB.open(name!);
        opening.onsuccess = () => {
          const reading = opening.result.transaction(part!).objectStore(part!).getAllKeys();
          reading.onsuccess = () => resolve(reading.result.map((key) => String([key].flat()[0])));
        };
      }),
    [database, store],
  );

journey('What a weak connection has left is told at the logout, and waits for its author', async ({ openClient, backend }) => {
  const user = 'seller@marigold.example';
  const network = await badNetwork(backend.addressOf('tolvarin'));
  const page = await openClient({ device: 'phone', user, address: network.address });
  const finish = '**/businesslogic/missionFinish';
  await page.route(finish, (route) => route.abort());
  await openMission(page);
  await answerWindow(page);
  await submit(page);
  await expect(formOf(page)).toHaveCount(0);
  const asked = page.locator('zux-alert', { hasText: '1 entry is not sent yet. It stays on this device' });
  const stay = async (): Promise<void> => {
    await asked.getByRole('button', { name: 'Cancel' }).click();
    await expect(page.locator('zux-alert')).toHaveCount(0);
  };
  await page.evaluate(() => (location.hash = '#/menu/profile'));
  await page.getByRole('button', { name: 'Log out' }).dblclick();
  await stay();

  await page.goto(`/?link&device=phone#/login/${await backend.signIn('store@marigold.example')}`);
  const link = page.locator('zux-alert', { hasText: 'The link that you opened belongs to somebody else' });
  await link.getByRole('button', { name: 'Log out' }).click();
  await stay();
  await page.evaluate(() => (location.hash = '#/menu/profile'));

  // The Wi-Fi has no internet, which the phone does not know yet.
  await network.refuse();
  await page.getByRole('button', { name: 'Log out' }).click();
  await expect(asked).toContainText('nobody can log in on this device');
  await stay();
  await network.comeBack();
  await expect(page.getByText('You are offline')).toBeHidden({ timeout: 20_000 });
  await logOut(page, '1 entry is not sent yet. It stays on this device');
  const left = (await keysOn(page, 'offline', 'pieces')).map((list) => list.split('/').at(-1));
  for (const list of ['missions', 'missiondescriptions', 'missionservices'])
    expect(left.filter((name) => name === list)).toHaveLength(1);

  await page.unroute(finish);
  const sending = page.waitForResponse(finish);
  await page.goto(`/?device=phone#/login/${await backend.signIn(user)}`);
  expect((await sending).ok()).toBe(true);
  network.close();
});

for (const how of ['fails', 'hangs']) {
  journey(`Whoever wants to leave a phone whose database ${how} gets out`, async ({ openClient }) => {
    const page = await openClient({ device: 'phone', user: 'seller@marigold.example', path: 'menu/profile' });
    await expect(page.getByRole('button', { name: 'Log out' })).toBeVisible();
    await page.evaluate((isHanging) => {
      const fail = () => {
        throw new DOMException('Internal error', 'UnknownError');
      };
      if (isHanging) IDBRequest.prototype.addEventListener = () => undefined;
      else IDBDatabase.prototype.transaction = fail;
    }, how === 'hangs');
    await logOut(page);
  });
}

journey('A course that was kept on the phone goes with whoever kept it, and says so', async ({ openClient, backend }) => {
  const user = 'seller@quill.example';
  const page = await openClient({ edition: 'quelm', device: 'phone', user, path: 'menu/courses' });
  const openCourse = () => page.locator('zux-card-course-row').filter({ hasText: 'Paper, pens and ink' }).click();
  const course = page.locator('course-detail-page');
  const files = async () => (await keysOn(page, 'played-phone-files', 'keyvaluepairs')).filter((key) => key.includes('/caches/'));
  await openCourse();
  await course.getByRole('button', { name: 'Keep on this device' }).click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(course.getByRole('button', { name: 'Take off this device' })).toBeVisible();
  expect(await files()).not.toHaveLength(0);
  await course.getByRole('button', { name: 'Close' }).click();

  await logOut(page);
  expect(await files()).toHaveLength(0);
  await page.goto(`/?device=phone#/login/${await backend.signIn(user)}?returnUrl=menu/courses`);
  await openCourse();
  await expect(course.getByRole('button', { name: 'Keep on this device' })).toBeVisible();
});
