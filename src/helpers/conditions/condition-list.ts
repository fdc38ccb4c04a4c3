/** Whether the conditions of a field, a page or a workflow step hold for given answers and the user's session. */
import { runtime } from '@core/platform/runtime';
import { readAuthentication } from '../host-bridge';
import { getAtPath, isDeepEqual } from '../objects';
import { evaluateExpression, readVariable } from './expression';
import { meetsFieldCondition, type AnswerCondition } from './field-condition';

type Data = object | null | undefined;

export interface ConditionRecord extends AnswerCondition {
  /** What the condition is about. Types that are not known below are skipped. */
  type?: string;
  tags?: readonly string[] | null;
  group?: readonly string[] | null;
  key?: string;
  conditions?: readonly ConditionRecord[] | null;
}

/** An expression, one condition, or a list of conditions that must all hold. */
export type Conditions = string | ConditionRecord | readonly (string | ConditionRecord | null | undefined)[];

/** The part of the session that conditions read. */
export interface ConditionSession {
  selectedLocation?: { tags?: readonly string[] | null } | null;
  groups?: readonly string[] | null;
  roles?: readonly string[] | null;
  userPermission?: unknown;
  selectedMissionDescription?: object | null;
  tenant?: { name?: string } | null;
}

interface Rights {
  isAdmin(): boolean;
  isZuvexaTenantAdmin?(): boolean;
}

/**
 * Whether an expression holds, or with `raw` its own result. Names in it read `context`, which is the data or a flattened
 * copy of it; its functions read `data`. An expression that is no text or can't be evaluated holds.
 */
export function evaluateConditionExpression(expression: unknown, data: Data, context?: Data, raw?: false): boolean;
export function evaluateConditionExpression(expression: unknown, data: Data, context: Data, raw: boolean): unknown;
export function evaluateConditionExpression(expression: unknown, data: Data, context: Data = {}, raw = false): unknown {
  if (typeof expression !== 'string') return true;
  const scope = {
    read: (path: string) => getAtPath(data, path),
    variable: (path: string) => readVariable(context ?? {}, path),
  };
  const result = evaluateExpression(expression, scope, true);
  return raw ? result : Boolean(result);
}

export function evaluateConditionList(
  conditions: Conditions | null | undefined,
  data: Data,
  context: Data,
  suffix = '',
  session: ConditionSession | null = {},
): boolean {
  const list = (Array.isArray(conditions) ? conditions : [conditions]) as (string | ConditionRecord | null | undefined)[];
  return list.reduce<boolean>((holds, condition) => {
    if (!condition) return holds;
    if (typeof condition === 'string') return evaluateConditionExpression(condition, data, context) && holds;
    if (condition.type === 'field') return meetsFieldCondition(condition, data, suffix) && holds;
    return judgeSession(condition, session ?? {}, holds);
  }, true);
}

const shareAny = (own: readonly string[] | null | undefined, wanted: readonly string[] | null | undefined): boolean =>
  (own ?? []).some((entry) => wanted?.includes(entry));

const hasAttribute = (record: object, { key = '', value, operator }: ConditionRecord): boolean =>
  isDeepEqual(getAtPath(record, key), value) !== (operator === 'notequals');

/** `holds` is the result of the conditions before. The last three types ignore it, and stored forms rely on that. */
function judgeSession(condition: ConditionRecord, session: ConditionSession, holds: boolean): boolean {
  const { type, operator, value } = condition;
  const { selectedLocation, selectedMissionDescription: description, tenant } = session;
  const isWanted = operator === 'in';
  switch (type) {
    case 'tags':
      if (!selectedLocation) return holds;
      return holds && shareAny(selectedLocation.tags, condition.tags) === (isWanted || !operator);
    case 'groups':
    case 'roles':
      return holds && shareAny(session[type], condition.group) === isWanted;
    case 'userPermissionAttribute':
      return holds && !!session.userPermission && isDeepEqual(session.userPermission, value) !== (operator === 'notequals');
    case 'missionDescriptionAttribute':
      return holds && (!description || hasAttribute(description, condition));
    case 'missionDescriptionAttributes':
      if (!description || !condition.conditions) return holds;
      return holds && condition.conditions.some((alternative) => hasAttribute(description, alternative));
    case 'authentication': {
      const rights = value === 'zuvexatenantadmin' ? readAuthentication<Rights>() : undefined;
      if (!rights?.isZuvexaTenantAdmin) return holds;
      return rights.isAdmin() && rights.isZuvexaTenantAdmin() !== (operator === 'not');
    }
    case 'tenant':
      return tenant ? isTenant(tenant.name ?? '', value, operator) : holds;
    case 'platform':
      return operator === 'eq' ? value === runtime.layout : holds;
    default:
      return holds;
  }
}

function isTenant(name: string, value: unknown, operator: string | undefined): boolean {
  if (operator === 'not') return name !== value;
  if (operator !== 'in') return name === value;
  return Array.isArray(value) || typeof value === 'string' ? value.includes(name) : false;
}
