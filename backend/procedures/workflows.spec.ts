import type { EntityBase } from '@contract/wire';
import type { WorkflowStep } from '@models/form-definition/definition';
import { moveWorkflow, startWorkflow, type WorkflowActor, type WorkflowMove } from '@models/form-definition/workflow-moves';
import type { WorkflowMission } from '@models/form-definition/workflow-place';
import { newId } from '../database/ids';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';
import { EVERY_COMPANY } from '../database/companies';

type Worker = 'seller' | 'manager' | 'office';
const step = (_id: Worker, rest = {}) => ({ _id, assignedToUsers: [{ _id }], ...rest });
const parallel = { _id: 'both', type: 'parallel' as const, steps: [[step('manager')], [step('office')]] };
const steps = [step('seller', { type: 'start' }), parallel, step('seller', { _id: 'end' })];
const actor = (userId: Worker): WorkflowActor => ({ userId, groups: [], user: { _id: userId } });

describe('A mission with a workflow', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    const slides = [{ items: ['manager', 'office', 'seller'].map((name) => ({ name, type: 'photo' })) }];
    const form = { _id: 'form', _tenantRef: 'garden', _acl: acl(['all']), workflow: { steps }, slides };
    const open = { type: 'service', creatorRef: 'seller', _acl: acl(['north-1', 'north', 'all'], 'seller') };
    const mission = { _id: 'one', _tenantRef: 'garden', descriptionRef: 'form', hasWorkflow: true, _lmt: new Date(), ...open };
    const missions = [startWorkflow(mission as WorkflowMission, steps, {}, actor('seller')) as EntityBase];
    await backend.fill({ missiondescriptions: [form], missions });
  });
  afterEach(() => backend.stop());

  const stored = () => backend.database.collection('missions').get('one')!;
  const move = async (who: Worker, submissionId: string, from = stored(), more: Partial<WorkflowMove> = {}, sentAgo = 0) => {
    const mission = moveWorkflow(from as WorkflowMission, steps, {}, { type: 'submit', partId: who, ...more }, actor(who));
    const params = { mission, missiondata: { [who]: { value: who } }, basedOn: from._lmt, submissionId, sentAgo };
    const { body } = await backend.call(who as PersonName, 'POST', '/api/businesslogic/missionWorkflowSaveWithData', { params });
    return body.error?.name ?? body.data.mission.workflowState?.stepId;
  };

  it('loses nobody’s part when two branches are sent at once, or an answer gets lost', async () => {
    // Booking the mission takes no branch away from the others.
    await backend.call('manager', 'POST', '/api/businesslogic/missionsBook', { params: { ids: ['one'] } });
    const before = stored();
    const results = await Promise.all([move('manager', 'a', before), move('office', 'b', before)]);
    expect(results.sort()).toEqual(['WORKFLOWCHANGED', 'both']);
    const [late, id]: [Worker, string] = stored()['submissionIds']!.toString() === 'a' ? ['office', 'b'] : ['manager', 'a'];
    expect([await move(late, id), await move(late, id, before)]).toEqual(['end', 'end']);
    expect(backend.database.collection('missiondatas').find({ missionRef: 'one' }, EVERY_COMPANY)).toMatchObject([
      { manager: { value: 'manager' }, office: { value: 'office' } },
    ]);
  });

  it('was done when its people did it, though they had no network, and no step before those that lead to it', async () => {
    const hours = 3_600_000;
    const begun = stored()['workflowHistory'] as object[];
    await backend.fill({
      missions: [{ ...stored(), workflowHistory: begun.map((entry) => ({ ...entry, date: new Date(Date.now() - 9 * hours) })) }],
    });
    await move('office', 'a', stored(), {}, 3 * hours);
    await move('manager', 'b', stored(), {}, 5 * hours);
    // A clock that was set makes a device say nonsense.
    await move('seller', 'c', stored(), { partId: undefined }, 99 * hours);
    const { workflowHistory, finishedDate } = stored() as WorkflowMission;
    const parts = workflowHistory?.flatMap(({ history }) => history?.flat() ?? []) ?? [];
    const dates = [...parts, ...(workflowHistory ?? [])].map(({ date }) => date);
    const [answers] = backend.database.collection('missiondatas').find({ missionRef: 'one' }, EVERY_COMPANY);
    const ago = [...dates, finishedDate, answers?.['date']].map((date) => Math.round((Date.now() - Number(date)) / hours));
    expect(ago).toEqual([5, 3, 9, 3, 3, 3, 3, 3]);
    const takenBy = () =>
      backend.database
        .collection('photos')
        .find({ missionRef: 'one' }, EVERY_COMPANY)
        .map(({ name, userRef }) => [name, userRef])
        .sort();
    const own = ['manager', 'office', 'seller'].map((who) => [who, who]);
    expect(takenBy()).toEqual(own);
    // Whoever draws on a picture has not taken it.
    const change = (name: string, params: object) => backend.call('admin', 'POST', `/api/businesslogic/${name}`, { params });
    expect((await change('annotatePhoto', { missionRef: 'one', name: 'manager', drawings: 'arrow' })).status).toBe(200);
    expect((await change('missionCorrect', { id: 'one', missiondata: {} })).status).toBe(200);
    expect(takenBy()).toEqual(own);
  });

  it('goes through all its steps when the campaign is archived meanwhile, and stays where it is when that is deleted', async () => {
    const { database } = backend;
    await database.move(['form'], 'missiondescriptions', 'missiondescription_archive', {});
    expect([await move('manager', 'a'), await move('office', 'b')]).toEqual(['both', 'end']);
    await database.collection('missiondescription_archive').delete(['form']);
    expect(await move('seller', 'c', stored(), { partId: undefined })).toBe('MISSIONFORMGONE');
    expect(stored()).toMatchObject({ workflowState: { stepId: 'end' } });
  });

  it('waits with its next step until a pause ends that whoever did the last one did not know of', async () => {
    const missions = backend.database.collection('missions');
    const rest = { status: 'archived', pausedStatus: 'open', pausedDate: new Date(2026, 0, 5) };
    await missions.put([{ ...stored(), ...rest }]);
    expect([await move('manager', 'a'), await move('office', 'b')]).toEqual(['both', 'end']);
    expect(stored()).toMatchObject(rest);
  });

  it('is moved only by those whose turn it is, and changed only in what a move changes', async () => {
    expect(await move('seller', 'a')).toBe('AuthorizationRequired');
    const { _lmt, ...mission } = stored();
    const params = { mission: { ...mission, descriptionRef: 'other', creatorRef: 'office' }, missiondata: {}, basedOn: _lmt };
    await backend.call('office', 'POST', '/api/businesslogic/missionWorkflowSaveWithData', { params });
    expect(stored()).toMatchObject({ descriptionRef: 'form', creatorRef: 'seller' });
  });

  it('keeps what a branch has done when another one saves a draft of before', async () => {
    const { workflowState } = stored();
    expect(await move('manager', 'a')).toBe('both');
    const params = { id: 'one', missiondata: { office: { value: 'so far' } }, workflowState };
    await backend.call('office', 'POST', '/api/businesslogic/missionSaveRawData', { params });
    expect(await move('office', 'b')).toBe('end');
  });

  it('comes back to whoever did a step last, over five steps with a handover and two returns, and all find it so', async () => {
    const people = ['seller', 'manager', 'office', 'seller', 'manager'];
    const way = people.map((user, at) => ({ _id: `s${at}`, type: at ? 'simple' : 'start', assignedToUsers: [{ _id: user }] }));
    await backend.fill({
      missiondescriptions: [{ ...backend.database.collection('missiondescriptions').get('form')!, workflow: { steps: way } }],
    });
    const begun = startWorkflow(stored() as WorkflowMission, way as WorkflowStep[], {}, actor('seller'));
    await backend.fill({ missions: [begun as EntityBase] });
    const go = async (who: PersonName, type: string, to?: string): Promise<string> => {
      const given = { type, assignedUser: to ? { _id: to } : null } as WorkflowMove;
      const mission = moveWorkflow(stored() as WorkflowMission, way as WorkflowStep[], {}, given, actor(who as Worker));
      const params = { mission, missiondata: { [who]: { value: type } }, basedOn: stored()._lmt, submissionId: newId() };
      const { body } = await backend.call(who, 'POST', '/api/businesslogic/missionWorkflowSaveWithData', { params });
      const { status, ownerRef, workflowState } = body.data?.mission ?? {};
      return body.error?.name ?? [workflowState?.stepId ?? status, ownerRef].filter(Boolean).join(' ');
    };
    expect([
      await go('manager', 'submit'),
      await go('office', 'reassign', 'admin'),
      await go('admin', 'submit'),
      await go('seller', 'sendback'),
      await go('admin', 'submit'),
      await go('seller', 'submit'),
      await go('manager', 'sendback'),
      await go('seller', 'submit'),
      await go('manager', 'submit'),
    ]).toEqual(['s2', 's2 admin', 's3', 's2 admin', 's3', 's4', 's3 seller', 's4', 'finished manager']);
    for (const who of ['seller', 'manager', 'office', 'admin'] as const) {
      const { body } = await backend.call(who, 'GET', '/api/missions/one');
      expect(body.workflowHistory).toHaveLength(10);
    }
  });

  it('is told to those of the next group who have the role of the step, and to nobody else', async () => {
    const people = backend.database.collection('user');
    const roles = { seller: 'SELLER', manager: 'MANAGER', office: 'OFFICE', admin: 'OFFICE' };
    await backend.fill({ user: Object.entries(roles).map(([id, role]) => ({ ...people.get(id)!, role })) });
    const way = [steps[0]!, { _id: 'end', assignedToGroups: ['all'], roles: ['MANAGER'] }] as WorkflowStep[];
    const form = backend.database.collection('missiondescriptions').get('form')!;
    await backend.fill({ missiondescriptions: [{ ...form, type: 'service', hasWorkflow: true, workflow: { steps: way } }] });
    const mission = { _id: newId(), type: 'service', descriptionRef: 'form', hasWorkflow: true };
    await backend.call('seller', 'POST', '/api/businesslogic/missionSaveServiceData', { params: { mission, missiondata: {} } });
    expect(backend.mails).toMatchObject([{ kind: 'push', to: ['manager@example.org'] }]);
  });

  it('waits for the administrators when whoever it waits for leaves, who learn of it', async () => {
    await move('office', 'a');
    await backend.call('admin', 'POST', '/api/businesslogic/archive', { params: { userId: 'manager' } });
    await vi.waitFor(() =>
      expect(backend.mails.at(-1)).toMatchObject({ kind: 'push', to: ['admin@example.org', 'office@example.org'] }),
    );
    expect(await move('office', 'b', stored(), { partId: 'manager' })).toBe('end');
    // The last step was for the seller alone, who has left: administrators get it.
    await backend.call('admin', 'POST', '/api/businesslogic/archive', { params: { userId: 'seller' } });
    await vi.waitFor(() => expect(stored()).toMatchObject({ workflowState: { userRefs: ['admin', 'office'], stepId: 'end' } }));
  });

  it('waits for the administrators when the only one whom a step names has another role, or has left its group', async () => {
    const { database } = backend;
    const people = database.collection('user');
    await people.put([{ ...people.get('seller')!, role: 'SELLER' }]);
    const only = { _id: 'end', assignedToGroups: ['north'], roles: ['MANAGER'] };
    const workflow = { steps: [steps[0]!, only] as WorkflowStep[] };
    await backend.call('office', 'PATCH', '/api/missiondescriptions/form', { workflow });
    const asked = startWorkflow(
      { ...stored(), workflowState: undefined } as WorkflowMission,
      workflow.steps,
      {},
      actor('seller'),
    );
    for (const change of [
      () => people.put([{ ...people.get('manager')!, role: 'SELLER' }]),
      () => database.collection('groups').put([{ ...database.collection('groups').get('north')!, users: { list: [] } }]),
    ]) {
      await people.put([{ ...people.get('manager')!, role: 'MANAGER' }]);
      await database.collection('missions').put([asked as EntityBase]);
      expect(stored()['workflowState']).not.toHaveProperty('isInherited');
      await change();
      await vi.waitFor(() =>
        expect(stored()).toMatchObject({ workflowState: { userRefs: ['admin', 'office'], isInherited: true } }),
      );
    }
    // Those who run the company may change, too.
    await people.put([{ ...people.get('stranger')!, _id: 'next', _tenantRef: 'garden', roles: ['clientadmin'] }]);
    await people.delete(['admin', 'office', 'seller']);
    await vi.waitFor(() => expect(stored()).toMatchObject({ workflowState: { userRefs: ['next'] } }));
  });

  it('waits for whoever looks after the store when the manager of the one who asked leaves', async () => {
    const own = [steps[0]!, { _id: 'end', assignedToManager: true }] as WorkflowStep[];
    await backend.call('office', 'PATCH', '/api/missiondescriptions/form', { workflow: { steps: own } });
    const people = backend.database.collection('user');
    await people.put([{ ...people.get('seller')!, locationRef: 'kiosk' }]);
    await backend.fill({ geofilters: [{ _id: 'area', _tenantRef: 'garden', userRef: 'office', locationsRef: ['kiosk'] }] });
    const asker = { ...actor('seller'), managerGroups: ['manager'] };
    const asked = startWorkflow({ ...stored(), workflowState: undefined } as WorkflowMission, own, {}, asker);
    await backend.fill({ missions: [asked as EntityBase] });
    await backend.call('admin', 'POST', '/api/businesslogic/archive', { params: { userId: 'manager' } });
    await vi.waitFor(() => expect(stored()).toMatchObject({ workflowState: { userRefs: ['office'], stepId: 'end' } }));
  });

  it('waits for the colleagues in the store when it is sent back to somebody who has left, and not for everybody who may ask', async () => {
    const own = [{ _id: 'ask', type: 'start', assignedToGroups: ['all'] }, step('manager')] as WorkflowStep[];
    await backend.call('office', 'PATCH', '/api/missiondescriptions/form', { workflow: { steps: own } });
    const asked = startWorkflow({ ...stored(), workflowState: undefined } as WorkflowMission, own, {}, actor('seller'));
    const { database } = backend;
    const people = database.collection('user');
    await people.put([{ ...people.get('office')!, locationRef: 'kiosk' }]);
    await backend.fill({ missions: [{ ...asked, _id: 'one', locationRef: 'kiosk', _acl: acl(['manager'], 'seller') }] });
    await backend.call('admin', 'POST', '/api/businesslogic/archive', { params: { userId: 'seller' } });
    const mission = moveWorkflow(stored() as WorkflowMission, own, {}, { type: 'sendback' }, actor('manager'));
    const params = { mission, missiondata: {}, basedOn: stored()._lmt, submissionId: 'a' };
    await backend.call('manager', 'POST', '/api/businesslogic/missionWorkflowSaveWithData', { params });
    await vi.waitFor(() => expect(stored()).toMatchObject({ workflowState: { stepId: 'ask' } }));
    await vi.waitFor(() => expect(backend.mails.at(-1)).toMatchObject({ kind: 'push', to: ['office@example.org'] }));
  });

  it('waits for the administrators at a step that names nobody, until somebody is named who gets what stands there', async () => {
    const name = async (...people: Worker[]): Promise<WorkflowStep[]> => {
      const workflow = { steps: [steps[0]!, { _id: 'end', assignedToUsers: people.map((_id) => ({ _id })) }] };
      await backend.call('office', 'PATCH', '/api/missiondescriptions/form', { workflow });
      return workflow.steps as WorkflowStep[];
    };
    const asked = startWorkflow(stored() as WorkflowMission, await name(), {}, actor('seller'));
    await backend.fill({ missions: [{ ...asked, _acl: acl([], 'seller') } as EntityBase] });
    await backend.call('seller', 'PATCH', '/api/missions/one', { title: 'Lamp' });
    await vi.waitFor(() => expect(stored()).toMatchObject({ workflowState: { userRefs: ['admin', 'office'] } }));
    const read = () => backend.call('manager', 'GET', '/api/missions/one');
    expect((await read()).status).toBe(404);
    await name('manager');
    await vi.waitFor(() => expect(backend.mails.at(-1)).toMatchObject({ kind: 'push', to: ['manager@example.org'] }));
    expect((await read()).status).toBe(200);
  });
});
