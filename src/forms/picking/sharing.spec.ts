/*
 * Checks how the lists of a shared record become one role per person, how a role changes, and how
 * roles turn back into lists of ids.
 */
import { type SharedPerson, sharedPeople, sharingOf, withRole } from './sharing';

const [ann, ben, cleo, dan, eve, fay] = ['ann', 'ben', 'cleo', 'dan', 'eve', 'fay'].map((_id) => ({ _id }));
const rolesOf = (people: SharedPerson[]) => people.map(({ user, role }) => `${user._id} ${role ?? '?'}`).join(', ');

it('gives each person one role, the strongest', () => {
  const lists = {
    owner: ann,
    creator: fay,
    editors: [ann, ben, fay],
    publishers: [ben, cleo],
    viewers: [cleo, dan, dan],
    undefinedUserRoles: [dan, eve],
  };
  const people = sharedPeople(lists);
  expect(rolesOf(people)).toBe('ann owner, fay creator, ben editor, cleo publisher, dan viewer, eve ?');
  // Neither fay nor eve appears here, because the result has no place for a creator or for a
  // person without a role.
  expect(sharingOf(people)).toEqual({ editors: ['ben'], publishers: ['cleo'], viewers: ['dan'], ownerRef: 'ann' });
});

it('has one owner, and the former one stays an editor', () => {
  const people = sharedPeople({ owner: ann, viewers: [ben, cleo] });
  expect(rolesOf(withRole(people, 'ben', 'owner'))).toBe('ann editor, ben owner, cleo viewer');
  expect(rolesOf(withRole(people, 'cleo', 'publisher'))).toBe('ann owner, ben viewer, cleo publisher');
  // The id is compared before the former owner is looked for, so choosing ann again doesn't make
  // her an editor.
  expect(rolesOf(withRole(people, 'ann', 'owner'))).toBe('ann owner, ben viewer, cleo viewer');
});

it('says nothing of an owner that nobody knows', () => {
  expect(sharingOf(sharedPeople({ editors: null, viewers: [ben] }))).toEqual({ editors: [], publishers: [], viewers: ['ben'] });
});
