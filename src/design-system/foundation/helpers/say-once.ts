/** Faults in what an author made, such as a formula that cannot be read: said where authors and supporters look, and once. */
const said = new Set<string>();

export function sayOnce(message: string): void {
  if (said.has(message)) return;
  said.add(message);
  // eslint-disable-next-line no-console -- forms are evaluated with every key press, so nobody could read it elsewhere
  console.error(message);
}
