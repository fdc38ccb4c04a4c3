/** Mail servers take no longer address. The limit also keeps the pattern below from working for long. */
const LONGEST = 320;

export const isMailAddress = (text: unknown): text is string =>
  typeof text === 'string' && text.length <= LONGEST && /^[^\s@<>]+@[^\s@<>.]+(\.[^\s@<>.]+)+$/.test(text);
