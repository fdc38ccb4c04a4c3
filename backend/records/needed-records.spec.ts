/*
 * Runs one scenario against a test backend for several kinds of records: an admin's DELETE is
 * answered with 409 while another record refers to the target, and with 200 once that other record
 * is gone. Each row supplies the target, the collection of its user and the user itself. All rows
 * share one backend, started before the first and stopped after the last.
 */
import type { EntityBase } from '@contract/wire';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

/**
 * Both sides need the same tenant, since users are looked up only within the tenant of the record
 * to be deleted.
 */
const own = { _tenantRef: 'garden', _acl: acl(['all'], 'manager') };
/** Its title was translated. */
const asking = (question: object) =>
  ({ _id: 'form', ...own, title: '%ROUND_K1%', slides: [{ items: [question] }] }) as EntityBase;
/**
 * The title wins over a `name`, so the dataset called "tools" is still reported as "Needed",
 * though its table question finds it by that name.
 */
const record = (more: object = {}) => ({ _id: 'needed', ...own, title: 'Needed', ...more }) as EntityBase;

describe('what others need', () => {
  let backend: TestBackend;
  beforeAll(async () => void (backend = await startTestBackend()));
  afterAll(() => backend.stop());

  it.each<[what: string, collection: string, needed: EntityBase, where: string, user: EntityBase]>([
    ['a group with a store', 'groups', record(), 'locations', { _id: 'shop', ...own, title: 'Falmouth', group: ['needed'] }],
    ['who answers requests', 'groups', record(), 'missiondescriptions', { ...asking({}), serviceGroups: ['needed'] }],
    [
      'who does a step of a process',
      'groups',
      record(),
      'missiondescriptions',
      { ...asking({}), workflow: { steps: [{ _id: 'check', assignedToGroups: ['needed'] }] } },
    ],
    ['an aisle with open dates', 'aisles', record(), 'productbatch', { _id: 'milk', ...own, title: 'Round', aisleRef: 'needed' }],
    [
      'the kind of a store',
      'locationtypes',
      record(),
      'locations',
      { _id: 'shop', ...own, title: 'Falmouth', typeRef: 'needed' },
    ],
    ['the package of a lesson', 'scorms', record(), 'missiondescriptions', asking({ type: 'scorm', scorm: { _id: 'needed' } })],
    [
      'the dataset of a table',
      'custommodels',
      record({ name: 'tools' }),
      'missiondescriptions',
      asking({ type: 'table', collectionName: 'tools' }),
    ],
    [
      'the catalogue of a question',
      'catalogs',
      record(),
      'missiondescriptiontemplates',
      asking({ type: 'catalog', catalog: 'needed' }),
    ],
  ])('stays, and whoever wants it gone reads where: %s', async (_, collection, needed, where, user) => {
    // prettier-ignore
    const translations = [{ _id: 'text', ...own, key: 'ROUND_K1', value: 'Round' }];
    await backend.fill({ [collection]: [needed], [where]: [user], translations });
    const remove = () => backend.call('admin', 'DELETE', `/api/${collection}/needed`);
    const refused = await remove();
    // Stores carry the key of their list, which has no translation here and so stays as it is.
    // Forms get "Round" by translating %ROUND_K1%; the batch names no product, so its own title
    // "Round" is used.
    expect([refused.status, refused.body]).toMatchObject([
      409,
      { error: { parent: 'Needed', child: where === 'locations' ? 'Falmouth (%COLLECTIONLOCATIONS%)' : 'Round' } },
    ]);
    await backend.database.collection(where).delete([user._id]);
    expect((await remove()).status).toBe(200);
  });
});
