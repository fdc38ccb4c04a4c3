/*
 * Checks which record fields a pipeline is found to need, for its own records and for those a
 * lookup joins as `m`; undefined stands for records that must be read whole.
 */
import { usedFields, usedOfJoined } from './used-fields';

const sum = { $group: { _id: '$title', points: { $sum: '$m.points' } } };

it.each([
  ['those of the sums', [{ $match: { 'score.value': 1 } }, { $group: { _id: '$store' } }], ['_id', 'score', 'store']],
  ['all where records are answered', [{ $match: { title: 'x' } }], undefined],
  ['all where a sum takes whole ones', [{ $group: { _id: null, all: { $push: '$$ROOT' } } }], undefined],
])('a pipeline uses of its records %s', (_, pipeline, names) => {
  const used = usedFields(pipeline);
  // Stage names and operators pass through the same walk, so `$match` leaves "match" beside
  // "score". The set may hold more than real fields, hence containment and not equality.
  if (names) for (const name of names) expect(used).toContain(name);
  else expect(used).toBeUndefined();
});

// Here the sets must match exactly, so "project" is listed: it is `$project` without its dollar
// sign. "points" comes from `$m.points` in the sum.
it.each([
  ['their number', {}, [{ $project: { title: 1, n: { $size: '$m' } } }], ['_id', 'ref']],
  ['one of their fields', {}, [{ $unwind: { path: '$m' } }, sum], ['_id', 'ref', 'points']],
  ['nothing but what its own pipeline makes', { pipeline: [{ $project: { day: 1 } }] }, [], ['_id', 'project', 'day', 'ref']],
  ['all that its own pipeline answers whole', { pipeline: [{ $project: { all: '$$ROOT', day: 1 } }] }, [sum], undefined],
  ['all where they are answered', {}, [], undefined],
  ['all where they are kept', {}, [{ $project: { m: 1 } }], undefined],
  ['all under another name', {}, [{ $addFields: { all: '$m' } }, { $project: { 'all.title': 1 } }], undefined],
  ['all within a list', {}, [{ $project: { title: 1, n: { $map: { input: '$m', in: '$$this.title' } } } }], undefined],
])('a lookup needs of its records %s', (_, more, later, names) => {
  const used = usedOfJoined({ from: 'missions', foreignField: 'ref', as: 'm', ...more }, later);
  expect(used && [...used].sort()).toEqual(names?.toSorted());
});
