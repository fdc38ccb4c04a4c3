import { type TestBackend, startTestBackend } from '../testing/test-backend';
import { managersOf } from './managers';

let backend: TestBackend;
beforeEach(async () => {
  backend = await startTestBackend();
  const person = (_id: string, more: object) => ({ _id, username: _id, _tenantRef: 'garden', ...more });
  await backend.fill({
    user: [
      person('ann', { locationRef: 'quay', role: 'STORE' }),
      person('lea', { locationRef: 'quay', role: 'STOREMANAGER' }),
      person('ben', { locationRef: 'hill', role: 'STORE' }),
      person('kim', { locationRef: 'quay', managerGroups: ['north'] }),
      person('rae', { role: 'MANAGER' }),
    ],
    geofilters: [{ _id: 'filter', _tenantRef: 'garden', userRef: 'rae', locationsRef: ['quay', 'hill'] }],
  });
});
afterEach(() => backend.stop());

it.each([
  ['ann', ['lea'], 'whoever leads the store'],
  ['lea', ['rae'], 'whoever looks after it, for its leader'],
  ['ben', ['rae'], 'the same, where nobody leads it'],
  ['kim', ['north'], 'those whom the own record names'],
  ['rae', [], 'nobody, without a store'],
])('the managers of %s are %j: %s', (name, managers) => {
  const { database } = backend;
  expect(managersOf(database, database.collection('user').get(name)!)).toEqual(managers);
});
