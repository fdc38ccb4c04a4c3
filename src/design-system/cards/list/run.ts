/** The click handler for something within a row: the click does not open the row as well. */
export const run = (handler?: () => unknown) => (event: Event) => {
  event.stopPropagation();
  handler?.();
};
