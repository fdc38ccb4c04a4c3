/** `css` for the elements' styles: like Lit's, and every token that is read gets its light value as fallback. */
import { CSSResult, unsafeCSS } from 'lit';
import { lightTokens } from './tokens';

export function css(strings: TemplateStringsArray, ...values: (CSSResult | number)[]): CSSResult {
  const text = strings.reduce((all, part, index) => all + part + (values[index] ?? ''), '');
  return unsafeCSS(
    text.replace(/var\(--([\w-]+)\)/g, (whole, name: string) =>
      name in lightTokens ? `var(--${name},${lightTokens[name]})` : whole,
    ),
  );
}
