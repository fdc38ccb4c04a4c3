/*
 * Checks six learning figures against one small company, which is filled in once before the tests.
 * A question goes as a POST to `/api/kpis/getData` through `ask`; when the status is 200, `shown`
 * hands the answer to the map transform from the catalogue and gives back a text or the names in
 * each column. The tests only read, so they can share the backend and run in either order.
 */
import type { EntityBase } from '@contract/wire';
import { getKpiClass } from '@kpis/kpi-catalogue';
import type { KpiDataRow } from '@kpis/kpi-type';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';

const own = { _tenantRef: 'garden' };
const lesson = (_id: string, lessonType: string) => ({ _id, ...own, type: 'lesson', lessonType });
const course = (planRef: string, ownerRef: string, finished: string[], ongoing: string[]) => ({
  _id: `${planRef}-${ownerRef}`,
  ...own,
  planRef,
  ownerRef,
  missiondescriptionsRef: { finished, ongoing },
});
/**
 * `validated` is given apart from the score, so a figure that counts passed results can differ
 * from one that averages values. `status` is finished for both.
 */
const result = (ownerRef: string, descriptionRef: string, value: number, validated: boolean) => ({
  _id: `${descriptionRef}-${ownerRef}`,
  ...own,
  planRef: 'shelves',
  ownerRef,
  descriptionRef,
  status: 'finished',
  validated,
  score: { value, isPercentage: true },
});

describe('figures of learning', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    // With readers other than `all`, somebody can be in the team and still be hidden from the
    // caller, as `board` is.
    const person = (_id: string, readers = ['all']) => ({ _id, ...own, username: _id, roles: ['academy'], _acl: acl(readers) });
    await backend.fill({
      user: [person('ada'), person('ben'), person('eve'), person('board', ['board'])],
      groups: [
        { _id: 'team', ...own, groups: [], users: { list: ['ada', 'ben', 'eve', 'board'] }, _acl: acl(['all']) },
        { _id: 'nobody', ...own, groups: [], _acl: acl(['all']) },
      ],
      plans: ['shelves', 'tills'].map((_id) => ({ _id, ...own, _acl: acl(['all']) })),
      missiondescriptions: [lesson('read', 'document'), lesson('quiz', 'quizz'), lesson('clock', 'timedquizz')],
      // Ada has finished one of two courses, Ben is at the beginning of one, Eve learns something else.
      courses: [
        ...[course('shelves', 'ada', ['read', 'quiz', 'clock'], []), course('tills', 'ada', [], ['pay', 'count'])],
        ...[course('shelves', 'ben', ['read'], ['quiz', 'clock']), course('others', 'eve', ['x'], [])],
        course('shelves', 'board', ['read'], ['quiz', 'clock']),
      ],
      lessons: [
        ...[result('ada', 'read', 100, true), result('ada', 'quiz', 90, true), result('ada', 'clock', 70, true)],
        ...[result('ben', 'quiz', 20, false), result('board', 'quiz', 100, true)],
        // This lesson is no longer in the course.
        result('ben', 'former', 100, true),
      ],
    } as Record<string, EntityBase[]>);
  });
  afterAll(() => backend.stop());

  const ask = (type: string, who: PersonName = 'manager', groups = ['team']) =>
    backend.call(who, 'POST', '/api/kpis/getData', { type, definition: { groups, plans: ['shelves', 'tills'] } });
  /** What the chart shows: a text, or the people in each column. */
  async function shown(type: string, ...rest: [PersonName?, string[]?]): Promise<unknown> {
    const { status, body } = await ask(type, ...rest);
    if (status !== 200) return status;
    const rows = await getKpiClass(type)!.getMapTransform!({})(body, {});
    return Array.isArray(rows) ? rows.map(({ keys }: KpiDataRow) => keys!.join()) : rows['value'];
  }

  // The columns fit 0, then up to 20, 40, 60, 80 and 100 %. Average progress: Ada has finished 3
  // of 5 lessons, 60 %, the fourth column; Ben 1 of 3, the third. Average quiz score: Ada has (90
  // + 70) / 2 = 80, the fifth; her document lesson would lift it to 86.67 and move her on. Passed
  // quizzes are 2 of 3, or 66.67 %.
  it.each<[string, unknown]>([
    ['KPIQUELMUSERSCOURSESPROGRESS', '50 %'],
    ['KPIQUELMAVERAGEQUIZZESSUCCESS', '66.67 %'],
    ['KPIQUELMAVERAGEPROGRESSION_USERSREPARTITION', ['', '', 'ben', 'ada', '', '']],
    ['KPIQUELMAVERAGEQUIZZESSUCCESS_USERSREPARTITION', ['ben', '', '', '', '', 'ada']],
    ['KPIQUELMUSERSCOURSESREPARTITION', ['ben', '', '', 'ada', '', '']],
    ['KPIQUELMAVERAGEQUIZZESREPARTITION', ['', 'ben', '', '', 'ada', '']],
  ])('%s counts those whom the caller sees', async (type, expected) => {
    expect(await shown(type)).toEqual(expected);
  });

  it('are empty for a team without learners, for another company, and about results that are nobody else’s', async () => {
    const progress = 'KPIQUELMAVERAGEPROGRESSION_USERSREPARTITION';
    const empty = Array.from({ length: 6 }, () => '');
    expect([await shown(progress, 'manager', ['nobody']), await shown(progress, 'stranger')]).toEqual([empty, empty]);
    expect(await shown('KPIQUELMAVERAGEQUIZZESREPARTITION', 'seller')).toEqual(empty);
    // Nobody to count gives a zero, not the outcome of a division by zero.
    expect(await shown('KPIQUELMUSERSCOURSESPROGRESS', 'manager', ['nobody'])).toBe('0 %');
    // Plain JavaScript objects inherit the name `constructor`, so a lookup by type could find
    // something there. It has to be refused all the same.
    expect((await ask('constructor')).status).toBe(400);
  });
});
