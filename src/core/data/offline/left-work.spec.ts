/*
 * Runs `leftWork` once over a made-up device with eight lists and compares the ids that stay in
 * each. The rows refer to each other by id: a mission leads to its form by `descriptionRef`, and
 * answers and progress share the id of their mission or submission. Changing one row can therefore
 * change what stays in other lists.
 */
import type { EntityBase } from '@contract/wire';
import { leftWork } from './left-work';
import type { Row } from './local-records';

const answers = (_id: string, value: object | null) => ({ _id, value });
/**
 * The answers of `read` equal its `:opened` copy once `cacheDate` is dropped, so they count as
 * unchanged; `begun` differs from its null copy, which is compared as {}.
 */
const LISTS: Record<string, object[]> = {
  missions: [
    { _id: 'supplied', descriptionRef: 'form 1', isKeptAhead: true },
    { _id: 'read', descriptionRef: 'form 1', status: 'booked' },
    { _id: 'begun', descriptionRef: 'form 2', status: 'booked' },
    { _id: 'waiting', descriptionRef: 'form 3', status: 'pending' },
    { _id: 'refused', descriptionRef: 'form 3', status: 'booked', refusal: 'Too late' },
    { _id: 'offline_made', descriptionRef: 'form 4' },
  ],
  missiondatas: [
    answers('read', { window: 'Partly', cacheDate: '2030-01-01' }),
    answers('read:opened', { window: 'Partly' }),
    answers('begun', { window: 'Yes' }),
    answers('begun:opened', null),
    answers('form 5', { comment: 'A request that is being written' }),
  ],
  missionprogress: [answers('begun', {}), answers('supplied', {}), answers('submission', {})],
  missiondescriptions: [1, 2, 3, 4, 5, 6].map((number) => ({ _id: `form ${number}` })),
  missionservices: [{ _id: 'submission', keptId: 'waiting', mission: { _id: 'waiting', descriptionRef: 'form 3' } }],
  courses: [{ _id: 'course' }],
  lessondatas: [{ _id: 'sent' }, { _id: 'offline_attempt' }],
};

it('leaves on the device what a person has entered there, with its forms, and no copies', () => {
  const lists = new Map(
    Object.entries(LISTS).map(([name, rows]) => [name, rows.map((entity) => ({ entity: entity as EntityBase }))]),
  );
  // Added apart from `LISTS`, because `unsent` stands beside the entity in a row, not in it.
  lists.set('contacts', [{ entity: { _id: 'changed' }, unsent: { fields: { name: 1 } } } as Row, { entity: { _id: 'known' } }]);
  const stays = leftWork(lists);
  const left = [...lists].map(([name, rows]) => [name, rows.filter((row) => stays(name, row)).map(({ entity }) => entity._id)]);
  // Form 1 goes because only `supplied` and `read` name it, form 6 because nothing does; form 5
  // stays through answers kept under its own id.
  expect(Object.fromEntries(left)).toEqual({
    missions: ['begun', 'waiting', 'refused', 'offline_made'],
    missiondatas: ['begun', 'begun:opened', 'form 5'],
    missionprogress: ['begun', 'submission'],
    missiondescriptions: ['form 2', 'form 3', 'form 4', 'form 5'],
    missionservices: ['submission'],
    courses: [],
    lessondatas: ['offline_attempt'],
    contacts: ['changed'],
  });
});
