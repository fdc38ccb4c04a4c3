/*
 * Calls the hooks that form fields run on a change directly, with plain data objects, field
 * objects and spies in place of a rendered form. The hooks write into the objects they are given,
 * so the expectations read those same objects after the call. Where a field has to be redrawn, a
 * spy stands in for `forceFieldUpdate`. The dashboard case also depends on an element in the
 * document and on the order in which its answers arrive.
 */
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '../form-field';
import { oneOf } from '../filters';
import '../index';
import { loadDashboardCharts } from './dashboard-form';
import { convertChoices, toggleMultipleFieldType } from './field-form';
import { endMovesWithStart } from './form-hooks';
import { copyLocationGeoloc, setLocationAddress } from './location-form';
import { restrictAutoAssignmentGroups } from './plan-form';
import { onTileLayoutChange } from './tile-form';

it('takes the position of a chosen place, not of a typed address', () => {
  const data: { address?: string; _geoloc?: [number, number] } = {};
  copyLocationGeoloc('12 High Street', data, {});
  expect(data).toEqual({});
  const place = { address: '12 High Street', _geoloc: [2, 48] as [number, number] };
  const field = {};
  // The name of the place is passed on purpose: the strict comparison below fails if anything but
  // the address and the position reaches the record.
  copyLocationGeoloc({ ...place, name: 'Shop' }, data, field);
  expect(data).toEqual(place);
  expect(field).toEqual({ _geoloc: place._geoloc });
});

it.each([
  ['an event, also to another day', false, '2027-01-14T09:00', '2027-01-15T11:00'],
  ['a visit, whose hour is chosen without its day', true, '2027-01-02T09:00', '2027-01-14T11:00'],
])('moves the end with the start of %s', (_, isTime, start, end) => {
  const data = { end: '2027-01-14T07:00' };
  // The old start is 05:00. For the event it moves from the 13th to the 14th at 09:00, which is 28
  // hours, so the end goes from the 14th 07:00 to the 15th 11:00. For the visit the new start
  // carries the 2nd, and only 05:00 to 09:00 counts: the end moves 4 hours and keeps its day.
  const day = isTime ? '14' : '13';
  endMovesWithStart('end', isTime)?.(start, data, { name: 'start' }, [], {}, `2027-01-${day}T05:00`);
  expect(data.end).toEqual(new Date(end));
});

// With a and b chosen and a and c allowed, b is dropped, and c is offered without being chosen. An
// empty list still sets a filter, while null leaves none.
it.each([
  ['some groups', ['a', 'c'], ['a'], ['a', 'c']],
  ['no groups', [], [], []],
  ['a cleared field', null, [], undefined],
])('offers a course by itself to the groups that see it: %s', (_title, value, kept, offered) => {
  const item: FormField & { tmpValues?: { _id: string }[] } = {
    name: 'autoAssignmentGroups',
    tmpValues: [{ _id: 'a' }, { _id: 'b' }],
  };
  const data = { autoAssignmentGroups: ['a', 'b'] };
  const el = { setValue: vi.fn(), resetCurrentPage: vi.fn() };
  const form = { forceFieldUpdate: vi.fn(), inputElements: [{ name: item.name, el }] };
  restrictAutoAssignmentGroups(value, data, item, [{ value: 'ZUVEXAACL', items: [item] }], form);
  expect(data.autoAssignmentGroups).toEqual(kept);
  expect(item.tmpValues?.map(({ _id }) => _id)).toEqual(kept);
  expect(item.filters?.[0]?.[1]).toEqual(offered && oneOf('_id', offered));
  expect(form.forceFieldUpdate).toHaveBeenCalledWith(item);
  expect(el.setValue).toHaveBeenCalledWith(kept);
  expect(el.resetCurrentPage).toHaveBeenCalled();
});

it('cuts the picture of a tile to its size and keeps its query on its collection', () => {
  const photo: FormField = { name: 'photo', type: FormFieldType.photo };
  const query: FormField & { model?: { id: string; fields: FormField[] } } = { name: 'query' };
  const form = { forceFieldUpdate: vi.fn() };
  onTileLayoutChange('layout4x3', { collectionName: 'missions' }, photo, [{ items: [photo, query] }], form);
  expect(photo).toMatchObject({ crop: 'square', maxWidth: 120, maxHeight: 90 });
  expect(query.model?.id).toBe('missions');
  expect(query.model?.fields.map(({ name }) => name)).toContain('locations_title');
  expect(form.forceFieldUpdate).toHaveBeenCalledWith(photo);
});

it('offers the charts of the dashboard chosen last, however late the others answer', async () => {
  // Holds the resolver of each request by dashboard id, so that the test decides which answer
  // comes first.
  const answers: Record<string, (dashboard: unknown) => void> = {};
  const app = Object.assign(document.createElement('zux-app'), {
    getAsyncExtraData: ({ params }: { params: { id: string } }) => new Promise((answer) => (answers[params.id] = answer)),
  });
  document.body.append(app);
  const charts: FormField = { name: 'charts', values: [{ title: 'Old' }] };
  const form = { forceFieldUpdate: vi.fn() };
  const data: { existingDashboard?: { _id: string } | null } = {};
  const choose = (id: string | null): Promise<void> => {
    data.existingDashboard = id ? { _id: id } : null;
    return loadDashboardCharts(data.existingDashboard, data, charts, [{ items: [charts] }], form);
  };
  const slow = choose('a');
  const quick = choose('b');
  // This works without waiting only because the hook sends its request before its first await. The
  // null item and the tab without items must add no chart.
  answers['b']({ tabs: [{ items: [{ definition: { title: 'Sales' } }, null] }, {}] });
  await quick;
  answers['a']({ tabs: [{ items: [{ definition: { title: 'Late' } }] }] });
  await slow;
  expect(charts.values).toEqual([{ title: 'Sales' }]);
  await choose(null);
  expect(charts.values).toEqual([]);
  // Clearing the choice empties the list without a third request.
  expect(Object.keys(answers)).toHaveLength(2);
  app.remove();
});

it.each([
  ['photo', 'multiphotos'],
  ['select', 'selectmulti'],
  ['text', 'text'],
])('lets a %s field take several answers, and one again', (single, multiple) => {
  const data = { type: single as FormFieldType };
  toggleMultipleFieldType(true, data);
  // A text field belongs to no pair, so its type stays the same in both directions.
  expect(data.type).toBe(multiple);
  toggleMultipleFieldType(false, data);
  expect(data.type).toBe(single);
});

it('keeps the answers of a question that gets several right ones, or an order', () => {
  const data: Partial<FormField> = { type: FormFieldType.select, complexSelectValues: [['Yes'], ['No']] };
  toggleMultipleFieldType(true, data);
  expect(data).toEqual({ type: FormFieldType.selectmulti, complexSelectMultiValues: [['Yes'], ['No']] });
  const campaign: Partial<FormField> = { values: ['First', 'Second'] };
  convertChoices(FormFieldType.ranking, campaign);
  // Each choice becomes a row with a single cell.
  expect(campaign.complexRankingValues).toEqual([['First'], ['Second']]);
});

it('writes a store into records that keep no reference to it', () => {
  const data = {};
  setLocationAddress({ title: 'Lyon', clientid: '7' }, data);
  expect(data).toEqual({});
  setLocationAddress({ title: 'Lyon', clientid: '7', address: '1 Quai' }, data);
  expect(data).toEqual({ address: 'Lyon - 1 Quai', locationId: '7' });
});
