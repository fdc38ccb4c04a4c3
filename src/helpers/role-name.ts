import { translateKey } from './texts';

/** The text key "FIELD" means a field of a form, so the role has another one. */
export const roleName = (role: string): string => translateKey(role === 'FIELD' ? 'FIELDSTAFF' : role);
