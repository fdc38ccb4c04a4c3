/*
 * Mounts the field with one condition on a select question and plays the part of the row's inner
 * form by dispatching its `dataChanged` events. After each answer it reads `validity` and `value`,
 * which have to move together: an unfinished condition drops out of the value and makes the field
 * invalid.
 */
import { html } from 'lit';
import { FormFieldType } from '@helpers/field-types';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import '../engine/zux-form-dynamic';
import './zux-form-conditions';
import type { ZuxFormConditions } from './zux-form-conditions';

afterEach(unmountAll);

it('A condition that has lost its value makes the field wrong until it has one again, or is deleted', async () => {
  const tidy = { name: 'tidy', title: 'Tidy?', type: FormFieldType.select, values: ['Yes', 'No'] };
  const value = [{ _id: 'c', type: 'field', field: tidy, operator: 'in', values: ['No'] }];
  const field = await mount<ZuxFormConditions>(html`
    <zux-form-conditions .fields=${[tidy]} .value=${value}></zux-form-conditions>
  `);
  // Waits for the row's form to appear, then sends it the given answers as its own event would.
  const answer = async (detail: object) => {
    const row = await vi.waitUntil(() => field.renderRoot.querySelector('zux-form-dynamic'));
    row.dispatchEvent(new CustomEvent('dataChanged', { detail }));
    await settled(field);
  };
  await answer({ field: 'tidy', operator: 'equals', values: ['No'] });
  await vi.waitFor(() => expect([field.validity, field.value]).toEqual([false, []]));
  await answer({ field: 'tidy', operator: 'equals', values: 'Yes' });
  await vi.waitFor(() => expect([field.validity, field.value]).toMatchObject([true, [{ operator: 'equals', values: ['Yes'] }]]));
  // The operator changes but the value doesn't fit it, so the condition is unfinished again and
  // deleting it must clear the error.
  await answer({ field: 'tidy', operator: 'in', values: 'Yes' });
  await vi.waitFor(() => expect(field.validity).toBe(false));
  field.renderRoot.querySelector<HTMLElement>('.condition > button')!.click();
  await vi.waitFor(() => expect(field.validity).toBe(true));
});
