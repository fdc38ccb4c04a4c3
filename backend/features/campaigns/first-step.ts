/**
 * Whom the first step of a campaign names although the stores are not theirs, such as an agency. They get the missions, too, also those that
 * nobody has begun when somebody else is named later.
 */
import type { EntityBase } from '@contract/wire';
import type { Workflow } from '@models/form-definition/definition';
import { workflowGroups } from '@models/form-definition/workflow';
import type { Backend } from '../../backend';
import { areEqual } from '../../query/values';
import { changeEach } from '../../records/change-each';
import { workOff } from '../../records/noted-work';
import { withReaders } from '../../rights/readers';

const CHANGES = 'changesOfFirstSteps';

interface StepChange extends EntityBase {
  formRef: string;
  userRef?: string;
  former: string[];
  named: string[];
}

/** The groups and people whom the first step names. */
export function namedFirst({ hasWorkflow, workflow }: EntityBase): string[] {
  const [first] = (hasWorkflow === true && (workflow as Partial<Workflow> | undefined)?.steps) || [];
  return first ? workflowGroups({ workflow: { steps: [first] } }) : [];
}

/** People who are named by themselves, and groups of which nobody reads any of the stores. */
export function guestsAmong({ accounts, database }: Backend, named: readonly string[], stores: readonly EntityBase[]): string[] {
  if (!named.length) return [];
  const tenantId = stores[0]?._tenantRef ?? '';
  const readers = new Set(accounts.usersOfGroups(tenantId, [...new Set(stores.flatMap(({ _acl }) => _acl?.groups.r ?? []))]));
  const isOfStores = (group: string) => accounts.usersOfGroups(tenantId, [group]).some((person) => readers.has(person));
  return named.filter((id) => database.collection('user').get(id) || !isOfStores(id));
}

export function followFirstSteps(backend: Backend): void {
  backend.database.noteChanges('missiondescriptions', CHANGES, ({ before, after, by }) => {
    const [former, named] = [before, after].map((form) => (form ? namedFirst(form) : []));
    if (!before || !after || areEqual(former, named)) return undefined;
    return { _tenantRef: after._tenantRef, formRef: after._id, userRef: by.userId, former, named };
  });
  workOff(backend, CHANGES, 'copies', (change: StepChange) => openToNamed(backend, change));
}

async function openToNamed(backend: Backend, { _tenantRef, formRef, userRef, former, named }: StepChange): Promise<void> {
  const missions = backend.database.collection('missions');
  // What was published for one person, or belongs to whoever has begun it, stays his.
  const where = {
    descriptionRef: formRef,
    status: { neq: 'finished' },
    originalMissionId: null,
    workflowState: null,
    ownerRef: null,
  };
  const places = new Set((await missions.read(where, _tenantRef)).map(({ locationRef }) => String(locationRef)));
  const stores = [...places].flatMap((id) => backend.database.collection('locations').get(id) ?? []);
  if (!stores.length) return;
  const [left, joined] = [former, named].map((names) => guestsAmong(backend, names, stores));
  const by = { userId: userRef, operation: 'readers' };
  await changeEach(missions, missions.parts(where, _tenantRef), by, (mission) => withReaders(mission, left!, joined!));
}
