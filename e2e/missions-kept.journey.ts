/** Missions that are interrupted, left, or taken by others: the answers stay where their user finds them. */
import type { Page } from 'playwright';
import type { EntityBase, Where } from '../src/contract/wire';
import { cutNetwork, expect, journey, restoreNetwork, untilQuiet, writeIn } from './journey';
import { TITLE, answerWindow, formOf, openMission, submit } from './missions';
import { onThisMachine } from './offline';

const network = (page: Page, type: 'none' | 'wifi') => page.evaluate((name) => window.playedPhone.set({ network: name }), type);

journey(
  'A mission that was left opens where it was left, the next one at its beginning, and both survive',
  async ({ openClient, backend }) => {
    const address = onThisMachine(backend.addressOf('tolvarin'));
    const callAs = async (user: string) => {
      const headers = { Authorization: `Bearer ${await backend.signIn(user)}`, 'Content-Type': 'application/json' };
      return async <T>(method: string, path: string, body?: unknown): Promise<T> => {
        const answer = await fetch(`${address}/api/${path}`, { method, headers, body: body ? JSON.stringify(body) : undefined });
        return (await answer.json()) as T;
      };
    };
    const call = await callAs('admin@marigold.example');
    const find = (collection: string, where: Where) =>
      call<EntityBase[]>('GET', `${collection}?filter=${encodeURIComponent(JSON.stringify({ where }))}`);
    const [seller] = await find('user', { username: 'seller@marigold.example' });
    const [first] = await find('missions', { title: TITLE, ownerRef: seller!._id, status: 'booked' });
    const open = { ...first, status: undefined, ownerRef: undefined, ownerDisplayName: undefined, progress: { value: 0 } };
    const _id = 'beef'.repeat(6);
    const title = 'The other window';
    // Due today, so that both missions are on the home page.
    const duedate = new Date();
    await call('PATCH', `missions/${first!._id}`, { duedate });
    await call('POST', 'missions/replaceOrCreate', { ...open, _id, title, priority: 9, duedate });

    const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
    await openMission(page);
    await answerWindow(page);
    // On small phones the system may end the client while the camera is open. Then the client must return to where it was.
    await expect(formOf(page).getByRole('textbox', { name: 'Comment' })).toHaveValue('The garland is missing');
    await page.waitForTimeout(1000);
    await page.goto('/?device=phone#/menu/home');
    await page.reload();
    await expect(formOf(page).getByRole('textbox', { name: 'Comment' })).toHaveValue('The garland is missing');
    await submit(page);
    await page.getByRole('button', { name: 'OK' }).click();

    await untilQuiet(page);
    await network(page, 'none');
    await openMission(page, title);
    await answerWindow(page);
    await submit(page);
    // A colleague with a network has booked the same mission.
    const callColleague = await callAs('store@marigold.example');
    await callColleague('POST', 'businesslogic/missionBook', { params: { id: _id } });
    await network(page, 'wifi');
    await expect(page.getByText('Somebody else has booked this mission.')).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    await page.getByText('Missions', { exact: true }).first().click();
    const list = page.locator('zux-ion-modal').last();
    await list.getByText(title, { exact: true }).click();
    await page.locator('mission-detail-page zux-button.continue').click();
    await formOf(page).getByRole('button', { name: 'Summary' }).click();
    await formOf(page).getByText('The window', { exact: true }).click();
    await expect(formOf(page).getByText('1/1 taken')).toBeVisible();
  },
);

journey(
  'A row that was half entered when the token expired is in the mission after the next login',
  async ({ openClient, backend }) => {
    const user = 'store@marigold.example';
    const page = await openClient({ user, path: 'menu/missions' });
    await openMission(page, 'The closing round');
    await formOf(page).getByRole('button', { name: 'Add a row' }).click();
    await writeIn(
      page.getByRole('dialog', { name: 'Add a row' }).getByRole('textbox', { name: 'What is it?' }),
      'The small lamp',
    );
    const refusal = { status: 401, json: { error: { name: 'LOGOUT' } } };
    await page.route('**/api/**', (route) => route.fulfill(refusal));
    await cutNetwork(page);
    await expect(page.getByText('You are offline')).toBeVisible();
    await restoreNetwork(page);
    await expect(page.getByRole('button', { name: 'Log in' })).toBeVisible();

    await page.unroute('**/api/**');
    await page.goto(`/?device=web#/login/${await backend.signIn(user)}?returnUrl=menu/missions`);
    await openMission(page, 'The closing round');
    await expect(formOf(page).getByText('The small lamp')).toBeVisible();
  },
);

journey('A phone that was left in a taxi does not put its old answers over newer ones', async ({ openClient }) => {
  const user = 'seller@marigold.example';
  const [phone, laptop] = [
    await openClient({ device: 'phone', user, path: 'menu/missions' }),
    await openClient({ user, path: 'menu/missions' }),
  ];
  const comment = (page: Page) => formOf(page).getByRole('textbox', { name: 'Comment' });
  const say = async (page: Page, text: string) => {
    await openMission(page);
    await formOf(page).getByRole('button', { name: '2. In the store' }).click();
    await writeIn(comment(page), text);
  };
  const saveDraft = async (page: Page) => {
    await formOf(page).getByRole('button', { name: 'Save a draft' }).click();
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
  };
  await say(phone, 'The old phone');
  await cutNetwork(phone);
  await say(laptop, 'The laptop');
  await saveDraft(laptop);
  await expect(formOf(laptop).getByRole('button', { name: 'Save a draft' })).toHaveCount(0);

  await restoreNetwork(phone);
  await saveDraft(phone);
  const question = phone.getByText('Changed here and elsewhere');
  await expect(question).toBeVisible();
  await phone.getByRole('button', { name: 'Keep the stored ones' }).click();
  await expect(comment(phone)).toHaveValue('The laptop');
  // What he changes from now on is his, and nobody asks again.
  await writeIn(comment(phone), 'The phone again');
  await saveDraft(phone);
  await expect(formOf(phone).getByRole('button', { name: 'Save a draft' })).toHaveCount(0);
  await expect(question).toHaveCount(0);
});
