/**
 * The `css` for the styles of elements. Unlike Lit's, it gives every token that is read its light value as fallback.
 * It also makes texts that are cut with an ellipsis keep their beginning, even a Latin name on a page that runs from right
 * to left, and writes for Safari what that knows by another name or does badly.
 */
import { CSSResult, unsafeCSS } from 'lit';
import { lightTokens } from './tokens';

/** Each text keeps its own direction, but is aligned like the text around it. Browsers have different names for the latter. */
const OWN_WAY = 'unicode-bidi:plaintext;text-align:match-parent;text-align:-webkit-match-parent;';

/**
 * Not for Safari: in a shadow root, it leaves the siblings of an element blank when that is added, moved or removed, if they have
 * `content-visibility: auto`. Only Safari supports `hanging-punctuation`, which recognises it.
 */
const UNLESS_SAFARI = '@supports not (hanging-punctuation: first) { $& }';

export function css(strings: TemplateStringsArray, ...values: (CSSResult | number)[]): CSSResult {
  const text = strings.reduce((all, part, index) => all + part + (values[index] ?? ''), '');
  return unsafeCSS(
    text
      .replace(/var\(--([\w-]+)\)/g, (whole, name: string) =>
        name in lightTokens ? `var(--${name},${lightTokens[name]})` : whole,
      )
      .replace(/text-overflow: ellipsis;/g, `$&${OWN_WAY}`)
      .replace(/(?<!-)(user-select: \w+;)/g, '$1-webkit-$1')
      .replace(/content-visibility: auto;/g, UNLESS_SAFARI),
  );
}
