/** Elements that have no end. */
const VOID_TAGS = ['br', 'hr', 'img', 'input', 'wbr', 'source', 'track', 'col', 'embed'];
const PIECES = /<[^<>]*>|&#?\w+;|[^<&]+|[<&]/g;

interface TruncateOptions {
  /** Counts words instead of characters. */
  byWords?: boolean;
  ellipsis?: string;
}

/**
 * Cuts markup after a number of visible characters or words and closes the tags that are open there. An entity and
 * whatever looks like one character count as one.
 */
export function truncateHtml(markup: string, count: number, { byWords = false, ellipsis = '...' }: TruncateOptions = {}): string {
  if (typeof markup !== 'string') return markup;
  const pieces = splitVisible(markup);
  const lastVisible = pieces.findLastIndex((piece) => !isTagPiece(piece));
  const openTags: string[] = [];
  let kept = '';
  let left = count;
  for (const [index, piece] of pieces.entries()) {
    if (left <= 0 && index <= lastVisible) return kept + closeTags(openTags, ellipsis);
    kept += piece;
    if (isTagPiece(piece)) followTag(piece, openTags);
    else if (!byWords || endsWord(piece, pieces[index + 1])) left--;
  }
  return kept + closeTags(openTags, '');
}

function splitVisible(markup: string): string[] {
  const characters = new Intl.Segmenter();
  return (markup.match(PIECES) ?? []).flatMap((piece) =>
    piece.length === 1 || isTagPiece(piece) || /^&.+;$/.test(piece)
      ? [piece]
      : Array.from(characters.segment(piece), ({ segment }) => segment),
  );
}

const isTagPiece = (piece: string): boolean => piece.length > 1 && piece.startsWith('<');
const endsWord = (piece: string, next = ' '): boolean => !/\s/.test(piece) && (/^\s/.test(next) || isTagPiece(next));

function followTag(tag: string, openTags: string[]): void {
  const [, slash, name = ''] = /^<(\/?)\s*([^\s/>]*)/.exec(tag) ?? [];
  if (slash) openTags.pop();
  else if (!VOID_TAGS.includes(name.toLowerCase()) && !tag.endsWith('/>') && !name.startsWith('!')) openTags.push(name);
}

/** The ellipsis stands inside the outermost element, after all others have been closed. */
function closeTags(openTags: string[], ellipsis: string): string {
  const closing = openTags.map((name) => `</${name}>`).reverse();
  return closing.slice(0, -1).join('') + ellipsis + (closing.at(-1) ?? '');
}
