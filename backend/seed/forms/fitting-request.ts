/** A process: a store asks, its region decides, head office orders, and the store confirms. */
import type { WorkflowStep } from '@models/form-definition/definition';
import type { SeedContext } from '../../backend';
import { organisationOf } from '../organisation';
import type { CampaignPlan } from './campaign-plan';
import { choice, photos, rating, text, when, type FieldPlan } from './form-fields';

/**
 * Replaces the name with a fixed one, since the workflow below refers to questions by name, and
 * makes the question required.
 */
const named = (name: string, field: FieldPlan) => ({ ...field, name: `fitting_${name}`, required: true });
const what = named('what', choice('What do you need?', 'A shelf', 'A table', 'A sign', 'Light'));
const why = named('why', text('What for?', 'Who sees it, and where does it stand?'));
const receiver = named('receiver', { title: 'Who will be there when it arrives?', type: 'user' });
const costs = named('costs', { title: 'What may it cost?', type: 'number', min: 0, max: 5000, likely: [120, 900] });
/**
 * These choices are repeated word for word in the conditions of the Decision page and of the last
 * two steps; reword them together.
 */
const verdict = named('verdict', choice('Is it worth it?', 'Yes', 'Yes, but smaller', 'No'));
const ordered = named('ordered', { title: 'When will it arrive?', type: 'date' });
const arrived = named('arrived', choice('Did everything arrive?', 'Yes', 'Something is missing', 'No'));

/**
 * Gives each page exactly one state, with editable first. For "Decision" with "Request" as
 * readable, Decision is editable, Request is readonly, and Order and Arrival are hidden. The four
 * names must match the keys of the pages below.
 */
const only = (editable: string, readonly: string[]) =>
  ['Request', 'Decision', 'Order', 'Arrival'].map((page) => ({
    name: page,
    ...(page === editable ? { editable: true } : readonly.includes(page) ? { readonly: true } : { hidden: true }),
  }));

export const fittingRequest = (context: SeedContext): CampaignPlan => ({
  title: 'New fittings for the store',
  text: 'A new shelf, a table, more light: ask here, and see who is on it.',
  icon: 'tools',
  colour: '#d99a3d',
  days: [-30, 60],
  progress: 0.3,
  stores: 8,
  pages: {
    Request: [what, why, photos('Where would it stand?', 'The place as it is now.', 'shelf'), receiver],
    Decision: [verdict, { ...text('What do you suggest instead?'), condition: [when(verdict, 'Yes, but smaller', 'No')] }],
    Order: [costs, ordered],
    Arrival: [arrived, rating('How do you like it?')],
  },
  form: { hasWorkflow: true, workflow: { steps: stepsOf(context) } },
});

/**
 * Each step is built from shared defaults that its own settings override, as the first does with
 * the type "start". The number goes into the id, so renumbering a step changes its id.
 */
function stepsOf(context: SeedContext): WorkflowStep[] {
  const { companyGroupId, officeGroupId, signIns } = organisationOf(context);
  const step = (number: number, title: string, rest: Partial<WorkflowStep>): WorkflowStep => ({
    _id: context.id('step', 'fittings', number),
    title,
    type: 'simple',
    globalPermission: 'readonly',
    ...rest,
  });
  // The steps follow the pages: each one edits its own page and can read the earlier ones. Head
  // office may also correct what was asked for, though the rest of the Request page stays
  // readonly. The last two steps carry a condition that the verdict "No" doesn't meet. The last
  // step is assigned through the answer to the receiver question, which is why that one has to be
  // filled in with the request.
  return [
    step(0, 'The store asks', {
      type: 'start',
      assignedToGroups: [companyGroupId],
      pagesPermission: only('Request', []),
      actions: [{ type: 'submit', text: 'Send the request' }],
    }),
    step(1, 'The region decides', {
      // Chosen by role, since the people of a region's stores belong to the region, too.
      assignedToGroups: [context.id('role', 'region')],
      pagesPermission: only('Decision', ['Request']),
      actions: [{ type: 'submit', text: 'Decide' }, { type: 'sendback' }],
    }),
    step(2, 'Head office orders', {
      assignedToGroups: [officeGroupId],
      assignedToUsers: [{ _id: signIns.office._id, firstName: signIns.office.firstName, lastName: signIns.office.lastName }],
      conditions: [when(verdict, 'Yes', 'Yes, but smaller')],
      pagesPermission: only('Order', ['Request', 'Decision']),
      fieldsPermission: [{ name: what.name, editable: true }],
      editableFields: [what.name],
      readonlyFields: [],
      hiddenFields: [],
      actions: [{ type: 'submit' }, { type: 'sendback' }, { type: 'reassign' }, { type: 'reject' }],
    }),
    step(3, 'The store confirms', {
      assignedToField: receiver.name,
      conditions: [when(verdict, 'Yes', 'Yes, but smaller')],
      pagesPermission: only('Arrival', ['Request', 'Decision', 'Order']),
      actions: [{ type: 'submit', text: 'Everything is there' }],
    }),
  ];
}
