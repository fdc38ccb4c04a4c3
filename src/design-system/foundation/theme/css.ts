/**
 * `css` for the elements' styles: like Lit's, and every token that is read gets its light value as fallback. What is cut
 * with an ellipsis keeps its beginning, also a name in Latin letters on a page that runs from right to left.
 */
import { CSSResult, unsafeCSS } from 'lit';
import { lightTokens } from './tokens';

/** Each text runs its own way, and stands where the others stand. Browsers differ in the name of the latter. */
const OWN_WAY = 'unicode-bidi:plaintext;text-align:match-parent;text-align:-webkit-match-parent;';

export function css(strings: TemplateStringsArray, ...values: (CSSResult | number)[]): CSSResult {
  const text = strings.reduce((all, part, index) => all + part + (values[index] ?? ''), '');
  return unsafeCSS(
    text
      .replace(/var\(--([\w-]+)\)/g, (whole, name: string) =>
        name in lightTokens ? `var(--${name},${lightTokens[name]})` : whole,
      )
      .replace(/text-overflow: ellipsis;/g, `$&${OWN_WAY}`),
  );
}
