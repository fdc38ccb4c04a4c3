import { nothing } from 'lit';

/**
 * The `tabindex` of a field. Positive values of a form are ignored, as they would put the field before everything else on
 * the page; a negative one makes the Tab key pass the field by.
 */
export const tabStop = (place: number | undefined, usual: 0 | typeof nothing = nothing) =>
  place !== undefined && place < 0 ? -1 : usual;
