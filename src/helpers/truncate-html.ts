/** Elements that have no end tag. */
const VOID_TAGS = ['br', 'hr', 'img', 'input', 'wbr', 'source', 'track', 'col', 'embed'];
const PIECES = /<[^<>]*>|&#?\w+;|[^<&]+|[<&]/g;
const WORD_END = /\s|<[^<>]*>|$/y;
/** Made with the first text, as a phone takes a while for it. */
let characters: Intl.Segmenter | undefined;

interface TruncateOptions {
  /** Counts words instead of characters. */
  byWords?: boolean;
  ellipsis?: string;
}

/**
 * Cuts markup after a number of visible characters or words, and closes the tags that are open there. An entity counts as
 * one character, and so does everything that looks like one.
 */
export function truncateHtml(markup: string, count: number, { byWords = false, ellipsis = '...' }: TruncateOptions = {}): string {
  if (typeof markup !== 'string') return markup;
  const openTags: string[] = [];
  let kept = '';
  let left = count;
  let cut: string | undefined;
  for (const piece of piecesOf(markup)) {
    // The text counts as cut only when more of it follows.
    if (left <= 0) cut ??= kept + closeTags(openTags, ellipsis);
    if (cut !== undefined && !isTagPiece(piece)) return cut;
    kept += piece;
    if (isTagPiece(piece)) followTag(piece, openTags);
    else if (!byWords || endsWord(piece, markup, kept.length)) left--;
  }
  return kept + closeTags(openTags, '');
}

/** Gives tags, entities and visible characters one by one: most of a long text is never looked at. */
function* piecesOf(markup: string): Iterable<string> {
  for (const [piece] of markup.matchAll(PIECES)) {
    if (piece.length === 1 || isTagPiece(piece) || /^&.+;$/.test(piece)) yield piece;
    else for (const { segment } of (characters ??= new Intl.Segmenter()).segment(piece)) yield segment;
  }
}

const isTagPiece = (piece: string): boolean => piece.length > 1 && piece.startsWith('<');

function endsWord(piece: string, markup: string, end: number): boolean {
  WORD_END.lastIndex = end;
  return /\S/.test(piece) && WORD_END.test(markup);
}

function followTag(tag: string, openTags: string[]): void {
  const [, slash, name = ''] = /^<(\/?)\s*([^\s/>]*)/.exec(tag) ?? [];
  if (slash) openTags.pop();
  else if (!VOID_TAGS.includes(name.toLowerCase()) && !tag.endsWith('/>') && !name.startsWith('!')) openTags.push(name);
}

/** The ellipsis stands inside the outermost element, behind all others; in a list, inside the entry. */
function closeTags(openTags: string[], ellipsis: string): string {
  const closing = openTags.map((name) => `</${name}>`).reverse();
  const outer = /^[ou]l$/i.test(openTags[0] ?? '') ? -2 : -1;
  return closing.slice(0, outer).join('') + ellipsis + closing.slice(outer).join('');
}
