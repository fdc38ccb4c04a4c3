/**
 * Answers to a mission may say who should learn what: when the mission is finished, or a step of a process, these people get the
 * courses.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';
import { writersSince } from '../../database/setters';
import { answersOf } from '../missions/mission-answers';
import { fieldsOf, formOf } from '../missions/mission-form';
import { readTest } from '../../rights/rights';
import { enrol } from './enrolment';

/** The ids of the records in an answer, which holds records or ids. */
const idsOfAnswer = (list: unknown): string[] =>
  (Array.isArray(list) ? list : []).flatMap((entry) => {
    const id: unknown = typeof entry === 'string' ? entry : (entry as EntityBase | null)?._id;
    return typeof id === 'string' ? id : [];
  });

/**
 * Gives people the courses that answers name: once, even when a mission is sent again or corrected. One that cannot be given stops no
 * others.
 */
export async function enrolByAnswers(backend: Backend, mission: EntityBase): Promise<void> {
  const { database, accounts, app } = backend;
  const fields = fieldsOf(formOf(database, mission)).filter(({ type }) => type === 'planassign');
  const answers = fields.length ? answersOf(database, mission) : undefined;
  if (!answers) return;
  const people = database.collection('user');
  for (const { name } of fields) {
    // The rights are those of whoever has given the answer: others complete the later steps, and may read more courses.
    const [giver = ''] = writersSince(database.collection('missiondatas'), answers, [name]);
    const caller = accounts.callerOfUser(giver, mission._tenantRef);
    if (!caller) continue;
    const mayRead = readTest(database, caller, 'plans');
    const { plans, users } = ((answers[name] as { value?: object } | undefined)?.value ?? {}) as Record<string, unknown>;
    const learners = idsOfAnswer(users).filter((id) => people.get(id)?._tenantRef === caller.tenantId);
    for (const id of idsOfAnswer(plans)) {
      const plan = database.collection('plans').get(id);
      if (!learners.length || !plan || plan['type'] || !mayRead(plan)) continue;
      await enrol(backend, [plan], learners, caller.userId).catch((error: unknown) => app.log.error(error));
    }
  }
}
