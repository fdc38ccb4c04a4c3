import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '../form-field';
import '../index';
import { copyLocationGeoloc } from './location-form';
import { restrictAutoAssignmentGroups } from './plan-form';
import { onTileLayoutChange } from './tile-form';

it('takes the position of a chosen place, not of a typed address', () => {
  const data: { address?: string; _geoloc?: [number, number] } = {};
  copyLocationGeoloc('12 High Street', data, {});
  expect(data).toEqual({});
  const place = { address: '12 High Street', _geoloc: [2, 48] as [number, number] };
  const field = {};
  copyLocationGeoloc({ ...place, name: 'Shop' }, data, field);
  expect(data).toEqual(place);
  expect(field).toEqual({ _geoloc: place._geoloc });
});

it.each([
  ['some groups', ['a', 'c'], ['a'], ['a', 'c']],
  ['no groups', [], [], [null]],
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
  expect(item.filters?.[0]?.[1]?.value).toEqual(offered);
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
