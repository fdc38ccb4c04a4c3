/**
 * Reports faults in what an author has made, such as a formula that can't be read. They appear once, in the browser's
 * console, where authors and supporters look.
 */
const said = new Set<string>();

export function sayOnce(message: string): void {
  if (said.has(message)) return;
  said.add(message);
  // eslint-disable-next-line no-console -- forms are evaluated with every key press, so nobody could read it elsewhere
  console.error(message);
}
