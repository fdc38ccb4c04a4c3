/*
 * Runs requests against a test backend to pin down what becomes of records that name a place which
 * is gone. Depending on the kind of place, the reference moves to what lies around it, is dropped,
 * or is refused. Each test starts from the same filled database, removes or archives places
 * through the API, then writes records that still name them and checks the answer or the stored
 * record.
 */
import type { EntityBase } from '@contract/wire';
import { newId } from '../database/ids';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

const own = { _tenantRef: 'garden' };
/**
 * The group and the access list name the same group here; a record with only the tenant, such as
 * the aisle, has to bring its own access list.
 */
const shared = (name: string) => ({ ...own, group: [name], _acl: acl([name]) });

describe('a place that somebody has deleted or archived', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    // The folders form a chain, inner in closed in outer, and closed is shared with the office
    // alone. So a reader outside the office has a gap in the middle of the chain.
    await backend.fill({
      locations: [{ _id: 'lyon', ...shared('north-1') }],
      aisles: [{ _id: 'fresh', locationRef: 'lyon', ...own, _acl: acl(['north-1']) }],
      catalogs: [{ _id: 'food', ...shared('all') }],
      folders: [
        { _id: 'outer', ...shared('all') },
        { _id: 'closed', parent: 'outer', ...shared('office') },
        { _id: 'inner', parent: 'closed', ...shared('north') },
        { _id: 'other', ...shared('all') },
      ],
      files: [{ _id: 'plan', origin: 'document', ...shared('all') }],
    });
  });
  afterEach(() => backend.stop());

  const send = async (who: PersonName, request: string, record: object = {}): Promise<{ status: number; body: EntityBase }> => {
    // The text is cut at the blank: 'DELETE folders/inner' becomes a DELETE of /api/folders/inner.
    const [method = '', path = ''] = request.split(' ');
    return backend.call(who, method, `/api/${path}`, record);
  };
  const remove = async (...paths: string[]) => {
    // The deletions run one after another, in the order given, and a refused one fails the test
    // here.
    for (const path of paths) expect((await send('admin', `DELETE ${path}`)).status).toBe(200);
  };

  // With inner deleted, the admin's file lands in closed but keeps the group north, not the office
  // of its new folder. The manager's file skips closed and lands in outer.
  it.each<[what: string, deleted: string[], PersonName, request: string, record: object, found: object]>([
    ['a file', ['inner'], 'admin', 'POST files', { origin: 'document', folder: 'inner' }, { folder: 'closed', group: ['north'] }],
    [
      'one of somebody who does not read what lies around it',
      ['inner'],
      'manager',
      'POST files',
      { folder: 'inner' },
      { folder: 'outer' },
    ],
    ['a folder', ['inner', 'closed'], 'admin', 'POST folders', { name: 'New', parent: 'inner' }, { parent: 'outer' }],
    ['a folder that is moved', ['inner'], 'admin', 'PATCH folders/other', { parent: 'inner' }, { parent: 'closed' }],
    ['files that are moved together', ['inner'], 'admin', 'PATCH filesFolders/plan', { folder: 'inner' }, { folder: 'closed' }],
  ])('passes %s to the folder around it', async (_, deleted, who, request, record, found) => {
    await remove(...deleted.map((id) => `folders/${id}`));
    expect(await send(who, request, record)).toMatchObject({ status: 200, body: found });
  });

  it('passes a restored file to the folder around it when its own was deleted after it', async () => {
    const { body } = await send('admin', 'POST files', { origin: 'document', folder: 'inner' });
    // The file goes first, so its folder is already gone when it is restored.
    await remove(`files/${body._id}`, 'folders/inner');
    const [deleted] = backend.database.collection('files').history(body._id);
    // Restoring takes the id of the history entry, not that of the file.
    expect((await send('admin', 'POST files/restore', { id: deleted!._id })).body).toMatchObject({ folder: 'closed' });
  });

  it('passes groups to the one above, and goods out of their catalogue', async () => {
    await remove('groups/north', 'catalogs/food');
    const group = { title: 'New', groups: ['north'], users: { list: [] } };
    expect((await send('admin', 'POST groups', group)).body).toMatchObject({ groups: ['all'] });
    expect((await send('admin', 'PATCH groups/north-1', { groups: ['north'] })).body).toMatchObject({ groups: ['all'] });
    // The product is still saved, only without its catalogue.
    const { status, body } = await send('seller', 'POST products', { title: 'Milk', catalogRef: 'food' });
    expect([status, body['catalogRef'], body.group]).toEqual([200, undefined, ['all']]);
  });

  it('takes no new dates for a deleted aisle, and closes those that it has', async () => {
    // Made while the aisle still exists, as the same place is answered with 410 afterwards.
    const { body } = await send('seller', 'POST productbatch', { locationRef: 'lyon', aisleRef: 'fresh', archived: true });
    await remove('aisles/fresh');
    expect((await send('seller', 'POST productbatch', { locationRef: 'lyon', aisleRef: 'fresh' })).status).toBe(410);
    expect((await send('seller', `PATCH productbatch/${body._id}`, { title: 'Milk' })).status).toBe(200);
    // An aisle that was made without a network may come after its dates.
    expect((await send('seller', 'POST productbatch', { locationRef: 'lyon', aisleRef: newId() })).status).toBe(200);
  });

  it('keeps what its people write open to them all', async () => {
    const archive = (name: string) => backend.call('admin', 'POST', `/api/locations/${name}`, { ids: ['lyon'] });
    await archive('archive');
    const { body } = await send('seller', 'POST notes', { notableRef: 'lyon', text: 'Closed' });
    // Reads the stored note anew with each call, so that it can be polled below.
    const readers = () => backend.database.collection('notes').get(body._id)?._acl?.groups.r;
    expect(readers()).toEqual(['north-1']);
    await backend.call('admin', 'PATCH', '/api/locations_archive/lyon', { group: ['all'] });
    await archive('unarchive');
    // The note may get its new readers only after the answer to the request, so a single check
    // could come too early.
    await vi.waitFor(() => expect(readers()).toEqual(['all']));
  });
});
