/** From a colour as data and properties give it, by the name of its token or as people picked it, to what a style can take. */
import { CSSResult, unsafeCSS } from 'lit';
import { lightTokens } from './tokens';

/** `var(--danger,#d44333)` for "danger", "#d44333" as it is; nothing for what can be neither. */
export function colorValue(name: string | null | undefined): string | undefined {
  if (!name || !/^#?[\w-]+$/.test(name)) return undefined;
  if (name[0] === '#') return name;
  return name in lightTokens ? `var(--${name},${lightTokens[name]})` : `var(--${name})`;
}

/**
 * White or black, whichever can be read on a colour. Left to the style engine, so that it follows tenant colours and
 * themes. `limit` is the brightness, of 255, from which the text is black.
 */
export function readableOn(color: string, limit = 'var(--bright-from,170)'): CSSResult {
  const brightness = '(alpha*(.299*r + .587*g + .114*b) + (1 - alpha)*var(--surface-brightness,255))';
  const channel = `clamp(0, (${limit} - ${brightness})*999, 255)`;
  return unsafeCSS(`rgb(from ${color} ${channel} ${channel} ${channel}/1)`);
}

/**
 * The same colour as a ground for words: as dark as white words need, unless it is so light that black ones stand on it.
 * Goes with `wordsOn`.
 */
export const underWords = (color: string): CSSResult =>
  unsafeCSS(`oklch(from ${color} clamp(min(l,.53), (l - .8)*999, l) c h/alpha)`);

export const wordsOn = (ground: string): CSSResult => readableOn(ground, '125');

/** The same colour, as dark or as light as words on the page or on a tint of the colour must be. */
export const legible = (color: string): CSSResult =>
  unsafeCSS(`oklch(from ${color} clamp(var(--legible-from,0), l, var(--legible-to,.5)) c h/1)`);
