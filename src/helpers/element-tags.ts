/**
 * The names of all elements, and the properties of each. The check of types has a table of all elements; where that is
 * missing, as in builds, every name is allowed.
 */
export type ElementTag = 'zux-about' extends keyof HTMLElementTagNameMap ? keyof HTMLElementTagNameMap : string;

/** `Left` are properties that must not be set here. */
export type ElementProperties<Name extends string, Left = never> = Name extends keyof HTMLElementTagNameMap
  ? Partial<Record<Exclude<keyof HTMLElementTagNameMap[Name], Left>, unknown>>
  : Record<string, unknown>;
