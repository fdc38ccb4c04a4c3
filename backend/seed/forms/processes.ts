/** Processes: forms that somebody sends as a request, and that then pass from one person to the next. */
import type { WorkflowStep } from '@models/form-definition/definition';
import type { SeedContext } from '../../backend';
import type { CampaignPlan } from './campaign-plan';
import { choice, type FieldPlan, number, photos, rating, text, when } from './form-fields';

const PLANS = ['Plant swap', 'Repair café', 'Late opening', 'Reading for children', 'Tasting', 'A stall at the market'];

/** The answer becomes the beginning of the request's title. */
const plan: FieldPlan = {
  name: 'missiontitle',
  title: 'What do you plan?',
  type: 'text',
  required: true,
  given: ({ dice }) => dice.pick(PLANS),
};
/**
 * The fixed name lets conditions and `requestsOf` refer to this answer. `given` says yes for every
 * seeded event, in line with the yes that the moves are played with.
 */
export const verdict = { ...choice('Is it a good idea?', 'Yes', 'Not yet', 'No'), name: 'event_verdict', given: () => 'Yes' };
/**
 * Opens the pages that make sense only for an accepted idea. The `endif` step takes the other two
 * answers, so a new choice has to be added to one side or the other.
 */
const isWanted = when(verdict, 'Yes');

const date = (title: string): FieldPlan => ({ title, type: 'date', required: true });
const DAY_OFF = 'day off';

/** The pages that one sees in a step: the page at `own` is filled in there, and those before it can be read. */
const pagesOf = (pages: string[], own: number): WorkflowStep['pagesPermission'] =>
  pages.map((name, at) => ({ name, ...(at === own ? { editable: true } : at < own ? { readonly: true } : { hidden: true }) }));

export function processesOf({ id, tenant }: SeedContext): CampaignPlan[] {
  // Returns a step builder with a counter of its own for each process. The ids follow the order of
  // the calls, so a step inserted in the middle changes the ids of all later ones. `rest` comes
  // last and can replace the defaults, as `type: 'start'` and longer lists of actions do.
  const stepsOf = (process: string, pages: string[]) => {
    let number = 0;
    return (title: string, own: number, rest: Partial<WorkflowStep>): WorkflowStep => ({
      _id: id('step', process, number++),
      title,
      type: 'simple',
      globalPermission: 'readonly',
      pagesPermission: pagesOf(pages, own),
      actions: [{ type: 'submit' }],
      ...rest,
    });
  };
  const [office, region] = [id('role', 'office'), id('role', 'region')];

  // The order of the pages matters, since steps refer to them by position: with `own` at 1, Idea
  // can be read, Decision is filled in and the rest is hidden. The names are used as well, as keys
  // of `conditions` further down.
  const eventPages = {
    Idea: [plan, date('On which day?'), text('Who would come?')],
    Decision: [verdict, text('What should be different?')],
    People: [number('How many colleagues help?', 1, 4), text('Who are they?')],
    Posters: [choice('Which posters do you get?', 'Two large ones', 'Ten small ones'), number('In how many days?', 2, 9)],
    Afterwards: [photos('Photos of the day', 'Two or three.', 'display'), rating('How did it go?')],
  };
  const ofEvent = stepsOf('event', Object.keys(eventPages));
  // Arguments are evaluated before the call, so the two substeps take the numbers 2 and 3, the
  // parallel step around them 4 and the last step 5. The `endif` step is written by hand with the
  // id part `end` and leaves the counter alone. It stands right after the decision, so that a
  // refused idea does not reach region and head office.
  const eventSteps = [
    ofEvent('The store has an idea', 0, { type: 'start' }),
    ofEvent('A manager decides', 1, {
      assignedToManager: true,
      actions: [{ type: 'submit', text: 'Decide' }, { type: 'sendback' }, { type: 'reassign' }, { type: 'reject' }],
    }),
    {
      _id: id('step', 'event', 'end'),
      title: 'It does not take place',
      type: 'endif' as const,
      conditions: [when(verdict, 'Not yet', 'No')],
    },
    ofEvent('Region and head office prepare it', 1, {
      type: 'parallel',
      steps: [
        [ofEvent('The region finds people', 2, { type: 'substep', assignedToGroups: [region] })],
        [ofEvent('Head office sends posters', 3, { type: 'substep', assignedToGroups: [office] })],
      ],
    }),
    ofEvent('The store tells how it was', 4, { assignedToCreator: true }),
  ];

  const daysPages = {
    Wish: [date('From'), date('Until'), text('Is there anything that we should know?')],
    Answer: [choice('Is that possible?', 'Yes', 'No'), text('Why?')],
    Plan: [{ title: 'It is in the plan', type: 'toggle' }],
  };
  const ofDays = stepsOf(DAY_OFF, Object.keys(daysPages));
  // A shorter path without branches: the manager may send the wish back but has no reject action,
  // and a no is simply an answer on the page.
  const daysSteps = [
    ofDays('Somebody asks', 0, { type: 'start' }),
    ofDays('A manager answers', 1, { assignedToManager: true, actions: [{ type: 'submit' }, { type: 'sendback' }] }),
    ofDays('Head office plans', 2, { assignedToGroups: [office] }),
  ];
  // The casts keep the literal type and the pair of days, which would otherwise widen to `string`
  // and `number[]`. Progress can stay at 0, because `requestsOf` gets the state of a request from
  // its moves.
  const common = { type: 'process' as const, days: [-260, 365] as [number, number], progress: 0 };
  const processes = [
    {
      ...common,
      title: 'Event in the store',
      text: 'You have an idea for a special day? Here it becomes one.',
      icon: 'calendar',
      colour: '#fc459e',
      pages: eventPages,
      conditions: { People: isWanted, Posters: isWanted, Afterwards: isWanted },
      form: { hasWorkflow: true, workflow: { steps: eventSteps } },
    },
    {
      ...common,
      title: 'Days off',
      text: 'Ask for some days off, and see where your wish is.',
      icon: 'alarm',
      colour: '#276ef1',
      pages: daysPages,
      form: { hasWorkflow: true, workflow: { steps: daysSteps }, skipLocation: true },
    },
  ];
  // Only the menus of the other edition lead to processes.
  return tenant.edition === 'tolvarin' ? processes.slice(0, 1) : processes;
}
