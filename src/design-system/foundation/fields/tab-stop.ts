import { nothing } from 'lit';

/**
 * Keys go through a form as it is read: a place of its own would send a field ahead of everything else on the page. Only a
 * negative one counts, which leaves the field out.
 */
export const tabStop = (place: number | undefined, usual: 0 | typeof nothing = nothing) =>
  place !== undefined && place < 0 ? -1 : usual;
