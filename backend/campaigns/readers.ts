/** A campaign's form is read by the groups that it is for, and by all who have a part in its steps. */
import type { Acl, EntityBase } from '@contract/wire';
import type { FormDefinition } from '@models/form-definition/definition';
import { workflowGroups } from '@models/form-definition/workflow';
import type { EntityInput } from '../backend';

const namedIn = (campaign: Partial<EntityBase> | undefined): string[] => workflowGroups((campaign ?? {}) as FormDefinition);

/** Those that it was opened to otherwise stay. */
export function openToAudience(record: EntityInput, before: EntityBase | undefined): void {
  const acl = record._acl as Acl | undefined;
  if (!acl || !('group' in record || 'workflow' in record)) return;
  const [gone, named] = [new Set(namedIn(before)), namedIn({ ...before, ...record } as EntityBase)];
  const { r, w } = acl.groups;
  record._acl = { ...acl, groups: { r: [...new Set([...r.filter((id) => !gone.has(id)), ...named])], w } };
}
