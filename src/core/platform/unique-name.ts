/** A name that nothing else has. `randomUUID` exists on pages with HTTPS only. */
export const uniqueName = (): string => crypto.getRandomValues(new Uint32Array(4)).join('-');
