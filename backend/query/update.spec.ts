/*
 * Applies one update at a time to the same record and compares the whole result, so a change to a
 * field that the case does not name fails too. The record is shared by the cases and must come out
 * of each as it went in.
 */
import type { EntityBase, Where } from '@contract/wire';
import { applyUpdate } from './update';

/**
 * The day is stored as text, while updates may bring dates: `new Date(0)` stands for the same
 * moment.
 */
const RECORD: EntityBase = {
  _id: 'a',
  title: 'Old',
  tags: ['red', 'blue'],
  days: ['1970-01-01T00:00:00.000Z'],
  users: { list: ['u1', 'u2'] },
  participants: [
    { participantRef: 'p1', target: 1 },
    { participantRef: 'p2', target: 2 },
  ],
};

describe('changes of a record', () => {
  // For "$", the condition on `participantRef` finds p2 at index 1, so the path becomes
  // "participants.1.target". `$addToSet` compares records whatever the order of their keys.
  // `$pullAll` on the missing `groups` creates no empty list, and `$inc` starts a missing number
  // at 0.
  it.each<[string, Record<string, unknown>, Where | undefined, Record<string, unknown>]>([
    ['field values', { title: 'New', count: 1 }, undefined, { title: 'New', count: 1 }],
    ['a value at a path', { 'users.list': ['u3'] }, undefined, { users: { list: ['u3'] } }],
    ['$set and $unset', { $set: { count: 1 }, $unset: { title: '' } }, undefined, { count: 1, title: undefined }],
    ['$addToSet of one', { $addToSet: { tags: 'red' } }, undefined, { tags: ['red', 'blue'] }],
    ['$addToSet of each', { $addToSet: { tags: { $each: ['red', 'green'] } } }, undefined, { tags: ['red', 'blue', 'green'] }],
    [
      '$addToSet of records and moments that are there',
      {
        $addToSet: {
          participants: { $each: [{ target: 1, participantRef: 'p1' }] },
          days: { $each: [new Date(0), new Date(1)] },
        },
      },
      undefined,
      { days: ['1970-01-01T00:00:00.000Z', new Date(1)] },
    ],
    ['$addToSet to a new list', { $addToSet: { groups: 'g' } }, undefined, { groups: ['g'] }],
    ['$push', { $push: { tags: { $each: ['red'] } } }, undefined, { tags: ['red', 'blue', 'red'] }],
    ['$pullAll', { $pullAll: { 'users.list': ['u1'], groups: ['g'] } }, undefined, { users: { list: ['u2'] } }],
    ['$pull of a value', { $pull: { tags: 'red' } }, undefined, { tags: ['blue'] }],
    [
      '$pull of records',
      { $pull: { participants: { participantRef: { $in: ['p1'] } } } },
      undefined,
      { participants: [{ participantRef: 'p2', target: 2 }] },
    ],
    [
      'the entry that the conditions fit',
      { $set: { 'participants.$.target': 9 } },
      { _id: 'a', 'participants.participantRef': 'p2' },
      {
        participants: [
          { participantRef: 'p1', target: 1 },
          { participantRef: 'p2', target: 9 },
        ],
      },
    ],
    ['$inc', { $inc: { count: 2 } }, undefined, { count: 2 }],
  ])('%s', (_, update, where, changed) => {
    const before = structuredClone(RECORD);
    // The expected fields replace whole top-level values. `toEqual` takes an undefined field for
    // an absent one, which is how `$unset` is expressed.
    expect(applyUpdate(RECORD, update, where)).toEqual({ ...before, ...changed });
    expect(RECORD).toEqual(before);
  });

  // In turn: an unknown operator, a push to a text, "$" without conditions to find an entry, and a
  // path through the prototype.
  it.each([
    [{ $rename: { a: 'b' } }],
    [{ $push: { title: 'x' } }],
    [{ $set: { 'participants.$.target': 9 } }],
    [{ $set: { '__proto__.x': 1 } }],
  ])('refuses %j', (update) => {
    expect(() => applyUpdate(RECORD, update)).toThrow(expect.objectContaining({ status: 400 }));
  });
});
