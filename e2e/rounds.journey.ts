/** Several missions in a row: what one leaves for the next, and a tour through all of them. */
import type { EntityBase, Where } from '../src/contract/wire';
import type { RunningBackend } from './backend';
import { expect, journey, writeIn } from './journey';
import { formOf, openMission } from './missions';
import { onThisMachine } from './offline';

/** Answers functions that send requests as an administrator, as the client does. */
async function callerOf(backend: RunningBackend) {
  const address = onThisMachine(backend.addressOf('tolvarin'));
  const headers = {
    Authorization: `Bearer ${await backend.signIn('admin@marigold.example')}`,
    'Content-Type': 'application/json',
  };
  const call = async <T>(method: string, path: string, body?: unknown): Promise<T> => {
    const answer = await fetch(`${address}/api/${path}`, { method, headers, body: body ? JSON.stringify(body) : undefined });
    return (await answer.json()) as T;
  };
  const find = (collection: string, where: Where) =>
    call<EntityBase[]>('GET', `${collection}?filter=${encodeURIComponent(JSON.stringify({ where }))}`);
  return { call, find };
}

journey(
  'What a store has written down for the next visit comes to whoever is given that one',
  async ({ openClient, backend }) => {
    const { call, find } = await callerOf(backend);
    const [seller] = await find('user', { username: 'seller@marigold.example' });
    const [known] = await find('missions', { ownerRef: seller!._id, status: 'booked', type: 'mission' });
    const form = await call<EntityBase>('GET', `missiondescriptions/${String(known!['descriptionRef'])}`);
    const _id = 'cafe'.repeat(6);
    const items = [{ name: 'next', type: 'checklist', title: 'For the next visit' }];
    await call('POST', 'missiondescriptions/replaceOrCreate', {
      ...form,
      _id,
      title: 'Walk round',
      slides: [{ title: 'One', items }],
    });
    const round = { ...known, descriptionRef: _id, priority: 9, duedate: new Date(), progress: { value: 0 } };
    const [first, second] = ['a', 'b'].map((letter) => letter.repeat(24));
    await call('POST', 'missions/replaceOrCreate', { ...round, _id: first, title: 'First round' });
    const missiondata = { next: { value: { currentTasks: ['Repair the lamp'] } } };
    await call('POST', 'businesslogic/missionFinish', { params: { id: first, missiondata } });
    const open = { ...round, status: undefined, ownerRef: undefined, ownerDisplayName: undefined };
    await call('POST', 'missions/replaceOrCreate', { ...open, _id: second, title: 'Second round' });
    await call('POST', 'businesslogic/missionAssign', { params: { id: second, userRef: seller!._id } });

    const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
    await openMission(page, 'Second round');
    await expect(formOf(page).getByText('Repair the lamp')).toBeVisible();
  },
);

journey(
  'A tour is booked but for what somebody else was faster to take, which is told at its end',
  async ({ openClient, backend }) => {
    const { call, find } = await callerOf(backend);
    const page = await openClient({ device: 'phone', user: 'region@marigold.example' });
    await page.getByRole('button', { name: 'Create' }).click();
    await page.getByText('Take all missions of a tour along').click();
    await page.getByText('Choose stores').click();
    await writeIn(page.getByRole('textbox', { name: 'Search' }).last(), 'Grenoble');
    await page.locator('zux-ion-modal').last().getByText('0231 GRE').click();
    await page.getByText('Done', { exact: true }).click();
    await page.getByText('Book', { exact: true }).click();
    const yes = page.getByRole('button', { name: 'Yes' });
    await yes.waitFor();
    const [store] = await find('locations', { title: '0231 GRE' });
    const [seller] = await find('user', { username: 'seller@marigold.example' });
    const open = await find('missions', { locationRef: store!._id, type: 'mission', title: 'Price labels, aisle 4' });
    const taken = open.find(({ status, ownerRef }) => !status && !ownerRef)!;
    await call('POST', 'businesslogic/missionAssign', { params: { id: taken._id, userRef: seller!._id } });
    await yes.click();
    // One mission of the tour is an audit, which first asks this.
    await page.getByText('Do you want to begin with the answers of the last audit?').waitFor();
    await page.getByRole('button', { name: 'No', exact: true }).tap();
    await expect(page.getByText('Price labels, aisle 4, 0231 GRE: Somebody else has booked this mission.')).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    await page.getByRole('button', { name: 'Create' }).click();
  },
);
