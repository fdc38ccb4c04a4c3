/** Finds the names of roles and groups. Records contain only their ids. */
import { readSession } from '@helpers/host-bridge';
import { compactList } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';

interface Role {
  _id?: string;
  roleType?: string | null;
  title?: string | null;
}
interface Lists {
  allRoles?: Role[];
  allGroups?: Role[];
}
type Ids = string | readonly string[] | null | undefined;

/** The roles or groups with these ids, in the order of the ids. */
const named = (list: readonly Role[], ids: Ids): Role[] =>
  compactList(compactList([ids].flat() as string[]).map((id) => list.find(({ _id }) => _id === id)));

const titleOfRole = ({ roleType, title }: Role): string =>
  [...new Set(compactList([translateKey(roleType ?? ''), title]))].join(' - ');

/** Takes a role, or its id. */
export function roleTitle(role: Role | string | null | undefined): string {
  const id = typeof role === 'string' ? role : role?._id;
  const known = readSession<Lists>()?.allRoles?.find(({ _id }) => _id !== undefined && _id === id);
  return titleOfRole(known ?? (typeof role === 'object' ? role : null) ?? {});
}

/** While the session has no list of roles, the ids themselves come back. */
export function roleTitles(ids: Ids): string[] {
  const roles = readSession<Lists>()?.allRoles;
  return roles ? named(roles, ids).map(titleOfRole) : compactList([ids].flat() as string[]);
}

export function groupTitles(ids: Ids): string[] {
  const groups = readSession<Lists>()?.allGroups;
  if (!groups) return compactList([ids].flat() as string[]);
  return named(groups, ids).map(({ _id = '', title }) => translateStoredText(title || _id));
}

/** Teams are the groups that do not belong to a role. */
export const teamGroupsByIds = (ids: Ids): Role[] =>
  named(readSession<Lists>()?.allGroups ?? [], ids).filter(({ roleType }) => !roleType);
