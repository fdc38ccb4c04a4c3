/** The longest that a mail server takes. A pattern over more would take its time. */
const LONGEST = 320;

export const isMailAddress = (text: unknown): text is string =>
  typeof text === 'string' && text.length <= LONGEST && /^[^\s@<>]+@[^\s@<>.]+(\.[^\s@<>.]+)+$/.test(text);
