/*
 * Checks when a dataset or form may be deleted, and what is deleted with a dataset or an app. Each
 * test starts a backend of its own, tries a deletion that is refused because an app still uses the
 * part, and then makes one that succeeds. What goes along is deleted by change listeners, so the
 * results are polled.
 */
import { acl, startTestBackend } from '../../testing/test-backend';

it('a dataset that an app works with stays, and takes its rows along when it goes', async () => {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden', _acl: acl(['all'], 'manager') };
  const customModel = { _id: 'plants', name: 'plants' };
  // The app uses the dataset only through this step deep within a tile, which names plants in its
  // config. Nothing in the app names pots.
  const flow = { drawflow: { Home: { data: { 2: { data: { type: 'savetodb', config: { customModel } } } } } } };
  const row = (_id: string, custommodelRef: string) => ({ _id, ...own, custommodelRef });
  const app = { _id: 'app', ...own, isActive: true, pages: [{ text: 'Store', tiles: [{ title: 'Count', flow }] }] };
  await backend.fill({
    customapps: [app],
    custommodels: ['plants', 'pots'].map((name) => ({ _id: name, ...own, name, title: name })),
    custommodelinstances: [row('rose', 'plants'), row('clay', 'pots')],
  });
  const rows = async () =>
    ((await backend.call('admin', 'GET', '/api/custommodelinstances')).body as unknown as { _id: string }[]).map(
      ({ _id }) => _id,
    );
  const refused = await backend.call('admin', 'DELETE', '/api/custommodels/plants');
  expect([refused.status, refused.body]).toMatchObject([409, { error: { parent: 'plants', child: 'Store / Count' } }]);
  // An app that is not active no longer holds the dataset, so the same request succeeds next.
  await backend.call('admin', 'PATCH', '/api/customapps/app', { isActive: false });
  await backend.call('admin', 'DELETE', '/api/custommodels/plants');
  // The row rose refers to plants and goes with it, while clay refers to pots and stays.
  await expect.poll(rows).toEqual(['clay']);
  // A row that was written without a network arrives after its dataset was deleted.
  expect((await backend.call('admin', 'POST', '/api/custommodelinstances', { custommodelRef: 'plants' })).status).toBe(410);
  await backend.stop();
});

it('an app takes along what only it works with', async () => {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden', _acl: acl(['all'], 'manager') };
  // The customAppRef makes a part belong to shop. Being used is another matter: pots belongs to
  // shop, but other uses it.
  const ofShop = (_id: string) => ({ _id, ...own, name: _id, title: _id, type: 'customform', customAppRef: 'shop' });
  const app = (_id: string, ...uses: string[]) => ({ _id, ...own, isActive: true, pages: [{ text: _id, tiles: [{ uses }] }] });
  await backend.fill({
    // A button in the header has an icon instead of a text.
    customapps: [{ ...app('shop', 'seeds'), title: 'Shop', topPages: [{ icon: 'scan', flow: ['count'] }] }, app('other', 'pots')],
    custommodels: [ofShop('seeds'), ofShop('pots')],
    missiondescriptions: [ofShop('count'), { ...ofShop('visit'), customAppRef: undefined }],
  });
  const left = async (name: string) =>
    ((await backend.call('admin', 'GET', `/api/${name}`)).body as unknown as { _id: string }[]).map(({ _id }) => _id);
  const refused = await backend.call('admin', 'DELETE', '/api/customforms/count');
  expect([refused.status, refused.body]).toMatchObject([409, { error: { child: 'Shop / scan' } }]);
  await backend.call('admin', 'DELETE', '/api/customapps/shop');
  // Of the parts of shop, seeds and count go. The dataset pots stays because other uses it, and
  // the form visit because it belongs to no app.
  await expect.poll(async () => [await left('custommodels'), await left('customforms')]).toEqual([['pots'], ['visit']]);
  await backend.stop();
});
