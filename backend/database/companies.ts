/** For records that belong to no company, or are looked for in all of them: whoever asks for that has to say so. */
export const EVERY_COMPANY = Symbol('every company');
/** The id of one company. `undefined`, as in a record without a company, finds only others without one. */
export type Company = string | undefined | typeof EVERY_COMPANY;
