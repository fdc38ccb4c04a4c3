/** For what belongs to no company, or is looked for in all of them: whoever asks so says it. */
export const EVERY_COMPANY = Symbol('every company');
/** The id of one; of a record without any, nothing but others without. */
export type Company = string | undefined | typeof EVERY_COMPANY;
