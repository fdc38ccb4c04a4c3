/*
 * Runs the edit functions on small workflows and compares the steps that are left. One form is
 * built, changed and cut down in a single test, so each expectation depends on the calls before
 * it. The other test changes one step's field permissions twice.
 */
import type { FormDefinition, Workflow } from './definition';
import { addBranch, addSubstep, permitField, removeStep, storeStep } from './workflow-edits';

it('draws a parallel step, and takes what jumps to a step away with it', () => {
  const form: FormDefinition = { _id: 'form' };
  storeStep(form, { _id: 'ask', type: 'start', assignedToGroups: ['stores'] });
  storeStep(form, { _id: 'back', type: 'goto', gotoStepId: 'floor' });
  const parallel = { _id: 'work', type: 'parallel' as const };
  addBranch(parallel, { _id: 'light', color: '#123456' });
  addSubstep(parallel, { _id: 'paint' });
  addBranch(parallel, { _id: 'floor' });
  // Index 0 puts the step behind "ask", so it lands before "back", which was stored earlier.
  storeStep(form, parallel, 0);
  const outline = () =>
    form.workflow?.steps.map(({ _id, steps }) => [_id, steps?.map((branch) => branch.map((step) => step._id).join(' '))]);
  expect(outline()).toEqual([
    ['ask', undefined],
    ['work', ['light paint', 'floor']],
    ['back', undefined],
  ]);
  expect(form).toMatchObject({ group: ['stores'] });
  expect(form.workflow?.steps[1].steps?.[0].map(({ color }) => color)).toEqual(['#123456', '#123456']);

  storeStep(form, { _id: 'paint', type: 'substep', title: 'Two coats', color: '#654321' });
  expect(form.workflow?.steps[1].steps?.[0]).toMatchObject([{ color: '#654321' }, { title: 'Two coats', color: '#654321' }]);
  // This empties the second branch, which goes too, and "back" goes because it jumps to "floor".
  removeStep(form.workflow as Workflow, { _id: 'floor' });
  expect(outline()).toEqual([
    ['ask', undefined],
    ['work', ['light paint']],
  ]);
});

it('lets a field be one thing in a step', () => {
  const step = { _id: 'check', editableFields: ['price', 'name'] };
  // The second call must undo the first: "price" leaves hiddenFields, and its entry in
  // fieldsPermission is replaced.
  permitField(step, 'price', 'HIDDEN');
  permitField(step, 'price', 'READONLY');
  expect(step).toMatchObject({
    fieldsPermission: [{ name: 'price', readonly: true }],
    editableFields: ['name'],
    hiddenFields: [],
    readonlyFields: ['price'],
  });
});
