/**
 * What elements are called and take. The check of types reads the table of all elements; where it is not read, as in builds,
 * any name will do.
 */
export type ElementTag = 'zux-about' extends keyof HTMLElementTagNameMap ? keyof HTMLElementTagNameMap : string;

/** `Left` are members that nobody sets here. */
export type ElementProperties<Name extends string, Left = never> = Name extends keyof HTMLElementTagNameMap
  ? Partial<Record<Exclude<keyof HTMLElementTagNameMap[Name], Left>, unknown>>
  : Record<string, unknown>;
