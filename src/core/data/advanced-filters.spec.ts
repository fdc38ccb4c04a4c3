import type { EntityBase } from '@contract/wire';
import { RECORD_STATES, recordState, type StateKind } from '@helpers/record-states';
import type { FieldFilter } from '@models/sorts-and-filters';
import { cleanupAutocompleteValues, convertEntitySearchToFilterField, mergeQueryBuilderFilters } from './advanced-filters';
import { selectRecords } from './offline/offline-evaluator';

describe('filters that people choose', () => {
  const chosen = (filter: Partial<FieldFilter>) =>
    convertEntitySearchToFilterField({ fieldname: 'a', fieldfiltername: 'a', ...filter }).map(({ operator, value }) => [
      operator._id,
      value,
    ]);
  const day = (date: string) => new Date(`${date}T00:00`).toISOString();
  const end = (date: string) => new Date(`${date}T23:59:59.999`).toISOString();

  it.each<[Partial<FieldFilter>, unknown[]]>([
    [{ type: 'filtertext', values: [{ operator: 'doesNotContain', value: 'x' }] }, [['nlike', 'x']]],
    [{ type: 'text', values: 'x' }, [['like', 'x']]],
    [{ type: 'filternumber', values: [{ operator: 'between', value: [0, ''] }] }, [['gte', 0]]],
    [{ type: 'filternumber', values: [{ operator: 'lessThan', value: '5' }] }, [['lt', 5]]],
    [{ type: 'filterdate', values: [{ operator: 'absoluteBefore', value: '2026-03-01' }] }, [['lte', end('2026-02-28')]]],
    [{ type: 'filterdate', values: [{ operator: 'absoluteAfter', value: '2026-03-01' }] }, [['gte', day('2026-03-02')]]],
    [
      { type: 'date', values: ['2026-03-01', '2026-03-08'] },
      [
        ['gte', day('2026-03-01')],
        ['lte', end('2026-03-08')],
      ],
    ],
    [
      { type: 'filterdate', originalFieldType: 'date', values: [{ operator: 'absoluteBefore', value: '2026-03-01' }] },
      [['days', [null, '2026-02-28']]],
    ],
    [{ type: 'date', originalFieldType: 'date', values: ['2026-03-01'] }, [['days', ['2026-03-01', '2026-03-01']]]],
    [{ type: 'filterautocomplete', operator: 'nin', values: [{ _id: 'x' }, 'y'] }, [['nin', ['x', 'y']]]],
    [{ type: 'autocomplete', values: [{ _id: true }] }, [['eq', true]]],
    [{ type: 'autocomplete', values: [false] }, [['neq', true]]],
    [{ type: 'autocomplete', originalFieldType: 'ref', values: [false] }, [['exists', false]]],
    [{ type: 'autocomplete', originalFieldType: 'subquery', values: [true] }, []],
    [{ type: 'autocomplete', values: [] }, []],
  ])('%j', (filter, expected) => expect(chosen(filter)).toEqual(expected));

  const found = (records: object[], filter: Partial<FieldFilter>) => {
    const filters = [convertEntitySearchToFilterField({ fieldname: 'a', fieldfiltername: 'a', ...filter })];
    const all = records.map((record, at) => ({ ...record, _id: String(at) }) as EntityBase);
    return selectRecords(all, { filters }).map(({ _id }) => Number(_id));
  };

  it.each<[StateKind, object[]]>([
    ['verdict', [{ status: 'finished' }, { status: 'finished', validated: false }, { validated: true }, { status: 'booked' }]],
    ['visit', [{ state: 'COMPLETE' }, { state: 'COMPLETE', tags: ['CANCELLED'] }, { state: 'BOOKED', tags: [] }]],
  ])('find each %s where its cell tells it', (states, records) => {
    for (const name of Object.keys(RECORD_STATES[states])) {
      const told = records.flatMap((record, at) => (recordState(states, record) === name ? at : []));
      expect([name, ...found(records, { states, type: 'autocomplete', values: [{ _id: name }] })]).toEqual([name, ...told]);
    }
  });

  it('ask for the day that the column shows', () => {
    const [first, second] = ['2026-03-01T10:00', '2026-03-02T10:00'].map((text) => new Date(text));
    const visits = [{ date: second, joined: first }, { date: null, joined: first }, { joined: second }];
    const filter = { fieldfiltername: 'date', otherwise: 'joined', type: 'date', values: ['2026-03-01'] };
    expect(found(visits, filter)).toEqual([1]);
  });

  it('become ids, each in its place', () => {
    const values = ['id', { _id: 'x', code: 'c' }, true, { _id: false }, null, { title: 'no id' }];
    expect(cleanupAutocompleteValues({ values })).toEqual(['id', 'x', true, false, undefined, undefined]);
    expect(cleanupAutocompleteValues({ values, idOnly: true, idAttributeName: 'code' })[1]).toBe('c');
    expect(cleanupAutocompleteValues({ values: null })).toEqual([]);
  });

  it('are joined as the query builder says', () => {
    const [a, b1, b2, c1, c2] = ['a', 'b1', 'b2', 'c1', 'c2'].map((field) => ({ field, operator: { _id: 'eq' }, value: 1 }));
    const merged = (global: 'and' | 'or') =>
      mergeQueryBuilderFilters([[a], [b1, b2], null, [c1, c2]], { global, subs: ['and', 'or', 'or', 'or'] }).map((group) =>
        group.map(({ field }) => field).join(' '),
      );
    expect(merged('and')).toEqual(['b1 c1 a', 'b1 c2 a', 'b2 c1 a', 'b2 c2 a']);
    expect(merged('or')).toEqual(['a', 'b1', 'b2', 'c1', 'c2']);
    expect(mergeQueryBuilderFilters([[], null], { global: 'and' })).toEqual([]);
  });
});
