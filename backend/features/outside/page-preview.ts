/** What a web page says of itself: its title and its picture. */
import type { Readable } from 'node:stream';

export interface PagePreview {
  url: string;
  title: string;
  image?: string;
}

/** The title and the picture of a page are named at its beginning: more is not read. */
const ENOUGH = 512 * 1024;
/** Longer tags hold no title. */
const LONGEST_TAG = 4_000;

/**
 * The last chunk is kept whole, so the text can run a little past the limit. Leaving the loop
 * early also closes the stream. Decoding waits for the joined bytes, since a letter may be split
 * between two chunks.
 */
export async function readBeginning(content: Readable): Promise<string> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of content as AsyncIterable<Buffer>) {
    chunks.push(chunk);
    length += chunk.length;
    if (length >= ENOUGH) break;
  }
  return Buffer.concat(chunks).toString('utf8');
}

export function previewOf(page: string, url: string): PagePreview {
  const tags = new Map<string, string>();
  for (const [tag] of page.matchAll(/<meta\b[^<>]*>/gi)) {
    if (tag.length > LONGEST_TAG) continue;
    const name = attributeOf(tag, 'property') ?? attributeOf(tag, 'name');
    const content = attributeOf(tag, 'content');
    // The first tag of a name wins; later ones and those without content are passed over.
    if (name && content && !tags.has(name.toLowerCase())) tags.set(name.toLowerCase(), content);
  }
  const named = /<title\b[^<>]*>([^<]*)/i.exec(page)?.[1];
  const title = tags.get('og:title') ?? tags.get('twitter:title') ?? (named && decode(named));
  const image = tags.get('og:image') ?? tags.get('twitter:image');
  const picture = image && URL.canParse(image, url) ? new URL(image, url) : undefined;
  // Addresses such as "data:" or "javascript:" can be parsed too, but are not given out as
  // pictures.
  const isWeb = picture && ['http:', 'https:'].includes(picture.protocol);
  // A title of blanks alone counts as none.
  return { url, title: title?.trim() || url, ...(isWeb && { image: picture.href }) };
}

function attributeOf(tag: string, name: string): string | undefined {
  // The closing quote must be the same as the opening one, so 'A "new" shelf' keeps its inner
  // quotes. The blank before the name keeps "data-name" from passing for "name".
  const [, , quoted, bare] = new RegExp(`\\s${name}\\s*=\\s*(?:(["'])(.*?)\\1|([^\\s>"']+))`, 'is').exec(tag) ?? [];
  const value = quoted ?? bare;
  return value === undefined ? undefined : decode(value);
}

const SIGNS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' };

const decode = (text: string): string =>
  text.replace(/&(?:#x([\da-f]{1,6})|#(\d{1,7})|(\w+));/gi, (found, hex?: string, decimal?: string, name = '') => {
    const code = hex ? parseInt(hex, 16) : Number(decimal);
    // "&#x26;" is 38 and becomes "&". Beyond 0x10ffff fromCodePoint would throw, so such a sign
    // stays as it was written.
    if (hex || decimal) return code <= 0x10ffff ? String.fromCodePoint(code) : found;
    return SIGNS[String(name).toLowerCase()] ?? found;
  });
