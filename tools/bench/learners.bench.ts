/** Many people get a course, and a page of them shows how far each is. */
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import type { Compare } from './compare';

const PEOPLE = 1000;

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden' };
  const ids = Array.from({ length: PEOPLE }, (_, at) => `person-${at}`);
  const plan = (_id: string) => ({ _id, ...own, title: _id, isActive: true, group: ['all'], _acl: acl(['all'], 'office') });
  const rounds = 4;
  await backend.fill({
    user: ids.map((_id) => ({ _id, username: _id, ...own, _acl: acl(['all']) })),
    plans: Array.from({ length: rounds + 1 }, (_, at) => plan(`plan-${at}`)),
    missiondescriptions: Array.from({ length: 10 }, (_, at) => ({ _id: `lesson-${at}`, ...own, type: 'lesson', order: at, plansRef: ['plan-0'] })), // prettier-ignore
  });
  const ask = async (path: string, body?: object): Promise<unknown[]> => {
    const answer = await backend.call('office', body ? 'POST' : 'GET', `/api/${path}`, body);
    if (answer.status !== 200) throw new Error(`${path}: ${JSON.stringify(answer.body)}`);
    return answer.body as unknown[];
  };
  let round = 0;
  const record = { ...own, text: 'As long as a course', assignmentDate: new Date(), group: ['all'] };
  await compare(
    '1,000 people get a course, against writing as many records',
    () => ask('businesslogic/courseCreate', { params: { planIds: [`plan-${round++}`], userIds: ids } }),
    () => ask('contacts', ids.map((userRef) => ({ ...record, userRef }))), // prettier-ignore
    { atMost: 2, rounds },
  );

  const query = (filter: object) => `?filter=${encodeURIComponent(JSON.stringify(filter))}`;
  const subQuery = { collectionName: 'courses', where: { planRef: 'plan-0' }, field: '_id', values: 'ownerRef' };
  const list = () => ask(`user${query({ limit: 20, subQuery })}`) as Promise<{ _id: string }[]>;
  const withProgress = async (): Promise<void> => {
    const people = await list();
    if (people.length !== 20) throw new Error('The page is not full');
    const where = { planRef: 'plan-0', ownerRef: { inq: people.map(({ _id }) => _id) } };
    const courses = await ask(`courses${query({ where, fields: ['_id', 'ownerRef', 'missiondescriptionsRef'] })}`);
    if (courses.length !== 20) throw new Error('Some have no course');
  };
  await compare('The first page of the people of a course with how far they are, against the plain list', withProgress, list, {
    atMost: 1.5,
    rounds: 40,
  });
  await backend.stop();
}
