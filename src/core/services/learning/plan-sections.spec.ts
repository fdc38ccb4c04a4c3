/*
 * Checks how lessons are grouped into sections and numbered after a move, and which roles open a
 * plan. Small builders make the records, and results are reduced to titles, ids and orders. The
 * second test keeps changing the same sections, so its steps build on each other.
 */
import type { LessonDescription } from './lesson-descriptions.service';
import { EntityRole, hasPlanPermission } from './plan-rights';
import { joinLessons, renumbered } from './plan-sections';

const { owner, editor, publisher, viewer } = EntityRole;
const section = (uid: string, order: number) => ({ uid, title: uid.toUpperCase(), order });
const lesson = (_id: string, order: number, sectionUid?: string, more: object = {}) =>
  ({ _id, order, sectionUid, plansRef: ['p'], ...more }) as LessonDescription;
/**
 * `map` passes the index as `order`, so the first section has 0 and an added one follows with 1.
 */
const planOf = (...uids: string[]) => ({ _id: 'p', sections: uids.map(section) });
const shown = (sections: { title: string; items: { _id: string }[] }[]) =>
  sections.map(({ title, items }) => `${title}: ${items.map(({ _id }) => _id).join(' ')}`);

it('Lessons stand in their sections by their order; those without one share a new one', () => {
  const lessons = [
    ...[lesson('seventh', 7, 'a'), lesson('third', 3, 'a'), lesson('lost', 1), lesson('gone', 2, 'x')],
    ...[lesson('named', 4, undefined, { section: 'A' }), lesson('shared', 5, 'y', { plansRef: ['p', 'q'], section: 'A' })],
  ];
  const { sections, added, moved } = joinLessons(planOf('a'), lessons);
  expect(shown(sections)).toEqual(['A: third named shared seventh', 'default: lost gone']);
  expect(added).toMatchObject([{ title: 'default', order: 1 }]);
  // `shared` is placed by its section title like `named`, but is not reported as moved; it also
  // belongs to plan q.
  expect(moved.map(({ _id }) => _id)).toEqual(['lost', 'gone', 'named']);
});

it('A moved lesson renumbers only those between its places', () => {
  const all = Array.from({ length: 6 }, (_, at) => lesson(`l${at}`, at + 1, at < 3 ? 'a' : 'b', { orderInSection: at % 3 }));
  const { sections } = joinLessons(planOf('a', 'b'), all);
  expect(renumbered(sections)).toEqual([]);
  sections[1].items.unshift(...sections[0].items.splice(1, 1));
  // l3 to l5 keep orders 4 to 6, but l1 before them shifts their places within the section from 0,
  // 1, 2 to 1, 2, 3.
  expect(renumbered(sections).map(({ _id, order, sectionUid }) => [_id, order, sectionUid])).toEqual([
    ['l2', 2, 'a'],
    ['l1', 3, 'b'],
    ...[3, 4, 5].map((at) => [`l${at}`, at + 1, 'b']),
  ]);
  sections.shift();
  expect(renumbered(sections).map(({ order }) => order)).toEqual([1, 2, 3, 4]);
});

it('A role whose list is missing refuses everybody, but the owner', () => {
  const plan = { _acl: { creator: 'ann' }, ownerRef: 'ben', editorsRef: ['eve'], publishersRef: ['pia'] } as never;
  const may = (who: string, ...roles: EntityRole[]) => hasPlanPermission(plan, roles, who);
  // The creator and `ownerRef` pass before any list is read, so ann needs no role and ben passes
  // without a viewer list.
  expect([may('ann'), may('ben', viewer), may('eve', owner, editor), may('pia', owner, editor, publisher)]).toEqual([true, true, true, true]); // prettier-ignore
  expect([may('eve'), may('pia', owner, editor), may('eve', editor, viewer)]).toEqual([false, false, false]);
  // An admin passes too, though max is in no list and `viewersRef` is missing.
  expect(hasPlanPermission(plan, [viewer], 'max', true)).toBe(true);
});
