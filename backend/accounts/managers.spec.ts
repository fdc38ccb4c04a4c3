/*
 * Checks `managersOf` against one small tenant in which every step of its search decides for
 * somebody: groups named in the record, then the leader of the store, then whoever looks after the
 * store or its kind. Each case reads the same records, filled in afresh before it, so changing a
 * person or group can change the answer for others.
 */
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
      person('kim', { locationRef: 'quay', managerGroups: ['area'] }),
      person('lou', { locationRef: 'kiosk', managerGroups: ['pair'] }),
      person('rae', { role: 'MANAGER', managerGroups: ['area'] }),
    ],
    locations: [{ _id: 'kiosk', _tenantRef: 'garden', title: 'Kiosk', typeRef: 'small' }],
    groups: [
      { _id: 'area', _tenantRef: 'garden', title: 'Area', users: { list: ['rae', 'kim', 'gone'] } },
      { _id: 'quays', _tenantRef: 'garden', title: 'Quays', groups: ['area'], users: { list: ['ann', 'lea'] } },
      { _id: 'pair', _tenantRef: 'garden', title: 'Pair', users: { list: ['lou'] } },
    ],
    geofilters: [
      { _id: 'filter', _tenantRef: 'garden', userRef: 'rae', locationsRef: ['quay', 'hill'], locationtypesRef: ['small'] },
    ],
  });
});
afterEach(() => backend.stop());

// For kim, `area` lists rae, kim and `gone`: kim is left out as himself, `gone` because no such
// user is stored, and ann and lea because they stand only in the group below. For lou, `pair`
// yields nobody, so the kiosk's kind `small` leads to rae.
it.each([
  ['ann', ['lea'], 'whoever leads the store'],
  ['lea', ['rae'], 'whoever looks after it, for its leader'],
  ['ben', ['rae'], 'the same, where nobody leads it'],
  ['kim', ['rae'], 'the others in the group that the own record names, without those below it'],
  ['lou', ['rae'], 'whoever looks after this kind of store, where the group has nobody else'],
  ['rae', ['kim'], 'the others, also without a store'],
])('the managers of %s are %j: %s', (name, managers) => {
  const { database } = backend;
  expect(managersOf(database, database.collection('user').get(name)!)).toEqual(managers);
});
