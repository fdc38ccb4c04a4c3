/*
 * Checks the seeded records of each demo tenant as one connected whole. Every test builds the
 * collections through seedsOf and holds them against each other: first ids, references and dates,
 * then the readers, then whether a second run gives the same. Mismatches are mostly gathered as
 * short texts and compared with an empty list, so that a failure names all of them at once.
 */
import type { EntityBase } from '@contract/wire';
import { isDeepStrictEqual } from 'node:util';
import type { Database } from '../backend';
import { membersOf } from '../accounts/memberships';
import { textsIn } from '../query/values';
import { rightsOf } from '../rights/collection-rights';
import { meantReaders } from '../rights/readers';
import { DEMO_DAY as today, DEMO_TENANTS, seedsOf } from '../testing/demo-records';
import { drawNamed } from './drawings/drawing-names';

/** Fields that refer to a record, and the collection in which it lies. */
const REFERENCES: Record<string, string> = {
  locationRef: 'locations',
  locationsRef: 'locations',
  typeRef: 'locationtypes',
  userRef: 'user',
  usersRef: 'user',
  ownerRef: 'user',
  creatorRef: 'user',
  senderRef: 'user',
  recipientsRef: 'user',
  validatedByRef: 'user',
  aclRoleRef: 'aclRole',
  aclPermissionListsRef: 'aclPermissionList',
  aclPermissionsRef: 'aclPermission',
  descriptionRef: 'missiondescriptions',
  missiondescriptionRef: 'missiondescriptions',
  missionRef: 'missions',
  missiondataRef: 'missiondatas',
  feedRef: 'feeds',
  catalogRef: 'catalogs',
};

/** The readers of these follow from no group: a board names its members, and the backend gives a duel to its two players. */
const BY_HAND = ['kanban', 'battle'];

describe.each(DEMO_TENANTS)('demo data of $name', (tenant) => {
  it('is an organisation of 60 stores and 300 people whose records fit together', async () => {
    const data = await seedsOf(tenant);
    expect([data['locations']!.length, data['user']!.length]).toEqual([60, 300]);
    const signIns = data['user']!.filter((user) => user['password'] === 'secret').map(
      (user) => String(user['username']).split('@')[0],
    );
    expect(signIns.sort()).toEqual(['admin', 'office', 'region', 'seller', 'store']);

    // A Set drops doubles, so one smaller than its collection shows that an id occurs twice.
    const ids = new Map(Object.entries(data).map(([name, records]) => [name, new Set(records.map((record) => record._id))]));
    // The readers of a record may be groups, single users or roles, and their ids all stand in the
    // same list.
    const groups = new Set([...ids.get('groups')!, ...ids.get('user')!, ...ids.get('aclRole')!]);
    const broken = new Set<string>();
    for (const [name, records] of Object.entries(data)) {
      if (ids.get(name)!.size < records.length) broken.add(`${name}: an id occurs twice`);
      for (const record of records) {
        for (const [field, target] of Object.entries(REFERENCES)) {
          // The field may be missing, hold one id or hold a list; wrapping and flattening turns
          // these into no, one or several ids. The Set of faults names a field once, however many
          // records are wrong.
          for (const id of [record[field] ?? []].flat()) if (!ids.get(target)!.has(id as string)) broken.add(`${name}.${field}`);
        }
        for (const id of record._acl?.groups.r ?? []) if (!groups.has(id)) broken.add(`${name}._acl`);
        // A record without a creation date counts as made in 1970 and passes.
        if (new Date(record._ect ?? 0) > today) broken.add(`${name}._ect lies ahead`);
      }
    }
    expect([...broken]).toEqual([]);
    // Takes the name after upload/ up to the dot or the quote, so without the file's ending. The
    // data must hold at least one drawn picture: without a match this is null and the test fails
    // below.
    const pictures = JSON.stringify(data).match(/(?<=upload\/)drawn-[^."]+/g)!;
    // Drawn anew, a picture is the same, so that each of its sizes is made once.
    expect(pictures.filter((name) => !drawNamed(name) || drawNamed(name) !== drawNamed(name))).toEqual([]);
  });

  it('has the readers that the backend gives whoever makes the same by hand', async () => {
    const data = await seedsOf(tenant);
    const byId = new Map(
      Object.entries(data).map(([name, records]) => [name, new Map(records.map((record) => [record._id, record]))]),
    );
    // Offers just the lookup of a record by collection and id. If meantReaders comes to use more
    // of the database, this must grow with it.
    const database = { collection: (name: string) => ({ get: (id: string) => byId.get(name)?.get(id) }) } as unknown as Database;
    const others = Object.entries(data).flatMap(([name, records]) => {
      // Collections whose readers follow from nothing have no rule to compare with and are left
      // out.
      if (!rightsOf(name).follows?.length) return [];
      // Both sides are sorted first, so the order of the readers does not matter, but a reader
      // listed twice does.
      const isOther = (record: EntityBase): boolean =>
        !BY_HAND.includes(String(record['type'])) &&
        !isDeepStrictEqual(textsIn(record._acl?.groups.r).sort(), textsIn(meantReaders(database, name, record)).sort());
      const count = records.filter(isOther).length;
      // Reads like "feeds: 2 of 40".
      return count ? `${name}: ${count} of ${records.length}` : [];
    });
    expect(others).toEqual([]);
    // People find each other by their groups and all groups above these.
    const groups = data['groups']!;
    // Climbs from each group to those in its groups field until none is left. It needs groups that
    // exist and form no circle, or it would throw or never end.
    const above = (ids: string[]): string[] =>
      ids.flatMap((id) => [id, ...above(textsIn(groups.find(({ _id }) => _id === id)!['groups']))]);
    // Starts from the groups that have the user as a member, then adds all above them.
    const readersOf = ({ _id }: EntityBase) =>
      above(groups.flatMap((group) => (membersOf(group).includes(_id) ? group._id : [])));
    for (const user of data['user']!) expect(textsIn(user._acl?.groups.r).sort()).toEqual(textsIn(readersOf(user)).sort());
  });

  it('is the same at every start and grows with the scale', async () => {
    // Two separate runs must agree, so a seed may use neither the clock nor unseeded chance.
    expect(await seedsOf(tenant)).toEqual(await seedsOf(tenant));
    const larger = await seedsOf(tenant, 3);
    // Stores grow exactly, 60 times 3 being 180, while for people a lower bound is enough.
    expect([larger['locations']!.length, larger['user']!.length > 800]).toEqual([180, true]);
  });
});
