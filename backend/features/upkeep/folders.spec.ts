/*
 * Tests the common list of folders and files over the API: who sees, changes and deletes what, and
 * where content goes when its folder is deleted. Each test gets a fresh backend with the folders
 * outer, inner and core, one inside the other, and four files, because most of them change or
 * delete these records. Answers are checked through the API, and what was really stored directly
 * in the database.
 */
import type { EntityBase } from '@contract/wire';
import { type PersonName, type TestBackend, acl, startTestBackend } from '../../testing/test-backend';

let backend: TestBackend;
const own = { _tenantRef: 'garden', _acl: acl(['all'], 'manager') };
/**
 * Without a folder the file lies at the top. The origin decides whether it counts as a document: a
 * picture of a post has another one and stays out of the list.
 */
const file = (_id: string, folder?: string, origin = 'document') => ({ _id, _filename: `${_id}.pdf`, origin, folder, ...own });

// The file plan lies in the innermost folder, so it has two folders to move through before it
// reaches the top.
beforeEach(async () => {
  backend = await startTestBackend();
  await backend.fill({
    folders: [
      { _id: 'outer', name: 'Outer', ...own },
      { _id: 'inner', name: 'Inner', parent: 'outer', ...own },
      { _id: 'core', name: 'Core', parent: 'inner', ...own },
    ],
    files: [file('plan', 'core'), file('rules'), file('photo', undefined, 'feed'), { ...file('secret'), _acl: acl([], 'admin') }],
  });
});
afterEach(() => backend.stop());

/**
 * Gives each row as its kind and name. Descending order puts folders first, since "folder" sorts
 * after "file".
 */
const rows = async () =>
  (await backend.call('manager', 'POST', '/api/filesFolders/query', { where: {}, order: ['fftype DESC', 'name ASC'] })).body.map(
    ({ fftype, name }: Record<string, string>) => `${fftype} ${name}`,
  );

it('lists documents and folders together, each for whoever may read it', async () => {
  // The manager gets neither the photo, which is no document, nor the secret file, which is not
  // shared with him.
  expect(await rows()).toEqual([...['folder Core', 'folder Inner', 'folder Outer'], ...['file plan.pdf', 'file rules.pdf']]);
  const count = await backend.call('admin', 'POST', '/api/filesFolders/count', { where: { fftype: 'file' } });
  // For the administrator the secret file counts too: plan, rules and secret.
  expect(count.body).toBe(3);
});

it('changes and deletes a selection of both', async () => {
  // One is a folder and the other a file, so a single condition has to reach both collections.
  const where = { _id: { inq: ['outer', 'rules'] } };
  await backend.call('manager', 'POST', '/api/filesFolders/updateAll', { where, update: { tags: ['new'] } });
  const { database } = backend;
  expect(database.collection('folders').get('outer')).toMatchObject({ name: 'Outer', tags: ['new'] });
  expect(database.collection('files').get('rules')).toMatchObject({ _filename: 'rules.pdf', tags: ['new'] });
  // The kind belongs to the common list only and must not be written into the file's own record.
  expect(database.collection('files').get('rules')).not.toHaveProperty('fftype');
  const gone = await backend.call('manager', 'POST', '/api/filesFolders/deleteAll', { where });
  expect(gone.body).toEqual({ count: 2 });
  expect((await rows()).join()).not.toMatch(/Outer|rules/);
  // Archiving is refused for this list, and the folder must still be there afterwards.
  expect((await backend.call('manager', 'POST', '/api/filesFolders/archive', { ids: ['inner'] })).status).toBe(400);
  expect(database.collection('folders').get('inner')).toBeDefined();
});

it('lets whoever makes documents put those of others in order, as far as he reads them', async () => {
  // The cast is needed because this user is not among the people the test backend knows by type;
  // he is added just below.
  const asOffice = async (method: string, path: string, body?: object) =>
    (await backend.call('creator' as PersonName, method, `/api/${path}`, body)).status;
  // Membership in the group lets him read what is shared with all, and the role lets him change
  // it.
  await backend.fill({
    groups: [{ _id: 'all', groups: [], users: { list: ['creator'] }, _tenantRef: 'garden' } as EntityBase],
    user: [{ _id: 'creator', username: 'creator', roles: ['creator'], _tenantRef: 'garden' } as EntityBase],
  });
  const statuses = [
    await asOffice('PATCH', 'files/rules', { tags: ['new'] }),
    await asOffice('DELETE', 'folders/inner'),
    // Pictures of posts are no documents, and a file that is not for him stays closed.
    await asOffice('DELETE', 'files/photo'),
    await asOffice('GET', 'files/secret'),
  ];
  expect(statuses).toEqual([200, 200, 403, 404]);
  // The answer is left open here; what counts is that the record survives.
  await asOffice('DELETE', 'files/secret');
  expect(backend.database.collection('files').get('secret')).toBeDefined();
  expect((await backend.call('seller', 'DELETE', '/api/folders/outer')).status).not.toBe(200);
});

it('moves what lay in deleted folders up to the next one that is left', async () => {
  // Both folders around the file go in one request, so it must end up in outer and not in inner,
  // which is gone too.
  await backend.call('manager', 'POST', '/api/filesFolders/deleteAll', { where: { _id: { inq: ['inner', 'core'] } } });
  // The content moves in response to the deletion, maybe after the answer has been sent, hence the
  // waiting.
  await vi.waitFor(() => expect(backend.database.collection('files').get('plan')).toMatchObject({ folder: 'outer' }));
  await backend.call('manager', 'DELETE', '/api/folders/outer');
  // Nothing is around outer, so the field disappears altogether.
  await vi.waitFor(() => expect(backend.database.collection('files').get('plan')).not.toHaveProperty('folder'));
});

// Knowing the boxId is not enough: the manager, who may not read the file, gets the same 404 as
// for one that does not exist.
it('shows a document only to those who find it in a list', async () => {
  const boxId = 'garden-demo-shelf-guide';
  await backend.fill({ files: [{ ...file('plans'), boxId, _acl: acl([], 'admin') }] });
  const open = async (who: 'admin' | 'manager') =>
    (await backend.call(who, 'POST', '/api/businesslogic/createViewingSessionBox', { params: { boxId } })).status;
  expect([await open('admin'), await open('manager')]).toEqual([200, 404]);
});
