/** Finds and changes web addresses within texts. */

/**
 * An address ends before a quote or bracket, also an escaped one, and before East Asian punctuation. People leave out its
 * beginning where it goes on with "www.".
 */
const ADDRESS =
  /(?:https?:\/\/|(?<!@)\bwww\.(?=[^\s.<>"]+\.))(?:(?!&(?:quot|lt|gt|nbsp|#39);)[^\s<>"\u3000-\u303f\uff00-\uffef])+/gi;

/**
 * Replaces every web address in a text by the result of `replace`, also within tags. `whole` is the address by which it is
 * opened.
 */
export function replaceAddresses(text: string, replace: (address: string, whole: string) => string): string {
  return text.replace(ADDRESS, (found) => {
    const address = withoutSentenceEnd(found);
    return replace(address, address.replace(/^www/i, 'https://$&')) + found.slice(address.length);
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
  const keep = (address: string, whole: string): string => {
    links.push(whole);
    return address;
  };
  for (const piece of (text ?? '').replaceAll('&nbsp;', ' ').split(separator)) replaceAddresses(piece, keep);
  return { links };
}

/** Hosts within a private network, which have no certificate: bare names, and addresses that no other network knows. */
const PRIVATE = /^([^.]+|.+\.localhost(:\d+)?|(10|127|192\.168|172\.(1[6-9]|2\d|3[01]))\.[\d.:]+)$/i;

/** Changes the addresses in a text to HTTPS, except those in a private network. The page's own host keeps the page's protocol. */
export const secureAddresses = (text: string): string =>
  replaceAddresses(text, (address) => {
    const [, host = ''] = /^http:\/\/([^/?#]+)/i.exec(address) ?? [];
    const isSecure = host === location.host ? location.protocol === 'https:' : !PRIVATE.test(host);
    return isSecure ? address.replace(/^http:/i, 'https:') : address;
  });
