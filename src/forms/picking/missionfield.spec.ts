/*
 * Mounts a mission field and plays both sides of it: the user, by sending `inputChanged` from the
 * inner pickers, and the owner, by answering `fetchCustomData` through `setFields`. One test
 * follows the value from a campaign alone to a campaign with a question, then to null, and at last
 * to a campaign set from outside.
 */
import { html } from 'lit';
import { FormFieldType } from '@helpers/field-types';
import { mount } from '@design-system/testing/mount';
import './zux-form-missionfield';
import type { ZuxFormAutocomplete } from './zux-form-autocomplete';
import type { ZuxFormMissionfieldComponent } from './zux-form-missionfield';

it('a question of a campaign is chosen after the campaign, and leaves with it', async () => {
  const asked: unknown[] = [];
  const field = await mount<ZuxFormMissionfieldComponent>(html`
    <zux-form-missionfield
      .fieldFilter=${({ type }: { type?: string }) => type === FormFieldType.date}
      @fetchCustomData=${({ detail }: CustomEvent) => asked.push(detail.record._id)}
    ></zux-form-missionfield>
  `);
  // Queried anew at each call, because the second picker is drawn only once a campaign is chosen.
  const pickers = () => [...field.renderRoot.querySelectorAll<ZuxFormAutocomplete>('zux-form-autocomplete')];
  const choose = async (index: number, detail: unknown): Promise<void> => {
    pickers()[index].dispatchEvent(new CustomEvent('inputChanged', { detail }));
    await field.updateComplete;
  };
  expect(pickers()).toHaveLength(1);
  await choose(0, { _id: 'audit', title: 'Audit', slides: [] });
  expect(asked).toEqual(['audit']);
  // The list of questions is disabled until they have been loaded, because it would look empty. A campaign without a
  // question is no valid answer.
  expect(pickers()[1].disabled).toBe(true);
  expect(await field._validator?.(field.value)).toBe(false);
  const due = { name: 'due', type: FormFieldType.date, title: 'Due on' };
  // Only `due` passes the `fieldFilter` for dates, so `note` must not be offered.
  field.setFields([due, { name: 'note', type: FormFieldType.text }]);
  await field.updateComplete;
  expect(pickers()[1].values).toMatchObject([{ name: 'due' }]);
  await choose(1, { name: 'due' });
  // The `slides` of the campaign are not stored.
  expect(field.value).toEqual({ selectedDescription: { _id: 'audit', title: 'Audit', type: undefined }, fields: due });
  expect(await field._validator?.(field.value)).toBe(true);
  await choose(0, null);
  expect(field.value).toBeNull();
  // Another field has chosen the campaign, so the question is still missing.
  const verdicts: unknown[] = [];
  // Listens before the value is set, so that the verdict on it cannot be missed.
  field.addEventListener('validityChanged', ({ detail }: Event & { detail?: unknown }) => verdicts.push(detail));
  field.value = { selectedDescription: { _id: 'visit' } };
  await vi.waitFor(() => expect(verdicts).toEqual([false]));
});
