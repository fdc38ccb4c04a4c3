/** Marks an entry of a list in which something is missing, as the session has ended while somebody was filling it in. */
export const UNFINISHED = '_isUnfinished';

export const countUnfinished = (entries: unknown): number =>
  Array.isArray(entries) ? entries.filter((entry) => entry?.[UNFINISHED]).length : 0;
