/** Web addresses within texts. */

/** Ends before a quote or bracket, also before one that is escaped for markup, and before East Asian punctuation. */
const ADDRESS = /https?:\/\/(?:(?!&(?:quot|lt|gt|nbsp|#39);)[^\s<>"\u3000-\u303f\uff00-\uffef])+/gi;

/** The text with every web address replaced by what `replace` makes of it, also within tags. */
export function replaceAddresses(text: string, replace: (address: string) => string): string {
  return text.replace(ADDRESS, (found) => {
    const address = withoutSentenceEnd(found);
    return replace(address) + found.slice(address.length);
  });
}

/** Punctuation after an address belongs to the sentence; a closing bracket too, unless it was opened in the address. */
function withoutSentenceEnd(found: string): string {
  let unopened = found.split(')').length - found.split('(').length;
  let end = found.length;
  while (/[.,;:!?'*\]]/.test(found[end - 1]) || (found[end - 1] === ')' && unopened-- > 0)) end--;
  return found.slice(0, end);
}

/** The web addresses of a text in their order; `separator` parts addresses that stand without a blank between them. */
export function extractLinks(text: string | null | undefined, separator = ' '): { links: string[] } {
  const links: string[] = [];
  const keep = (address: string): string => {
    links.push(address);
    return address;
  };
  for (const piece of (text ?? '').replaceAll('&nbsp;', ' ').split(separator)) replaceAddresses(piece, keep);
  return { links };
}

/** A text whose addresses ask for the secure form; servers on this machine or in its network have none. */
export const secureAddresses = (text: string): string =>
  text.replace(/\bhttp:\/\/(?!([\w-]+\.)*localhost\b|127\.|10\.|192\.168\.)/gi, 'https://');
