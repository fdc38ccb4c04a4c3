/** What people read of formatted text. */
import { unescapeMarkup } from './escape-markup';

/** Only these names make a tag: in "R&D's <new> FAQ", "<new>" is a word. Names with "-" or ":" are those of elements of other programs. */
const TAG_NAMES =
  'abbr|address|area|article|aside|audio|a|base|bdi|bdo|big|blockquote|body|br|button|b|canvas|caption|center|cite|code|colgroup|col|dd|del|' +
  'details|dfn|dialog|div|dl|dt|embed|em|fieldset|figcaption|figure|font|footer|form|frame|h[1-6r]|header|head|html|iframe|img|input|ins|i|' +
  'kbd|label|legend|link|li|main|mark|math|meta|nav|noscript|object|ol|option|path|picture|pre|p|q|samp|script|section|select|small|source|' +
  'span|strike|strong|style|sub|summary|sup|svg|s|table|tbody|td|template|textarea|tfoot|thead|th|title|tr|tt|ul|u|var|video|wbr|xml|' +
  '[a-z]\\w*[-:][\\w:-]*';
const TAG = new RegExp(`<(/?(?:${TAG_NAMES}))(?=[\\s/>])[^<>]*(?:>|$)`, 'gi');
const NO_TAG = new RegExp(`<(?=/?[a-z])(?!/?(?:${TAG_NAMES})[\\s/>])`, 'gi');
const LINE = /^\/?(p|div|li|[duo]l|d[dt]|t[dhr]|table|blockquote|pre|h\d)$/i;

/** Whether a text is formatted. */
export const hasMarkup = (text: unknown): boolean => typeof text === 'string' && text.search(TAG) >= 0;

/** Markup in which words between "<" and ">" are shown as well. */
export const keepWords = (markup: string): string => markup.replace(NO_TAG, '&lt;');

/** What is read of markup, with its line breaks. Keys in it must have been replaced before. */
export function words(markup: string | null | undefined): string {
  if (!markup || !/[<&]/.test(markup)) return markup ?? '';
  let text = '';
  let [isNewLine, isLineOver] = [false, true];
  // Every second piece is the name of a tag.
  const pieces = markup.split(TAG);
  pieces.forEach((piece, index) => {
    const isTag = index % 2 === 1;
    if (isTag && LINE.test(piece)) isNewLine = true;
    if (isTag ? !/^br$/i.test(piece) : (isNewLine && !piece.trim()) || /^(script|style)$/i.test(pieces[index - 1] ?? '')) return;
    if (isNewLine && !isLineOver) text += '\n';
    isNewLine = false;
    text += isTag ? '\n' : piece;
    // Looking at the end of the text itself takes ever longer.
    if (isTag || piece) isLineOver = isTag || piece.endsWith('\n');
  });
  return unescapeMarkup(text);
}
