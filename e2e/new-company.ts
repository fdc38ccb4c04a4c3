/** Creates a company as the operator does: with a list of permissions, a role, and the first administrator. */
import type { RunningBackend } from './backend';
import { expect } from './journey';
import { onThisMachine } from './offline';

export const PASSWORD = 'journey on foot';
export const ADA = 'ada@acorn.example';

/**
 * Answers a function that creates further records as this administrator. `known` is the id of a company that was created by
 * hand before.
 */
export async function makeCompany(
  backend: RunningBackend,
  known?: string,
): Promise<(path: string, record: object) => Promise<string>> {
  const call = async (token: string, path: string, body: object) => {
    const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
    });
    expect(answer.ok, `${path}: ${answer.status}`).toBe(true);
    return (await answer.json()) as { _id: string; data: { token: string } };
  };
  const operator = await backend.signIn('operator@zuvexa.example');
  const tenantId = known ?? (await call(operator, 'tenants', { name: 'acorn', title: 'Acorn Foods' }))._id;
  const { data } = await call(operator, 'businesslogic/impersonateTenantAdmin', { params: { tenantId } });
  const make = async (path: string, record: object) => (await call(data.token, path, record))._id;
  const list = await make('aclPermissionList', { title: 'All', aclPermissionsRef: ['admin', 'team', 'academy'] });
  const roleId = await make('aclRole', { title: 'Administrator', roleType: 'ADMIN', aclPermissionListsRef: [list] });
  const person = { username: ADA, email: ADA, firstName: 'Ada', lastName: 'Oak', password: PASSWORD };
  const users = [{ _id: await make('user', person) }];
  await call(data.token, 'businesslogic/assignRole', { params: { roleId, users } });
  return make;
}
