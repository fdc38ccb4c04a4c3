/*
 * Checks that "all" is fixed to the records found by the first reading, and that an incomplete
 * answer without a network fails.
 */
import { of } from 'rxjs';
import { ListChoice } from './list-choice';

const rows = (...ids: string[]) => ids.map((_id) => ({ _id }));

/**
 * Gives the answers in turn and repeats the last one. `readRows` yields undefined, so the ids have
 * to come from `getAllQuery`.
 */
function choiceOfAll(...answers: { _id: string }[][]) {
  const getAllQuery = vi.fn(() => of(answers.length > 1 ? answers.shift() : answers[0]));
  const broker = { getAllQuery, getQuery: () => ({ where: { role: 'seller' } }), withRelatedIds: async (asked: object) => asked };
  const loader = { conditions: {}, list: { total: 2 }, readRows: async () => undefined, readTotal: async () => 2 };
  const choosing = { isAll: true, entries: [], removed: [], count: 2 };
  const given = [{ collectionName: 'user' }, loader, broker, () => choosing];
  return new ListChoice(...(given as unknown as ConstructorParameters<typeof ListChoice>));
}

describe('"all" of a list', () => {
  it('stands for the records that were there when the action began', async () => {
    // A second reading would also find 'cem', so the test fails if the ids are read again.
    const chosen = choiceOfAll(rows('ada', 'bea'), rows('ada', 'bea', 'cem')).now();
    expect([await chosen.count(), await chosen.query()]).toEqual([2, { where: { _id: { inq: ['ada', 'bea'] } } }]);
    expect(await chosen.ids()).toEqual(['ada', 'bea']);
  });

  it('is not what a device without a network has of it', async () => {
    // The choice counts 2 records but only 'ada' is found, which is refused while offline.
    const root = Object.assign(document.createElement('zux-app'), { isOffline: true });
    document.body.append(root);
    await expect(choiceOfAll(rows('ada')).now().ids()).rejects.toThrow('There is no network');
    root.remove();
  });
});
