/*
 * Mounts the required field and plays the part of its two inner pickers by dispatching their
 * change events, then reads what the whole field reports. One list alone must fail the check and
 * both together must pass. The recorded answers show that extra properties are dropped while bare
 * ids stay as they are.
 */
import { html } from 'lit';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-form-plan-assign';
import type { PlanAssignment, ZuxFormPlanAssignComponent } from './zux-form-plan-assign';

describe('Who should learn what', () => {
  afterEach(unmountAll);

  it('keeps the names with the ids, and where it is needed, neither without the other', async () => {
    const field = await mount<ZuxFormPlanAssignComponent>(html`
      <zux-form-plan-assign required></zux-form-plan-assign>
    `);
    const answers: (PlanAssignment | null)[] = [];
    field.addEventListener('inputChanged', (event) => answers.push((event as CustomEvent<PlanAssignment | null>).detail));
    // Waits for the field to settle before checking, so the result belongs to the new choice.
    const choose = async (name: string, detail: unknown[]): Promise<boolean> => {
      field.shadowRoot!.querySelector(`[name=${name}]`)!.dispatchEvent(new CustomEvent('inputChanged', { detail }));
      await settled(field);
      return field.check();
    };
    expect(await choose('plans', [{ _id: 'p', title: 'Fire', sections: [] }])).toBe(false);
    expect(await choose('users', [{ _id: 'u', firstName: 'Ann', telephone: '12' }, 'b'])).toBe(true);
    expect(answers.at(-1)).toEqual({ plans: [{ _id: 'p', title: 'Fire' }], users: [{ _id: 'u', firstName: 'Ann' }, 'b'] });
    // Emptying one list keeps an answer object; with the second one empty too, the answer becomes
    // null.
    await choose('plans', []);
    await choose('users', []);
    expect(answers.at(-1)).toBe(null);
  });
});
