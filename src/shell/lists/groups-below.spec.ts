/*
 * Checks that `find` and `widen` together add the groups below a chosen one, in plain and advanced
 * filters alike, with a stub in place of the groups service.
 */
import { TestBed } from '@angular/core/testing';
import { GroupsService } from '@core/services/groups.service';
import { of } from 'rxjs';
import { GroupsBelow } from './groups-below';

it('means the stores below a region where a list is narrowed to it, and nothing else', async () => {
  const getAncestry = ([id]: string[]) => of([id, `${id}-1`, `${id}-2`]);
  TestBed.configureTestingModule({ providers: [{ provide: GroupsService, useValue: { getAncestry } }] });
  const below = TestBed.inject(GroupsBelow);
  const byGroup = (fieldfiltername: string, more: object = {}) => ({
    fieldname: fieldfiltername,
    fieldfiltername,
    collectionName: 'groups',
    values: [{ _id: 'north' }],
    ...more,
  });
  // Each of these fails one condition: the field name, the operator or the collection. So `find`
  // has nothing to ask and answers undefined.
  const others = [byGroup('groups'), byGroup('group', { operator: 'all' }), byGroup('group', { collectionName: 'tags' })];
  expect(below.find({ filters: others })).toBeUndefined();
  const narrowed = { filters: [byGroup('group'), ...others], advancedFilters: [[byGroup('group')]] };
  // Must be awaited before `widen`, which only uses the groups found so far.
  await below.find(narrowed);
  const wide = byGroup('group', { values: ['north', 'north-1', 'north-2'] });
  expect(below.widen(narrowed)).toEqual({ filters: [wide, ...others], advancedFilters: [[wide]] });
});
