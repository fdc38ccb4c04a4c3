import { translateKey } from './texts';

/** "FIELD" alone is the word for a field of a form. */
export const roleName = (role: string): string => translateKey(role === 'FIELD' ? 'FIELDSTAFF' : role);
