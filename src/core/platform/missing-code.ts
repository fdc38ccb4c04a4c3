/** Each browser says it in its own words. */
const WORDS = /dynamically imported module|importing a module script failed/i;

/** A part of the client did not load. */
export const isCodeMissing = (error: unknown): boolean => error instanceof TypeError && WORDS.test(error.message);

/** Where there is no network it is no fault that something does not load. */
export function reportUnlessOffline(error: unknown): undefined {
  if (navigator.onLine) reportError(error);
}
