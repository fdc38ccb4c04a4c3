/** The words of different browsers for code that did not load. */
const WORDS = /dynamically imported module|importing a module script failed/i;

/** Whether an error says that a part of the client's code did not load. */
export const isCodeMissing = (error: unknown): boolean => error instanceof TypeError && WORDS.test(error.message);

/** Without a network it is no fault that code does not load. */
export function reportUnlessOffline(error: unknown): undefined {
  if (navigator.onLine) reportError(error);
}
