/** Turns a colour from data or properties, which is a token's name or a colour that people picked, into a value for styles. */
import { CSSResult, unsafeCSS } from 'lit';
import { lightTokens } from './tokens';

/** "danger" becomes `var(--danger,#d44333)`, "#d44333" stays as it is; undefined for a text that can't be a colour. */
export function colorValue(name: string | null | undefined): string | undefined {
  if (!name || !/^#?[\w-]+$/.test(name)) return undefined;
  if (name[0] === '#') return name;
  return name in lightTokens ? `var(--${name},${lightTokens[name]})` : `var(--${name})`;
}

/**
 * White or black, whichever can be read on the colour. Calculated by the browser's style engine, so that it follows the
 * company's colours and the theme. From the brightness `limit` on (of 255), the text is black.
 */
export function readableOn(color: string, limit = 'var(--bright-from,170)'): CSSResult {
  const brightness = '(alpha*(.299*r + .587*g + .114*b) + (1 - alpha)*var(--surface-brightness,255))';
  const channel = `clamp(0, (${limit} - ${brightness})*999, 255)`;
  return unsafeCSS(`rgb(from ${color} ${channel} ${channel} ${channel}/1)`);
}

/**
 * A version of the colour on which words can be read: dark enough for white words, unless the colour is so light that
 * black ones stand on it. To be used together with `wordsOn`.
 */
export const underWords = (color: string): CSSResult =>
  unsafeCSS(`oklch(from ${color} clamp(min(l,.53), (l - .8)*999, l) c h/alpha)`);

export const wordsOn = (ground: string): CSSResult => readableOn(ground, '125');

/** A version of the colour for words on the page, or on a tint of the same colour: dark or light enough to be read. */
export const legible = (color: string): CSSResult =>
  unsafeCSS(`oklch(from ${color} clamp(var(--legible-from,0), l, var(--legible-to,.5)) c h/1)`);
