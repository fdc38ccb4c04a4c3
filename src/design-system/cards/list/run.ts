/** What can be done within a row does not open the row. */
export const run = (handler?: () => unknown) => (event: Event) => {
  event.stopPropagation();
  handler?.();
};
