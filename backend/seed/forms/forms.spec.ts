/*
 * Seeds the demo campaigns once, when the module loads, and checks what comes out of it. The tests
 * share the forms, missions and answers of that single run, so they must read them and not change
 * them. One test compares the question types with the catalogue, two look at finished missions and
 * their scores, and the last drives the workflows step by step with the people who can sign in.
 */
import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import { formState } from '@forms/rules/form-state';
import type { FormDefinition } from '@models/form-definition/definition';
import { moveWorkflow, startWorkflow, type WorkflowActor } from '@models/form-definition/workflow-moves';
import { isWorkflowOpenTo, stepFor, type WorkflowMission } from '@models/form-definition/workflow-place';
import { fieldCatalogue } from '@models/shared/field-catalogue';
import type { SeedContext } from '../../backend';
import { stableId } from '../../database/ids';
import { seed } from '../campaigns';
import { leadersOf, organisationOf, type Person } from '../organisation';

const tenant = { _id: 'a'.repeat(24), name: 'marigold', domain: 'marigold.example', edition: 'tolvarin' } as const;
/**
 * The day, the ids and the random number are fixed here. Ids come from the tenant's id and the
 * words, so context.id('role', job) below gives the same id as the same words give inside the
 * seed.
 */
const context: SeedContext = {
  tenant,
  scale: 1,
  today: new Date('2030-03-12T13:00:00'),
  id: (...words) => stableId(tenant._id, ...words),
  random: () => 0.5,
  demoPassword: 'secret',
};
const { missiondescriptions, missions, missiondatas } = seed(context);
const forms = missiondescriptions as (FormDefinition & { _id: string })[];
const formOf = (title: string) => forms.find((form) => form.title === title)!;

it('One demo form asks everything that a form can ask', () => {
  const asked = new Set(getSlideFields(formOf('All questions').slides).map(({ type }) => type));
  // This field appears only in checks of best-before dates, and in no form.
  const kinds = fieldCatalogue.filter(({ type }) => type !== FormFieldType.productbatch);
  expect(kinds.filter(({ type }) => !asked.has(type)).map(({ type }) => type)).toEqual([]);
});

it('Whoever is done with a demo form has answered all that it requires', () => {
  const finished = new Set(missions!.filter(({ status }) => status === 'finished').map(({ _id }) => _id));
  // A set, because many missions share a form: a question left open in twenty of them is reported
  // once.
  const wrong = new Set<string>();
  for (const answers of missiondatas!.filter(({ missionRef }) => finished.has(missionRef as string))) {
    const form = forms.find(({ _id }) => _id === answers['missiondescriptionRef'])!;
    const { invalid } = formState(form, answers, {}, { suffix: '.value' });
    for (const name of invalid)
      wrong.add(`${form.title}: ${getSlideFields(form.slides).find((field) => field.name === name)?.title}`);
  }
  expect([...wrong]).toEqual([]);
});

it('The audit of a store is scored twice, without what does not apply', () => {
  const audits = missions!.filter(
    ({ descriptionRef, status }) => descriptionRef === formOf('Store audit')._id && status === 'finished',
  );
  // Without a minimum, an empty list would skip the loop and the test would pass unproven.
  expect(audits.length).toBeGreaterThan(20);
  for (const { score, extraScores } of audits) {
    expect(score).toMatchObject({ value: expect.toSatisfy((value: number) => value > 30 && value <= 100), displayTotal: 100 });
    expect(extraScores).toHaveProperty('Safety.value');
  }
});

it('Those whom a demo process names can walk it to its end, and nobody else', () => {
  const { signIns, officeGroupId, companyGroupId, regionGroupId } = organisationOf(context);
  const { seller, store, region, office } = signIns;
  // Somebody without a region falls back to the empty string and so gets the office group instead
  // of a region group.
  const actorOf = ({ _id, job, store: own, region: led = '' }: Person): WorkflowActor => ({
    userId: _id,
    groups: [_id, context.id('role', job), companyGroupId, own?.groupId ?? '', led ? regionGroupId(led) : officeGroupId],
    managerGroups: leadersOf(context, signIns[job]),
    user: { _id },
  });
  const walk = ({ workflow, type }: FormDefinition) => {
    const { steps } = workflow!;
    const answers = { event_verdict: { value: 'Yes' }, fitting_verdict: { value: 'Yes' }, fitting_receiver: { value: seller } };
    const creatorRef = type === 'process' ? seller._id : office._id;
    let mission: WorkflowMission = startWorkflow({ type: 'mission', creatorRef }, steps, answers, actorOf(seller));
    const way: string[] = [];
    // The limit of nine stops a workflow that goes in circles. If nobody can act, an empty entry
    // is added before the loop ends, which shows in the comparison where it got stuck.
    while (mission.status !== 'finished' && way.length < 9) {
      const able = [seller, store, region, office].filter((person) => isWorkflowOpenTo(mission, steps, actorOf(person)));
      way.push(able.map(({ job }) => job).join('+'));
      if (!able[0]) break;
      // Only the first of those who are able submits. At 'region+office' the region moves, and the
      // office alone is still able in the next round.
      const actor = actorOf(able[0]);
      mission = moveWorkflow(mission, steps, answers, { type: 'submit', partId: stepFor(mission, steps, actor)?._id }, actor);
    }
    return way;
  };
  expect(forms.filter(({ hasWorkflow }) => hasWorkflow).map((form) => [form.title, ...walk(form)])).toEqual([
    ['New fittings for the store', 'region', 'office', 'seller'],
    ['Event in the store', 'store', 'region+office', 'office', 'seller'],
  ]);
});
