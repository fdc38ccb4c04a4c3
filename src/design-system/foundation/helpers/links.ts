/** Finds and changes web addresses within texts. */

/** An address ends before a quote or bracket, also an escaped one, and before East Asian punctuation. */
const ADDRESS = /https?:\/\/(?:(?!&(?:quot|lt|gt|nbsp|#39);)[^\s<>"\u3000-\u303f\uff00-\uffef])+/gi;

/** Replaces every web address in a text by the result of `replace`, also within tags. */
export function replaceAddresses(text: string, replace: (address: string) => string): string {
  return text.replace(ADDRESS, (found) => {
    const address = withoutSentenceEnd(found);
    return replace(address) + found.slice(address.length);
  });
}

/** Punctuation after an address belongs to the sentence. So does a closing bracket, unless it was opened within the address. */
function withoutSentenceEnd(found: string): string {
  let unopened = found.split(')').length - found.split('(').length;
  let end = found.length;
  while (/[.,;:!?'*\]]/.test(found[end - 1]) || (found[end - 1] === ')' && unopened-- > 0)) end--;
  return found.slice(0, end);
}

/**
 * The web addresses of a text in their order. Where addresses stand together without a space, `separator` is the character
 * between them.
 */
export function extractLinks(text: string | null | undefined, separator = ' '): { links: string[] } {
  const links: string[] = [];
  const keep = (address: string): string => {
    links.push(address);
    return address;
  };
  for (const piece of (text ?? '').replaceAll('&nbsp;', ' ').split(separator)) replaceAddresses(piece, keep);
  return { links };
}

/** Changes the addresses in a text to HTTPS, except those of servers on this machine or in its network, which have none. */
export const secureAddresses = (text: string): string =>
  text.replace(/\bhttp:\/\/(?!([\w-]+\.)*localhost\b|127\.|10\.|192\.168\.)/gi, 'https://');
