/** People without an account, who only have the link from a shop window. */
import type { Page } from 'playwright/test';
import { expect, journey, writeIn } from './journey';
import { onThisMachine } from './offline';
import { scriptWeight } from './weight';

const code = (page: Page) => page.getByRole('img', { name: 'The code of your visit' });

journey('A customer joins the queue by a link, moves up, reloads, and leaves', async ({ openClient, backend }) => {
  const address = onThisMachine(backend.addressOf('tolvarin'));
  const headers = {
    Authorization: `Bearer ${await backend.signIn('admin@marigold.example')}`,
    'content-type': 'application/json',
  };
  const ask = async (path: string, body: object) =>
    (await fetch(`${address}/${path}`, { method: 'POST', headers, body: JSON.stringify(body) })).json();
  const [store] = (await ask('api/locations/query', { where: { title: '0231 GRE' } })) as [{ _id: string; waitlistUrl: string }];
  const { headers: leads } = await fetch(store.waitlistUrl, { redirect: 'manual' });
  const path = leads.get('location')!.split('#/')[1]!;

  const phone = await openClient({ path: `/${path}` });
  await phone.getByRole('button', { name: 'Join the queue' }).waitFor();
  // At most one and a half times the weight of the login, because the customer stands in the street.
  expect(await scriptWeight(phone)).toBeLessThan(195_000);
  await phone.getByRole('button', { name: 'Join the queue' }).click();
  await writeIn(phone.getByLabel('Your name'), 'Nadia Roy');
  await writeIn(phone.getByLabel('Phone'), '06 39 98 66 01');
  await phone.getByRole('button', { name: 'Confirm' }).click();
  await expect(code(phone)).toBeVisible();
  const place = async () => Number(/\d+/.exec(await phone.getByRole('heading', { name: /in line/ }).innerText())?.[0]);
  const before = await place();

  const waiting = (await ask('api/waitlistZuvexaVisits/query', { where: { locationRef: store._id, state: 'WAITING' } })) as {
    _id: string;
    name: string;
  }[];
  const first = waiting.find(({ name }) => name !== 'Nadia Roy')!;
  await ask('waitlist/updateWaitlistVisitState', { visitRef: first._id, state: 'COMPLETE' });
  await expect.poll(place).toBe(before - 1);
  await phone.reload();
  await expect(code(phone)).toBeVisible();
  expect(await place()).toBe(before - 1);

  await phone.getByRole('button', { name: 'Leave the queue' }).click();
  await phone.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(phone.getByRole('button', { name: 'Join the queue' })).toBeVisible();
});
